/** Calves that have left their feeder, as the archive of each feeder tells them. */
import type { ServerMessage } from '../transport/protocol';
import { isRecord, recordOf } from '../values';
import { readArchiveCalf } from './calf-reader';
import { copyAddress } from './feeder-address';
import { Changes } from './changes';
import type { ArchiveCalf } from './records';

export class CalfArchive {
  private readonly calves = new Map<string, ArchiveCalf>();
  private readonly changes = new Changes();

  receive(message: ServerMessage): void {
    const { api, feeder, vorda_api, vorda_feeder } = message;
    for (const [key, record] of Object.entries(recordOf(message.data))) {
      if (!isRecord(record)) continue;
      const calf = readArchiveCalf(record);
      copyAddress(message, calf);
      calf.calf_archiv_filename ??= key;
      // Feeders number their calves on their own.
      const name = [api, feeder, vorda_api, vorda_feeder, calf.id ?? calf.calf_archiv_filename];
      this.calves.set(JSON.stringify(name), calf);
    }
    this.changes.tell();
  }

  list(): ArchiveCalf[] {
    this.changes.watch();
    return [...this.calves.values()];
  }

  clear(): void {
    this.calves.clear();
    this.changes.tell();
  }
}
