/**
 * Every page of the app: its address, who may open it, and its entry in the side menu. Routes,
 * guards and menu are made from this table. A page is fetched when it is first opened.
 */
import type { Type } from '@angular/core';
import type { IconName } from '../../controls/icon/icons';
import type { Right } from '../../core/app/permissions-service';

export interface Page {
  path: string;
  load: () => Promise<Type<unknown>>;
  /** "everybody" needs no login, "developer" stands for the pages that look behind the scenes. */
  audience?: 'everybody' | 'developer';
  /** The right that opens the page: its kind, the area, and perhaps a part of the area. */
  right?: readonly [Right, string, string?];
  /** The page may hold unsaved changes: whoever leaves it is asked first. */
  hasEdits?: true;
  menu?: { label: string; icon: IconName };
}

export const loginPage = 'app-login-dialog';
export const startPage = 'app-home';

export const pages: readonly Page[] = [
  {
    path: loginPage,
    load: () =>
      import('../../pages/login/login-dialog.component').then((m) => m.LoginDialogComponent),
    audience: 'everybody',
  },
  {
    path: startPage,
    load: () => import('../../pages/home/home.component').then((m) => m.HomeComponent),
    menu: { label: 'ur_start_page', icon: 'farm' },
  },
  {
    path: 'app-controls',
    load: () => import('../../pages/controls/controls.component').then((m) => m.ControlsComponent),
    audience: 'developer',
  },
];
