import { TestBed } from '@angular/core/testing';
import { afterEach, expect, test, vi } from 'vitest';
import { syncLifeIds } from '../../../areas/health/health-commands';
import { HealthscorerService } from '../../../areas/health/healthscorer-service';
import { getDisease } from '../../../areas/health/findings';
import { overviewOf } from '../../../areas/health/points';
import { readDetail } from '../../../areas/health/valuation-readers';
import { BluetoothValues } from '../../../areas/accessories/bluetooth-values';
import { recordOf } from '../../../core/values';
import { openScreen } from '../../../testing/open-screen';
import { ContentHealthscorerComponent } from '../calves/content-healthscorer.component';

afterEach(() => vi.useRealTimers());

async function openPage(user = 'farmer') {
  const screen = await openScreen(ContentHealthscorerComponent, {}, { user });
  const { converters } = screen.services;
  const service = TestBed.inject(HealthscorerService);
  await screen.settle(() => service.calves().length > 3);
  const tagOf = (lifeId: string) =>
    String(converters.LOMToPrettyPrint(converters.convertLOM(lifeId, 'alpha2')));
  const newestOf = (lifeId: string) => service.getCalfScores(lifeId)[0];
  const check = async (lifeId: string, timestamp = newestOf(lifeId)?.timestamp, answer = '') => {
    const chosen = { selected: true };
    const each = Object.fromEntries(
      ['general_condition', 'eyes', 'respiration', 'nose', 'temperature'].map((question) => [
        question,
        { [answer]: chosen },
      ]),
    );
    const detail = readDetail({
      timestamp,
      level_1: {
        general_condition: { 1: chosen },
        excrement: { 1: chosen },
        respiration: { 2: chosen },
      },
      level_2: { respiration: each },
    });
    if (!detail) throw new Error('No check');
    const { message } = syncLifeIds({
      LifeId: lifeId,
      HealthScoreOverviews: { [detail.timestamp]: overviewOf(detail, getDisease(detail)) },
      HealthScoreDetails: { [detail.timestamp]: detail },
    });
    await new Promise((resolve) => screen.services.wsHandler.sendWithResponse(message, resolve));
  };
  return {
    ...screen,
    service,
    tagOf,
    newestOf,
    /** One whose newest check is complete. */
    calf: (not?: string) => {
      const found = service
        .calves()
        .find(({ lifeId }) => lifeId !== not && newestOf(lifeId)?.state === 'lvl2');
      if (!found) throw new Error('No such calf');
      return found.lifeId;
    },
    judge: async (lifeId = '') => {
      service.current_selected_calf.set(service.getCalf(lifeId));
      service.current_page.set('valuation');
      await screen.settle(() => !screen.element.querySelector('loading'));
    },
    type: async (tag: string) => {
      field().value = tag;
      field().dispatchEvent(new Event('input'));
      await screen.settle();
    },
    question: () => screen.find('#health-question').textContent,
    /** Somebody else begins a check, or goes on with it: of the second level, all questions get one answer. */
    check,
    /** A calf whose breathing somebody has found too fast; the second level is open. */
    begin: async (timestamp = Math.floor(Date.now() / 1000) - 1) => {
      const lifeId = service.calves()[0]?.lifeId ?? '';
      await check(lifeId, timestamp);
      service.renew();
      await screen.settle(() => newestOf(lifeId)?.timestamp === timestamp);
      return lifeId;
    },
    stored: () => screen.farm.heard().filter(({ cmd }) => cmd === 'SYNC_LIFE_IDS'),
  };
}

/** Where the ear tag stands. */
const field = () => {
  const found = document.querySelector<HTMLInputElement>('Healthscorer_valuation input');
  return found ?? expect.unreachable('No field');
};

const fine = ['Attentive', 'Calm', 'Firm'];

test('the demo does not say that a farm has the result', async () => {
  const { calf, judge, services, stored, tap, text } = await openPage();
  services.config.is_demo_version.set(true);
  await judge(calf());
  await tap(...fine, 'Yes');
  expect(text()).toContain('The demo saves nothing.');
  expect(text()).not.toContain('The farm has the result');
  expect(stored()).toEqual([]);
});

test('a check that was left after its first level goes on there, and stays the same one', async () => {
  const { begin, judge, newestOf, question, service, settle, tap, text } = await openPage();
  const lifeId = await begin();
  const before = service.getCalfScores(lifeId);
  await judge(lifeId);
  expect(text()).toContain('Go on with level 2?');
  await tap('Continue');
  expect(question()).toBe('General condition');
  await tap('Attentive', 'Clear and dry', 'Calm', 'Clean', 'Yes');
  await settle(() => text().includes('The farm has the result'));
  expect(newestOf(lifeId)).toMatchObject({ state: 'lvl2', timestamp: before[0]?.timestamp });
  expect(service.getCalfScores(lifeId)).toHaveLength(before.length);
});

