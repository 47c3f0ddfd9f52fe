import type { Converters } from '../../core/format/converters';
import type { DataHandler } from '../../core/store/data-handler';
import type { ServerMessage } from '../../core/transport/protocol';
import { isRecord, textOf, type UnknownRecord } from '../../core/values';

/** The archived boxes of the milk taxis, as the farm servers send them. */
export class PvnBoxesArchiveService {
  private readonly boxes = new Map<string, UnknownRecord>();
  private dataHandler?: DataHandler;
  protected converters?: Converters;

  initClasses(dataHandler: DataHandler, converters: Converters): void {
    this.dataHandler = dataHandler;
    this.converters = converters;
    dataHandler.getMessage().subscribe(({ state }) => {
      if (state === 'SELECT_FARM' || state === 'EVENT_LOGOUT') this.boxes.clear();
    });
  }

  /** A box that is already held keeps its place and takes the new row. */
  setArchiveBoxes(message: ServerMessage): void {
    const rows = Array.isArray(message.data) ? message.data.filter(isRecord) : [];
    for (const row of rows) {
      const key = `${textOf(row['box_archiv_filename'])}_${message.velmora}`;
      this.boxes.set(key, { ...row, velmora: message.velmora });
    }
    this.dataHandler?.sendMessageCallback('GET_ARCHIVE_BOXES');
  }

  getArchiveBoxes(): UnknownRecord[] {
    return [...this.boxes.values()];
  }
}
