/** The boxes of all milk taxis, and what happened there in the last seven days. */
import { toldDay } from '../../core/format/days';
import { Changes } from '../../core/store/changes';
import type { ServerMessage } from '../../core/transport/protocol';
import { intOf, listOf, recordOf, textOf } from '../../core/values';
import type { Services } from '../../services';
import { boxKey, daysLater, readBox, readBoxEvent, type Box, type BoxEvent } from './box-records';

const week = 7 * 86400;
/** Seconds by which a server's clock may be ahead: at its midnight it tells the new day. */
const ahead = 60;
const eventKey = ({ taxi_id, box_event_id }: BoxEvent) => `${taxi_id} ${box_event_id}`;

export class BoxesListService {
  private services!: Pick<Services, 'config' | 'converters' | 'devicesService'>;
  private readonly changes = new Changes();
  private readonly known = new Map<string, Box>();
  /** By box: Unix seconds of the day that it is known of. */
  private readonly toldAt = new Map<string, number>();
  private events: readonly BoxEvent[] = [];
  private hasTold = false;
  /** Servers that have listed their boxes. */
  private readonly told = new Set<string | undefined>();
  /** Those of them that have done so since the last interruption. */
  private readonly renewed = new Set<string | undefined>();

  initClasses(
    services: Pick<Services, 'config' | 'converters' | 'dataHandler' | 'devicesService'>,
  ): void {
    this.services = services;
    services.dataHandler.getMessage().subscribe(({ state, data }) => {
      switch (state) {
        case 'GET_pvn4_boxes':
          return this.processBoxes(data);
        case 'EVENT_pvn4_box':
          return this.processBox(data.data, data.velmora);
        case 'EVENT_delete_pvn4_box':
          return this.deleteBox(data.data);
        case 'GET_pvn4_last_boxes_events':
          return this.insertBoxesEvents(data.data);
        case 'EVENT_pvn4_box_event':
          return this.insertBoxesEvents([data.data]);
        case 'GET_DEVICES':
          return this.followTaxis();
        case 'EVENT_OFFLINE':
          return this.renewed.clear();
        case 'SELECT_FARM':
        case 'EVENT_LOGOUT':
          return this.clear();
      }
    });
  }

  /** In the order first seen. A changed box is another object than before. */
  get boxes(): Box[] {
    this.changes.watch();
    return [...this.known.values()].map((box) => this.ofToday(box));
  }

  /** Until then an empty list says nothing. */
  hasToldBoxes(velmora: string | undefined): boolean {
    this.changes.watch();
    return this.told.has(velmora);
  }

  /** Others may have changed the boxes during an interruption, and their server has not told them since. */
  areOld(velmora: string | undefined): boolean {
    return !this.renewed.has(velmora);
  }

  /** Other calves in a box make it another one, with an id of its own: whoever names the old id gets nothing. */
  getBox(address: Pick<Box, 'taxi_id' | 'box_number' | 'box_id'>): Box | undefined {
    this.changes.watch();
    const box = this.known.get(boxKey(address));
    const isMeant = box && (address.box_id ?? box.box_id) === box.box_id;
    return isMeant ? this.ofToday(box) : undefined;
  }

  /** Servers tell how things are on one day, and do not tell it again when the farm's next one begins. */
  private ofToday(box: Box): Box {
    const { config, converters } = this.services;
    config.minute();
    const told = this.toldAt.get(boxKey(box));
    if (told === undefined) return box;
    const days = converters.farmClock.daysSince(converters.farmClock.at(told));
    return days > 0 ? daysLater(box, days) : box;
  }

  /** Newest first, as far back as a week at the moment of the latest one. Nothing until a server has told. */
  get last_boxes_events(): readonly BoxEvent[] | undefined {
    this.changes.watch();
    return this.hasTold ? this.events : undefined;
  }

  /**
   * A full list replaces the boxes of those taxis that it names, and of those that are online: they have
   * none left. A lone server need not name itself.
   */
  private processBoxes({ data, velmora }: ServerMessage): void {
    // Whoever refuses has told nothing.
    if (!data) return;
    const boxes = listOf(data).flatMap((value) => readBox(value, velmora) ?? []);
    const taxis = new Set(boxes.map(({ taxi_id }) => taxi_id));
    for (const taxi of this.services.devicesService.getPvn4Devices()) {
      const isServed = !velmora || taxi.velmora === velmora;
      if (isServed && taxi.state === 'ONLINE') taxis.add(taxi.device_mac);
    }
    const present = new Set(boxes.map(boxKey));
    for (const [key, { taxi_id }] of this.known) {
      if (taxis.has(taxi_id) && !present.has(key)) this.known.delete(key);
    }
    for (const box of boxes) this.merge(box);
    this.told.add(velmora);
    this.renewed.add(velmora);
    this.changes.tell();
  }

  private processBox(data: unknown, velmora: string | undefined): void {
    const box = readBox(data, velmora);
    if (!box) return;
    this.merge(box);
    this.changes.tellSometimes();
  }

  /** A part of a box is told of today, and so the rest is kept as it is today. */
  private merge(part: Box): void {
    const key = boxKey(part);
    const box = { ...this.getBox(part), ...part };
    this.known.set(key, box);
    const birth = toldDay(box.birth);
    // Only a server that makes the calves older than they are today may speak of the new day.
    const isOfToday = birth && box.age === this.services.converters.farmClock.daysSince(birth);
    this.toldAt.set(key, Date.now() / 1000 + (isOfToday ? 0 : ahead));
  }

  /** Nobody says that its boxes go with a taxi. */
  private followTaxis(): void {
    const { devicesService } = this.services;
    for (const [key, { taxi_id, velmora }] of this.known) {
      if (devicesService.hasLeft(taxi_id, velmora)) this.known.delete(key);
    }
    this.events = this.events.filter(({ taxi_id }) => !devicesService.hasLeft(taxi_id));
    this.changes.tell();
  }

  private deleteBox(reference: unknown): void {
    const { taxi_id, box_number } = recordOf(reference);
    const [taxi, number] = [textOf(taxi_id), intOf(box_number)];
    if (!taxi || number === undefined) return;
    this.known.delete(boxKey({ taxi_id: taxi, box_number: number }));
    this.changes.tell();
  }

  /** Servers tell the same events again after each interruption. */
  private insertBoxesEvents(list: unknown): void {
    if (!list) return;
    const held = new Set(this.events.map(eventKey));
    const added = listOf(list)
      .flatMap((value) => readBoxEvent(value) ?? [])
      .filter((event) => !held.has(eventKey(event)) && held.add(eventKey(event)));
    const oldest = Date.now() / 1000 - week;
    this.events = [...this.events, ...added]
      .filter(({ timestamp }) => timestamp === undefined || timestamp >= oldest)
      .sort((a, b) => (b.timestamp ?? -Infinity) - (a.timestamp ?? -Infinity));
    this.hasTold = true;
    this.changes.tell();
  }

  private clear(): void {
    this.known.clear();
    this.toldAt.clear();
    this.events = [];
    this.hasTold = false;
    this.told.clear();
    this.renewed.clear();
    this.changes.tell();
  }
}
