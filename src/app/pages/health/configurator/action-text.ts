import { isOriginalDo } from '../../../areas/health/questionnaire';
import type { Converters } from '../../../core/format/converters';

/** The farm's own actions are shown as they were typed. */
export const actionText = (converters: Pick<Converters, 'getLabel'>, action: string): string =>
  isOriginalDo(action) ? converters.getLabel(action) : action;