test.each([
  { who: 'farmer', days: 1 },
  { who: 'helper', days: 0 },
])('what was begun $days days ago is no matter of the $who, who judges anew', async (one) => {
  const { begin, judge, newestOf, question, service, settle, tap, text } = await openPage(one.who);
  // The day on which clocks go back has 25 hours.
  const timestamp = Math.floor(Date.now() / 1000) - 1 - one.days * 25 * 3600;
  const lifeId = await begin(timestamp);
  const { length } = service.getCalfScores(lifeId);
  await judge(lifeId);
  expect(question()).toBe('General condition');
  await tap(...fine, 'Yes');
  await settle(() => text().includes('The farm has the result'));
  expect(newestOf(lifeId)?.timestamp).toBeGreaterThan(timestamp);
  expect(service.getCalfScores(lifeId)).toHaveLength(length + 1);
});

test('without a thermometer the other answers are saved, and the check goes on with the temperature', async () => {
  const { begin, judge, newestOf, question, settle, tap, text } = await openPage();
  const lifeId = await begin();
  const { timestamp } = newestOf(lifeId) ?? {};
  await judge(lifeId);
  await tap('Continue', 'Lies flat', 'Little', 'Calm', 'Clean');
  expect(question()).toBe('Temperature');
  await tap('Next');
  expect(text()).toContain('Temperature–');
  expect(text()).toContain('Level 2 is still open.');
  await tap('Yes');
  await settle(() => text().includes('The farm has the result'));
  expect(text()).toContain('Bad general condition');
  expect(newestOf(lifeId)).toMatchObject({ state: 'lvl1', points: 13, timestamp });
  await tap('All right');
  await judge(lifeId);
  expect(question()).toBe('Temperature');
  await tap('> 39.5', 'Yes');
  await settle(() => text().includes('The farm has the result'));
  expect(newestOf(lifeId)).toMatchObject({ state: 'lvl2', points: 15, timestamp });
});

test('a calf that lies flat needs somebody, however sound its lungs are', async () => {
  const { calf, judge, settle, stored, tap, text } = await openPage();
  await judge(calf());
  await tap('Attentive', 'Fast', 'Firm', 'Continue');
  await tap('Lies flat', 'Clear and dry', 'Calm', 'Clean', '> 39.5', 'Yes');
  await settle(() => text().includes('The farm has the result'));
  expect(text()).toContain('Bad general condition');
  expect(text()).toContain('Inform the farm manager');
  const { HealthScoreOverviews } = recordOf(stored().at(-1)?.['data']);
  expect(Object.values(recordOf(HealthScoreOverviews)).at(-1)).toMatchObject({ points: 14 });
});

test('a check that somebody else has completed is not opened again', async () => {
  const { begin, check, judge, question, text } = await openPage();
  const lifeId = await begin();
  await check(lifeId, undefined, '1');
  await judge(lifeId);
  expect(question()).toBe('General condition');
  expect(text()).toContain('Somebody else has completed');
});

const ill = ['Continue', 'Attentive', 'Little', 'Calm', 'Clean', '> 39.5', 'Yes'];

test.each([
  { theirs: '1', own: ['Save'], more: 0, points: 11 },
  { theirs: '1', own: ill, more: 1, points: 13 },
  { theirs: '3', own: ill, more: 1, points: 21 },
])('of what two people have found, the worst is the newest: $theirs, $own', async (one) => {
  const { begin, check, judge, newestOf, service, settle, tap, text } = await openPage();
  const lifeId = await begin();
  const { length } = service.getCalfScores(lifeId);
  await judge(lifeId);
  await check(lifeId, undefined, one.theirs);
  await tap(...one.own);
  await settle(() => text().includes('The farm has the result'));
  const states = service.getCalfScores(lifeId).map(({ state }) => state);
  expect(states).toHaveLength(length + one.more);
  expect(states.slice(0, 1 + one.more)).not.toContain('lvl1');
  expect(newestOf(lifeId)).toMatchObject({ points: one.points });
});

test('so it is when one of them is done before midnight, and the other one soon after', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 2, 9, 23, 30) });
  const { begin, check, judge, newestOf, service, settle, tap, text } = await openPage();
  const lifeId = await begin();
  await judge(lifeId);
  await check(lifeId, undefined, '3');
  service.renew();
  await settle(() => newestOf(lifeId)?.points === 21);
  vi.setSystemTime(new Date(2027, 2, 10, 0, 5));
  await tap(...ill);
  await settle(() => text().includes('The farm has the result'));
  expect(service.getCalfScores(lifeId, 2).map(({ points }) => points)).toEqual([21, 13]);
});

