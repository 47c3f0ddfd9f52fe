import { expect, test } from 'vitest';
import { openScreen } from '../../testing/open-screen';
import { ScaloraListComponent } from './scalora-list.component';

async function openList(user = 'farmer') {
  const screen = await openScreen(ScaloraListComponent, {}, { user });
  const { element, services, settle, tap } = screen;
  const rows = () => [...element.querySelectorAll<HTMLElement>('.area .table-row')];
  await settle(() => services.scaloraService.isCloudServed() && rows().length > 3);
  await tap('4711');
  const pj = services.devicesService.getScaloraDevices().find(({ settings }) => {
    return JSON.stringify(settings).includes('4711');
  })?.device_mac;
  /** What the scale tells by itself. */
  const say = async (data: object) => {
    screen.farm.say(JSON.stringify({ event_type: 'pj_api:list_weighing', pj, data }));
    await new Promise((resolve) => setTimeout(resolve, 250));
    await settle();
  };
  const texts = () => rows().map(({ textContent }) => textContent.replace(/\s+/g, ' ').trim());
  return { ...screen, pj: pj ?? '', rows, say, texts };
}

const weighing = { id: 9001, time: 4e9, weight: '35.3', id_data: {} };

test('a new weighing comes in on top, and reads in other units at once', async () => {
  const { say, services, settle, texts } = await openList();
  await say({ action: 'add', entry: { ...weighing, lom: '276000121300026' } });
  expect(texts()[0]).toMatch(/^35.4 kg DE 0121300026 .* -$/);
  services.wsHandler.send({ cmd: 'SET_SETTINGS', data: { weight: 3 } });
  await settle(() => texts()[0]?.startsWith('78.0 lb') ?? false);
  await say({ action: 'replace', list: [] });
  expect(texts()).toEqual([]);
});

test('whoever was not known by ear tag is told by colour, number or code', async () => {
  const { element, say, texts } = await openList();
  const told = (id: number, id_data: object) => ({ ...weighing, id, id_data });
  const list = [
    told(1, { id_mode: 'id_number', id_number: 17 }),
    told(2, { id_mode: 'id_iso', id_iso: '999' }),
    told(3, { id_mode: 'id_temporary', id_temporary: 77 }),
    { id: 4, id_data: {} },
  ];
  await say({ action: 'replace', list });
  expect(texts().map((text) => text.split(' ')[2])).toEqual(['17', '999', '77', undefined]);
  expect(element.querySelector('.dot')).toBeNull();
});

test('a colour that the scale does not use any more is not shown', async () => {
  const { element, farm, pj, say } = await openList();
  const ids = ['1', '0'].map((active, id) => ({ id, name: `${id}`, colour: '#3C85C9', active }));
  const config = { event_type: 'pj_api:weighing_config', pj, data: { temporaryIds: ids } };
  farm.say(JSON.stringify(config));
  const list = ids.map(({ id }) => ({
    ...weighing,
    id,
    mac: pj,
    id_data: { id_mode: 'id_temporary', id_temporary: id },
  }));
  await say({ action: 'replace', list });
  expect(element.querySelectorAll('.dot')).toHaveLength(1);
});

test('among others, identities are ordered as texts', async () => {
  const { find, say, tap, texts } = await openList();
  const told = (id: number, own: object) => ({ ...weighing, id, ...own });
  const byCode = { id_data: { id_mode: 'id_iso', id_iso: '999' }, id_unidentified: 0 };
  await say({ action: 'replace', list: [told(1, byCode), told(2, { lom: '276000121300026' })] });
  find<HTMLInputElement>('.switch input').click();
  await tap('Identification');
  expect(texts().map((text) => text.split(' ')[2])).toEqual(['DE', '999']);
});

test('a silent scale keeps its list', async () => {
  const { farm, pj, rows, settle, text } = await openList();
  farm.disturbance.off = [pj];
  farm.advance(1);
  await settle(() => text().includes('Unit 4711 is not connected.'));
  expect(rows().length).toBeGreaterThan(3);
});

test('whoever may not change weighings gets no button for it', async () => {
  const { element, rows, services } = await openList('helper');
  expect(element.querySelector('[aria-label="Edit"]')).toBeNull();
  rows()[0]?.click();
  expect(services.config.open_modals()).toEqual([]);
});

test.each([
  ['the same number', { id: 1 }],
  ['no number', { id: undefined }],
])('of two weighings with %s the pressed one opens', async (_, number) => {
  const { rows, say, services } = await openList();
  const list = [50, 60].map((weight, at) => ({ ...weighing, ...number, weight, time: 4e9 - at }));
  await say({ action: 'replace', list });
  rows()[1]?.click();
  expect(services.config.open_modals()).toMatchObject([{ content: { entry: { weight: 60 } } }]);
});
