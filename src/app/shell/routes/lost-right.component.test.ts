import { Component, inject, signal } from '@angular/core';
import { expect, test } from 'vitest';
import { Config } from '../../core/app/config';
import { registerEntries } from '../../core/editing/section-entries';
import { openScreen } from '../../testing/open-screen';
import { leaveForbiddenPages, leaveForbiddenView } from './lost-right';

/** A page with entries that are not saved. */
@Component({ selector: 'app-test-entries', template: '' })
class EntriesComponent {
  constructor() {
    registerEntries({ hasChanges: () => true, drop: () => undefined });
    leaveForbiddenPages();
  }
}

/** A page on which something is changed in a dialog. */
@Component({ selector: 'app-test-dialog', template: '' })
class DialogComponent {
  constructor() {
    const isChanging = signal(true);
    leaveForbiddenPages();
    leaveForbiddenView(['manage', 'pvn', 'pvn_boxes_list'], isChanging, () => {
      isChanging.set(false);
      return Promise.resolve();
    });
    inject(Config).openModal({ type: 'text_dialog', content: 'edit' });
  }
}

test('whoever has his right back by the time he has read of its loss stays on his page', async () => {
  const { farm, services, settle } = await openScreen(EntriesComponent, {}, { user: 'farmer' });
  const { config } = services;
  const allow = (access: string) => {
    const data = { settings: { access, settings_velmora_net_registration: { access } } };
    farm.say(JSON.stringify({ cmd: 'GET_USER_ACCESS', data }));
  };
  await config.navigate('/velnet-registration-settings-page');
  allow('none');
  await settle(() => config.isModalOpen());
  const [reason] = config.open_modals();
  expect(reason).toHaveProperty('content', 'right_lost');
  allow('granted');
  await settle();
  if (reason) config.closeModal(undefined, reason);
  await settle();
  expect(config.getCurrentPage()).toBe('velnet-registration-settings-page');
});

test.each([
  { lost: 'change things', access: 'granted', told: 'change_right_lost', page: 'app-boxes-list' },
  { lost: 'open the page', access: 'none', told: 'right_lost', page: 'app-home' },
])('the dialog closes when its user may no longer $lost', async ({ access, told, page }) => {
  const { farm, services, settle } = await openScreen(DialogComponent, {}, { user: 'farmer' });
  const { config } = services;
  const contents = () => config.open_modals().map(({ content }) => content);
  await config.navigate('/app-boxes-list');
  expect(contents()).toEqual(['edit']);
  const data = { pvn: { access, pvn_boxes_list: { access, manage: 'none' } } };
  farm.say(JSON.stringify({ cmd: 'GET_USER_ACCESS', data }));
  await settle(() => !contents().includes('edit'));
  expect(contents()).toEqual([told]);
  await settle(() => config.getCurrentPage() === page);
});