test('who may not go on sees the first level alone, and leaves the second one open', async () => {
  const { calf, element, judge, newestOf, settle, tap, text } = await openPage('helper');
  const lifeId = calf();
  await judge(lifeId);
  await tap('Dull', 'Calm', 'Firm');
  expect([...element.querySelectorAll('h3')].map((title) => title.textContent)).toContain(
    'Level 1',
  );
  expect(text()).not.toContain('Level 2');
  await tap('Yes');
  await settle(() => text().includes('The farm has the result'));
  expect(newestOf(lifeId)).toMatchObject({ state: 'lvl1', points: 4 });
});

test('a known calf whose tag is typed keeps its checks', async () => {
  const { calf, judge, service, settle, tagOf, tap, text, type } = await openPage();
  const chosen = calf();
  const typed = calf(chosen);
  const counts = () => [chosen, typed].map((lifeId) => service.getCalfScores(lifeId).length);
  const [ofChosen = 0, ofTyped = 0] = counts();
  await judge(chosen);
  await type(tagOf(typed).toLowerCase());
  await tap(...fine, 'Yes');
  await settle(() => text().includes('The farm has the result'));
  expect(counts()).toEqual([ofChosen, ofTyped + 1]);
});

test('another calf whose tag is typed begins anew, once its user gives the answers up', async () => {
  const screen = await openPage();
  const { begin, calf, element, judge, question, services, settle, tagOf, tap, text, type } =
    screen;
  const typed = await begin();
  const chosen = calf(typed);
  const reply = async (answer: unknown) => {
    const [dialog] = services.config.open_modals();
    if (!dialog) throw new Error('Nobody asks');
    services.config.closeModal(answer, dialog);
    await settle();
  };
  await judge(chosen);
  await tap('Dull');
  await type(tagOf(typed));
  await reply(undefined);
  await settle(() => field().value === tagOf(chosen));
  expect(element.querySelectorAll('.answered')).toHaveLength(1);
  await type(tagOf(typed));
  await reply(true);
  // As if it had been chosen in the list: what was begun with it goes on.
  await settle(() => text().includes('Go on with level 2?'));
  await type(tagOf(chosen));
  expect(services.config.open_modals()).toEqual([]);
  expect(question()).toBe('General condition');
  await tap('Attentive');
  expect(question()).toBe('Breathing');
});

test('without a calf the result is shown, and waits for the ear tag', async () => {
  const { calf, judge, newestOf, settle, stored, tagOf, tap, text, type } = await openPage();
  await judge();
  await tap('Attentive', 'Calm', 'Firm', 'Yes');
  expect(text()).toContain('Not saved');
  expect(stored()).toEqual([]);
  const lifeId = calf();
  await type(tagOf(lifeId).slice(3));
  expect(field().value).toBe(tagOf(lifeId));
  await tap('Save');
  await settle(() => text().includes('The farm has the result'));
  expect(newestOf(lifeId)).toMatchObject({ state: 'lvl2', points: 3 });
});

test('half an ear tag stores nothing, not even for the calf that was chosen before', async () => {
  const { calf, judge, stored, tap, text, type } = await openPage();
  await judge(calf());
  await type('DE 01');
  await tap(...fine);
  expect(text()).toContain('Without a complete ear tag');
  await tap('Yes');
  expect(text()).toContain('Not saved');
  expect(stored()).toEqual([]);
});

test.each([
  [38.4, '< 38.5 °C'],
  [38.5, '38.5 °C – 39.5°C'],
  [39.5, '38.5 °C – 39.5°C'],
  [39.6, '> 39.5 °C'],
])('a thermometer that reads %d answers "%s"', async (reading, answer) => {
  const { calf, fixture, judge, question, tap, text } = await openPage();
  const thermometer = TestBed.inject(BluetoothValues).temperatureReceived;
  await judge(calf());
  await tap('Dull', 'Calm', 'Firm', 'Continue', 'Attentive', 'Drinks everything');
  // Nobody asks for it yet.
  thermometer.next(reading);
  await fixture.whenStable();
  expect(question()).toBe('Navel');
  await tap('Dry');
  // The air of the barn.
  thermometer.next(22);
  await fixture.whenStable();
  expect(question()).toBe('Temperature');
  thermometer.next(reading);
  await fixture.whenStable();
  expect(text()).toContain(`Temperature${answer}`);
});
