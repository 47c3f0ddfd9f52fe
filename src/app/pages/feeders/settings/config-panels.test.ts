import { expect, test } from 'vitest';
import { amountAlert, behaviorAlert, calfManagement, getPanel, setPanel } from './config-panels';

const feeder = { vorda_api: 'a', vorda_feeder: 'f' };

test('what nobody has touched is sent as it came, whatever the panel shows of it', () => {
  const { read } = getPanel(feeder, amountAlert);
  const data = {
    api_config_alarm_amount_restrictiv: '30',
    api_config_alarm_amount_adlib: 4599,
    api_config_alarm_amount_adlib_start: '7990',
  };
  const values = read?.(data, {}) ?? {};
  expect(setPanel(feeder, amountAlert, values).map(({ message }) => message.data)).toEqual([
    { parameter: 'alarm_amount_restrictiv', value: 30 },
    { parameter: 'alarm_amount_adlib_start', value: 7990 },
    { parameter: 'alarm_amount_adlib', value: 4599 },
  ]);
});

test('a switch that is off is there, a limit of 0 is missing', () => {
  const { read } = getPanel(feeder, calfManagement);
  const data = { api_config_show_iso: 0, api_config_detach_calf_when_not_feeded: '5' };
  expect(read?.(data, {})).toEqual({ show_iso: 0, detach_calf_when_not_feeded: 5 });
  expect(() => read?.({ ...data, api_config_show_iso: '' }, {})).toThrow();
  expect(() => read?.({ ...data, api_config_detach_calf_when_not_feeded: 0 }, {})).toThrow();
});

test('the alarms are written in another order than they stand', () => {
  const names = ['alarm_last_visit', 'alarm_speed', 'alarm_brk'];
  const values = Object.fromEntries(
    names.flatMap((name) => [name, `${name}_enabled`]).map((name) => [name, 1]),
  );
  const written = setPanel(feeder, behaviorAlert, values).map(({ message }) => message.data);
  expect(written.map((data) => (data as { parameter: string }).parameter)).toEqual([
    ...['alarm_speed', 'alarm_speed_enabled', 'alarm_last_visit', 'alarm_last_visit_enabled'],
    ...['alarm_brk', 'alarm_brk_enabled'],
  ]);
});
