import { inject } from '@angular/core';
import { VncDvxDemoService, VncPjDemoService } from '../../areas/displays/display-demos';
import { Config } from '../../core/app/config';
import { LoginService } from '../../core/session/login-service';
import { PermissionsService } from '../../core/session/permissions-service';
import type { Page } from './pages';

export type Admission = Pick<Page, 'audience' | 'environment' | 'right'>;

/** Who may open what: the one answer for the guards of the pages and for the side menu. */
export function injectAdmission(): (page: Admission) => boolean {
  const config = inject(Config);
  const feederDemo = inject(VncDvxDemoService);
  const login = inject(LoginService);
  const permissions = inject(PermissionsService);
  const scaleDemo = inject(VncPjDemoService);

  const belongs: Record<NonNullable<Page['audience']>, () => boolean> = {
    everybody: () => true,
    developer: () => login.canActivate() && permissions.isDeveloper(),
    bluetooth: () => login.canActivate() && permissions.hasBluetooth(),
    'feeder-demo': () => feederDemo.canActivate(),
    'scale-demo': () => scaleDemo.canActivate(),
  };

  return ({ audience, environment, right }) =>
    (audience ? belongs[audience]() : login.canActivate()) &&
    (!environment || environment === config.getEnvironment()) &&
    (!right || permissions.getUserAccess(...right));
}
