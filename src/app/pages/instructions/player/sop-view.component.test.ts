import { expect, test, vi } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { logIn } from '../../../../../farm/test-app';
import { newGroup, newQuestion, newSop, newStep } from '../../../areas/instructions/sop-births';
import { SopLibrary } from '../../../areas/instructions/sop-library';
import type {
  Sop,
  SopAction,
  SopComponent,
  SopStep,
} from '../../../areas/instructions/sop-records';
import { SopService } from '../../../areas/instructions/sop-service';
import { sopToSendPacket } from '../../../areas/instructions/sop-tree';
import { OpenCards } from '../../../shell/card/open-cards';
import { lookAt } from '../../../testing/fake-layout';
import { openScreen } from '../../../testing/open-screen';
import { SopViewComponent } from './sop-view.component';

const step = (title: string, ...components: SopComponent[]): SopStep =>
  Object.assign(newStep({}), { id: title, title, components });

const question = (title: string, buttons: Record<string, SopAction>): SopStep =>
  Object.assign(newQuestion({}), {
    id: title,
    title,
    required: true,
    interactions: Object.entries(buttons).map(([text, action]) => ({
      type: 'INTERACTION_PART' as const,
      text,
      class: 'btn btn-primary',
      action,
    })),
  });

function manual(): Sop {
  const sop = newSop({});
  const group = (title: string, ...steps: SopStep[]) =>
    Object.assign(newGroup(sop.id), { id: title, title, steps });
  const groups = [
    group(
      'First milk',
      step('Warm the milk', { id: 'c', type: 'TEXT', text: 'To 39 °C.' }),
      question('Does it drink?', {
        Yes: { type: 'EXCLUDE', to: 'By tube' },
        Cold: { type: 'REPEAT', from: 'Warm the milk' },
      }),
    ),
    group('By tube', step('Insert it slowly')),
    group('Navel', step('Dip it')),
  ];
  const last_word = Object.assign(step('Done'), { special: 'Last_Word' as const });
  return Object.assign(sop, { title: 'Newborn calf', initial: [step('Why')], groups, last_word });
}

/** Somebody releases it on another device. */
async function release(farm: Farm, sop: Sop) {
  const { sop_preview, parts } = sopToSendPacket(sop);
  const data = { sop_preview, parts: parts.map((part) => ({ ...part, state: 'NEW' })) };
  await (await logIn(farm)).ask({ cmd: 'SOP_SAVE', data });
}

async function open(inputs: Record<string, unknown>, farm = new Farm()) {
  farm.disturbance.mishaps = [{ cmd: 'SOP_GET', delay: 200 }];
  const screen = await openScreen(
    SopViewComponent,
    { sop: manual(), ...inputs },
    { user: 'farmer', farm },
  );
  const { injector } = screen.fixture.componentRef;
  const service = injector.get(SopService);
  service.open('newborn');
  const cards = () => [...screen.element.querySelectorAll<HTMLElement>('app-sop-view-step')];
  return Object.assign(screen, {
    service,
    library: injector.get(SopLibrary),
    isLeaving: () => injector.get(OpenCards).cards().length > 0,
    titles: () => cards().map((card) => card.querySelector('h3')?.textContent),
    look: async (title: string) => {
      const card = cards().findLast((card) => card.textContent.includes(title));
      if (card) lookAt(card);
      await screen.settle();
    },
    /** On the last card that asks. */
    answer: async (text: string) => {
      const buttons = screen.element.querySelectorAll<HTMLElement>('.answers button');
      [...buttons].findLast(({ textContent }) => textContent.trim() === text)?.click();
      await screen.settle();
    },
    /** By the arrows of the card with this title. */
    next: async (title: string) => {
      const card = cards().findLast((card) => card.textContent.includes(title));
      card?.querySelector<HTMLElement>('[aria-label=Next]')?.click();
      await screen.settle();
    },
    /** The name of the step at which the line stands. */
    at: () => screen.find('rangeSlider input').getAttribute('aria-valuetext'),
  });
}

test('a worker answers: what he need not do is gone, what he must do again comes again', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const { titles, answer, look, at } = await open({ mobile: true });
  expect(titles()).toEqual(['Why', 'Warm the milk', 'Does it drink?']);
  expect(document.activeElement?.textContent).toContain('Why');
  await look('Does it drink?');
  vi.advanceTimersByTime(1000);
  await answer('Cold');
  // A wet thumb has touched twice, and there is a question again under it.
  await answer('Cold');
  expect(titles().slice(2)).toEqual(['Does it drink?', 'Warm the milk', 'Does it drink?']);
  expect(at()).toBe('Warm the milk');
  vi.advanceTimersByTime(1000);
  await look('Does it drink?');
  await answer('Yes');
  expect(titles()).toEqual(['Why', 'Warm the milk', 'Warm the milk', 'Dip it', 'Done']);
  expect(at()).toBe('Dip it');
  vi.useRealTimers();
});

