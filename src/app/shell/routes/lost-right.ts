import { computed, effect, inject, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { Config } from '../../core/app/config';
import { CanDeactiveService } from '../../core/editing/can-deactive-service';
import { LoginService } from '../../core/session/login-service';
import { PermissionsService } from '../../core/session/permissions-service';
import type { NeededRight } from '../../core/session/rights';
import { answerOf } from '../../core/window/dialogs';
import { injectAdmission } from './admission';
import { pages, startPage, type Page } from './pages';

/** Whoever loses the right to a page while it is open leaves it, and is told so. */
export function leaveForbiddenPages(): void {
  const config = inject(Config);
  const leaving = inject(CanDeactiveService);
  const login = inject(LoginService);
  const mayOpen = injectAdmission();
  const router = inject(Router);
  /** Who stays there with his entries is not told again. */
  let told: Page | undefined;

  /** The page that is open, and must not be; a logout sees to all pages. */
  const lostPage = () => {
    const path = config.current_page.join('/');
    const page = pages.find((page) => page.path === path);
    return page && login.getUserLoggedIn() && !mayOpen(page) ? page : undefined;
  };

  const leave = async (page: Page) => {
    const reason = { type: 'info_dialog', header: 'caution', content: 'right_lost' } as const;
    const isRead = answerOf(config, reason);
    // The question about his entries would hide it.
    if (leaving.hasChange()) await isRead;
    // Meanwhile he may have got it back, or gone on.
    if (lostPage() === page) void config.navigate(`/${startPage}`, true);
  };

  effect(() => {
    const page = lostPage();
    // The guards see to a page that is on its way.
    if (router.currentNavigation()) return;
    if (page && told !== page) untracked(() => void leave(page));
    told = page;
  });
}

/**
 * Whoever loses the right to change things while he does is told so and leaves that view. Who stays
 * with his entries leaves it once he has given them up.
 */
export function leaveForbiddenView(
  right: NeededRight,
  isChanging: () => boolean,
  leave: () => Promise<void>,
): void {
  const config = inject(Config);
  const leaving = inject(CanDeactiveService);
  const login = inject(LoginService);
  const permissions = inject(PermissionsService);
  const isLost = computed(
    () => isChanging() && login.getUserLoggedIn() && !permissions.getUserAccess(...right),
  );
  const hasNothingToLose = computed(() => isLost() && !leaving.hasChange());

  const tell = async () => {
    await answerOf(config, {
      type: 'info_dialog',
      header: 'caution',
      content: 'change_right_lost',
    });
    if (isLost()) await leave();
  };

  effect(() => {
    if (isLost()) untracked(() => void tell());
  });
  effect(() => {
    if (hasNothingToLose()) untracked(() => void leave());
  });
}
