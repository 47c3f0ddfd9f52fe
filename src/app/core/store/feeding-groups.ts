/** Feeding groups with their options and curves. */
import { signal } from '@angular/core';
import type { ServerMessage } from '../transport/protocol';
import { intOf, isRecord, numbered, recordOf, type UnknownRecord } from '../values';
import { Changes } from './changes';
import type { MessageBus } from './message-bus';
import type { FeedingGroupList, GroupGraph, GroupOptions } from './records';
import type { StoreNeeds } from './store-needs';
import { table } from './tables';

/** Whether calves can feed in a group, by its options. */
export const isGroupInUse = ({ GROUP_CURVE_enabled: isUsed }: UnknownRecord): boolean =>
  isUsed === true || isUsed === 1 || isUsed === '1';

export class FeedingGroups {
  readonly feederDevices = signal<unknown>(undefined);
  readonly feederGroups = signal<unknown>(undefined);
  /** Active groups by the feeder's MAC. */
  private byFeeder = table<FeedingGroupList>();
  private allOptions: GroupOptions = table();
  private readonly changes = new Changes();

  constructor(
    private readonly bus: MessageBus,
    private readonly services: StoreNeeds,
  ) {}

  activeOf(feeder: string): FeedingGroupList | undefined {
    this.changes.watch();
    return this.byFeeder[feeder];
  }

  get options(): GroupOptions {
    this.changes.watch();
    return this.allOptions;
  }

  receiveActive(message: ServerMessage, groups: unknown): void {
    const feeder = message.feeder || message.vorda_feeder;
    if (!feeder || !Array.isArray(groups)) return;
    this.byFeeder[feeder] = groups.map(intOf).filter((group) => group !== undefined);
    this.changes.tell();
    this.save('GET_FEEDING_GROUPS', this.byFeeder);
  }

  /** With `GROUP_nr` the data are one group's options, else those of several groups by number. */
  receiveOptions(message: ServerMessage): void {
    const { feeder } = message;
    const data = numbered(message.data);
    if (data && feeder && intOf(message.KRV_number) !== undefined) {
      const group = intOf(message.GROUP_nr);
      let options = (this.allOptions[feeder] ??= table());
      if (group !== undefined) {
        const known = options[group];
        options = options[group] = isRecord(known) ? known : table();
      }
      for (const [key, value] of Object.entries(data)) if (value !== null) options[key] = value;
      this.noteUse(feeder, group === undefined ? data : { [group]: data });
      this.changes.tell();
      this.save('GET_GROUP_options', this.allOptions);
    }
    this.bus.post('EVENT_GROUP_option', message);
  }

  /** The list of calves names the groups in use as well, but it comes only now and then. */
  private noteUse(feeder: string, told: UnknownRecord): void {
    const known = this.byFeeder[feeder];
    if (!known) return;
    const inUse = new Set(known);
    for (const [number, options] of Object.entries(told)) {
      const group = intOf(number);
      if (group === undefined || !isRecord(options) || !('GROUP_CURVE_enabled' in options))
        continue;
      if (isGroupInUse(options)) inUse.add(group);
      else inUse.delete(group);
    }
    this.byFeeder[feeder] = [...inUse].sort((a, b) => a - b);
    this.save('GET_FEEDING_GROUPS', this.byFeeder);
  }

  /** Curves are handed on and not kept: whoever shows them asks the feeder for the latest. */
  receiveGraph(message: ServerMessage): void {
    const { api, GROUP_nr, KRV_number } = message;
    const data = numbered(message.data);
    if (!data || !api || intOf(KRV_number) === undefined) return;
    const graph: GroupGraph = { api, KRV_number, ...data };
    if (intOf(GROUP_nr) !== undefined) graph['GROUP_nr'] = GROUP_nr;
    this.bus.post('EVENT_GROUP_graph', graph);
  }

  receiveFeeders(message: ServerMessage): void {
    const { feeder_devices, feeder_groups } = recordOf(message.data);
    if (feeder_devices) {
      if (feeder_groups) {
        this.feederGroups.set(feeder_groups);
        this.save('GET_FEEDER_GROUPS', feeder_groups);
      }
      this.feederDevices.set(feeder_devices);
      this.save('GET_FEEDER_DEVICES', feeder_devices);
    }
    this.bus.post('GET_FEEDER_AND_GROUPS');
  }

  restoreActive(groups: unknown): void {
    this.byFeeder = table(recordOf(groups) as Record<string, FeedingGroupList>);
    this.changes.tell();
  }

  restoreOptions(options: unknown): void {
    this.allOptions = table();
    for (const [feeder, groups] of Object.entries(recordOf(options))) {
      this.allOptions[feeder] = table(recordOf(groups));
    }
    this.changes.tell();
  }

  clear(): void {
    this.restoreActive(undefined);
    this.restoreOptions(undefined);
    this.feederDevices.set(undefined);
    this.feederGroups.set(undefined);
  }

  private save(key: string, value: unknown): void {
    this.services.storage.saveData(key, value, true);
  }
}