test('the second tap of a wet thumb leads no further, whatever is under it', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const { next, answer, at, titles } = await open({ mobile: true });
  // It has tapped twice on the button that opens the manual.
  await next('Why');
  expect(at()).toBe('Why');
  vi.advanceTimersByTime(1000);
  await next('Why');
  await next('Warm the milk');
  expect(at()).toBe('Warm the milk');
  vi.advanceTimersByTime(1000);
  await next('Warm the milk');
  await answer('Yes');
  expect(at()).toBe('Does it drink?');
  expect(titles()).toContain('Does it drink?');
  vi.useRealTimers();
});

test('a step is read when somebody has stayed with it', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const { look, element } = await open({ mobile: true });
  const read = () => element.querySelectorAll('.seen:not(.later)').length;
  await look('Why');
  vi.advanceTimersByTime(900);
  await look('Warm the milk');
  expect(read()).toBe(0);
  vi.advanceTimersByTime(1000);
  await look('Does it drink?');
  expect(read()).toBe(1);
  vi.useRealTimers();
});

test('on a laptop the closing step leads back to the list, unless one stays', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const { look, tap, isLeaving, service, settle } = await open({ mobile: false });
  vi.advanceTimersByTime(1000);
  // The last step that shows is not the end while a question is open.
  await look('Does it drink?');
  expect(isLeaving()).toBe(false);
  await tap('Yes');
  expect(isLeaving()).toBe(false);
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  await look('Done');
  expect(isLeaving()).toBe(true);
  document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
  vi.advanceTimersByTime(9000);
  await settle();
  expect([isLeaving(), service.current()]).toEqual([false, 'view']);

  await look('Dip it');
  await look('Done');
  vi.advanceTimersByTime(4900);
  expect(service.current()).toBe('view');
  vi.advanceTimersByTime(100);
  expect(service.current()).toBe('overview');
  vi.useRealTimers();
});

test('on a phone one pushes on at the end for a moment; a touch that goes back does nothing', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const { look, tap, isLeaving, find, settle } = await open({ mobile: true });
  vi.advanceTimersByTime(1000);
  await tap('Yes');
  await look('Done');
  const touch = (type: string, clientX = 0) =>
    find('.track').dispatchEvent(
      Object.assign(new Event(type), { touches: [{ clientX, clientY: 0 }] }),
    );
  async function push(from: number, to: number, time: number) {
    touch('touchstart', from);
    touch('touchmove', from);
    vi.advanceTimersByTime(time);
    touch('touchmove', to);
    touch('touchend');
    await settle();
    return isLeaving();
  }
  expect(await push(100, 300, 400)).toBe(false);
  expect(await push(300, 100, 100)).toBe(false);
  expect(await push(300, 100, 300)).toBe(true);
  vi.useRealTimers();
});

test('the preview shows everything, and its buttons do nothing', async () => {
  const { titles, tap, look, isLeaving } = await open({ mobile: false, preview: true });
  expect(titles()).toHaveLength(6);
  await tap('Yes');
  expect(titles()).toHaveLength(6);
  await look('Done');
  expect(isLeaving()).toBe(false);
});

test('a manual that cannot be had leads back to the list, which says why', async () => {
  const { service, settle, library } = await open({ sop: undefined, id: 'gone' });
  await settle(() => service.current() === 'overview');
  expect(library.error_in_view()).toEqual({ text: 'cannot_get_sop', code: 404 });
});

test('a manual in which nothing is to be done says so, and does not just close', async () => {
  const farm = new Farm();
  const sop = newSop({ creator_id: 1, creator_farm_id: 1 });
  await release(farm, sop);
  const { service, settle, library } = await open({ sop: undefined, id: sop.id }, farm);
  await settle(() => service.current() === 'overview');
  expect(library.error_in_view()?.text).toBe('missing_properties');
});

test('whoever did not wait for a manual stays with the one that he has opened since', async () => {
  const { fixture, service, library } = await open({ sop: undefined, id: 'gone' });
  fixture.destroy();
  // Asked later, and answered later.
  await library.get('newborn');
  expect(service.current()).toBe('view');
});

test('whoever follows a manual reads that it was corrected meanwhile, and opens it anew', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  const farm = new Farm();
  const sop = { ...manual(), creator_id: 1, creator_farm_id: 1 };
  await release(farm, sop);
  const { settle, titles, text, tap, next, at } = await open({ sop: undefined, id: sop.id }, farm);
  await settle(() => titles().length > 0);
  await vi.advanceTimersByTimeAsync(1000);
  await next('Why');
  const fetched = () => farm.heard().filter(({ cmd }) => cmd === 'SOP_GET').length;
  const before = fetched();
  await vi.advanceTimersByTimeAsync(60_000);
  // The list tells whether there is a newer one.
  expect(fetched()).toBe(before);
  const initial = [{ ...step('Wash your hands'), id: 'Why' }];
  await release(farm, { ...sop, initial, creation_date: 1_900_000_000 });
  expect(text()).not.toContain('newer version');
  await vi.advanceTimersByTimeAsync(60_000);
  await settle(() => text().includes('There is a newer version'));
  expect(at()).toBe('Warm the milk');

  await tap('Open');
  await settle(() => titles().includes('Wash your hands'));
  expect(at()).toBe('Wash your hands');
  expect(text()).not.toContain('newer version');
  vi.useRealTimers();
});
