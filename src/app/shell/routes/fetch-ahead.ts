/**
 * Fetches code before anybody wants it: until somebody has logged in that of the start page, and the
 * rest once the farm is on show. So all pages open at once, and without a connection too.
 */
import { computed, inject, type Signal } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { filter, firstValueFrom } from 'rxjs';
import { Config } from '../../core/app/config';
import { lasting } from '../../core/app/lasting';
import { LoginService } from '../../core/session/login-service';
import { DevicesService } from '../../core/store/devices-service';
import { startPage } from './pages';

/** Of a page or a dialog. */
interface Code {
  load: () => unknown;
  /** What it fetches itself once it is open. */
  parts?: () => readonly Promise<unknown>[];
  path?: string;
  audience?: string;
}

/** Milliseconds in which also a slow phone draws the page that it opened, or what it was told. */
const untilDrawn = 1000;
/** Milliseconds after which a farm that has named no machine has none. */
const untilEmpty = 10_000;
/** Milliseconds after which somebody who scrolled, typed or pressed something looks at it. */
const untilLooking = 500;
/** How many pages are fetched at once. */
const few = 5;

/** Called where Angular injects. */
export async function fetchAhead(pages: readonly Code[], dialogs: readonly Code[]): Promise<void> {
  const config = inject(Config);
  const devices = inject(DevicesService);
  const login = inject(LoginService);
  const router = inject(Router);

  const isOpen = computed(() => !!router.lastSuccessfulNavigation() && !router.currentNavigation());
  const isOnline = computed(() => login.getOnlineState() === 'LOGGED_IN_ONLINE');
  const isEmpty = lasting(isOnline, untilEmpty);
  const hasFarm = () => isEmpty() || devices.areListed();
  const isQuiet = lasting(() => isOnline() && isOpen() && hasFarm(), untilDrawn);
  const [opened, quiet] = [whenever(isOpen), whenever(isQuiet)];

  await opened(true);
  await idle();
  const first = pages.find(({ path }) => path === startPage);
  if (first && !login.getUserLoggedIn()) await isFetched(first);

  const hands = watchHands();
  const isOnShow = ({ path }: Code) => path === config.current_page.join('/');
  const missing = [...pages.filter(({ audience }) => audience !== 'developer'), ...dialogs];
  while (missing.length > 0) {
    do {
      await quiet(true);
      await hands.rest();
    } while (!isQuiet());
    await idle();
    // Whoever is about to lose the connection will go on with the page that he has opened.
    missing.sort((a, b) => Number(isOnShow(b)) - Number(isOnShow(a)));
    const next = missing.splice(0, few);
    const fetched = await Promise.all(next.map(isFetched));
    const failed = next.filter((_, at) => !fetched[at]);
    missing.push(...failed);
    // They are tried again on another page, or after the interruption.
    if (failed.length > 0) await quiet(false);
  }
  hands.forget();
}

async function isFetched({ load, parts }: Code): Promise<boolean> {
  try {
    await load();
    await Promise.all(parts?.() ?? []);
    return true;
  } catch {
    return false;
  }
}

/** Waits until a signal has a value; not at all when it has it already. */
function whenever(state: Signal<boolean>): (value: boolean) => Promise<boolean> {
  const states = toObservable(state);
  return (value) => firstValueFrom(states.pipe(filter((now) => now === value)));
}

/** New code would make what moves under the hand stumble. */
function watchHands() {
  let last = -Infinity;
  const listening = new AbortController();
  const options = { capture: true, passive: true, signal: listening.signal };
  for (const move of ['keydown', 'pointerdown', 'pointermove', 'scroll', 'touchmove', 'wheel']) {
    addEventListener(move, () => (last = performance.now()), options);
  }
  const left = () => last + untilLooking - performance.now();
  return {
    rest: async () => {
      while (left() > 0) await new Promise((resolve) => setTimeout(resolve, left()));
    },
    forget: () => listening.abort(),
  };
}

/** The browser has nothing to do. Safari does not tell. */
const idle = () =>
  new Promise<void>((resolve) => {
    const whenIdle = globalThis.requestIdleCallback ?? setTimeout;
    whenIdle(() => resolve());
  });
