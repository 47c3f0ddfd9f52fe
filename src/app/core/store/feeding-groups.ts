/** Feeding groups with their options and curves. */
import type { ServerMessage } from '../transport/protocol';
import { intOf, isRecord, recordOf } from '../values';
import type { MessageBus } from './message-bus';
import type { StoreNeeds } from './store-needs';
import type { FeedingGroupList, GroupGraph, GroupOptions } from './records';
import { table } from './tables';

export class FeedingGroups {
  /** Active groups by the feeder's MAC. */
  active = table<FeedingGroupList>();
  options: GroupOptions = table();
  graph: GroupGraph = {};
  feederDevices: unknown;
  feederGroups: unknown;

  constructor(
    private readonly bus: MessageBus,
    private readonly services: StoreNeeds,
  ) {}

  receiveActive(message: ServerMessage, groups: unknown): void {
    const feeder = message.feeder || message.vorda_feeder;
    if (!feeder || !Array.isArray(groups)) return;
    this.active[feeder] = groups as FeedingGroupList;
    this.save('GET_FEEDING_GROUPS', this.active);
  }

  /** With `GROUP_nr` the data are one group's options, else those of several groups by number. */
  receiveOptions(message: ServerMessage): void {
    const { data, feeder } = message;
    if (isRecord(data) && feeder && intOf(message.KRV_number) !== undefined) {
      const group = intOf(message.GROUP_nr);
      let options = (this.options[feeder] ??= table());
      if (group !== undefined) {
        const known = options[group];
        options = options[group] = isRecord(known) ? known : table();
      }
      for (const [key, value] of Object.entries(data)) if (value !== null) options[key] = value;
      this.save('GET_GROUP_options', this.options);
    }
    this.bus.post('EVENT_GROUP_option');
  }

  receiveGraph(message: ServerMessage): void {
    const { api, data, GROUP_nr, KRV_number } = message;
    if (isRecord(data) && api && intOf(KRV_number) !== undefined) {
      this.graph = { api, KRV_number, ...data };
      if (intOf(GROUP_nr) !== undefined) this.graph['GROUP_nr'] = GROUP_nr;
      this.save('GET_GROUP_graph', this.graph);
    }
    this.bus.post('EVENT_GROUP_graph', this.graph);
  }

  receiveFeeders(message: ServerMessage): void {
    const { feeder_devices, feeder_groups } = recordOf(message.data);
    if (feeder_devices) {
      if (feeder_groups) {
        this.feederGroups = feeder_groups;
        this.save('GET_FEEDER_GROUPS', feeder_groups);
      }
      this.feederDevices = feeder_devices;
      this.save('GET_FEEDER_DEVICES', feeder_devices);
    }
    this.bus.post('GET_FEEDER_AND_GROUPS');
  }

  restoreActive(groups: unknown): void {
    this.active = table(recordOf(groups) as Record<string, FeedingGroupList>);
  }

  restoreOptions(options: unknown): void {
    this.options = table();
    for (const [feeder, groups] of Object.entries(recordOf(options))) {
      this.options[feeder] = table(recordOf(groups));
    }
  }

  restoreGraph(graph: unknown): void {
    this.graph = recordOf(graph);
  }

  clear(): void {
    this.active = table();
    this.options = table();
    this.graph = {};
    this.feederDevices = undefined;
    this.feederGroups = undefined;
  }

  private save(key: string, value: unknown): void {
    this.services.storage.saveData(key, value, true);
  }
}
