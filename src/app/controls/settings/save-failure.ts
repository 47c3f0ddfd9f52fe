import type { SaveOutcome } from '../../core/editing/saving';
import type { Converters } from '../../core/format/converters';
import { addresseeName } from '../../core/store/addressee';
import type { DevicesService } from '../../core/store/devices-service';
import { standOf } from '../../core/transport/missing-server';

export interface SaveFailure {
  /** A warning where some of it is saved. */
  kind: 'bad' | 'warn';
  text: string;
  /** Who has not taken it, and what that means. */
  more: string;
}

/** What to tell of a save that did not wholly go through; whoever gave it up is told nothing. */
export function failureOf(
  { state, message, isMissing, done, all }: SaveOutcome,
  devices: DevicesService,
  converters: Converters,
): SaveFailure | undefined {
  if (state === 'done' || state === 'aborted') return undefined;
  const label = converters.getLabel.bind(converters);
  const name = addresseeName(message, devices, label);
  if (done > 0) {
    const more = converters.getExtLabel('saved_some', name, done, all);
    return { kind: 'warn', text: label('saved_in_part'), more };
  }
  if (state === 'timeout') {
    const more = `${converters.getExtLabel('not_answered', name)}. ${label(standOf(true, { isMissing }))}`;
    return { kind: 'bad', text: label(isMissing ? 'not_saved' : 'perhaps_saved'), more };
  }
  const more =
    state === 'refused'
      ? converters.getExtLabel('not_saved_refused', name)
      : label('not_saved_offline');
  return { kind: 'bad', text: label('not_saved'), more };
}
