import { computed, inject, type Signal } from '@angular/core';
import { Config } from '../../core/app/config';
import { LoginService } from '../../core/session/login-service';
import { PermissionsService } from '../../core/session/permissions-service';
import { DataHandler } from '../../core/store/data-handler';

/** Whom a page is about, for those who look after several farms. */
export function injectIdentity(): Signal<string[]> {
  const config = inject(Config);
  const dataHandler = inject(DataHandler);
  const login = inject(LoginService);
  const permissions = inject(PermissionsService);

  return computed(() => {
    const service = [dataHandler.getFarmName(), dataHandler.getUserName()].filter(Boolean);
    const farm = login.getUserIsTechnician() && config.getSelectedTechnicianFarmName();
    return [permissions.isService() ? service.join(' / ') : '', farm || ''].filter(Boolean);
  });
}
