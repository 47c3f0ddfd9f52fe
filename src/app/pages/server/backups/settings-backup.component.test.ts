import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { openScreen } from '../../../testing/open-screen';
import { SettingsBackupComponent } from './settings-backup.component';

/** At noon no milk taxi feeds. */
async function openBackups(
  hour = 12,
  environment: 'VELMORA.LOCAL' | 'VELMORA.NET' = 'VELMORA.NET',
) {
  const farm = new Farm({ now: () => Date.UTC(2027, 0, 2, hour, 30), timezone: 'UTC' });
  const surroundings = { user: 'farmer', environment, farm };
  const screen = await openScreen(SettingsBackupComponent, {}, surroundings);
  const { element, services, settle, text } = screen;
  await settle(() => text().includes('212 MB') && text().includes('Pelvano backup'));
  return {
    ...screen,
    taxi: Object.values(farm.home.devices)
      .flatMap(({ devices }) => Object.values(devices ?? {}))
      .find(({ type }) => type === 'PVN4'),
    rows: () => element.querySelectorAll('app-system-backups li').length,
    answer: async (result: object) => {
      await settle(() => services.config.open_modals().length > 0);
      const [dialog] = services.config.open_modals();
      if (dialog) services.config.closeModal(result, dialog);
      await settle();
    },
    sent: (name: string) => farm.heard().findLast(({ cmd }) => cmd === name),
  };
}

test('a backup is made, and the chosen one goes back as it is listed', async () => {
  const { answer, element, farm, rows, sent, settle, tap, text } = await openBackups();
  expect(rows()).toBe(4);
  await tap('Prepare system backup');
  await settle(() => rows() === 0);
  farm.advance(10);
  await settle(() => rows() === 5);

  element.querySelectorAll<HTMLElement>('app-system-backups li > label')[2]?.click();
  await tap('Import backup');
  await answer({ delete_dialog: true });
  await settle(() => text().includes('is being restored'));
  expect(sent('SET_SYSTEM_BACKUP')?.['data']).toEqual({
    timestamp: expect.stringMatching(/^\d+$/) as string,
    file: 'velmora_2.8.4.tar.1',
    size: 239,
  });
  // Meanwhile the server restarts, which is no fault.
  farm.advance(1);
  await settle();
  expect(text()).not.toContain('No data available');
  farm.advance(30);
  await settle(() => text().includes('successfully restored'));
});

test('each server has its own backups, and the oldest is chosen anew', async () => {
  const { answer, element, farm, rows, settle, tap, text } = await openBackups();
  element.querySelectorAll<HTMLElement>('app-system-backups li > label')[3]?.click();
  await tap('Old barn');
  await settle(() => rows() === 5);
  const chosen = () => element.querySelector('li:has(input:checked)')?.textContent;
  expect(chosen()).toContain('212 MB');
  expect(text()).toContain('This farm server has no backups of milk taxis.');

  element.querySelectorAll<HTMLElement>('app-system-backups li > label')[1]?.click();
  await tap('Import backup');
  await answer({ delete_dialog: true });
  await settle(() => text().includes('from a newer version'));

  const data = { backup: [], backup_list: { lost: { file: 'old.tar', size: 1 } } };
  farm.home.tell({ cmd: 'EVENT_SYSTEM_BACKUP', velmora: Object.keys(farm.home.devices)[1], data });
  farm.advance(0);
  await settle(() => rows() === 1);
  expect(chosen()).toContain('old.tar');
});

test('whoever leaves while a taxi gets a backup hears of it on another page', async () => {
  const { answer, element, farm, fixture, services, settle, taxi, text } = await openBackups();
  element.querySelector<HTMLElement>('app-taxi-backups li button')?.click();
  await answer({ key: taxi?.device_mac, value: 'Taxi 1' });
  await answer({ delete_dialog: true });
  await settle(() => text().includes(`imported to ${taxi?.device_name}`));
  expect(services.config.loadingscreen().state).toBe('');
  fixture.destroy();
  farm.advance(10);
  await expect
    .poll(() => services.config.open_modals())
    .toMatchObject([{ content: 'backup_successful' }]);
});

test.each([
  [12, 'Backup successfully imported.'],
  [17, 'Taxi is not connected to power'],
])('at %i:30 a taxi that gets a backup answers: %s', async (hour, notice) => {
  const { answer, element, farm, services, sent, settle, taxi, text } = await openBackups(hour);
  element.querySelector<HTMLElement>('app-taxi-backups li button')?.click();
  await answer({ key: taxi?.device_mac, value: 'Taxi 1' });
  await answer({ delete_dialog: true });
  await settle(() => sent('SET_pvn4_backup') !== undefined);
  farm.advance(10);
  await settle(() => text().includes(notice));
  expect(services.config.isModalOpen()).toBe(false);
});

test('before a taxi without a name is overwritten, the question calls it a Pelvano once', async () => {
  const { answer, element, services, settle, taxi, text } = await openBackups();
  if (taxi) taxi.device_name = '';
  services.wsHandler.send({ cmd: 'GET_DEVICES' });
  await settle(() => text().includes(`Pelvano ${taxi?.device_mac}`));
  element.querySelector<HTMLElement>('app-taxi-backups li button')?.click();
  await answer({ key: taxi?.device_mac, value: '' });
  await settle(() => services.config.isModalOpen());
  const words = `will be restored to Pelvano ${taxi?.device_mac}. This`;
  expect(JSON.stringify(services.config.open_modals())).toContain(words);
});

test('of two people who import a backup at once only the first one does', async () => {
  const { answer, farm, services, sent, settle, tap } = await openBackups();
  await tap('Import backup');
  const [velmora] = Object.keys(farm.home.devices);
  farm.home.tell({ cmd: 'EVENT_SYSTEM_BACKUP', velmora, data: { backup: { status: 'RESTORE' } } });
  farm.advance(0);
  await settle();
  await answer({ delete_dialog: true });
  await settle(() => services.config.open_modals().length > 0);
  expect(services.config.open_modals()).toMatchObject([{ content: 'backup_busy' }]);
  expect(sent('SET_SYSTEM_BACKUP')).toBeUndefined();
});

test('a server that was out of reach while it went back to a backup may have failed at it', async () => {
  const { answer, farm, services, settle, tap, text } = await openBackups(12, 'VELMORA.LOCAL');
  await tap('Import backup');
  await answer({ delete_dialog: true });
  await settle(() => text().includes('is being restored'));
  farm.advance(1);
  await settle(() => services.login.getOnlineState() !== 'LOGGED_IN_ONLINE');
  farm.advance(30);
  await settle(() => text().includes('is ready again'));
  expect(text()).not.toContain('successfully restored');
});

test('whoever comes back while a taxi gets a backup sees that it does', async () => {
  const { answer, element, farm, fixture, services, taxi } = await openBackups();
  element.querySelector<HTMLElement>('app-taxi-backups li button')?.click();
  await answer({ key: taxi?.device_mac, value: 'Taxi 1' });
  await answer({ delete_dialog: true });
  const runs = `imported to ${taxi?.device_name}`;
  await vi.waitFor(() => expect(element.textContent).toContain(runs));
  fixture.destroy();
  const back = TestBed.createComponent(SettingsBackupComponent);
  const page = back.nativeElement as HTMLElement;
  await vi.waitFor(() => expect(page.textContent).toContain(runs), 5000);
  farm.advance(10);
  await vi.waitFor(() => expect(page.textContent).toContain('successfully imported'), 5000);
  expect(services.config.isModalOpen()).toBe(false);
});
