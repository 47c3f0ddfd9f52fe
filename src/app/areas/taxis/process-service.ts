/** What each milk taxi does now, and what it reports of its outputs and its tank. */
import { signal } from '@angular/core';
import type { Device } from '../../core/store/device-records';
import type { ServerMessage } from '../../core/transport/protocol';
import { recordOf, textOf } from '../../core/values';
import type { Services } from '../../services';
import { idOf } from '../boxes/box-records';
import {
  readPoint,
  readProcess,
  readSwget,
  type SwgetState,
  type TaxiProcess,
} from './process-records';

/** Nothing where a taxi is known to rest. */
interface Told {
  velmora?: string;
  process?: TaxiProcess;
}

export class PvnProcessService {
  /** By `taxi_id`, like the reports. */
  private readonly told = signal<ReadonlyMap<string, Told>>(new Map());
  private readonly reports = signal<ReadonlyMap<string, SwgetState>>(new Map());
  /** Servers that have said what their taxis do. */
  private readonly servers = signal<ReadonlySet<string | undefined>>(new Set());

  initClasses({
    dataHandler,
    devicesService,
  }: Pick<Services, 'dataHandler' | 'devicesService'>): void {
    dataHandler.getMessage().subscribe(({ state, data }) => {
      switch (state) {
        case 'GET_pvn4_processes':
          return this.setProcesses(data);
        case 'EVENT_pvn4_process':
          return this.setProcess(data);
        case 'EVENT_pvn4_process_data':
          return this.addPoint(recordOf(data.data));
        case 'EVENT_pvn4_swget':
          return this.setReports({ [data.pvn4_taxi_id ?? '']: data.data });
        case 'EVENT_get_pvn4_swget':
          return this.setReports(recordOf(data.data));
        case 'GET_DEVICES': {
          const isThere = ([taxi_id]: [string, unknown]) => !devicesService.hasLeft(taxi_id);
          this.told.update((told) => new Map([...told].filter(isThere)));
          return this.reports.update((reports) => new Map([...reports].filter(isThere)));
        }
        case 'SELECT_FARM':
        case 'EVENT_LOGOUT':
          this.told.set(new Map());
          this.reports.set(new Map());
          this.servers.set(new Set());
      }
    });
  }

  /** Until then a taxi without work may have some. */
  hasToldOf({ taxi_id = '', velmora }: Pick<Device, 'taxi_id' | 'velmora'>): boolean {
    const servers = this.servers();
    // A lone server need not name itself.
    return this.told().has(taxi_id) || servers.has(velmora) || servers.has(undefined);
  }

  getCurrentProcess(taxi_id: string | undefined): TaxiProcess | undefined {
    return this.told().get(taxi_id ?? '')?.process;
  }

  getSwGet(taxi_id: string | undefined): SwgetState | undefined {
    return this.reports().get(taxi_id ?? '');
  }

  /** Each server speaks for its own taxis: those that it does not name rest. */
  private setProcesses({ data, velmora }: ServerMessage): void {
    if (!data) return;
    const others = velmora ? [...this.told()].filter(([, taxi]) => taxi.velmora !== velmora) : [];
    const own = Object.entries(recordOf(data)).map(([taxi_id, value]): [string, Told] => {
      return [taxi_id, { velmora, process: readProcess(value, Date.now()) }];
    });
    this.told.set(new Map([...others, ...own]));
    this.servers.update((servers) => new Set([...servers, velmora]));
  }

  private setProcess({ data, velmora }: ServerMessage): void {
    const { taxi_id, process } = recordOf(data);
    const id = textOf(taxi_id);
    if (id) this.change(id, { velmora, process: readProcess(process, Date.now()) });
  }

  /** A reading of a process that is over says nothing of the next one. */
  private addPoint(data: Record<string, unknown>): void {
    const id = textOf(data['taxi_id']) ?? '';
    const [taxi, point] = [this.told().get(id), readPoint(data)];
    if (!taxi?.process || !point || taxi.process.process_id !== idOf(data['process_id'])) return;
    const process_data = [...taxi.process.process_data, point];
    this.change(id, { ...taxi, process: { ...taxi.process, process_data } });
  }

  private change(taxi_id: string, taxi: Told): void {
    this.told.update((told) => new Map(told).set(taxi_id, taxi));
  }

  private setReports(reports: Record<string, unknown>): void {
    this.reports.update((known) => {
      const all = new Map(known);
      for (const [taxi_id, report] of Object.entries(reports)) {
        const state = readSwget(report, known.get(taxi_id));
        if (taxi_id && state) all.set(taxi_id, state);
      }
      return all;
    });
  }
}
