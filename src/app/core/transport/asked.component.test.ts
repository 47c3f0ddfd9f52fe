import { Component, inject, Injectable, signal } from '@angular/core';
import { expect, onTestFinished, test } from 'vitest';
import { Farm } from '../../../../farm/farm';
import { openScreen } from '../../testing/open-screen';
import { injectAsk, type Command } from './ask';
import { injectAsked, injectRenewals } from './asked';
import { saysNoError, type FeederAddress } from './protocol';

const [visits, alarms, manuals] = [
  'GET_VISIT_OVERVIEW',
  'GET_pvn4_alarm_settings',
  'SOP_GET_OVERVIEW',
];
const feeders: FeederAddress[] = new Farm().home.feeders.map(({ address }) => address).slice(0, 2);

const get = (cmd: string, feeder?: FeederAddress): Command => ({
  message: { cmd, ...feeder },
  isDone: saysNoError,
  timeout: 300,
});

/** Goes on being asked when no page shows it any more. */
@Injectable({ providedIn: 'root' })
class Library {
  readonly manuals = injectAsked(() => get(manuals));
}

@Component({ selector: 'app-test-part', template: '' })
class PartComponent {
  /** What a store tells, in which pages look up their machines. */
  readonly news = signal(0);
  readonly visits = injectAsked(() => {
    this.news();
    return feeders.map((feeder) => get(visits, feeder));
  });
  readonly alarms = injectAsked(() => get(alarms));
  readonly library = inject(Library);
  private readonly ask = injectAsk();
  private readonly renewals = injectRenewals();

  hear(): Promise<boolean> | undefined {
    const hear = this.renewals();
    return hear && this.ask.together(hear);
  }
}

async function openPart() {
  const screen = await openScreen(PartComponent, {}, { user: 'farmer' });
  const { farm, fixture, services, settle } = screen;
  const part = fixture.componentInstance;
  await settle(() => part.visits.data()?.length === feeders.length);
  await settle(() => part.alarms.hasData() && part.library.manuals.hasData());
  return {
    ...screen,
    part,
    /** Ends with nothing heard again yet. */
    interrupt: async (...mishaps: Farm['disturbance']['mishaps']) => {
      farm.disturbance.mishaps = mishaps;
      farm.hangUp();
      await settle(() => services.login.getOnlineState() === 'LOGGED_IN_ONLINE');
    },
  };
}

test('whoever waits for renewed answers hears soon that one of several machines is silent', async () => {
  const { interrupt, part } = await openPart();
  const telling = setInterval(() => part.news.update((count) => count + 1), 50);
  onTestFinished(() => clearInterval(telling));
  await interrupt({ cmd: visits, only: { feeder: feeders[1]?.feeder }, drop: true });
  expect(await part.hear()).toBe(false);
});

test('he waits for the others when the first one is refused', async () => {
  const { interrupt, part } = await openPart();
  await interrupt({ cmd: visits, refuse: true }, { cmd: alarms, delay: 200 });
  expect(await part.hear()).toBe(true);
  expect(part.alarms.isWaiting()).toBe(false);
});

test('he does not wait for what no page shows', async () => {
  const { interrupt, part } = await openPart();
  await interrupt({ cmd: manuals, drop: true });
  expect(await part.hear()).not.toBe(false);
});

test('of a machine that is off he has what it told last, and of the others what is new', async () => {
  const { farm, interrupt, part, services, settle } = await openPart();
  const before = part.visits.data();
  const mac = String(feeders[1]?.feeder);
  farm.disturbance.off = [mac];
  farm.advance(3600);
  await settle(() => services.devicesService.getFeeder(mac)?.last_state === 'OFFLINE');
  await interrupt();
  expect(await part.hear()).not.toBe(false);
  const now = part.visits.data();
  expect(now?.[0]).not.toEqual(before?.[0]);
  expect(now?.[1]).toEqual(before?.[1]);
});

@Component({ selector: 'app-test-list', template: '' })
class ListComponent {
  readonly visits = injectAsked(() =>
    new Farm().home.feeders
      .slice(0, 3)
      .map(({ address }, at) => ({ ...get(visits, address), read: () => at })),
  );
}

test('who does not answer again keeps his place in a list beside one that has never answered', async () => {
  const farm = new Farm();
  const silence = (...places: number[]) => {
    farm.disturbance.mishaps = places.map((at) => {
      return { cmd: visits, only: { feeder: farm.home.feeders[at]?.address.feeder }, drop: true };
    });
  };
  silence(2);
  const screen = await openScreen(ListComponent, {}, { user: 'farmer', farm });
  const { visits: list } = screen.fixture.componentInstance;
  await screen.settle(() => list.failure() !== undefined);
  silence(0, 2);
  list.again();
  await screen.settle(() => !list.isWaiting());
  expect(list.data()).toEqual([0, 1]);
});
