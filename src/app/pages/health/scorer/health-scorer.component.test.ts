import { expect, test, vi } from 'vitest';
import { moveCalf } from '../../../../../farm/areas/calves/calves';
import { logIn } from '../../../../../farm/test-app';
import { openScreen, type Screen } from '../../../testing/open-screen';
import { HealthScorerComponent } from './health-scorer.component';

const questions = 9;

const open = () => openScreen(HealthScorerComponent, {}, { user: 'farmer' });

/** Takes the first answer to each question. */
async function judge({ element, find, settle }: Screen<HealthScorerComponent>): Promise<void> {
  for (let question = 0; question < questions; question++) {
    await settle(() => element.querySelectorAll('.bar:has(.full)').length === question);
    await settle(() => element.querySelector(`li:nth-child(${question + 1}) .active`) !== null);
    find('.answer').click();
  }
  await settle(() => element.querySelector('.result') !== null);
}

test('only calves in view are asked about, and one that was judged again, a second apart', async () => {
  const screen = await open();
  const { element, farm, find, services, settle } = screen;
  const asked = () => farm.heard().filter(({ cmd }) => cmd === 'GET_HEALTHSCORE').length;
  await settle(() => asked() > 0);
  const rows = element.querySelectorAll('app-health-scorer-results').length;
  expect(rows).toBeLessThan(Object.keys(services.dataHandler.getCalvesListIso()).length / 2);
  expect(asked()).toBeLessThanOrEqual(rows);

  find('.calf .primary').click();
  await judge(screen);
  const { wsHandler } = services;
  const send = wsHandler.sendWithResponse.bind(wsHandler);
  const times: number[] = [];
  vi.spyOn(wsHandler, 'sendWithResponse').mockImplementation((message, ...more) => {
    if (message.cmd === 'GET_HEALTHSCORE') times.push(Date.now());
    return send(message, ...more);
  });
  const saved = Date.now();
  find('.buttons .primary').click();
  const later = () => times.filter((time) => time - saved > 900);
  await settle(() => later().length === 2);
  expect(Number(later()[1]) - Number(later()[0])).toBeGreaterThan(900);
  expect(farm.heard().filter(({ cmd }) => cmd === 'SET_HEALTHSCORE')).toMatchObject([
    { data: { score_actual: 27, score_max: 27 } },
  ]);
});

test('a check without a calf cannot be saved, and its result goes by itself', async () => {
  const screen = await open();
  await screen.tap('Continue without calf');
  await judge(screen);
  expect(screen.text()).toContain('100 %');
  expect(screen.element.querySelector('.buttons .primary')).toBeNull();
  await screen.settle(() => screen.element.querySelector('.result') === null);
  expect(screen.find('app-calf-selection').hidden).toBe(false);
});

test('a farm whose thermometers show °F reads the answers so', async () => {
  const screen = await open();
  const device = await logIn(screen.farm);
  await device.ask({ cmd: 'SET_SETTINGS', data: { temp: 11 } });
  await screen.tap('Continue without calf');
  screen.find('.answer').click();
  await screen.settle(() => screen.text().includes('99.9–101.3 °F'));
  expect(screen.text()).toContain('> 104 °F');
});

/** Begins with the first calf that is listed. */
async function choose({ element, farm, find, settle }: Screen<HealthScorerComponent>) {
  find('.calf .primary').click();
  await settle(() => element.querySelector('h2') !== null);
  const number = Number(/\d+/.exec(find('h2').textContent)?.[0]);
  const calf = [...farm.home.calves.values()].find(({ CALF_number }) => CALF_number === number);
  if (!calf) throw new Error('The farm has no such calf.');
  const { CALF_iso, feeder } = calf;
  return { calf, number, address: { ...feeder.address, CALF_iso } };
}

test('a calf that others renumber and move while it is judged is named and saved as it is now', async () => {
  const screen = await open();
  const { farm, find, settle, text } = screen;
  const { calf, address } = await choose(screen);
  const other = farm.home.feeders.find((feeder) => feeder !== calf.feeder);
  if (!other) throw new Error('The farm has one feeder.');
  const device = await logIn(farm);
  await device.ask({ cmd: 'SET_CALF_values', ...address, data: { CALF_number: 8888 } });
  await settle(() => text().includes('Calf 8888'));

  moveCalf(farm.home, calf, other);
  await judge(screen);
  find('.buttons .primary').click();
  const saved = () => farm.heard().find(({ cmd }) => cmd === 'SET_HEALTHSCORE');
  await settle(() => saved() !== undefined);
  expect(saved()).toMatchObject({ ...other.address, CALF_iso: calf.CALF_iso });
});

test('when its calf has left meanwhile, a refused check says which one and why', async () => {
  const screen = await open();
  const { farm, find, services, settle } = screen;
  const { number, address } = await choose(screen);
  const device = await logIn(farm);
  const { CALF_iso } = address;
  await device.ask({ cmd: 'CALF_chancel', ...address, data: { CALF_iso } });
  await settle(() => !(CALF_iso in services.dataHandler.getCalvesListIso()));
  await judge(screen);
  find('.buttons .primary').click();
  await settle(() => services.config.open_modals().length > 0);
  const why = 'This calf feeds nowhere on the farm any more.';
  expect(services.config.open_modals()).toMatchObject([
    { parts: [{ name: `Calf ${number}`, why }] },
  ]);
});
