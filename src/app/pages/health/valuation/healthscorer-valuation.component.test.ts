import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { syncLifeIds } from '../../../areas/health/health-commands';
import { HealthscorerService } from '../../../areas/health/healthscorer-service';
import { overviewOf } from '../../../areas/health/points';
import { readDetail } from '../../../areas/health/valuation-readers';
import { BluetoothValues } from '../../../areas/accessories/bluetooth-values';
import { recordOf } from '../../../core/values';
import { openScreen } from '../../../testing/open-screen';
import { ContentHealthscorerComponent } from '../calves/content-healthscorer.component';

async function openPage(user = 'farmer') {
  const screen = await openScreen(ContentHealthscorerComponent, {}, { user });
  const { converters } = screen.services;
  const service = TestBed.inject(HealthscorerService);
  await screen.settle(() => service.calves().length > 3);
  const tagOf = (lifeId: string) =>
    String(converters.LOMToPrettyPrint(converters.convertLOM(lifeId, 'alpha2')));
  const newestOf = (lifeId: string) => service.getCalfScores(lifeId)[0];
  return {
    ...screen,
    service,
    tagOf,
    newestOf,
    /** The first calf whose newest check has come this far. */
    calf: (state: 'lvl1' | 'lvl2', not?: string) => {
      const found = service
        .calves()
        .find(({ lifeId }) => lifeId !== not && newestOf(lifeId)?.state === state);
      if (!found) throw new Error(`No calf with ${state}`);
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
    /** Somebody else goes on with the newest check of a calf, and finds nothing more. */
    complete: async (lifeId: string) => {
      const chosen = { selected: true };
      const detail = readDetail({
        timestamp: newestOf(lifeId)?.timestamp,
        level_1: {
          general_condition: { 1: chosen },
          excrement: { 1: chosen },
          respiration: { 2: chosen },
        },
        level_2: { respiration: { eyes: { 1: chosen }, nose: { 1: chosen } } },
      });
      if (!detail) throw new Error('No check');
      const { timestamp } = detail;
      const { message } = syncLifeIds({
        LifeId: lifeId,
        HealthScoreOverviews: { [timestamp]: overviewOf(detail, []) },
        HealthScoreDetails: { [timestamp]: detail },
      });
      await new Promise((resolve) => screen.services.wsHandler.sendWithResponse(message, resolve));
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
  await judge(calf('lvl2'));
  await tap(...fine, 'Yes');
  expect(text()).toContain('The demo saves nothing.');
  expect(text()).not.toContain('The farm has the result');
  expect(stored()).toEqual([]);
});

test('a check that was left after its first level goes on there, and stays the same one', async () => {
  const { calf, judge, newestOf, question, service, settle, tap, text } = await openPage();
  const lifeId = calf('lvl1');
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

test('a calf that lies flat needs somebody, however sound its lungs are', async () => {
  const { calf, judge, settle, stored, tap, text } = await openPage();
  await judge(calf('lvl2'));
  await tap('Attentive', 'Fast', 'Firm', 'Continue');
  await tap('Lies flat', 'Clear and dry', 'Calm', 'Clean', '> 39.5', 'Yes');
  await settle(() => text().includes('The farm has the result'));
  expect(text()).toContain('Bad general condition');
  expect(text()).toContain('Inform the farm manager');
  const { HealthScoreOverviews } = recordOf(stored().at(-1)?.['data']);
  expect(Object.values(recordOf(HealthScoreOverviews)).at(-1)).toMatchObject({ points: 14 });
});

test('a check that somebody else has completed is not opened again', async () => {
  const { calf, complete, judge, question, text } = await openPage();
  const lifeId = calf('lvl1');
  await complete(lifeId);
  await judge(lifeId);
  expect(question()).toBe('General condition');
  expect(text()).toContain('Somebody else has completed');
});

test.each([
  { answers: ['Save'], more: 0 },
  { answers: ['Continue', 'Attentive', 'Little', 'Calm', 'Clean', '> 39.5', 'Yes'], more: 1 },
])('what somebody else completes meanwhile stays beside $answers', async ({ answers, more }) => {
  const { calf, complete, judge, service, settle, tap, text } = await openPage();
  const lifeId = calf('lvl1');
  const { length } = service.getCalfScores(lifeId);
  await judge(lifeId);
  await complete(lifeId);
  await tap(...answers);
  await settle(() => text().includes('The farm has the result'));
  const states = service.getCalfScores(lifeId).map(({ state }) => state);
  expect(states).toHaveLength(length + more);
  expect(states.slice(0, 1 + more)).not.toContain('lvl1');
});

test('who may not go on sees the first level alone, and leaves the second one open', async () => {
  const { calf, element, judge, newestOf, settle, tap, text } = await openPage('helper');
  const lifeId = calf('lvl2');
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
  const chosen = calf('lvl2');
  const typed = calf('lvl2', chosen);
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
  const { calf, element, judge, question, services, settle, tagOf, tap, text, type } = screen;
  const [chosen, typed] = [calf('lvl2'), calf('lvl1')];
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
  const lifeId = calf('lvl2');
  await type(tagOf(lifeId).slice(3));
  expect(field().value).toBe(tagOf(lifeId));
  await tap('Save');
  await settle(() => text().includes('The farm has the result'));
  expect(newestOf(lifeId)).toMatchObject({ state: 'lvl2', points: 3 });
});

test('half an ear tag stores nothing, not even for the calf that was chosen before', async () => {
  const { calf, judge, stored, tap, text, type } = await openPage();
  await judge(calf('lvl2'));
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
  await judge(calf('lvl2'));
  await tap('Dull', 'Calm', 'Firm', 'Continue', 'Attentive', 'Drinks everything');
  // Nobody asks for it yet.
  thermometer.next(reading);
  await fixture.whenStable();
  expect(question()).toBe('Navel');
  await tap('Dry');
  thermometer.next(reading);
  await fixture.whenStable();
  expect(text()).toContain(`Temperature${answer}`);
});
