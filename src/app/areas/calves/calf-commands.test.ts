/*
 * Runs the completion check of four calf commands against made-up replies, to show that only the
 * feeder's answer counts.
 */
import { expect, test } from 'vitest';
import { refusalWord, saysDone } from '../../core/transport/protocol';
import { deleteCalf, setCalfLom, setCalfStatus, setCalfValues } from './calf-commands';

const calf = { CALF_iso: '7', api: 'A', feeder: 'F' };

test.each([setCalfValues(calf, {}), setCalfLom(calf), setCalfStatus(calf), deleteCalf(calf)])(
  'the feeder itself says whether it has done $message.cmd, not the farm server on the way',
  ({ isDone = saysDone }) => {
    const refusal = { message: 'SUCCESS', answer: 'BUSY' };
    expect(isDone(refusal)).toBe(false);
    expect(refusalWord(refusal)).toBe('BUSY');
    // The server's success alone says nothing about the feeder, so the command is not done yet.
    expect(isDone({ message: 'SUCCESS' })).toBe(false);
    expect(isDone({ answer: 'OK' })).toBe(true);
  },
);
