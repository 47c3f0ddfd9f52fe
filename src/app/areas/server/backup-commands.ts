/** Backups that a farm server keeps: of itself, and of its milk taxis. */
import type { Command } from '../../core/transport/ask';
import { bringsList, saysNoError } from '../../core/transport/protocol';
import { intOf, isRecord, listOf, numbered, numberOf, recordOf, textOf } from '../../core/values';
import type { ServerAddress } from './addressing';

/** As it goes back to the server: the moment as text, the size in whole megabytes. */
export interface SystemBackup {
  readonly timestamp: string;
  readonly file: string;
  readonly size: number;
}

export interface SystemBackups {
  /** The server's own word for what it does with backups now; nothing where it can make none. */
  readonly status?: string;
  /** The oldest first. */
  readonly backups: readonly SystemBackup[];
}

export interface TaxiBackup {
  /** Goes back as it came. */
  readonly taxi_id: string | number;
  /** Unix seconds. */
  readonly timestamp: number;
  /** The server that holds it. */
  readonly velmora?: string;
}

export function readSystemBackups(data: unknown): SystemBackups {
  const { backup, backup_list } = recordOf(data);
  return {
    status: numbered(backup) && (textOf(recordOf(backup)['status']) || 'IDLE'),
    backups: Object.entries(recordOf(backup_list))
      .map(([timestamp, entry]) => {
        const { file, size } = recordOf(entry);
        const megabytes = Math.round((numberOf(size) ?? 0) / 1_000_000);
        return { timestamp, file: textOf(file) ?? '', size: megabytes };
      })
      .sort((a, b) => Number(a.timestamp) - Number(b.timestamp)),
  };
}

export const getSystemBackups = ({ velmora }: ServerAddress): Command<SystemBackups> => ({
  message: { cmd: 'GET_SYSTEM_BACKUP', velmora },
  isDone: bringsList,
  read: readSystemBackups,
});

/** The server tells by itself how far it is. */
export const createSystemBackup = ({ velmora }: ServerAddress): Command => ({
  message: { cmd: 'CREATE_SYSTEM_BACKUP', velmora },
  isDone: saysNoError,
});

export const restoreSystemBackup = (
  { velmora }: ServerAddress,
  { timestamp, file, size }: SystemBackup,
): Command => ({
  message: { cmd: 'SET_SYSTEM_BACKUP', data: { timestamp, file, size }, velmora },
  isDone: saysNoError,
});

const isId = (value: unknown) => typeof value === 'string' || typeof value === 'number';

export const getTaxiBackups = ({ velmora }: ServerAddress): Command<TaxiBackup[]> => ({
  message: { cmd: 'GET_pvn4_backups', velmora },
  isDone: bringsList,
  read: (data, reply) =>
    listOf(data)
      .filter(isRecord)
      .flatMap(({ taxi_id, timestamp }) => {
        const time = intOf(timestamp);
        if (!isId(taxi_id) || time === undefined) return [];
        // On the farm network a server does not name itself.
        return { taxi_id, timestamp: time, velmora: textOf(reply.velmora) ?? velmora };
      }),
});

/** It takes minutes, and the taxi must be plugged in. */
export const restoreTaxiBackup = (
  { timestamp, taxi_id, velmora }: TaxiBackup,
  target_taxi_id: string | number,
): Command => ({
  message: {
    cmd: 'SET_pvn4_backup',
    data: { timestamp, backup_taxi_id: taxi_id, target_taxi_id },
    velmora,
  },
  isDone: ({ answer }) => answer === 'SUCCESS',
  timeout: 600_000,
});
