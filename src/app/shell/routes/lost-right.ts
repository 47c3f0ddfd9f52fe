import { effect, inject, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { Config } from '../../core/app/config';
import { LoginService } from '../../core/session/login-service';
import { injectAdmission } from './admission';
import { pages, startPage } from './pages';

/** Whoever loses the right to a page while it is open leaves it, and is told so. */
export function leaveForbiddenPages(): void {
  const config = inject(Config);
  const login = inject(LoginService);
  const mayOpen = injectAdmission();
  const router = inject(Router);
  effect(() => {
    const path = config.current_page.join('/');
    const page = pages.find((page) => page.path === path);
    // The guards see to a page that is on its way, and a logout to all.
    if (!page || router.currentNavigation() || !login.getUserLoggedIn() || mayOpen(page)) return;
    untracked(() => {
      void config.navigate(`/${startPage}`, true);
      config.openModal({ type: 'info_dialog', header: 'caution', content: 'right_lost' });
    });
  });
}
