import { expect, test } from 'vitest';
import { Farm } from '../../../../farm/farm';
import { openScreen } from '../../testing/open-screen';
import { TaxiFilesComponent } from './taxi-files.component';

async function openPage(farm = new Farm()) {
  const screen = await openScreen(TaxiFilesComponent, {}, { user: 'developer', farm });
  const path = () => screen.element.querySelector('.path')?.textContent.trim();
  const heard = (cmd: string) => farm.heard().filter((message) => message['cmd'] === cmd);
  return { ...screen, path, heard };
}

test('a folder that the taxi does not open is told, and may be tried again from the one on show', async () => {
  const { farm, path, settle, tap, text } = await openPage();
  await settle(() => text().includes('version.txt'));
  farm.disturbance.mishaps = [{ cmd: 'GET_pvn4_folder', nth: 1, refuse: { answer: 'ERROR' } }];
  await tap('var');
  await settle(() => text().includes('has refused this'));
  expect(path()).toBe('/');
  expect(text()).toContain('version.txt');
  await tap('Try again');
  await settle(() => path() === '/var');
  expect(text()).not.toContain('version.txt');
});

test('a restart goes to the taxi that its dialog has named', async () => {
  const { heard, services, settle, tap, text } = await openPage();
  await settle(() => text().includes('version.txt'));
  await tap('Restart taxi');
  const [dialog] = services.config.open_modals();
  await tap('Taxi 2');
  if (dialog) services.config.closeModal({ delete_dialog: true }, dialog);
  await settle(() => heard('SET_pvn4_restart').length === 1);
  const id = heard('SET_pvn4_restart')[0]?.['pvn4_taxi_id'];
  expect(dialog?.header_no_label).toBe(`Restart taxi ${String(id)}?`);
});

test('at the root a file is asked for with two strokes, and an empty one is a file too', async () => {
  const { farm, heard, services, settle, tap, text } = await openPage();
  await settle(() => text().includes('version.txt'));
  farm.disturbance.mishaps = [
    { cmd: 'GET_pvn4_file', nth: 1, refuse: { answer: 'SUCCESS', data: '' } },
    { cmd: 'GET_pvn4_file', nth: 2, refuse: { answer: 'OK' } },
  ];
  await tap('version.txt');
  await settle(() => heard('GET_pvn4_file').length === 1 && text().includes('version.txt'));
  expect(heard('GET_pvn4_file')).toMatchObject([{ data: { path: '//', file: 'version.txt' } }]);
  expect(services.config.open_modals()).toEqual([]);
  await tap('version.txt');
  await settle(() => services.config.open_modals().length === 1);
  expect(services.config.open_modals()).toMatchObject([
    { content: 'error_message', refusal: { word: 'OK' } },
  ]);
});

test('whoever refreshes the list while a folder opens stays on his way there', async () => {
  const { farm, heard, path, settle, tap, text } = await openPage();
  await settle(() => text().includes('version.txt'));
  farm.disturbance.mishaps = [{ cmd: 'GET_pvn4_folder', nth: 1, delay: 50 }];
  await tap('var', 'Refresh');
  await settle(() => heard('GET_pvn4_folder').length === 3);
  await settle(() => !text().includes('Loading'));
  expect(path()).toBe('/var');
});

test('a file that never comes does not keep the others away', async () => {
  const { farm, heard, settle, tap, text } = await openPage();
  await settle(() => text().includes('version.txt'));
  farm.disturbance.drop = ['GET_pvn4_file'];
  await tap('version.txt');
  await settle(() => heard('GET_pvn4_file').length === 1);
  expect(text()).toContain('Loading');
  await tap('Refresh');
  await settle(() => !text().includes('Loading'));
});

test('a taxi that owes a file is named', async () => {
  const { farm, services, settle, tap, text } = await openPage();
  await settle(() => text().includes('version.txt'));
  farm.disturbance.drop = ['GET_pvn4_file'];
  const { wsHandler } = services;
  const send = wsHandler.sendWithResponse.bind(wsHandler);
  wsHandler.sendWithResponse = (message, callback) => send(message, callback, 100);
  await tap('version.txt');
  await settle(() => services.config.open_modals().length === 1);
  expect(services.config.open_modals()).toMatchObject([
    { content_no_label: 'Taxi 1 does not answer' },
  ]);
});
