import { Component, signal } from '@angular/core';
import { expect, onTestFinished, test, vi } from 'vitest';
import { openScreen } from '../../testing/open-screen';
import { DisplaySession } from './display-session';

@Component({ selector: 'app-test-page', template: '' })
class PageComponent {
  readonly mac = signal<string | undefined>(undefined);
  readonly sharesLosses = signal(false);
  readonly session = new DisplaySession(this.mac, this.sharesLosses);
}

async function openPage() {
  const screen = await openScreen(PageComponent, {}, { user: 'farmer' });
  const { farm, fixture, settle } = screen;
  const { mac, session, sharesLosses } = fixture.componentInstance;
  const macs = screen.services.devicesService.getDvxDevices().map(({ device_mac }) => device_mac);
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  return {
    farm,
    macs,
    services: screen.services,
    session,
    settle,
    sharesLosses,
    pass: (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds),
    choose: (index?: number) => {
      mac.set(index === undefined ? undefined : macs[index]);
      fixture.detectChanges();
    },
    /** The machines whose displays were asked for, by their place in the list. */
    asked: () =>
      farm
        .heard()
        .filter(({ cmd }) => cmd === 'REQUEST_VNC_TOKEN')
        .map(({ device_mac }) => macs.indexOf(String(device_mac))),
  };
}

test('only the machine on which a choice rests is asked, and one that has gone is not', async () => {
  const { asked, choose, pass, session } = await openPage();
  choose(0);
  await pass(300);
  choose(1);
  await pass(600);
  expect(asked()).toEqual([1]);
  expect(session.tokens()).toBeDefined();

  choose(2);
  expect(session.tokens()).toBeUndefined();
  await pass(300);
  choose();
  await pass(1000);
  expect(asked()).toEqual([1]);
});

test('an answer for the machine that was left opens nothing', async () => {
  const { choose, farm, macs, pass, session } = await openPage();
  const only = { device_mac: macs[0] };
  farm.disturbance.mishaps = [{ cmd: 'REQUEST_VNC_TOKEN', only, delay: 2000 }];
  choose(0);
  await pass(1000);
  choose(1);
  await pass(1000);
  const tokens = session.tokens();
  await pass(2000);
  expect(tokens).toBeDefined();
  expect(session.tokens()).toBe(tokens);
});

test('after the fifth loss the user decides, and each loss counts once', async () => {
  const { asked, choose, pass, session } = await openPage();
  choose(0);
  await pass(600);
  for (let losses = 1; losses < 5; losses++) {
    session.lost();
    session.lost();
    await pass(1400);
    expect(asked()).toHaveLength(losses);
    await pass(200);
    expect(asked()).toHaveLength(losses + 1);
    expect(session.isUnsteady()).toBe(losses > 1);
  }
  session.lost();
  await pass(5000);
  expect(asked()).toHaveLength(5);
  expect(session.end()).toBe('broken');
  session.again();
  await pass(100);
  expect(session.tokens()).toBeDefined();
});

test.each([
  [false, 2],
  [true, 1],
])('if losses are shared (%s), the next machine gets %i tries', async (isShared, tries) => {
  const { asked, choose, pass, session, sharesLosses } = await openPage();
  sharesLosses.set(isShared);
  choose(0);
  for (let losses = 0; losses < 5; losses++) {
    await pass(1600);
    session.lost();
  }
  choose(1);
  await pass(600);
  session.lost();
  await pass(1600);
  expect(asked().filter((index) => index === 1)).toHaveLength(tries);
});

test('a renewed login forgets no loss that the machines share', async () => {
  const { choose, farm, pass, services, session, settle, sharesLosses } = await openPage();
  sharesLosses.set(true);
  choose(0);
  for (let losses = 0; losses < 4; losses++) {
    await pass(1600);
    session.lost();
  }
  await pass(1600);
  vi.useRealTimers();
  const login = services.login.getUserLogin();
  farm.disturbance.mishaps = [{ cmd: 'RECONNECT', refuse: { message: 'DENIED' } }];
  farm.hangUp();
  await settle(() => services.login.getUserLogin() !== login);
  session.lost();
  expect(session.end()).toBe('broken');
});

test('a refusal and a silence are told, and the next connection to the farm brings a new try', async () => {
  const { choose, farm, pass, session, settle } = await openPage();
  const cmd = 'REQUEST_VNC_TOKEN';
  farm.disturbance.mishaps = [{ cmd, refuse: { message: 'DENIED' } }];
  choose(0);
  await pass(600);
  expect(session.failure()).toMatchObject({ state: 'refused', word: 'DENIED' });
  farm.disturbance.mishaps = [{ cmd, drop: true }];
  session.again();
  await pass(21_000);
  expect(session.failure()).toMatchObject({ state: 'timeout' });

  vi.useRealTimers();
  farm.disturbance.mishaps = [];
  farm.hangUp();
  await settle(() => session.tokens() !== undefined);
});
