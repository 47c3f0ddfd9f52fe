import { Component } from '@angular/core';
import { expect, test } from 'vitest';
import { registerEntries } from '../../core/editing/section-entries';
import { openScreen } from '../../testing/open-screen';
import { leaveForbiddenPages } from './lost-right';

/** A page with entries that are not saved. */
@Component({ selector: 'app-test-entries', template: '' })
class EntriesComponent {
  constructor() {
    registerEntries({ hasChanges: () => true, drop: () => undefined });
    leaveForbiddenPages();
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
