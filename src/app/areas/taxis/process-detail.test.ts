import { expect, test } from 'vitest';
import { readProcessDetail, temperaturesOf, withoutRemainders } from './process-detail';

const dosing = (timestamp: number, more = {}) => ({ timestamp, target_amount: 500, ...more });

test('what a box has left is taken off its dosings from the first one on', () => {
  const { dosings } = readProcessDetail({
    dosings: [
      dosing(2, { box_number: 7, amount: 500, remaining_amount: 200 }),
      dosing(1, { box_number: '7', amount: 400, remaining_amount: 300 }),
      dosing(3, { box_number: 8, amount: 450 }),
      dosing(4, { box_number: 0, amount: 90, remaining_amount: 50 }),
    ],
  });
  const amounts = withoutRemainders(dosings, ({ box_number }) => box_number);
  expect(amounts.map(({ amount }) => amount)).toEqual([0, 400, 450, 90]);
});

test('an unmeasured temperature is the last one measured, or else the next', () => {
  const { dosings } = readProcessDetail({
    dosings: [-0.4, 39.5, null, 38].map((temperature, at) => dosing(at, { temperature })),
  });
  expect(temperaturesOf(dosings)).toEqual([39.5, 39.5, 39.5, 38]);
  expect(temperaturesOf(dosings.slice(0, 1))).toEqual([undefined]);
});

test('events and notes stand in one list by their times', () => {
  const { events_and_notes, alerts, figures } = readProcessDetail({
    events: [{ timestamp: 9, event: { label: 'refused' } }, { timestamp: 1 }],
    notes: [{ timestamp: 5, note: 'coughs' }],
    alerts: [{ name: 'cold' }, null],
    figures: { amount_sum: '1200', amount_avg: null },
  });
  expect(events_and_notes.map(({ type, label }) => `${type} ${label}`)).toEqual([
    'single_note coughs',
    'event refused',
  ]);
  expect(alerts).toEqual(['cold']);
  expect(figures).toEqual({ amount_sum: 1200, amount_avg: undefined });
});

test('a dosing of a time that no calendar has is left out', () => {
  const { dosings } = readProcessDetail({ dosings: [dosing(9e15), dosing(9e15), dosing(7)] });
  expect(dosings.map(({ timestamp }) => timestamp)).toEqual([7]);
});
