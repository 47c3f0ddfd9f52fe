import { expect, test, vi } from 'vitest';
import { World } from './testing/world';

const world = new World();

test('a server that refuses to tell something again takes nothing away that is known', async () => {
  const app = await world.start();
  await world.logIn(app);
  await vi.advanceTimersByTimeAsync(5000);
  world.farm.disturbance.still = true;
  const { boxesListService, dataHandler, devicesService, lifeIdService, ...services } = app;
  const known = () => {
    const feeders = devicesService.getFeedersAsArray();
    return structuredClone({
      feeders,
      alarms: feeders.map(({ api = '' }) => dataHandler.getConsumAlarm(api)),
      boxes: boxesListService.boxes,
      calves: dataHandler.getCalvesListIso(),
      ear_tags: lifeIdService.getAssignableLifeIdsObject(),
      events: boxesListService.last_boxes_events,
      machines: devicesService.getDevices(),
      notifications: dataHandler.getNotifications(),
      settings: dataHandler.getSettings(),
      statistics: dataHandler.getFeederStatistics(),
      syncs: services.pvnSyncStateService.pvn_sync_states(),
      work: devicesService
        .getPvn4Devices()
        .map(({ taxi_id }) => [
          services.pvnProcessService.getCurrentProcess(taxi_id),
          services.pvnProcessService.getSwGet(taxi_id),
        ]),
    });
  };
  const questions = world.farm.heard().filter(({ cmd }) => String(cmd).startsWith('GET_'));
  const before = known();
  for (const { cmd, velmora, api, feeder } of questions) {
    world.farm.say(JSON.stringify({ cmd, velmora, api, feeder, message: 'ERROR' }));
    await vi.advanceTimersByTimeAsync(100);
    expect([cmd, known()]).toEqual([cmd, before]);
  }
  expect(questions.length).toBeGreaterThan(50);
});
