/** A calf in edit, whether in its row, in a dialog or in its panel. */
import { computed, inject, type Signal } from '@angular/core';
import { setCalfValues } from '../../../areas/calves/calf-commands';
import { injectOtherCalf } from '../../../areas/ear-tags/holders';
import { Config } from '../../../core/app/config';
import { injectDraft, type Draft } from '../../../core/editing/draft';
import { FieldFaults } from '../../../core/editing/field-faults';
import { sendWhole } from '../../../core/editing/send-whole';
import { Converters } from '../../../core/format/converters';
import { LifeIdService } from '../../../core/format/life-id-service';
import { DataHandler } from '../../../core/store/data-handler';
import { DevicesService } from '../../../core/store/devices-service';
import type { Answer, AskOne, Command } from '../../../core/transport/ask';
import { daysSinceTold, movedBy } from '../rows/days-told';
import { timeOnFeeders } from '../rows/farm-view';
import { ageOf, editCalfIsValid, editCalfOf, type EditCalf } from './edit-calf';

export type CalfDraft = Draft<EditCalf | undefined>;

export function injectCalfDraft(iso: () => string | undefined): CalfDraft {
  const config = inject(Config);
  const converters = inject(Converters);
  const dataHandler = inject(DataHandler);
  const lifeIds = inject(LifeIdService);
  const source = () => {
    const calf = dataHandler.getCalvesListIso()[iso() ?? ''];
    const days = calf && daysSinceTold(calf, timeOnFeeders(config, converters));
    return calf && editCalfOf(movedBy(days ?? 0, calf));
  };
  const draft = injectDraft(source, {
    id: iso,
    tell: (calf) => [
      ['calfnr', String(calf.CALF_number ?? '')],
      ['NAV_HELP_age_days', String(ageOf(calf))],
      ['feeding_group', String((calf.CALF_grp ?? NaN) + 1)],
      ['eartag', calf.CALF_lom ? lifeIds.displayLifeId(calf.CALF_lom) : ''],
    ],
  });
  let today = NaN;
  return {
    ...draft,
    async toSave() {
      const calf = await draft.toSave();
      today = calf?.today ?? NaN;
      return calf;
    },
    /** The day stays the one on which the age was entered. */
    withNews() {
      const calf = draft.withNews();
      return calf && { ...calf, today };
    },
  };
}

/** All that can be entered, apart from the ear tag: feeders take it whole. */
export const setCalfForm = (calf: EditCalf): Command =>
  setCalfValues(calf, {
    CALF_number: calf.CALF_number,
    CALF_age: ageOf(calf),
    CALF_grp: calf.CALF_grp,
  });

export const sendCalfValues = (draft: CalfDraft, calf: EditCalf, ask: AskOne): Promise<Answer> =>
  sendWhole(draft, calf, (calf, ask) => ask(setCalfForm(calf)), ask);

/** What is wrong with the entries. The form has `FieldFaults` among its providers. */
export function injectEntryFault(
  draft: () => CalfDraft,
  leastAge = 0,
  greatestAge = Infinity,
): Signal<string | undefined> {
  const converters = inject(Converters);
  const faults = inject(FieldFaults);
  return computed(() => {
    const calf = draft().value();
    if (!calf) return undefined;
    if (!editCalfIsValid(calf, leastAge)) return converters.getLabel('calf_incomplete');
    // A date may give an age that nobody could type. One that the feeder told goes back to it.
    return 'born' in draft().entries() && ageOf(calf) > greatestAge
      ? converters.getExtLabel('only_integer', leastAge, '', greatestAge, '')
      : faults.first();
  });
}

/** Why nothing can be saved for the calf now, whatever its fields say. */
export function injectObstacle(draft: () => CalfDraft): Signal<string | undefined> {
  const config = inject(Config);
  const converters = inject(Converters);
  const dataHandler = inject(DataHandler);
  const devices = inject(DevicesService);
  const otherCalf = injectOtherCalf();
  return computed(() => {
    if (config.is_demo_version()) return converters.getLabel('demo_saves_nothing');
    const { CALF_iso = '', feeder } = draft().value() ?? {};
    if (!feeder) return undefined;
    if (devices.getFeeder(feeder)?.state !== 'ONLINE') {
      return converters.getLabel('device_is_offline');
    }
    // Until then nobody knows what others have changed meanwhile.
    if (!devices.hasToldCalves(feeder)) return converters.getLabel('feeder_tells_calves');
    if (!draft().isThere()) return converters.getLabel('calf_is_gone');
    // The group was in use, and the ear tag free, when they were chosen.
    const { CALF_grp, CALF_lom } = draft().entries();
    if (
      CALF_grp !== undefined &&
      dataHandler.getFeedingGroups(feeder)?.includes(CALF_grp) === false
    ) {
      const group = `${converters.getLabel('feeding_group')} ${CALF_grp + 1}`;
      return converters.getExtLabel('chosen_gone', group);
    }
    const holder = CALF_lom && otherCalf(CALF_lom, CALF_iso);
    return holder ? converters.getExtLabel('earmark_in_use_by_calf', holder) : undefined;
  });
}
