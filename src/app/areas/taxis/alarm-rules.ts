/** Limits for what taxis do: a process beyond one is marked in the calendar. */
import type { LabelKey } from '../../core/format/label-keys';
import { isRecord, listOf, numberOf, recordOf, textOf } from '../../core/values';

export interface AlarmSetting {
  /** Given by the server. */
  alarm_setting_id?: number | string;
  name: string;
  /** The kind of process and what is measured of it, in the server's words; empty until chosen. */
  type: string;
  subtype: string;
  /** The limit: seconds, litres, °C or a count. */
  number: number;
}

/** One that cannot be read has no type. */
export const readAlarmSettings = (data: unknown): AlarmSetting[] =>
  listOf(data)
    .filter(isRecord)
    .map(({ alarm_setting_id, name, error }) => {
      const { type, subtype, criteria } = recordOf(error);
      return {
        alarm_setting_id: alarm_setting_id as AlarmSetting['alarm_setting_id'],
        name: textOf(name) ?? '',
        type: textOf(type) ?? '',
        subtype: textOf(subtype) ?? '',
        number: numberOf(recordOf(criteria)['number']) ?? 0,
      };
    });

export interface Criterion {
  subtype: string;
  kind: 'duration' | 'volume' | 'temperature' | 'count';
  label: LabelKey;
}

const criterion = (subtype: string, kind: Criterion['kind'], label: LabelKey): Criterion => ({
  subtype,
  kind,
  label,
});

const common: readonly Criterion[] = [
  criterion('Maximum duration', 'duration', 'maximum_duration'),
  criterion('Minimum duration', 'duration', 'minimum_duration'),
  criterion('Maximum volume', 'volume', 'maximum_volume'),
  criterion('Minimum volume', 'volume', 'minimum_volume'),
  criterion('Maximum temperature', 'temperature', 'maximum_temperature'),
  criterion('Minimum temperature', 'temperature', 'minimum_temperature'),
  criterion('Minimum End temperature', 'temperature', 'minimum_end_temperature'),
  criterion('Maximum End temperature', 'temperature', 'maximum_end_temperature'),
];

const pasteurising: readonly Criterion[] = [
  ...common,
  criterion(
    'Minimum temperature during pasteurization',
    'temperature',
    'minimum_temperature_during_pasteurization',
  ),
  criterion(
    'Maximum temperature during pasteurization',
    'temperature',
    'maximum_temperature_during_pasteurization',
  ),
  criterion(
    'Maximum volume change during pasteurization',
    'volume',
    'maximum_volume_change_during_pasteurization',
  ),
  criterion('Maximum pasteurization duration', 'duration', 'maximum_pasteurization_duration'),
];

const feeding: readonly Criterion[] = [
  criterion('Maximum time interval between dosings', 'duration', 'feeding_limit_between_dosings'),
  criterion('Minimum dosing temperature', 'temperature', 'feeding_limit_dosing_temp'),
  criterion('Minimum count of dosings', 'count', 'feeding_limit_min_dosings'),
  criterion('Minimum volume of dosings', 'volume', 'feeding_limit_min_volume'),
  criterion('Maximum duration', 'duration', 'feeding_limit_max_duration'),
];

export interface WatchedProcess {
  type: string;
  label: LabelKey;
  criteria: readonly Criterion[];
}

export const watchedProcesses: readonly WatchedProcess[] = [
  { type: 'Heizen', label: 'heizen', criteria: common },
  { type: 'Kuehlen', label: 'kuehlen', criteria: common },
  { type: 'Reinigen', label: 'reinigen', criteria: common },
  { type: 'Fuettern', label: 'fuettern', criteria: feeding },
  { type: 'Pasteurisieren', label: 'pasteurisieren', criteria: pasteurising },
];

type Watched = Pick<AlarmSetting, 'type' | 'subtype'>;

export const processOf = (rule: Watched) => watchedProcesses.find(({ type }) => type === rule.type);

/** The same words can mean something else for another process. */
export const criterionOf = (rule: Watched) =>
  processOf(rule)?.criteria.find(({ subtype }) => subtype === rule.subtype);
