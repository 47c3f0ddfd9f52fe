/** Backups that each server keeps: its own, and those of the milk taxis. */
import { later } from '../../area.ts';
import type { Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import type { Connection } from '../../connection.ts';
import { daySeconds } from '../../drinking.ts';
import { managed } from '../../rights.ts';
import { recordOf, replyTo, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { isFeeding, taxisOf } from '../taxis/taxis.ts';
import { eachServer, ofEachServer, restart, tellOfServer } from './servers.ts';
import type { ServerRequest } from './servers.ts';

interface Backup {
  file: string;
  /** Bytes. */
  size: number;
}

interface Backups {
  status: string;
  /** When the status ends, in Unix seconds. */
  until?: number | undefined;
  /** By time, in Unix seconds. */
  list: Record<string, Backup>;
  /** A taxi that is being restored. Its answer may take minutes. */
  taxi?: { until: number; command: Message; connection: Connection } | undefined;
}

/** Seconds that each takes. While it restores, the server restarts. */
const lengths = { CREATE: 8, RESTORE: 20, ERROR_UPDATE_BEFORE_INSTALL: 15, taxi: 8 };

const backups = ofEachServer(({ now }, place): Backups => {
  const at = (days: number) => (Math.floor(now() / daySeconds) - days) * daySeconds + 7211;
  const list: Record<string, Backup> = {
    [at(130)]: { file: 'velmora_2.6.0.prod.tar', size: 211_800_000 },
    [at(18)]: { file: 'velmora_2.8.4.tar', size: 238_400_000 },
    [at(11)]: { file: 'velmora_2.8.4.tar.1', size: 239_499_999 },
    [at(1)]: { file: 'velmora_2.8.4.man.tar', size: 241_500_000 },
  };
  // The other server was set back to an older version since.
  if (place > 0) list[at(40)] = { file: 'velmora_3.0.0.tar', size: 244_000_000 };
  return { status: 'IDLE', list };
});

const recordFor = ({ status, list }: Backups): Message => ({
  backup: { status },
  backup_list: list,
});

function tell(barn: Barn, velmora: string): void {
  const own = backups.all(barn).get(velmora);
  if (own) tellOfServer(barn, velmora, { cmd: 'EVENT_SYSTEM_BACKUP', data: recordFor(own) });
}

function begin(
  own: Backups,
  status: Exclude<keyof typeof lengths, 'taxi'>,
  { barn, velmora }: ServerRequest,
): Message {
  own.status = status;
  own.until = barn.now() + lengths[status];
  tell(barn, velmora);
  if (status === 'RESTORE') restart(barn, velmora, lengths.RESTORE);
  return { message: 'SUCCESS' };
}

const taxiBackupsOf = (barn: Barn, velmora: string) => {
  const { day } = barn.clock;
  return taxisOf(barn)
    .filter((taxi) => taxi.velmora === velmora)
    .flatMap(({ mac }) =>
      [1, 8, 15].map((days) => ({
        taxi_id: mac,
        timestamp: barn.when(day - days, 16 * 3600),
        file: `taxi_${days}.bin`,
      })),
    );
};

/** A taxi that feeds calves is not plugged in. */
function answerOf({ barn, connection, velmora }: ServerRequest, data: Message) {
  const { timestamp, backup_taxi_id, target_taxi_id } = data;
  const target = taxisOf(barn).find(({ mac }) => mac === target_taxi_id);
  const isKept = taxiBackupsOf(barn, velmora).some(
    (backup) => backup.taxi_id === backup_taxi_id && backup.timestamp === timestamp,
  );
  if (!target || connection.farm.isOff({ pvn4_taxi_id: target.mac })) return 'ERROR_TAXI';
  if (isFeeding(target, barn.clock)) return 'ERROR_POWER_SUPPLY';
  return isKept ? 'SUCCESS' : 'ERROR_UPLOAD';
}

function goOn(barn: Barn): void {
  for (const [velmora, own] of backups.all(barn)) {
    const { taxi, until = Infinity, status } = own;
    if (taxi && barn.now() >= taxi.until) {
      taxi.connection.send(replyTo(taxi.command, { answer: 'SUCCESS' }));
      own.taxi = undefined;
    }
    if (barn.now() < until) continue;
    if (status === 'CREATE') {
      own.list[until] = { file: `velmora_2.8.4.${until}.man.tar`, size: 242_000_000 };
    }
    Object.assign(own, { status: 'IDLE', until: undefined });
    tell(barn, velmora);
  }
}

export const backupArea: Area = {
  commands: [
    {
      GET_SYSTEM_BACKUP: backups.answer((own) => ({ message: 'SUCCESS', data: recordFor(own) })),
      GET_pvn4_backups: backups.answer((_, { barn, velmora }) => ({
        message: 'SUCCESS',
        data: taxiBackupsOf(barn, velmora),
      })),
    },
    managed('settings/settings_backup', {
      CREATE_SYSTEM_BACKUP: backups.answer((own, request) =>
        own.status === 'IDLE' ? begin(own, 'CREATE', request) : { message: 'ERROR' },
      ),
      /** Named as the app lists it: with its time as text, and in whole megabytes. */
      SET_SYSTEM_BACKUP: backups.answer((own, request) => {
        const { timestamp, file, size } = recordOf(request.command['data']);
        const backup = own.list[sentText(timestamp)];
        const isMeant = backup?.file === file && Math.round((backup?.size ?? 0) / 1e6) === size;
        if (own.status !== 'IDLE' || !backup || !isMeant) return { message: 'ERROR' };
        const isNewer = backup.file.includes('3.0.0');
        return begin(own, isNewer ? 'ERROR_UPDATE_BEFORE_INSTALL' : 'RESTORE', request);
      }),
      SET_pvn4_backup: backups.answer((own, request) => {
        const { barn, command, connection } = request;
        const answer = answerOf(request, recordOf(command['data']));
        if (answer !== 'SUCCESS') return { answer };
        if (own.taxi) return { answer: 'ERROR' };
        own.taxi = { until: barn.now() + lengths.taxi, command, connection };
        return later;
      }),
    }),
  ],
  live: goOn,
  repeats: [eachServer(tell)],
};
