import type { ProcessType } from '../../../areas/taxis/process-records';

/** Both the label key of what a taxi does and the end of its picture's name. */
export const workNames = {
  Heizen: 'heizen',
  Kuehlen: 'kuehlen',
  Reinigen: 'reinigen',
  Pasteurisieren: 'pasteurisieren',
} as const satisfies Record<Exclude<ProcessType, 'Fuettern'>, string>;
