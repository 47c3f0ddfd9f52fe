import type { DataHandler } from '../../core/store/data-handler';
import type { Calf } from '../../core/store/records';
import { intOf } from '../../core/values';

/** The calf that bears a number on the feeders of one controller. */
export const findCalfByApiAndCalfNumber = (
  dataHandler: DataHandler,
  api: string,
  number: number,
): Calf | undefined =>
  Object.values(dataHandler.getCalvesListIso()).find(
    (calf) => calf.api === api && intOf(calf.CALF_number) === number,
  );
