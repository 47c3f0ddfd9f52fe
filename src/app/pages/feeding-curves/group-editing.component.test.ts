// What a feeder has, and what the page says is still unsaved, whatever happens to the commands.
import { Component, inject, input } from '@angular/core';
import { expect, test } from 'vitest';
import type { Mishap } from '../../../../farm/mishaps';
import type { Curve } from '../../controls/curve/curve';
import { DevicesService } from '../../core/store/devices-service';
import { openScreen } from '../../testing/open-screen';
import { injectFeederGroups } from './feeder-groups';
import { injectGroupEditing } from './group-editing';

@Component({ selector: 'app-probe', template: '' })
class Probe {
  readonly number = input(1);
  readonly group = input(1);
  private readonly devices = inject(DevicesService);
  readonly groups = injectFeederGroups(() =>
    this.devices.getFeedersAsArray().find(({ KRV_number }) => Number(KRV_number) === this.number()),
  );
  readonly editing = injectGroupEditing(() => ({ groups: this.groups, group_nr: this.group() }));
}

async function open(number = 1, group = 1) {
  const screen = await openScreen(Probe, { number, group }, { user: 'farmer' });
  const { fixture, farm, settle } = screen;
  const { editing, groups } = fixture.componentInstance;
  await settle(() => editing.curves() !== undefined);
  /** What the feeder has, in its own form. */
  const stored = () =>
    farm.home.feeders.find(({ KRV_number }) => KRV_number === number)?.groups[group];
  const changes = () => editing.changes().map(({ kind, change }) => `${kind.type} ${change}`);
  const befall = (...mishaps: Mishap[]) => void (farm.disturbance.mishaps = mishaps);
  return { ...screen, editing, groups, stored, changes, befall };
}

const curve = (...points: [day: number, value: number][]): Curve =>
  points.map(([day, value]) => ({ day, value }));
const drawn = curve([0, 30], [10, 45.5]);

test('a feeder that refuses in the middle has the first curve and the switches; the rest stays unsaved', async () => {
  const { editing, stored, changes, befall, settle } = await open();
  editing.change(2, drawn);
  editing.change(0, curve([0, 6250], [9, 7000]));
  editing.change(1, curve([0, 1500]));
  editing.switchCurve(2, false);
  befall({ cmd: 'SET_GROUP_graph', nth: 2, refuse: true });

  expect(await editing.save()).toBe(false);
  await settle(() => !editing.asked.isWaiting());
  expect(changes()).toEqual(['day edited', 'visit edited']);
  expect(stored()?.graphs).toMatchObject({ 1: { 0: 2000 }, 2: { 0: 30, 10: 45.5 } });
  expect(stored()?.options).toMatchObject({ GROUP_CURVE_MILK_enabled: 0, GROUP_mixer: 1 });

  befall();
  expect(await editing.save()).toBe(true);
  expect(changes()).toEqual([]);
  expect(stored()?.graphs).toMatchObject({ 0: { 0: 6250, 9: 7000 }, 1: { 0: 1500 } });
});
