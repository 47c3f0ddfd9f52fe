import { signal } from '@angular/core';
import type { ServerMessage } from '../../core/transport/protocol';
import { isRecord, listOf, textOf, type UnknownRecord } from '../../core/values';
import type { Services } from '../../services';

/** The archived boxes of the milk taxis, as the farm servers send them. */
export class PvnBoxesArchiveService {
  private services!: Pick<Services, 'dataHandler'>;
  private readonly boxes = signal<ReadonlyMap<string, UnknownRecord>>(new Map());

  initClasses(services: Pick<Services, 'dataHandler'>): void {
    this.services = services;
    services.dataHandler.getMessage().subscribe(({ state }) => {
      if (state === 'SELECT_FARM' || state === 'EVENT_LOGOUT') this.boxes.set(new Map());
    });
  }

  /** A box that is already held keeps its place and takes the new row. */
  setArchiveBoxes(message: ServerMessage): void {
    const rows = listOf(message.data).filter(isRecord);
    const boxes = new Map(this.boxes());
    for (const row of rows) {
      const key = `${textOf(row['box_archiv_filename'])}_${message.velmora}`;
      boxes.set(key, { ...row, velmora: message.velmora });
    }
    this.boxes.set(boxes);
    this.services.dataHandler.sendMessageCallback('GET_ARCHIVE_BOXES');
  }

  getArchiveBoxes(): UnknownRecord[] {
    return [...this.boxes().values()];
  }
}
