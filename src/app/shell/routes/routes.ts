import { inject } from '@angular/core';
import {
  RedirectCommand,
  Router,
  type CanActivateFn,
  type CanDeactivateFn,
  type Routes,
} from '@angular/router';
import { Config } from '../../core/app/config';
import { CanDeactiveService } from '../../core/editing/can-deactive-service';
import { LoginService } from '../../core/session/login-service';
import { StepBack } from '../step-back';
import { injectAdmission } from './admission';
import { arrival, entryHere, stepsTo } from './browser-entries';
import { FirstPage } from './first-page';
import { loginPage, startPage, type Page } from './pages';

/** The routes of a table of pages. An address that names none of them leads to the start page. */
export function routesOf(pages: readonly Page[]): Routes {
  return [
    { path: '', pathMatch: 'full', redirectTo: loginPage },
    ...pages.map((page) => ({
      path: page.path,
      loadComponent: page.load,
      canActivate: [entryGuard(page)],
      canDeactivate: [exitGuard],
    })),
    { path: '**', redirectTo: startPage },
  ];
}

/**
 * Also whoever goes several steps back at once first ends what lies over the page. Only who really
 * leaves is asked about entries that are not saved.
 */
const exitGuard: CanDeactivateFn<unknown> = () => {
  const leaving = inject(CanDeactiveService);
  if (inject(Router).currentNavigation()?.trigger !== 'popstate') return leaving.canDeactivate();
  if (inject(StepBack).end()) return false;
  if (!leaving.hasChange()) return true;
  // The browser stands at the other page already, and one more step could lead out of the app. So it
  // returns before the question opens, and steps again after a yes.
  const { place } = entryHere();
  void arrival()
    .then(() => leaving.canDeactivate())
    .then((leaves) => {
      if (leaves) history.go(stepsTo(place) || -1);
    });
  return false;
};

function entryGuard(page: Page): CanActivateFn {
  return async () => {
    const login = inject(LoginService);
    const router = inject(Router);
    const mayOpen = injectAdmission();
    const config = inject(Config);
    await inject(FirstPage).ready;

    const redirect = (path: string) => new RedirectCommand(router.createUrlTree([path]));
    const isLoggedIn = login.canActivate();
    if (page.path === loginPage && isLoggedIn) return redirect(startPage);
    // However he came there: by his stored login, too.
    if (page.path === startPage && config.isCommissioning()) return redirect('app-production-page');
    if (mayOpen(page)) return true;
    // Who is refused stays on his page. A window that shows none yet must not stay empty.
    if (router.routerState.snapshot.root.firstChild) return false;
    return redirect(isLoggedIn ? startPage : loginPage);
  };
}
