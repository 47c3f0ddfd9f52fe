/** The files of milk taxis and hubs, for those who develop them. */
import { stateOf } from '../../area.ts';
import type { Answer, Area, Commands } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';

const done = { answer: 'SUCCESS' };
const refused = { answer: 'ERROR' };

/** By their whole path. */
type Files = Map<string, string>;

const base64 = (text: string) => Buffer.from(text).toString('base64');

const first = {
  '/version.txt': '2.4.1\n',
  '/var/log/pump/pump.log': 'pump ok\n'.repeat(2000),
  '/var/log/pump/pump.log.1': 'pump ok\n'.repeat(32_000),
  '/var/log/pump/valves.csv': 'valve;opened\n1;12\n',
  '/var/log/pump/archive/2026.log': 'pump ok\n',
  '/var/log/pump/calibration/scale.txt': '1.002\n',
};

const filesOf = stateOf(() => new Map<string, Files>());

/** Those of the machine that a command names. */
function filesFor(barn: Barn, command: Message): Files | undefined {
  const mac = sentText(command['pvn4_taxi_id']) || sentText(command['lumora_id']);
  const isKnown = Object.values(barn.devices).some(({ devices }) => devices?.[mac]);
  if (!isKnown) return undefined;
  const all = filesOf(barn);
  const files =
    all.get(mac) ?? new Map(Object.entries(first).map(([path, text]) => [path, base64(text)]));
  all.set(mac, files);
  return files;
}

/** "/var" and "/var/" are the same folder. */
const folderOf = (path: unknown) => `${sentText(path).replace(/\/+$/, '')}/`;

const folder: Answer = ({ barn, command }) => {
  const files = filesFor(barn, command);
  const path = folderOf(recordOf(command['data'])['path']);
  const inside = [...(files ?? [])].filter(([name]) => name.startsWith(path));
  if (inside.length === 0) return refused;
  const entries = new Map(
    inside.map(([name, content]) => {
      const [entry = '', ...rest] = name.slice(path.length).split('/');
      const isFile = rest.length === 0;
      const size = isFile ? Buffer.from(content, 'base64').length : 4096;
      return [entry, { name: entry, isfile: isFile ? '1' : '0', size }];
    }),
  );
  return { ...done, data: [...entries.values()] };
};

const file: Answer = ({ barn, command }) => {
  const files = filesFor(barn, command);
  const wanted = recordOf(command['data']);
  const path = folderOf(wanted['path']) + sentText(wanted['file']);
  const data = files?.get(path);
  if (data === undefined) return refused;
  if (wanted['delete_after_download'] === true) files?.delete(path);
  return { ...done, data };
};

const upload: Answer = ({ barn, command }) => {
  const files = filesFor(barn, command);
  const { files: list, path } = recordOf(command['data']);
  if (!files || !Array.isArray(list) || list.length === 0) return refused;
  for (const one of list.map(recordOf)) {
    files.set(folderOf(path) + sentText(one['name']), sentText(one['data']));
  }
  return done;
};

const simple: Answer = ({ barn, command }) => (filesFor(barn, command) ? done : refused);

const commandsOf = (machine: 'pvn4' | 'lumora'): Commands => ({
  [`GET_${machine}_folder`]: folder,
  [`GET_${machine}_file`]: file,
  [`SET_${machine}_upload`]: upload,
  [`SET_${machine}_restart`]: simple,
  [`SET_${machine}_start_loop`]: simple,
  [`SET_${machine}_stop_loop`]: simple,
});

export const machineFileArea: Area = { commands: [commandsOf('pvn4'), commandsOf('lumora')] };
