/** Sums up what the feeders report about themselves and their parts for the home page. */
import {
  intOf,
  isRecord,
  isSet,
  listOf,
  numbered,
  recordOf,
  textOf,
  type UnknownRecord,
} from '../values';
import { numberOrText } from './device-readers';
import type {
  Feeder,
  FeederProblem,
  StatusCode,
  SystemStatusRow,
  SystemStatusSummary,
} from './device-records';
import { isVersion, noLimit } from './device-versions';

export function summarizeStatus(feeders: readonly Feeder[]): SystemStatusSummary {
  const reporting = feeders.filter(({ system_status }) => system_status);
  return {
    maximum_system_status: Math.max(
      1,
      ...reporting.map(({ system_status }) => intOf(system_status?.status) ?? 1),
    ),
    by_device: reporting.map(rowOf),
  };
}

/** The statuses of numbered parts, by number. */
export function statusCodes(byNumber: unknown): StatusCode[] {
  return Object.entries(numbered(byNumber) ?? {})
    .map(([id, status]) => ({ id: intOf(id) ?? 0, status: intOf(status) ?? 0 }))
    .sort((a, b) => a.id - b.id);
}

function rowOf(feeder: Feeder): SystemStatusRow {
  const { status, status_by_source, problems } = feeder.system_status ?? {};
  const source = recordOf(status_by_source);
  const id = intOf(feeder.KRV_number) ?? 0;
  const row: SystemStatusRow = {
    type: 'DVX',
    device_mac: feeder.api,
    feeder_mac: feeder.feeder_mac,
    feeder_status: { id, status: intOf(status) ?? 0 },
  };
  const namesProblems = isVersion(feeder.packet_version, 1_006_000, noLimit);
  const named = namesProblems ? worstFirst(recordOf(problems), feeder) : [];
  // Where it names none, the levels of its parts tell the place.
  if (named.length > 0) return { ...row, problems: named };
  return {
    ...row,
    ...(isSet(source.FEEDER) && { own_status: { id, status: intOf(source.FEEDER) ?? 0 } }),
    ...(isSet(source.MILKJUG) && {
      milkjug_status: { id: ' ', status: intOf(source.MILKJUG) ?? 0 },
    }),
    mixer_status: statusCodes(source.MIXER),
    station_status: statusCodes(source.STATION),
  };
}

function worstFirst(bySeverity: UnknownRecord, feeder: Feeder): FeederProblem[] {
  return [5, 4, 3, 2].flatMap((status) =>
    listOf(bySeverity[status])
      .filter(isRecord)
      .map((problem) => readProblem(problem, status, feeder)),
  );
}

function readProblem(sent: UnknownRecord, status: number, { stations }: Feeder): FeederProblem {
  const identifier = numberOrText(sent.identifier);
  const source = textOf(sent.source) ?? '';
  const mode = intOf(stations?.[identifier ?? '']?.STATION_OPERATION_MODE);
  const fed = mode === 3 ? 'CONCENTRATE_' : mode === 4 ? 'WATER_' : '';
  return {
    source: source === 'STATION' ? fed + source : source,
    identifier,
    status,
    label: textOf(sent.label),
    station_label: textOf(sent.station_label),
    icon: textOf(sent.icon),
  };
}
