import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { readBuildSettings } from '../../platform/build-settings';
import type { Environment } from '../../platform/build-settings';
import { buildServices } from '../../services';
import { testPlatform } from '../../testing/test-platform';
import { TestRouter } from '../../testing/test-router';

function build(environment: Environment = 'VELMORA.LOCAL', kinds: string[] = []) {
  const platform = testPlatform();
  const size = { width: 1280, height: 800 };
  Object.assign(platform.device, {
    platforms: () => kinds,
    windowSize: () => ({ ...size }),
    // The services stay unwired: what is tested here needs no running app.
    ready: () => new Promise(() => undefined),
  });
  const router = new TestRouter();
  const settings = readBuildSettings({ environment, commissioning_user_id: 7 });
  const services = buildServices(platform, settings, router);
  const { permissionsService, dataHandler } = services;
  permissionsService.initClasses(services);
  const told: string[] = [];
  dataHandler.getMessage().subscribe(({ state }) => told.push(state));
  return { ...services, router, size, told };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test.each([
  ['VELMORA.LOCAL', 7, '/app-home', '/app-production-page'],
  ['VELMORA.LOCAL', 7, 'app-calf-list', '/app-calf-list'],
  ['VELMORA.LOCAL', 8, '/app-home', '/app-home'],
  ['VELMORA.NET', 7, '/app-home', '/app-home'],
] as const)('in %s user %i who opens %s lands on %s', async (environment, user, page, shown) => {
  const { config, dataHandler, router } = build(environment);
  dataHandler.setUserId(user);
  config.hide_header.set(true);
  await config.navigate(page);
  expect(router.address()).toBe(shown);
  expect(config.getActivePage()).toBe(shown);
  expect(config.getCurrentPage()).toBe(shown.slice(1));
  expect(config.hide_header()).toBe(false);
});

describe('dialogs', () => {
  test('give their result while they still count as open', () => {
    const { config } = build();
    const results: unknown[] = [];
    const request = (name: string) => ({
      type: 'text_dialog' as const,
      callback: (result: unknown) => results.push([name, result, config.open_modals().length]),
    });
    const [first, second] = [request('first'), request('second')];
    expect(config.openModal()).toBe(-1);
    expect([config.openModal(first), config.openModal(second)]).toEqual([1, 2]);
    config.closeModal('yes', first);
    config.closeModal('again', first);
    expect(config.open_modals()).toEqual([second]);
    config.closeLatestModal();
    expect(config.isModalOpen()).toBe(false);
    expect(results).toEqual([
      ['first', 'yes', 2],
      ['first', 'again', 1],
    ]);
  });

  test('leave although their opener failed', () => {
    const { config } = build();
    const request = {
      type: 'text_dialog' as const,
      callback: () => expect.fail('the opener failed'),
    };
    config.openModal(request);
    expect(() => config.closeModal(1, request)).toThrow('the opener failed');
    expect(config.isModalOpen()).toBe(false);
  });

  test('are numbered up to a million, then from 0', () => {
    const { config } = build();
    let token = 0;
    while (token < 1_000_000) {
      token = config.openModal({ type: 'text_dialog' });
      config.closeLatestModal();
    }
    expect([
      config.openModal({ type: 'text_dialog' }),
      config.openModal({ type: 'text_dialog' }),
    ]).toEqual([0, 1]);
  });
});

test.each([undefined, 'N12'])('closing the loading screen with token %s', (token) => {
  const { config, wsHandler } = build();
  const dropped = vi.spyOn(wsHandler, 'clearResponseQueue').mockReturnValue();
  const cancelled = vi.spyOn(wsHandler, 'cancelSendPackets').mockReturnValue();
  const closeModal = vi.fn();
  config.setLoadingScreen({ state: 'LOADING', token: 'N12', closeModal });
  config.closeLoadingScreen(token);
  config.closeLoadingScreen(token);
  expect(config.loadingscreen().state).toBe('');
  expect(closeModal).toHaveBeenCalledOnce();
  expect(cancelled).toHaveBeenCalled();
  expect(dropped.mock.calls).toEqual(token ? [[token], [token]] : []);
});

describe('layout', () => {
  test.each([
    [575, 'xs', 58, true],
    [576, 'sm', 76, true],
    [767, 'sm', 76, true],
    [768, 'md', 76, false],
    [991, 'md', 76, false],
    [992, 'lg', 76, false],
    [1199, 'lg', 76, false],
    [1200, 'xl', 76, false],
  ])('%i px wide is %s', (width, sizeClass, header, mobile) => {
    const { config } = build();
    config.setWindowSize(width, 800);
    expect(config.window_size()).toBe(sizeClass);
    expect(config.header_height()).toBe(header);
    expect(config.isMobileSize()).toBe(mobile);
  });

  test('listeners hear of a burst once, with its last size, until they are removed', () => {
    const { config } = build();
    const [kept, removed] = [vi.fn(), vi.fn()];
    config.setWindowSizeCallback(kept);
    config.setWindowSizeCallback(removed);
    config.removeWindowSizeCallback(removed);
    config.removeWindowSizeCallback(vi.fn());
    for (const width of [500, 600, 700, 800, 1000]) config.setWindowSize(width, 600);
    vi.advanceTimersByTime(1000);
    expect(kept.mock.calls).toEqual([[1000, 600, 'lg']]);
    expect(removed).not.toHaveBeenCalled();
  });

  test('a turned window is told of once', async () => {
    const { config, size, told } = build();
    config.start();
    expect(config.resizeScreen()).toEqual({ width: '1280px', height: '800px' });
    expect(config.window_size()).toBe('xl');
    await vi.advanceTimersByTimeAsync(1000);
    told.length = 0;
    Object.assign(size, { width: 800, height: 1280 });
    await vi.advanceTimersByTimeAsync(1000);
    expect(told).toEqual(['VIEWPORT_CHANGED']);
    expect(config.custom_orientation()).toBe('portrait');
    config.stop();
  });

  test.each([
    ['expanded', 800, 600, ['iphone'], 330],
    ['reduced', 800, 600, ['iphone'], 106],
    ['reduced', 800, 900, ['iphone'], 76],
    ['expanded', 800, 600, ['ipad'], 300],
    ['reduced', 600, 500, ['iphone'], 0],
    ['expanded', 600, 500, ['iphone'], 600],
  ] as const)('a menu %s in %i x %i px on %s takes %i px', (menu, width, height, kinds, taken) => {
    const { config, dataHandler, size } = build('VELMORA.APP', [...kinds]);
    vi.spyOn(dataHandler, 'getSettings').mockReturnValue({ fix_notch: true });
    Object.assign(size, { width, height });
    config.start();
    config.setSideMenu(menu);
    expect(config.getMenuWidth()).toBe(taken);
    config.stop();
  });

  test('opening a page on a phone folds the menu', async () => {
    const { config } = build();
    config.setWindowSize(1280, 800);
    await config.navigate('app-home');
    expect(config.getSideMenuState()).toBeUndefined();
    config.setWindowSize(360, 740);
    await config.navigate('app-calf-list');
    expect(config.getSideMenuState()).toBe('reduced');
  });

  test('the back button asks the newest header', () => {
    const { config } = build();
    const pressed: string[] = [];
    const [old, young] = [config.getHeaderComponentToken(), config.getHeaderComponentToken()];
    config.registerHeaderComponent(old, () => pressed.push('old'));
    config.registerHeaderComponent(young, () => pressed.push('young'));
    config.triggerHeaderComponent();
    config.removeHeaderComponent(young);
    config.triggerHeaderComponent();
    config.removeHeaderComponent(old);
    config.triggerHeaderComponent();
    expect(pressed).toEqual(['young', 'old']);
  });
});

test('the farm of a technician survives a restart only when he chose it', async () => {
  const { config, storage } = build();
  const save = vi.spyOn(storage, 'saveDataSync').mockResolvedValue(true);
  config.setSelectedTechnicianFarm({ farm_id: 3, farm_name: 'North' });
  expect(save).not.toHaveBeenCalled();
  await config.setTechnicianFarm({ farm_id: 4, farm_name: 'South' });
  expect(save).toHaveBeenCalledWith('GET_TECHNICIAN_FARM', { farm_id: 4, farm_name: 'South' });
  expect([config.getTechnicianFarmId(), config.getSelectedTechnicianFarmName()]).toEqual([
    4,
    'South',
  ]);
});

test.each([
  ['milk', { EQUIPMENT_Milk: '1' }, true],
  ['milk', { EQUIPMENT_Milk: 0 }, false],
  ['milk', {}, false],
  ['milk_toleranz', { EQUIPMENT_Milk: 0 }, true],
  ['milk_mat_1', { EQUIPMENT_Milk: 0 }, true],
  ['milk_mat_3', { EQUIPMENT_Milk: 1, EQUIPMENT_MatExternalRight: '1' }, true],
  ['milk_mat_3', { EQUIPMENT_Milk: 1 }, false],
  ['milk_mat_3', { EQUIPMENT_Milk: 0, EQUIPMENT_MatExternalRight: 1 }, false],
  [undefined, { EQUIPMENT_Milk: 1 }, false],
])('the curve %s is listed for %o: %s', (type, equipment, listed) => {
  const { config } = build();
  const graphs = { 1: { type }, 2: { type: 'milk' }, 13: { type: 'milk_toleranz', enabled: true } };
  expect(config.displayVMGraphs({ graphs }, 1, equipment)).toBe(listed);
});
