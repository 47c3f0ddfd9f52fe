// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { browserPlatform } from './browser';

/** What the native side answers to each method; to all others nothing. */
const answers: Record<string, unknown> = {
  'Network.getStatus': { connected: true, connectionType: 'cellular' },
  'Filesystem.writeFile': { uri: 'file:///folder/ab.csv' },
  'PushNotifications.requestPermissions': { receive: 'granted' },
};
const plugins = {
  BluetoothLe: ['requestLEScan', 'connect', 'startNotifications'],
  Filesystem: ['writeFile'],
  FileOpener: ['open'],
  SaveFileDialogPlugin: ['saveFile'],
  Network: ['getStatus'],
  PushNotifications: ['requestPermissions', 'register'],
};
const thermometer = '00002a1c-0000-1000-8000-00805f9b34fb';
const calls: [string, unknown][] = [];
const listeners = new Map<string, (data: unknown) => void>();

// The bridge that the native web view puts there before the page loads.
vi.stubGlobal('Capacitor', {
  PluginHeaders: Object.entries(plugins).map(([name, methods]) => ({
    name,
    methods: [{ name: 'addListener' }, ...methods.map((name) => ({ name, rtype: 'promise' }))],
  })),
  nativePromise: (plugin: string, method: string, options: unknown) => {
    calls.push([`${plugin}.${method}`, options]);
    return Promise.resolve(answers[`${plugin}.${method}`]);
  },
  nativeCallback: (
    plugin: string,
    _: string,
    { eventName }: { eventName: string },
    callback: (data: unknown) => void,
  ) => {
    listeners.set(`${plugin}.${eventName}`, callback);
    return Promise.resolve('1');
  },
});
const { phonePlatform } = await import('./phone');

function phone(kind: 'android' | 'ios') {
  vi.stubGlobal('androidBridge', kind === 'android' ? {} : undefined);
  vi.stubGlobal('webkit', { messageHandlers: { bridge: {} } });
  return phonePlatform(browserPlatform());
}

beforeEach(() => void (calls.length = 0));
afterEach(() => void vi.unstubAllGlobals());

test.each([
  [
    'android',
    'CACHE',
    ['SaveFileDialogPlugin.saveFile', { file_name: 'ab.csv', mime_type: 'text/csv' }],
  ],
  [
    'ios',
    'DOCUMENTS',
    ['FileOpener.open', { filePath: 'file:///folder/ab.csv', contentType: 'text/csv' }],
  ],
] as const)(
  '%s keeps a file in its folder and hands it to the user',
  async (kind, directory, handed) => {
    const platform = phone(kind);
    expect(platform.kind).toBe(kind);
    await platform.files.offer('a:b?.csv', new Blob(['1;2'], { type: 'text/csv' }));
    expect(calls).toEqual([
      ['Filesystem.writeFile', { path: 'ab.csv', data: btoa('1;2'), directory }],
      handed,
    ]);
  },
);

test('mobile data of any generation can carry the app', async () => {
  expect(await phone('android').network.connectionType()).toBe('4g');
});

test('the answer of the push service arrives, whichever it is', async () => {
  const { push } = phone('android');
  const [registered, failed] = [vi.fn(), vi.fn()];
  expect(await push.requestPermission()).toBe(true);
  await push.register(registered, failed);
  expect(calls.at(-1)?.[0]).toBe('PushNotifications.register');
  listeners.get('PushNotifications.registration')?.({ value: 'token' });
  expect(registered).toHaveBeenCalledExactlyOnceWith('token');
  listeners.get('PushNotifications.registrationError')?.({ error: 'none' });
  expect(failed).toHaveBeenCalledOnce();
});

test('accessories are seen, send their data and are lost', async () => {
  const { bluetooth } = phone('android');
  const [seen, told, lost] = [vi.fn(), vi.fn(), vi.fn()];
  await bluetooth?.startScan(seen);
  expect(calls.at(-1)).toEqual([
    'BluetoothLe.requestLEScan',
    { allowDuplicates: true, scanMode: 0 },
  ]);
  const say = (event: string, data: unknown) => listeners.get(`BluetoothLe.${event}`)?.(data);
  say('onScanResult', { device: { deviceId: 'a' }, localName: 'Thermometer', rssi: -50 });
  expect(seen).toHaveBeenCalledWith({ deviceId: 'a', name: 'Thermometer', uuids: [], rssi: -50 });
  await bluetooth?.connect('a', lost);
  const [service, characteristic] = [`${'0'.repeat(8)}-0000-1000-8000-00805f9b34fb`, thermometer];
  await bluetooth?.startNotifications('a', service, characteristic, told);
  say(`notification|a|${service}|${characteristic}`, { value: '006d01' });
  expect((told.mock.lastCall?.[0] as DataView).getInt16(1, true)).toBe(365);
  say('disconnected|a', {});
  expect(lost).toHaveBeenCalledOnce();
});
