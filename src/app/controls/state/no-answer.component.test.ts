import { Component, signal } from '@angular/core';
import { expect, test } from 'vitest';
import { Farm } from '../../../../farm/farm';
import type { Command } from '../../core/transport/ask';
import { injectAsked } from '../../core/transport/asked';
import { saysNoError, type FeederAddress } from '../../core/transport/protocol';
import { openScreen } from '../../testing/open-screen';
import { NoAnswerComponent } from './no-answer.component';

const cmd = 'GET_VISIT_OVERVIEW';

/** Answered with whose visits they are. */
const getVisits = (feeder: FeederAddress): Command<string> => ({
  message: { cmd, ...feeder },
  isDone: saysNoError,
  read: (_, reply) => `[${reply.feeder}]`,
  timeout: 1000,
});

@Component({
  selector: 'app-test-part',
  imports: [NoAnswerComponent],
  template: `
    <app-no-answer [to]="visits" />
    @if (visits.data(); as data) {
      Visits: {{ data }}
    }
  `,
})
class PartComponent {
  readonly feeders = signal<readonly FeederAddress[]>([]);
  readonly visits = injectAsked(() => this.feeders().map(getVisits), {
    told: { EVENT_VISIT_OVERVIEW_current: (visits, { data }) => [...visits, String(data)] },
  });
}

async function openPart(mishap?: Farm['disturbance']['mishaps'][number]) {
  const farm = new Farm();
  const [one, other]: FeederAddress[] = farm.home.feeders.map(({ address }) => address);
  if (!one || !other) throw new Error('The farm has too few feeders.');
  if (mishap) farm.disturbance.mishaps = [mishap];
  const screen = await openScreen(PartComponent, {}, { user: 'farmer', farm });
  const { fixture, settle, text } = screen;
  const turnTo = (...feeders: FeederAddress[]) => fixture.componentInstance.feeders.set(feeders);
  turnTo(one);
  return {
    ...screen,
    one,
    other,
    turnTo,
    asked: () => farm.heard().filter((message) => message['cmd'] === cmd).length,
    reads: (...parts: string[]) => settle(() => parts.every((part) => text().includes(part))),
  };
}

test.each([
  [{ refuse: { message: 'DENIED' } }, ['Drovik 1 has refused this', 'You have no right']],
  [{ refuse: { message: 'BUSY' } }, ['Drovik 1 has refused this', 'answers “BUSY”']],
  [{ drop: true as const }, ['Drovik 1 does not answer']],
])('a question that meets %j can be asked again', async (mishap, words) => {
  const { one, reads, tap } = await openPart({ cmd, nth: 1, ...mishap });
  await reads(...words);
  await tap('Try again');
  await reads(`Visits: [${one.feeder}]`);
});

test('another machine empties the part at once, and late answers about the last one are dropped', async () => {
  const { farm, fixture, one, other, reads, settle, text, turnTo } = await openPart();
  await reads(`[${one.feeder}]`);
  farm.disturbance.mishaps = [
    { cmd, only: { feeder: one.feeder }, delay: 200 },
    { cmd, only: { feeder: other.feeder }, delay: 100 },
  ];
  fixture.componentInstance.visits.again();
  turnTo(other);
  await settle();
  expect(text()).not.toContain('Visits');
  await reads(`[${other.feeder}]`);
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(text()).toBe(`Visits: [${other.feeder}]`);
});

test('an answer stays when no newer one comes, with its time', async () => {
  const { farm, fixture, one, reads } = await openPart();
  await reads(`[${one.feeder}]`);
  farm.disturbance.drop = [cmd];
  fixture.componentInstance.visits.again();
  await reads('As of', 'Drovik 1 does not answer', `[${one.feeder}]`);
});

test('it is asked anew after an interruption, and not for every list of machines', async () => {
  const { asked, farm, one, reads, services, settle } = await openPart();
  await reads(`[${one.feeder}]`);
  services.wsHandler.send({ cmd: 'GET_DEVICES' });
  await settle();
  expect(asked()).toBe(1);
  farm.hangUp();
  await settle(() => asked() === 2);
  // A machine that was switched off has told nothing meanwhile either.
  farm.disturbance.off = [one.feeder ?? ''];
  farm.advance(1);
  await settle(() => services.devicesService.getFeeder(one.feeder)?.last_state === 'OFFLINE');
  expect(asked()).toBe(2);
  farm.disturbance.off = [];
  farm.advance(1);
  await settle(() => asked() === 3);
});

test('it is asked anew also after an interruption that is over before the page is drawn', async () => {
  const { asked, one, reads, services, settle } = await openPart();
  await reads(`[${one.feeder}]`);
  services.wsHandler.networkChanged(false);
  services.wsHandler.networkChanged(true);
  await settle(() => asked() === 2);
});

test('what machines tell is laid over the answer, also over one that comes later', async () => {
  const { asked, farm, one, reads, settle } = await openPart({ cmd, delay: 500 });
  await settle(() => asked() === 1);
  const tell = (data: string) =>
    farm.say(JSON.stringify({ event_type: 'EVENT_VISIT_OVERVIEW_current', data }));
  tell('early');
  await reads(`[${one.feeder}],early`);
  tell('late');
  await reads(`[${one.feeder}],early,late`);
});

test('of several machines those that answer are shown, and the silent one is named', async () => {
  const { one, other, reads, turnTo } = await openPart();
  await reads(`[${one.feeder}]`);
  turnTo({ ...one, feeder: 'nobody' }, other);
  await reads('As of', 'does not answer', `[${other.feeder}]`);
});

test('a machine that always answers after the time-out is heard all the same', async () => {
  const { asked, farm, fixture, one, other, reads, text, turnTo } = await openPart({
    cmd,
    delay: 2500,
  });
  await reads('Drovik 1 does not answer');
  await reads(`Visits: [${one.feeder}]`);
  expect(text()).not.toContain('does not answer');
  expect(asked()).toBe(1);

  // By now the page asks something else.
  fixture.componentInstance.visits.again();
  await reads('As of');
  farm.disturbance.mishaps = [];
  turnTo(other);
  await reads(`[${other.feeder}]`);
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(text()).toBe(`Visits: [${other.feeder}]`);
});
