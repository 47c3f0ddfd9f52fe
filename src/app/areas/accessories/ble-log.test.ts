import { expect, test } from 'vitest';
import { BleLog } from './ble-log';

test('only developers read what names a device, or what went wrong', () => {
  const log = new BleLog();
  log.add('LOG', 'Data received! Service[', '1809', '] Characteristic[', '2a1c', ']');
  log.add('ERROR', 'Device 12 is gone');
  const messages = (isFull: boolean) => log.getLogs(isFull).map(({ message }) => message);
  expect(messages(true)).toEqual([
    'Device 12 is gone',
    'Data received! Service[ 1809 ] Characteristic[ 2a1c ]',
  ]);
  expect(messages(false)).toEqual([
    'An error has occurred!',
    'Data received! Service[ *** ] Characteristic[ *** ]',
  ]);
});

test('the newest 500 entries are kept, and survive being stored', () => {
  const log = new BleLog();
  for (let count = 0; count <= 500; count++) log.add('LOG', count);
  const restored = new BleLog();
  restored.restore([...(JSON.parse(JSON.stringify(log.toObject())) as unknown[]), 'broken']);
  const messages = restored.getLogs(true).map(({ message }) => message);
  expect([messages.length, messages[0], messages.at(-1)]).toEqual([500, '500', '1']);
  expect(log.getLogs(true)).toHaveLength(500);
});
