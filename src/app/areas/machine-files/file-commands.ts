/** The files of milk taxis and hubs. Their farm server passes every command on, and answers for them. */
import type { UploadFile } from '../../controls/files/upload';
import type { Device } from '../../core/store/device-records';
import type { Command } from '../../core/transport/ask';
import { saysNoError, type ServerMessage } from '../../core/transport/protocol';
import { isRecord, listOf, textOf } from '../../core/values';

export interface FolderEntry {
  name: string;
  isFile: boolean;
  /** As the machine writes it. */
  size: string;
}

export interface Folder {
  /** Without "/" at its end, but for the root. */
  path: string;
  entries: readonly FolderEntry[];
}

type Machine = Pick<Device, 'device_mac' | 'velmora'>;

/** What one kind of machine is asked and told. */
export type FileCommands = ReturnType<typeof commandsOf>;

const minute = 60_000;

/** These machines have no other word for it. */
const isSuccess = ({ answer }: ServerMessage) => answer === 'SUCCESS';

const readEntries = (data: unknown): FolderEntry[] =>
  listOf(data)
    .filter(isRecord)
    .flatMap(({ name, isfile, size }) => {
      const [text, kind] = [textOf(name), String(isfile)];
      if (!text || !['0', '1'].includes(kind)) return [];
      return [
        {
          name: text,
          isFile: kind === '1',
          size: typeof size === 'number' ? `${size}` : (textOf(size) ?? ''),
        },
      ];
    });

function commandsOf(machines: 'pvn4' | 'lumora', address: string, id: string) {
  const message = (what: string, { device_mac, velmora }: Machine, data?: object) => ({
    cmd: what.replace('*', machines),
    [address]: device_mac,
    velmora,
    ...(data && { data }),
  });
  return {
    /** Which folder is meant is worked out when the command is sent, and the answer names it. */
    getFolder(machine: Machine, next: () => string): Command<Folder> {
      let path = '/';
      return {
        message: message('GET_*_folder', machine),
        timed: () => {
          path = next();
          return { data: { [id]: machine.device_mac, path } };
        },
        isDone: isSuccess,
        read: (data) => ({ path, entries: readEntries(data) }),
      };
    },

    /** The content as base64 text. */
    getFile: (
      machine: Machine,
      path: string,
      file: string,
      delete_after_download: boolean,
    ): Command<string> => ({
      message: message('GET_*_file', machine, {
        [id]: machine.device_mac,
        // Here the machine wants one more, also behind that of the root.
        path: `${path}/`,
        delete_after_download,
        file,
      }),
      isDone: (reply) => isSuccess(reply) && typeof reply.data === 'string',
      timeout: 60 * minute,
    }),

    upload: (machine: Machine, path: string, files: readonly UploadFile[]): Command => ({
      message: message('SET_*_upload', machine, { files, path }),
      isDone: isSuccess,
      timeout: 10 * minute,
    }),

    restart: (machine: Machine): Command => ({
      message: message('SET_*_restart', machine),
      isDone: isSuccess,
      timeout: 2 * minute,
    }),

    setLoop: (machine: Machine, isOn: boolean): Command => ({
      message: message(isOn ? 'SET_*_start_loop' : 'SET_*_stop_loop', machine),
      isDone: saysNoError,
    }),
  };
}

export const taxiFiles = commandsOf('pvn4', 'pvn4_taxi_id', 'taxi_id');
export const hubFiles = commandsOf('lumora', 'lumora_id', 'lumora_id');
