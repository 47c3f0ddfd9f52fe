import { Component, inject, Injectable } from '@angular/core';
import { expect, test } from 'vitest';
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
  readonly visits = injectAsked(() => feeders.map((feeder) => get(visits, feeder)));
  readonly alarms = injectAsked(() => get(alarms));
  readonly library = inject(Library);
  private readonly ask = injectAsk();
  private readonly renewals = injectRenewals();

  hear(): Promise<boolean> | undefined {
    const hear = this.renewals();
    return hear && this.ask.together(hear);
  }
}

/** After an interruption, with nothing heard again yet. */
async function openPart(...mishaps: Farm['disturbance']['mishaps']) {
  const { farm, fixture, services, settle } = await openScreen(
    PartComponent,
    {},
    { user: 'farmer' },
  );
  const part = fixture.componentInstance;
  const asked = [part.visits, part.alarms, part.library.manuals];
  await settle(() => asked.every(({ hasData }) => hasData()));
  farm.disturbance.mishaps = mishaps;
  farm.hangUp();
  await settle(() => services.login.getOnlineState() === 'LOGGED_IN_ONLINE');
  return part;
}

test('whoever waits for renewed answers hears soon that one of several machines is silent', async () => {
  const part = await openPart({ cmd: visits, only: { feeder: feeders[1]?.feeder }, drop: true });
  expect(await part.hear()).toBe(false);
});

test('he waits for the others when the first one is refused', async () => {
  const part = await openPart({ cmd: visits, refuse: true }, { cmd: alarms, delay: 200 });
  expect(await part.hear()).toBe(true);
  expect(part.alarms.isWaiting()).toBe(false);
});

test('he does not wait for what no page shows', async () => {
  const part = await openPart({ cmd: manuals, drop: true });
  expect(await part.hear()).not.toBe(false);
});
