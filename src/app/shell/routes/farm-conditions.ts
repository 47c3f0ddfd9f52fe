/** What a farm needs to have so that a page is of use to it. */
import type { PermissionsService } from '../../core/session/permissions-service';
import type { DevicesService } from '../../core/store/devices-service';

export interface Farm {
  permissions: Pick<
    PermissionsService,
    'getUserAccess' | 'verifyFeederPacketVersion' | 'verifyVelmoraVersion'
  >;
  devices: Pick<DevicesService, 'pvn4HasSetting'>;
}

export type FarmCondition = (farm: Farm) => boolean;

/** The health check in one page, until the farm has the new one. */
export const hasOldHealthCheck: FarmCondition = ({ permissions }) =>
  !permissions.getUserAccess('access', 'health_score_v2');

/** Feeders from interface 1.5.0 on. */
export const hasCurves: FarmCondition = ({ permissions }) =>
  permissions.verifyFeederPacketVersion('001005000', '100000000');

/** A farm server from 1.5.2 on. */
export const hasServerTools: FarmCondition = ({ permissions }) =>
  permissions.verifyVelmoraVersion(1005002, 100000000);

/** A taxi that knows the boxes and measures what it gives them. */
export const feedsBoxes: FarmCondition = ({ devices }) => devices.pvn4HasSetting('ident', 'pump');

export const hasTaxiPump: FarmCondition = ({ devices }) => devices.pvn4HasSetting('pump');
