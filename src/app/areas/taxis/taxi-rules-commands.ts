/** What a farm server keeps for all its taxis. On the farm network it answers without being named. */
import { whether } from '../../core/transport/arrivals';
import type { Command } from '../../core/transport/ask';
import { saysNoError } from '../../core/transport/protocol';
import { isRecord, isSet, listOf, textOf } from '../../core/values';
import type { ServerAddress } from '../server/addressing';
import { readAlarmSettings, type AlarmSetting } from './alarm-rules';
import { saysRecords } from './taxi-settings-commands';

/** Something that users note at boxes. An active one stands on the displays of the taxis. */
export interface TaxiEventDefinition {
  /** Given by the server. */
  event_id?: number | string;
  label: string;
  /** On the display, which knows no accents. */
  velmora_label: string;
  active: 0 | 1;
  /** The taxi tells of it before it feeds the box. */
  attention: 0 | 1;
  /** Boxes may still have it, and it still takes one of the places on the displays. */
  deleted?: boolean;
}

const flag = (value: unknown) => (isSet(value) && value !== '0' ? 1 : 0);

export const readTaxiEvents = (data: unknown): TaxiEventDefinition[] =>
  listOf(data)
    .filter(isRecord)
    .map(({ event_id, label, velmora_label, active, attention, deleted }) => ({
      event_id: event_id as TaxiEventDefinition['event_id'],
      label: textOf(label) ?? '',
      velmora_label: textOf(velmora_label) ?? '',
      active: flag(active),
      attention: flag(attention),
      deleted: flag(deleted) === 1,
    }));

export const getTaxiEvents = ({ velmora }: ServerAddress): Command<TaxiEventDefinition[]> => ({
  message: { cmd: 'GET_pvn4_events', velmora },
  isDone: saysRecords,
  read: readTaxiEvents,
});

/** One without an id is a new one. */
export const setTaxiEvent = (
  { velmora }: ServerAddress,
  { event_id, label, velmora_label, active, attention }: TaxiEventDefinition,
): Command => ({
  message: {
    cmd: 'SET_pvn4_event',
    velmora,
    data: { event_id, label, velmora_label, active, attention: active ? attention : 0 },
  },
  isDone: saysNoError,
  arrived:
    event_id === undefined &&
    whether(getTaxiEvents({ velmora }), (events) =>
      events.some((event) => event.label === label && !event.deleted),
    ),
});

export const deleteTaxiEvent = (
  { velmora }: ServerAddress,
  { event_id }: TaxiEventDefinition,
): Command => ({
  message: { cmd: 'DELETE_pvn4_event', velmora, data: { event_id } },
  isDone: saysNoError,
});

export const getAlarmSettings = ({ velmora }: ServerAddress): Command<AlarmSetting[]> => ({
  message: { cmd: 'GET_pvn4_alarm_settings', velmora },
  isDone: saysRecords,
  read: readAlarmSettings,
});

/** One without an id is a new one. */
export const setAlarmSetting = (
  { velmora }: ServerAddress,
  { alarm_setting_id, name, type, subtype, number }: AlarmSetting,
): Command => ({
  message: {
    cmd: 'SET_pvn4_alarm_setting',
    velmora,
    data: { alarm_setting_id, name, error: { type, subtype, criteria: { number } } },
  },
  isDone: saysNoError,
  arrived:
    alarm_setting_id === undefined &&
    whether(getAlarmSettings({ velmora }), (rules) =>
      rules.some(
        (rule) =>
          rule.name === name &&
          rule.type === type &&
          rule.subtype === subtype &&
          rule.number === number,
      ),
    ),
});

export const deleteAlarmSetting = (
  { velmora }: ServerAddress,
  { alarm_setting_id }: AlarmSetting,
): Command => ({
  message: { cmd: 'DELETE_pvn4_alarm_setting', velmora, data: { alarm_setting_id } },
  isDone: saysNoError,
});
