import { expect, test } from 'vitest';
import { Farm } from '../../../../farm/farm';
import { openScreen } from '../../testing/open-screen';
import { LocalUpdateDialogComponent } from './local-update-dialog.component';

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
