/** What can be done to many calves at once, and what came of it for each. */
import type { SelectItem } from '../../../core/window/dialogs';
import type { LabelKey } from '../../../core/format/label-keys';
import type { Calf } from '../../../core/store/records';
import type { Answer } from '../../../core/transport/ask';
import type { FeederAddress } from '../../../core/transport/protocol';

export type MultiEditMode = 'DELETE' | 'EDIT_GROUP' | 'EDIT_AGE' | 'EDIT_RIGHT';

export type CalfRequestState = 'STARTED' | 'SUCCESS' | 'FAILED' | 'WRONG_DELETE_MODE';

export interface ChosenCalf extends FeederAddress, Pick<Calf, 'CALF_number' | 'CALF_lom'> {
  CALF_iso: string;
  /** 1: its feeder deletes a calf that leaves it; 0: it keeps the record. Absent until the feeder has said so. */
  api_config_delete_on_detach?: number;
}

/** How far one calf is. */
export interface Outcome {
  request_state: CalfRequestState;
  /** Absent when nothing was sent. */
  answer?: Answer;
  why?: LabelKey;
}

export const outcomeOf = (answer: Answer): Outcome => ({
  request_state: answer.state === 'done' ? 'SUCCESS' : 'FAILED',
  answer,
});

/** The groups that all of these feeders have. */
export function commonGroups([first = [], ...others]: SelectItem[][]): SelectItem[] {
  const areIn = (key: SelectItem['key']) =>
    others.every((groups) => groups.some((group) => group.key === key));
  return first.filter(({ key }) => areIn(key)).sort((a, b) => Number(a.key) - Number(b.key));
}

/** Numbers of the calves with such an outcome, as a text. */
export function numbersOf(
  calves: readonly ChosenCalf[],
  outcomes: ReadonlyMap<string, Outcome>,
  fits: (outcome: Outcome) => boolean,
): string {
  return calves
    .filter(({ CALF_iso }) => {
      const outcome = outcomes.get(CALF_iso);
      return outcome && fits(outcome);
    })
    .map(({ CALF_number }) => CALF_number)
    .join(', ');
}
