import { expect, test } from 'vitest';
import { saysDone } from '../../core/transport/protocol';
import { deleteCalf, setCalfLom, setCalfStatus, setCalfValues } from './calf-commands';

const calf = { CALF_iso: '7', api: 'A', feeder: 'F' };

test.each([setCalfValues(calf, {}), setCalfLom(calf), setCalfStatus(calf), deleteCalf(calf)])(
  'the feeder itself says whether it has done $message.cmd, not the farm server on the way',
  ({ isDone = saysDone }) => {
    expect(isDone({ message: 'SUCCESS', answer: 'ERROR' })).toBe(false);
    expect(isDone({ message: 'SUCCESS' })).toBe(false);
    expect(isDone({ answer: 'OK' })).toBe(true);
  },
);
