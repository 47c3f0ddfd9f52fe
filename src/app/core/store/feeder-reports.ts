/** What feeders tell about themselves apart from their calves. */
import type { ServerMessage } from '../transport/protocol';
import { intOf, recordOf } from '../values';
import { Changes } from './changes';
import { namesFeeder } from './feeder-address';
import type { MessageBus } from './message-bus';
import type { StoreNeeds } from './store-needs';
import type { FeederStatistics } from './records';
import { table } from './tables';

export class FeederReports {
  /** By the MAC of the controller. */
  private readonly byController = table<FeederStatistics>();
  private readonly alarms = new Map<string, unknown>();
  private readonly changes = new Changes();

  constructor(
    private readonly bus: MessageBus,
    private readonly services: StoreNeeds,
  ) {}

  get statistics(): Record<string, FeederStatistics> {
    this.changes.watch();
    return this.byController;
  }

  /** Keeps the statistics of controllers that the farm has. */
  receiveStatistics({ api, vorda_api, data }: ServerMessage): void {
    if (!data) return;
    const told = Math.floor(Date.now() / 1000);
    for (const feeder of this.services.devicesService.getFeedersAsArray()) {
      if (api && feeder.api === api) {
        this.byController[api] = { api, data, told };
        break;
      }
      if (vorda_api && feeder.vorda_api === vorda_api) {
        this.byController[vorda_api] = { vorda_api, data, told };
        break;
      }
    }
    this.changes.tell();
  }

  receiveConsumptionAlarm({ api, data }: ServerMessage): void {
    if (!api || data === undefined) return;
    this.alarms.set(api, data);
    this.changes.tell();
    this.bus.post('EVENT_CONSUM_ALARM');
  }

  consumptionAlarm(api: string): unknown {
    this.changes.watch();
    return this.alarms.get(api);
  }

  receiveEquipment(message: ServerMessage): void {
    const { api, feeder, data } = message;
    if (api && feeder && data) this.services.devicesService.setEquipment(message, data);
    this.bus.post('EVENT_EQUIPMENT', message);
  }

  receiveOptions(message: ServerMessage): void {
    if (namesFeeder(message) && message.data) {
      this.services.devicesService.setOptions(message, message.data);
    }
    this.bus.post('EVENT_OPTIONS', message);
  }

  /** Lists and calf sets carry it too. False when the message says nothing about it. */
  takeMilkUsage(message: ServerMessage): boolean {
    const usage = recordOf(message.data)['milk_usage'];
    if (usage === undefined || usage === null) return false;
    this.services.devicesService.setMilkUsage(message, intOf(usage) === 1 ? 1 : 0);
    return true;
  }

  clearConsumptionAlarms(): void {
    this.alarms.clear();
    this.changes.tell();
  }
}
