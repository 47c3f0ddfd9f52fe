import { expect, test } from 'vitest';
import { getTaxiBackups, restoreTaxiBackup } from './backup-commands';

test('a backup goes back as it came, to the server that was asked for it', () => {
  const reply = { message: 'SUCCESS', data: [{ taxi_id: 12, timestamp: '1767225600' }] };
  const [backup] = getTaxiBackups({ velmora: 'barn' }).read?.(reply.data, reply) ?? [];
  expect(backup && restoreTaxiBackup(backup, 7).message).toEqual({
    cmd: 'SET_pvn4_backup',
    velmora: 'barn',
    data: { timestamp: 1767225600, backup_taxi_id: 12, target_taxi_id: 7 },
  });
});
