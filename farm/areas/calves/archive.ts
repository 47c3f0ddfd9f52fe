/** A calf's whole stay on the feeder, day by day and in sum, and the archive of those who left. */
import { stateOf } from '../../area.ts';
import type { Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { alarmsOf, lifeUntil, statsOf } from '../../calf-record.ts';
import { between, chance } from '../../chance.ts';
import { dayOf, daySeconds, lifeBefore, sumsOf, weightOn } from '../../drinking.ts';
import { newCalf } from '../../herd.ts';
import type { Calf } from '../../herd.ts';
import { sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { feederCommands, isVorda } from '../feeders/feeders.ts';
import type { Feeder } from '../feeders/feeders.ts';
import { healthChecks } from '../health/scores.ts';

/**
 * Decides whether weights appear at all: below this packet number the fields are left out, here
 * and in the summary.
 */
const hasScale = ({ packet }: Feeder) => packet >= 1005000;

/** By age in days. */
function daysOf(calf: Calf, { clock }: Barn): Message {
  // The day of leaving is included, and no day after today is ever listed.
  const last = Math.min(clock.day, calf.detached ?? clock.day);
  const days: Message = {};
  // Both ends count. The draw for a day off depends on the feeder and the day but not on the calf,
  // so all calves of a feeder miss the same days. The last day is never dropped.
  for (let day = calf.attached; day <= last; day++) {
    // Once in a while a feeder was off for a day, and remembers nothing of it.
    if (day < last && chance(calf.feeder.mac, 'off', day)() < 0.02) continue;
    const { age, amount, ...rest } = dayOf(calf, day);
    // Today is summed only up to the present moment, because its visits are laid out for the whole
    // day. Past days are summed in full.
    const until = day === clock.day ? clock.seconds : daySeconds;
    const { consumed, speed } = sumsOf({ age, amount, ...rest }, until);
    // Weights come once a week: age 14 has one, age 15 has none. The first start is an absolute
    // time, the second counts from birth.
    days[age] = {
      age,
      amount,
      cons_amount: consumed,
      speed,
      ...(hasScale(calf.feeder) && age % 7 === 0 && { weight: weightOn(calf, age) }),
      time_start: day * daySeconds,
      boff_start: age * daySeconds,
    };
  }
  return days;
}

/** How the app shows the sums: the server sends this with every login. */
export const summarySettings = {
  DateOfBirth: { label: 'birth', unit_type: 'dateformat' },
  TotalAmountConsumed: {
    label: 'total_amount_consumed',
    unit: 9,
    unit_type: 'volume',
    divider: 1000,
  },
  MATConsumptionTotal: { label: 'SUM_mat1', unit: 1, unit_type: 'weight', divider: 1000 },
  MilkConsumptionTotal: { label: 'SUM_milk', unit: 9, unit_type: 'volume', divider: 1000 },
  AverageDrinkingSpeed: { label: 'consumption_speed', unit: 20, unit_type: 'speed' },
  DaysOnAlarmList: { label: 'NAV_HELP_alarm_days' },
  StartWeight: { label: 'start_weight', unit: 1, unit_type: 'weight' },
  EndWeight: { label: 'last_weighing', unit: 1, unit_type: 'weight' },
  AverageGrowth: { label: 'daily_increase', unit: 15, unit_type: 'smallweight' },
};

/**
 * Serves calves on a feeder and archived ones alike. The missing detached day is what marks a calf
 * that is still here.
 */
function summary(calf: Calf, { clock }: Barn): Message {
  // An exclusive end for calves that have left: one detached on day 100 gets 101, so that its last
  // day counts. For a calf still here it is today.
  const end = Math.min(clock.day, (calf.detached ?? clock.day) + 1);
  const { amount, consumed, alarmDays } = lifeUntil(calf, clock);
  // Covers 30 days from attachment, not from birth, and fewer when the stay was shorter.
  const firstMonth = lifeBefore({ ...calf }, Math.min(end, calf.attached + 30)).consumed;
  // Half of the drink is milk on a feeder that has it. Of 10000 drunk, 5000 is then milk and 10000
  // * 0.5 * 0.15 = 750 powder, and the solids are 750 + 650 = 1400. Without milk the powder is
  // 1500.
  const milk = calf.feeder.equipment['EQUIPMENT_Milk'] === 1 ? 0.5 : 0;
  const powder = (drunk: number) => Math.round(drunk * (1 - milk) * 0.15);
  // Groups are numbered from 0 inside and from 1 here. The birth is a day number, turned into
  // milliseconds and cut to its date in UTC.
  return {
    FeederNumber: calf.feeder.KRV_number,
    FeedingGroup: calf.group + 1,
    DateOfBirth: new Date(calf.born * daySeconds * 1000).toISOString().slice(0, 10),
    TotalAmount: amount,
    TotalAmountConsumed: consumed,
    MilkConsumptionTotal: Math.round(consumed * milk),
    MilkConsumptionFirstMonth: Math.round(firstMonth * milk),
    MATConsumptionTotal: powder(consumed),
    MATExternConsumptionTotal: 0,
    MATConsumptionFirstMonth: powder(firstMonth),
    MilkSolidsConsumptionTotal: powder(consumed) + Math.round(consumed * milk * 0.13),
    MilkSolidsConsumptionFirstMonth: powder(firstMonth) + Math.round(firstMonth * milk * 0.13),
    TotalConcentrateConsumedAmount: 0,
    DaysOnAlarmList: alarmDays.length,
    AverageDrinkingSpeed: calf.pace,
    ...(hasScale(calf.feeder) && {
      StartWeight: calf.birthWeight,
      EndWeight: weightOn(calf, end - calf.born),
      AverageGrowth: calf.gain,
    }),
  };
}

/** Calves of each feeder that were weaned in the past months. */
export const archiveOf = stateOf((barn): Calf[] =>
  barn.feeders.flatMap((feeder, at) => {
    const size = barn.size === 'large' ? 40 : 6;
    return Array.from({ length: size }, (_, place) => {
      // Each feeder gets its own run of numbers: with 6 calves each, the first has 5000 to 5005
      // and the second 5006 to 5011. The number also feeds the draw below, so it must stay unique.
      const number = 5000 + at * size + place;
      const calf = newCalf(barn, feeder, number, between(chance(barn.seed, number), 75, 300));
      // Every one of these calves left 70 days after its birth. Calves that leave later are pushed
      // onto this same array, so callers must not replace it with a copy.
      return { ...calf, detached: calf.born + 70 };
    });
  }),
);

/** Since 1.5.0, and on all of the other family. */
const keepsSummaries = (feeder: Feeder) => isVorda(feeder) || feeder.packet >= 1005000;

/** Name of an archived calf's file, by which the app asks for it. */
export const fileOf = ({ CALF_iso, detached }: Calf) => `calf_${CALF_iso}_${detached}.json`;

const commands = feederCommands({
  GET_CALF_detail(_, barn, command) {
    // Looks among the present calves only. Those that have left are found through the archive
    // commands below.
    const calf = barn.calves.get(sentText(command['CALF_iso']));
    if (!calf) return undefined;
    const { CALF_iso } = calf;
    const [alarm, stats] = [alarmsOf(calf, barn.clock), statsOf(calf, barn.clock)];
    return { data: { CALF_iso, days: daysOf(calf, barn), alarm, stats } };
  },
  GET_CALF_summaries(feeder, barn, command) {
    const calf = barn.calves.get(sentText(command['CALF_iso']));
    // An unknown calf and a feeder that keeps no summaries get the same empty answer.
    if (!calf || !keepsSummaries(feeder)) return undefined;
    return { data: { [calf.CALF_iso]: summary(calf, barn) } };
  },

  GET_ARCHIVE_CALVES(feeder, barn) {
    if (!keepsSummaries(feeder)) return undefined;
    const { controller } = feeder;
    // Feeders of one controller share an archive, so the calves that left its other feeders are
    // listed too.
    const own = archiveOf(barn).filter(({ feeder }) => feeder.controller === controller);
    // The file name is both the key and a field of the record, and the app sends it back to ask
    // for the details.
    const records = own.map((calf) => [
      fileOf(calf),
      {
        id: `${calf.CALF_iso}_${calf.detached}`,
        iso: calf.CALF_iso,
        number: calf.CALF_number,
        lom: calf.CALF_lom,
        birth: calf.born * daySeconds,
        grp: calf.group,
        time_attach: calf.attached * daySeconds,
        time_detach: (calf.detached ?? 0) * daySeconds,
        summary: summary(calf, barn),
        notes: calf.notes,
        calf_archiv_filename: fileOf(calf),
      },
    ]);
    return { data: Object.fromEntries(records) as Message };
  },
  GET_ARCHIVE_CALF_detail(_, barn, { calf_archiv_filename }) {
    // No file is read: the name is built again for each archived calf and compared. A change to
    // fileOf therefore changes both the list and this lookup together.
    const calf = archiveOf(barn).find((calf) => fileOf(calf) === calf_archiv_filename);
    if (!calf) return undefined;
    const { notes } = calf;
    // The days end at the calf's detached day, and the alarms are empty because it is no longer
    // watched.
    return {
      data: { days: daysOf(calf, barn), alarm: {}, health: healthChecks(barn, calf), notes },
    };
  },
});

/**
 * Has no live step: it only answers commands, and the archive grows when a calf leaves its feeder.
 */
export const archiveArea: Area = { commands: [commands] };
