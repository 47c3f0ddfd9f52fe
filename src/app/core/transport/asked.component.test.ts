import { Component } from '@angular/core';
import { expect, test } from 'vitest';
import { Farm } from '../../../../farm/farm';
import { openScreen } from '../../testing/open-screen';
import { injectAsk, type Command } from './ask';
import { injectAsked, injectRenewals } from './asked';
import { saysNoError, type FeederAddress } from './protocol';

const [visits, alarms] = ['GET_VISIT_OVERVIEW', 'GET_pvn4_alarm_settings'];
const feeders: FeederAddress[] = new Farm().home.feeders.map(({ address }) => address).slice(0, 2);

const get = (cmd: string, feeder?: FeederAddress): Command => ({
  message: { cmd, ...feeder },
  isDone: saysNoError,
  timeout: 300,
});

@Component({ selector: 'app-test-part', template: '' })
class PartComponent {
  readonly visits = injectAsked(() => feeders.map((feeder) => get(visits, feeder)));
  readonly alarms = injectAsked(() => get(alarms));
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
  await settle(() => part.visits.hasData() && part.alarms.hasData());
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
