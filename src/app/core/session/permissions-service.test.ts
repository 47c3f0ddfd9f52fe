import { describe, expect, test, vi } from 'vitest';
import { readBuildSettings } from '../../platform/build-settings';
import type { Environment } from '../../platform/build-settings';
import { buildServices } from '../../services';
import { testPlatform } from '../../testing/test-platform';
import { TestRouter } from '../../testing/test-router';
import type { Device, Feeder } from '../store/device-records';
import type { Settings, UserAccess } from '../store/records';
import type { NeededRight } from './rights';

interface Farm {
  environment?: Environment;
  user?: string;
  settings?: Settings;
  user_access?: UserAccess;
  serverVersion?: number;
  servers?: Partial<Device>[];
  feeders?: Partial<Feeder>[];
}

function permissionsOf(farm: Farm) {
  const settings = readBuildSettings({
    environment: farm.environment,
    service_user_name: 'service',
    fair_demo_user_name: 'palmosin',
  });
  const services = buildServices(testPlatform(), settings, new TestRouter());
  const { permissionsService, dataHandler, devicesService, login } = services;
  vi.spyOn(login, 'getUserName').mockReturnValue(farm.user ?? '');
  vi.spyOn(dataHandler, 'getSettings').mockReturnValue(farm.settings ?? {});
  vi.spyOn(dataHandler, 'user_access', 'get').mockReturnValue(farm.user_access ?? {});
  vi.spyOn(dataHandler, 'getLocalVelmoraVersion').mockReturnValue(farm.serverVersion);
  vi.spyOn(devicesService, 'getVelmoraDevices').mockReturnValue((farm.servers ?? []) as Device[]);
  vi.spyOn(devicesService, 'getFeedersAsArray').mockReturnValue((farm.feeders ?? []) as Feeder[]);
  permissionsService.initClasses(services);
  return { ...services, permissions: permissionsService };
}

test.each([
  ['VELMORA.APP', ['isApp', 'isCloudApp', 'isCloud']],
  ['VELMORA.APP.LOCAL', ['isApp', 'isLocal']],
  ['VELMORA.LOCAL', ['isBrowser', 'isLocal', 'isLocalBrowser']],
  ['VELMORA.NET', ['isBrowser', 'isCloud', 'isVelnet']],
] as const)('%s is known by %j', (environment, expected) => {
  const { permissions } = permissionsOf({ environment });
  const all = [
    'isApp',
    'isCloudApp',
    'isBrowser',
    'isCloud',
    'isLocal',
    'isLocalBrowser',
    'isVelnet',
  ] as const;
  expect(all.filter((name) => permissions[name]())).toEqual(expected);
});

describe('a right', () => {
  const user_access: UserAccess = {
    feeder: { access: 'granted_fixed', manage: 'none_fixed' },
    pvn: { manage: 'granted', pvn_curves: { access: 'granted', manage: 'none' } },
  };
  test.each<[NeededRight, boolean]>([
    [['access', 'feeder'], true],
    [['manage', 'feeder'], false],
    [['access', 'sop'], false],
    [['manage', 'pvn', 'pvn_curves'], false],
    [['access', 'pvn', 'pvn_curves'], true],
    [['access', 'pvn', 'pvn_timer'], false],
  ])('to %s: %s', (right, granted) => {
    expect(permissionsOf({ user_access }).permissions.getUserAccess(...right)).toBe(granted);
  });

  test('is the fair guest’s in the demo, on what he is shown', () => {
    const { permissions, config } = permissionsOf({ user: 'Palmosin' });
    expect(permissions.getUserAccess('manage', 'sop')).toBe(false);
    config.is_demo_version.set(true);
    expect(permissions.getUserAccess('manage', 'sop')).toBe(true);
    expect(permissions.getUserAccess('access', 'feeder')).toBe(false);
  });
});

test.each([
  ['VELMORA.LOCAL', 'service', {}, true],
  ['VELMORA.APP.LOCAL', 'service', {}, true],
  ['VELMORA.APP', 'service', { is_service: true }, false],
  ['VELMORA.NET', 'farmer', { is_service: true }, true],
  ['VELMORA.LOCAL', 'Service', {}, false],
] as const)('in %s %s with %j is a service user: %s', (environment, user, settings, service) => {
  expect(permissionsOf({ environment, user, settings }).permissions.isService()).toBe(service);
});

test('the cloud is allowed unless the farm server is known to be without it', () => {
  const { permissions, dataHandler, config } = permissionsOf({ environment: 'VELMORA.APP.LOCAL' });
  expect(permissions.cloudConnectionAllowed()).toBe(false);
  dataHandler.sendMessageCallback('EVENT_INTERNET', { data: { v_internet_cloud: '1' } });
  expect(permissions.cloudConnectionAllowed()).toBe(true);
  dataHandler.sendMessageCallback('EVENT_INTERNET', { data: { v_internet_cloud: 0 } });
  expect(permissions.cloudConnectionAllowed()).toBe(false);
  config.setEnvironment('VELMORA.APP');
  expect(permissions.cloudConnectionAllowed()).toBe(true);
});

test.each<[Farm, boolean]>([
  [{ environment: 'VELMORA.LOCAL', serverVersion: 1005002 }, true],
  [{ environment: 'VELMORA.LOCAL', serverVersion: 1005001 }, false],
  [{ environment: 'VELMORA.LOCAL', servers: [{ version: 1006000 }] }, false],
  [{ environment: 'VELMORA.NET', servers: [{ version: 1005001 }, { version: '001006000' }] }, true],
  [{ environment: 'VELMORA.NET', serverVersion: 1006000 }, false],
])('the farm server of %j is new enough: %s', (farm, newEnough) => {
  expect(permissionsOf(farm).permissions.verifyVelmoraVersion(1005002, 100000000)).toBe(newEnough);
});

test.each([
  [[1004999], false],
  [[1004999, 1005000], true],
])('one of the feeders %j is new enough: %s', (versions, newEnough) => {
  const feeders = versions.map((packet_version) => ({ packet_version }));
  const { permissions } = permissionsOf({ feeders });
  expect(permissions.verifyFeederPacketVersion('001005000', '100000000')).toBe(newEnough);
});
