import { isVersion, noLimit } from '../../../core/store/device-versions';
import { intOf } from '../../../core/values';
import type { CalfRow } from '../rows/calf-row';

/** Which diagrams suit the feeder's generation. Its interface decides, and below 1.6 its program. */
export function historyVariantOf({
  api_version,
  packet_version,
}: Pick<CalfRow, 'api_version' | 'packet_version'>): '1.0' | '1.1' | '1.6' | undefined {
  if (api_version === undefined || api_version === '') return undefined;
  if (isVersion(packet_version, 1_006_000, noLimit)) return '1.6';
  return (intOf(api_version) ?? 0) < 1_001_000 ? '1.0' : '1.1';
}
