import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Config } from '../../core/app/config';
import { LoginService } from '../../core/session/login-service';
import { DevicesService } from '../../core/store/devices-service';
import { fetchAhead } from './fetch-ahead';

const others = Array.from({ length: 20 }, (_, at) => `page-${at}`);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** An app whose login page has just opened. Each fetch takes 100 ms, while there is a network. */
function openApp() {
  const fetched: string[] = [];
  const network = { isThere: true };
  const code = (path: string) => ({
    path,
    load: async () => {
      await new Promise((resolve) => setTimeout(resolve, 100));
      if (!network.isThere) throw new TypeError('Failed to fetch');
      fetched.push(path);
    },
  });
  const onlineState = signal('LOGGED_OUT_ONLINE');
  const devices = signal({});
  const navigation = signal<object | null>(null);
  const current_page = ['app-calendar-page'];
  TestBed.configureTestingModule({
    providers: [
      { provide: Config, useValue: { current_page } },
      { provide: DevicesService, useValue: { areListed: () => Object.keys(devices()).length > 0 } },
      {
        provide: LoginService,
        useValue: { getOnlineState: onlineState, getUserLoggedIn: () => false },
      },
      {
        provide: Router,
        useValue: { lastSuccessfulNavigation: () => ({}), currentNavigation: navigation },
      },
    ],
  });
  const pages = ['app-home', ...others, 'app-calendar-page'].map(code);
  const rare = { ...code('app-controls'), audience: 'developer' };
  void TestBed.runInInjectionContext(() => fetchAhead([...pages, rare], [code('dialog')]));

  const pass = async (milliseconds: number) => {
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(milliseconds);
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(0);
  };
  const logIn = (farm: object) => {
    onlineState.set('LOGGED_IN_ONLINE');
    devices.set(farm);
  };
  return { fetched, network, navigation, pass, logIn };
}

test('before the login only the start page is fetched, the rest once the farm is on show', async () => {
  const { fetched, navigation, pass, logIn } = openApp();
  await pass(60_000);
  expect(fetched).toEqual(['app-home']);

  logIn({ feeder: {} });
  await pass(900);
  expect(fetched).toHaveLength(1);
  await pass(250);
  // Whoever loses the connection now goes on with the page that he has opened.
  expect(fetched[1]).toBe('app-calendar-page');

  navigation.set({});
  await pass(200);
  const whileAnotherOpens = fetched.length;
  await pass(5000);
  expect(fetched).toHaveLength(whileAnotherOpens);
  expect(fetched).not.toContain('dialog');

  navigation.set(null);
  await pass(1000);
  await pass(2000);
  expect(new Set(fetched)).toEqual(new Set(['app-home', 'app-calendar-page', ...others, 'dialog']));
});

test('nothing is fetched while somebody scrolls', async () => {
  const { fetched, pass, logIn } = openApp();
  logIn({ feeder: {} });
  const scrolling = setInterval(() => dispatchEvent(new Event('scroll')), 100);
  await pass(1000);
  await pass(20_000);
  expect(fetched).toEqual(['app-home']);
  clearInterval(scrolling);
  await pass(3000);
  expect(fetched).toContain('dialog');
});

test('a farm without machines has its pages too', async () => {
  const { fetched, pass, logIn } = openApp();
  logIn({});
  await pass(5000);
  expect(fetched).toEqual(['app-home']);
  await pass(5000);
  await pass(2000);
  expect(fetched).toContain('dialog');
});

test('what could not be fetched is tried again on the next page', async () => {
  const { fetched, network, navigation, pass, logIn } = openApp();
  await pass(1000);
  network.isThere = false;
  logIn({ feeder: {} });
  await pass(1000);
  await pass(60_000);
  expect(fetched).toEqual(['app-home']);

  network.isThere = true;
  navigation.set({});
  await pass(100);
  navigation.set(null);
  await pass(1000);
  await pass(2000);
  expect(fetched).toContain('app-calendar-page');
  expect(fetched).toContain('dialog');
});
