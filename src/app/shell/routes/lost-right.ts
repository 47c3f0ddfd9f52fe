import { computed, effect, inject, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { Config } from '../../core/app/config';
import { CanDeactiveService } from '../../core/editing/can-deactive-service';
import { LoginService } from '../../core/session/login-service';
import { PermissionsService } from '../../core/session/permissions-service';
import type { NeededRight } from '../../core/session/rights';
import { answerOf, type OpenDialog } from '../../core/window/dialogs';
import { injectAdmission } from './admission';
import { pages, startPage, type Page } from './pages';

/** Gives the page that is open, and must not be; a logout sees to all pages. */
function injectLostPage(): () => Page | undefined {
  const config = inject(Config);
  const login = inject(LoginService);
  const mayOpen = injectAdmission();
  return () => {
    const path = config.current_page.join('/');
    const page = pages.find((page) => page.path === path);
    return page && login.getUserLoggedIn() && !mayOpen(page) ? page : undefined;
  };
}

/** Cancels those that are still open. */
function closeDialogs(config: Config, dialogs: readonly OpenDialog[]): void {
  for (const dialog of config.open_modals()) {
    if (dialogs.includes(dialog)) config.closeModal(undefined, dialog);
  }
}

/** Whoever loses the right to a page while it is open leaves it with its dialogs, and is told so. */
export function leaveForbiddenPages(): void {
  const config = inject(Config);
  const leaving = inject(CanDeactiveService);
  const lostPage = injectLostPage();
  const router = inject(Router);
  /** Who stays there with his entries is not told again. */
  let told: Page | undefined;

  const leave = async (page: Page) => {
    const dialogs = config.open_modals();
    const reason = { type: 'info_dialog', header: 'caution', content: 'right_lost' } as const;
    const isRead = answerOf(config, reason);
    // The question about his entries would hide it.
    if (leaving.hasChange()) await isRead;
    // Meanwhile he may have got it back, or gone on.
    if (lostPage() !== page || !(await leaving.canDeactivate())) return;
    closeDialogs(config, dialogs);
    void config.navigate(`/${startPage}`, true);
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
 * Whoever loses the right to change things while he does is told so and leaves that view with its
 * dialogs. Who stays with his entries leaves it once he has given them up.
 */
export function leaveForbiddenView(
  right: NeededRight,
  isChanging: () => boolean,
  leave: () => Promise<void>,
): void {
  const config = inject(Config);
  const leaving = inject(CanDeactiveService);
  const login = inject(LoginService);
  const lostPage = injectLostPage();
  const permissions = inject(PermissionsService);
  const isLost = computed(
    () =>
      isChanging() &&
      login.getUserLoggedIn() &&
      !permissions.getUserAccess(...right) &&
      // The whole page is left then.
      !lostPage(),
  );
  const hasNothingToLose = computed(() => isLost() && !leaving.hasChange());
  /** Of the view, when its right was lost. */
  let dialogs: readonly OpenDialog[] = [];

  const end = async () => {
    await leave();
    if (!isChanging()) closeDialogs(config, dialogs);
  };

  const tell = async () => {
    dialogs = config.open_modals();
    await answerOf(config, {
      type: 'info_dialog',
      header: 'caution',
      content: 'change_right_lost',
    });
    if (isLost()) await end();
  };

  effect(() => {
    if (isLost()) untracked(() => void tell());
  });
  effect(() => {
    if (hasNothingToLose()) untracked(() => void end());
  });
}
