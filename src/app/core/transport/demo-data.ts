/** Gets the data set of the demo farm: from the cloud relay, or else from storage. */
import type { Socket, Sockets } from '../../platform/platform';
import type { StorageService } from '../storage/storage-service';
import { isRecord, textOf, type UnknownRecord } from '../values';
import { readServerMessage, type CommandMessage, type ServerMessage } from './protocol';
import { unpack } from './unpack';

export interface DemoData {
  /** Nothing when it could be had neither from the relay nor from storage. */
  set?: UnknownRecord;
  /** As the relay repeats it. */
  user_name?: unknown;
}

/** Nothing at all when the data set is damaged; it is then fetched anew the next time. */
export async function loadDemoData(
  storage: StorageService,
  fetch: (demo_data_timestamp: unknown) => Promise<ServerMessage | undefined>,
): Promise<DemoData | undefined> {
  const read = (key: string) => storage.getStorage(key, undefined).catch(() => undefined);
  const stored = textOf(await read('DEMO_DATA'));
  // The relay sends no data to those who name the newest set: only who has it may name it.
  const reply = await fetch(stored ? await read('DEMO_DATA_TIMESTAMP') : undefined);
  const fetched = textOf(reply?.data);
  const packed = fetched || stored;
  if (!packed) return {};

  const set = unpackDemoData(packed);
  if (!set) {
    storage.removeStorage('DEMO_DATA', undefined);
    storage.removeStorage('DEMO_DATA_TIMESTAMP', undefined);
    return undefined;
  }
  if (fetched) await storage.saveDataSync('DEMO_DATA', fetched);
  await storage.saveDataSync('DEMO_DATA_TIMESTAMP', set['demo_data_timestamp']);
  return { set, user_name: reply?.user_name };
}

/** The packed JSON text is itself a text that holds the JSON text of the set. */
function unpackDemoData(text: string): UnknownRecord | undefined {
  try {
    const set: unknown = JSON.parse(String(unpack(text)));
    return isRecord(set) ? set : undefined;
  } catch {
    return undefined;
  }
}

/** Asks the relay over a connection of its own; nothing when it does not answer. */
export function getDemoData(
  sockets: Sockets,
  url: string | undefined,
  request: CommandMessage,
): Promise<ServerMessage | undefined> {
  if (!url) return Promise.resolve(undefined);
  return new Promise((resolve) => {
    let socket: Socket | undefined;
    const end = (reply?: ServerMessage) => {
      clearTimeout(limit);
      resolve(reply);
      socket?.close();
    };
    const limit = setTimeout(() => end(), 30000);
    const send = (message: CommandMessage) => socket?.send(JSON.stringify(message) + '\n');
    try {
      socket = sockets.connect(url, {
        open: () => send(request),
        message: (text) => {
          const message = readServerMessage(text);
          if (message.cmd === 'GET_DEMO_DATA') end(message);
          else if (message.cmd === 'PING') send({ cmd: 'PONG' });
        },
        error: () => end(),
        close: () => end(),
      });
    } catch {
      end();
    }
  });
}
