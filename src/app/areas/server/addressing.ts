/** A farm can have several servers: which one a command is for, and which one tells something. */
import type { Device } from '../../core/store/device-records';
import { isSet } from '../../core/values';

export type ServerAddress = Partial<Pick<Device, 'velmora'>>;

/** All servers of a farm are heard. The one at the other end of the line need not name itself. */
export const isToldBy = ({ velmora }: ServerAddress, told: ServerAddress): boolean =>
  !isSet(told.velmora) || String(told.velmora) === String(velmora);
