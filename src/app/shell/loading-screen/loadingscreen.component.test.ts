import { inputBinding, outputBinding, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { LoadingWord } from '../../core/window/dialogs';
import { Converters } from '../../core/format/converters';
import { DevicesService } from '../../core/store/devices-service';
import type { Missing, Silence } from '../../core/transport/missing-server';
import { LoadingscreenComponent } from './loadingscreen.component';

const state = signal<LoadingWord>('');
const token = signal<string | undefined>(undefined);
const current = signal(0);
const missing = signal<Missing | undefined>(undefined);
const unanswered = signal<Silence | undefined>(undefined);
let closed: unknown[];
let page: HTMLElement;

beforeEach(() => {
  vi.useFakeTimers();
  TestBed.configureTestingModule({
    providers: [
      {
        provide: Converters,
        useValue: {
          getLabel: (key: string) => key,
          getExtLabelByList: (text: readonly string[]) => text.join(' '),
        },
      },
      {
        provide: DevicesService,
        useValue: {
          getFeeder: () => undefined,
          getDevice: (id?: string) => id && { device_mac: id, device_name: 'Scale North' },
        },
      },
    ],
  });
  state.set('');
  closed = [];
  const fixture = TestBed.createComponent(LoadingscreenComponent, {
    bindings: [
      inputBinding('state', state),
      inputBinding('token', token),
      inputBinding('progress_bar_current', current),
      inputBinding('missing', missing),
      inputBinding('unanswered', unanswered),
      outputBinding('closeModal', (value) => closed.push(value)),
    ],
  });
  page = fixture.nativeElement as HTMLElement;
});
afterEach(() => vi.useRealTimers());

async function show(change: () => void, milliseconds = 20): Promise<string> {
  change();
  await vi.advanceTimersByTimeAsync(milliseconds);
  return page.textContent.trim().replace(/\s+/g, ' ');
}

test('blocks the window at once, and tells what it waits for only when the wait is long', async () => {
  expect(await show(() => state.set('LOADING'), 1900)).toBe('');
  expect(page.querySelector('.cover')).not.toBeNull();
  expect(await show(() => undefined, 200)).toBe('loading abort');

  // The request and its progress may change meanwhile.
  expect(await show(() => token.set('L2'))).toBe('loading abort');
  expect(await show(() => current.set(1))).toBe('loading abort');
  page.querySelector('button')?.click();
  expect(closed).toEqual(['L2']);

  await show(() => state.set('SUCCESS'));
  expect(page.querySelector('.cover')).toBeNull();
});

test('taking note of a failure gives no request up', async () => {
  token.set('L2');
  expect(await show(() => state.set('TIMEOUT'))).toBe('load_error ok');
  page.querySelector('button')?.click();
  expect(closed).toEqual([undefined]);
  expect(await show(() => missing.set('LOCAL'))).toBe(
    'farm_server_silent farm_server_silent_advice ok',
  );
  expect(await show(() => state.set('LOADING'), 3000)).toBe('loading abort');
});

const change: Silence = { message: { cmd: 'SET_A', pj: 'S' } };

test.each<[LoadingWord, Missing, Silence, string]>([
  ['TIMEOUT', 'MACHINE', change, 'not_answered Scale North change_unsure'],
  [
    'TIMEOUT',
    'MACHINE',
    { ...change, isMissing: true },
    'not_answered Scale North change_not_arrived',
  ],
  ['TIMEOUT', 'LOCAL', change, 'farm_server_silent change_unsure'],
  ['OFFLINE', 'CLOUD', change, 'cloud_silent change_unsent'],
  [
    'TIMEOUT',
    'MACHINE',
    { message: { cmd: 'GET_A' } },
    'not_answered farm_server machine_silent_advice',
  ],
])('%s: %s is silent about %o, and one reads how it stands', async (word, who, what, words) => {
  missing.set(who);
  unanswered.set(what);
  expect(await show(() => state.set(word))).toBe(`${words} ok`);
});
