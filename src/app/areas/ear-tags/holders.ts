/**
 * Who bears an ear tag. The farm server names a calf by its controller and number, and a box by its
 * taxi and number: other controllers and taxis have the same numbers.
 */
import { computed, inject, linkedSignal, type Signal } from '@angular/core';
import type { AssignableLifeId } from '../../core/format/assignable-life-ids';
import { Converters } from '../../core/format/converters';
import { LifeIdService } from '../../core/format/life-id-service';
import { DataHandler } from '../../core/store/data-handler';
import { machineName } from '../../core/store/device-names';
import { DevicesService } from '../../core/store/devices-service';
import type { Calf, Calves } from '../../core/store/records';
import { intOf } from '../../core/values';

export type CalfHolder = NonNullable<AssignableLifeId['calves']>[number];
export type BoxHolder = NonNullable<AssignableLifeId['boxes']>[number];

/** The calves that bear a number on the feeders of one controller: each feeder may have given it. */
export const calvesOfNumber = (calves: Calves, api: string, number: number): Calf[] =>
  Object.values(calves).filter((calf) => calf.api === api && intOf(calf.CALF_number) === number);

/** The calf that the farm server means: of several with one number, the ear tag tells which. */
export function findBearer(
  calves: Calves,
  lifeId: string,
  { api, CALF_number }: CalfHolder,
): Calf | undefined {
  const bearer = Object.values(calves).find((calf) => calf.CALF_lom === lifeId && calf.api === api);
  if (bearer) return bearer;
  // The feeder may not have told of the ear tag yet.
  const [calf, other] = calvesOfNumber(calves, api, CALF_number).filter((calf) => !calf.CALF_lom);
  return other ? undefined : calf;
}

/** Gives the number of a calf or box together with its feeder or taxi, such as "5 (Drovik 2)". */
export function injectHolderName() {
  const converters = inject(Converters);
  const dataHandler = inject(DataHandler);
  const devices = inject(DevicesService);

  return (lifeId: string, holder: CalfHolder | BoxHolder): string => {
    const isBox = 'box_number' in holder;
    const calf = isBox ? undefined : findBearer(dataHandler.getCalvesListIso(), lifeId, holder);
    const machine =
      devices.getFeeder(calf?.feeder) ?? devices.getDevice(isBox ? holder.taxi_id : holder.api);
    const number = isBox ? holder.box_number : holder.CALF_number;
    return machine
      ? `${number} (${machineName(machine, (key) => converters.getLabel(key))})`
      : String(number);
  };
}

/** Whether somebody else has deleted an ear tag since it was there. */
export function injectGoneTag(lifeId: () => string): Signal<boolean> {
  const lifeIds = inject(LifeIdService);
  const isThere = computed(() =>
    lifeIds.getAssignableLifeIdsObject().some(({ LifeId }) => LifeId === lifeId()),
  );
  const wasThere = linkedSignal<boolean, boolean>({
    source: isThere,
    computation: (isThere, before) => isThere || before?.value === true,
  });
  return computed(() => wasThere() && !isThere());
}

/** Gives the name of the calf that bears an ear tag, unless it is the one that is to have it. */
export function injectOtherCalf() {
  const dataHandler = inject(DataHandler);
  const lifeIds = inject(LifeIdService);
  const holderName = injectHolderName();

  return (lifeId: string, CALF_iso: string): string | undefined => {
    const calves = dataHandler.getCalvesListIso();
    const other = lifeIds
      .getLifeIdUsage(lifeId, 'CALVES')
      ?.find((holder) => findBearer(calves, lifeId, holder)?.CALF_iso !== CALF_iso);
    return other && holderName(lifeId, other);
  };
}
