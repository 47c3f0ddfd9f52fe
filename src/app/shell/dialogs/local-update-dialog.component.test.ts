import { afterEach, expect, test, vi } from 'vitest';
import { Farm } from '../../../../farm/farm';
import { openScreen } from '../../testing/open-screen';
import { LocalUpdateDialogComponent } from './local-update-dialog.component';

afterEach(() => vi.useRealTimers());

test('the dialog follows its own server, and not the one that does not name itself', async () => {
  const farm = new Farm();
  const velmora = Object.keys(farm.home.devices)[1];
  const settings = { type: 'app-local-update-dialog', velmora } as const;
  const surroundings = { user: 'farmer', farm };
  const { settle, text } = await openScreen(LocalUpdateDialogComponent, { settings }, surroundings);
  const tell = async (stage: string, server: object) => {
    const data = { update: { install: { stage } } };
    farm.home.tell({ cmd: 'EVENT_UPDATE_SETTINGS', ...server, data }, 'local');
    farm.advance(0);
    await settle();
  };
  await settle(() => farm.heard().some(({ cmd }) => cmd === 'GET_UPDATE_SETTINGS'));
  await tell('INSTALL', { velmora });
  await tell('DONE', {});
  expect(text()).toContain('is being updated');
  await tell('DONE', { velmora });
  await settle(() => text().includes('is up to date'));
});

test('a server that answers nothing while it installs is followed by what it tells', async () => {
  const farm = new Farm();
  farm.disturbance.drop = ['GET_UPDATE_SETTINGS'];
  const settings = { type: 'app-local-update-dialog' } as const;
  const surroundings = { user: 'farmer', farm };
  const { element, settle, text } = await openScreen(
    LocalUpdateDialogComponent,
    { settings },
    surroundings,
  );
  const tell = (stage: string) => {
    const data = { update: { install: { stage, stage_duration: 60 } } };
    farm.say(JSON.stringify({ cmd: 'EVENT_UPDATE_SETTINGS', data }));
  };
  tell('INSTALL');
  await settle(() => element.querySelector('progress') !== null);
  expect(element.querySelector('button')).toBeNull();
  tell('DONE');
  await settle(() => text().includes('is up to date'));
});

test('the dialog names its server, and can be closed when that has fallen silent for good', async () => {
  const farm = new Farm();
  farm.disturbance.drop = ['GET_UPDATE_SETTINGS'];
  const settings = { type: 'app-local-update-dialog' } as const;
  const surroundings = { user: 'farmer', farm };
  const { element, settle, text } = await openScreen(
    LocalUpdateDialogComponent,
    { settings },
    surroundings,
  );
  await settle(() => text().includes(Object.values(farm.home.devices)[0]?.device_name ?? '-'));
  vi.useFakeTimers();
  const pass = async (seconds: number) => {
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    return element.querySelector('button')?.textContent.trim();
  };
  const data = { update: { install: { stage: 'INSTALL', stage_duration: 60 } } };
  const tell = () => farm.say(JSON.stringify({ cmd: 'EVENT_UPDATE_SETTINGS', data }));
  tell();
  expect(await pass(170)).toBeUndefined();
  tell();
  expect(await pass(170)).toBeUndefined();
  expect(await pass(20)).toBe('OK');
  expect(text()).toContain('has not reported');
});
