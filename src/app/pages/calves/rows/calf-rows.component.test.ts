import { TestBed } from '@angular/core/testing';
import { afterEach, expect, test, vi } from 'vitest';
import { moveCalf } from '../../../../../farm/areas/calves/calves';
import { openScreen } from '../../../testing/open-screen';
import { CalfListTableComponent } from '../list/calf-list-table.component';
import { isListed, rowOf, type CalfRow } from './calf-row';
import { CalfRows } from './calf-rows';
import { viewFarm } from './farm-view';

afterEach(() => vi.useRealTimers());

/** When a feeder has only repeated what it told before, no row says so. */
const shown = (row: CalfRow) => ({ ...row, time: 0, told: 0 });

test('whatever the farm tells, rows that are kept are the same as new ones', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 30, 23, 30) });
  const { farm, services, settle } = await openScreen(
    CalfListTableComponent,
    {},
    { user: 'farmer' },
  );
  const {
    config,
    converters,
    dataHandler,
    devicesService: devices,
    lifeIdService: lifeIds,
  } = services;
  const { rows } = TestBed.inject(CalfRows);
  const newRows = () => {
    const view = viewFarm({ config, converters, devices, lifeIds });
    return Object.entries(dataHandler.getCalvesListIso())
      .sort(([a], [b]) => (a < b ? -1 : 1))
      .flatMap(([iso, calf]) => (isListed(calf) ? [rowOf(iso, calf, view)] : []));
  };

  const { calves, feeders } = farm.home;
  const all = [...calves.values()];
  const news = [
    (step: number) => {
      vi.setSystemTime(Date.now() + 60_000 * step);
      config['passing'].run();
    },
    (step: number) => {
      const calf = all[(step * 7) % all.length];
      const feeder = feeders[step % feeders.length];
      if (calf && feeder) moveCalf(farm.home, calf, feeder);
    },
    (step: number) => farm.advance(step * 20),
    (step: number) => {
      const { feeder } = feeders[step % feeders.length]?.address ?? {};
      farm.disturbance.off = farm.disturbance.off.length > 0 ? [] : [String(feeder)];
    },
    () => farm.hangUp(),
    () => farm.repeat(),
    (step: number) => {
      const { CALF_iso, feeder } = all[(step * 11) % all.length] ?? {};
      const event = { event_type: 'EVENT_CALF_data', CALF_iso, ...feeder?.address };
      farm.say(JSON.stringify({ ...event, data: { CALF_weight: 70_000 + step } }));
    },
  ];
  for (let step = 0; step < 60; step++) {
    news[(step * 5 + Math.floor(step / 4)) % news.length]?.(step);
    await new Promise((done) => setTimeout(done, 20));
    await settle();
    expect(rows().map(shown), `after step ${step}`).toEqual(newRows().map(shown));
  }
});
