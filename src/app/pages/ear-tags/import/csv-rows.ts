/** The ear tags of a CSV file: what its lines say, and what is wrong with each of them. */
import type { BoxHolder, CalfHolder } from '../../../areas/ear-tags/holders';
import type { LifeIdService } from '../../../core/format/life-id-service';
import { readWritten } from '../../../core/format/life-ids';

/** Where the ear tags go: into boxes of a milk taxi, or to calves on the feeders of a controller. */
export interface ImportTarget {
  type: 'PVN4' | 'API';
  device_mac: string;
  velmora?: string;
}

export interface LifeIdImportRow {
  /** Place in the file. */
  line: number;
  /** Ear tag as 15 digits; absent when the field holds none. */
  life_id?: string;
  /** As people write it, or the field as it was read. */
  life_id_displayed: string;
  /** Only where the file has one and a device is chosen. */
  box_number_or_calf?: string;
}

export type ImportFault =
  | { error: 'ERROR_LIFE_ID_FORMAT' | 'ERROR_LIFE_ID_TWICE' }
  | { error: 'ERROR_BOX_NUMBER' | 'ERROR_CALF_NUMBER'; highest: number }
  | { error: 'ERROR_LIFE_ID_ALREADY_USED'; life_id: string; holder: BoxHolder | CalfHolder };

const ranges = {
  PVN4: { error: 'ERROR_BOX_NUMBER', highest: 999 },
  API: { error: 'ERROR_CALF_NUMBER', highest: 999_999 },
} as const;

/** Lines without an ear tag, such as the rest after the last line's end, are none. */
export function readRows(
  text: string,
  separator: string,
  hasTarget: boolean,
  lifeIds: LifeIdService,
): LifeIdImportRow[] {
  return text.split(/\r\n?|\n/).flatMap((content, line) => {
    const [tag = '', number = ''] = content.split(separator).map((field) => field.trim());
    if (!tag) return [];
    const life_id = readWritten(tag);
    const life_id_displayed = life_id ? lifeIds.displayLifeId(life_id) : tag;
    const box_number_or_calf = hasTarget && number ? number : undefined;
    return [{ line, life_id, life_id_displayed, box_number_or_calf }];
  });
}

/** The faults by their lines. Rows are judged together: an ear tag that comes twice is wrong the second time. */
export function faultsOf(
  rows: readonly LifeIdImportRow[],
  target: ImportTarget | undefined,
  lifeIds: LifeIdService,
): ReadonlyMap<number, ImportFault> {
  const faults = new Map<number, ImportFault>();
  const seen = new Set<string>();
  for (const row of rows) {
    const fault = faultOf(row, target, seen, lifeIds);
    if (fault) faults.set(row.line, fault);
    if (row.life_id) seen.add(row.life_id);
  }
  return faults;
}

function faultOf(
  { life_id, box_number_or_calf }: LifeIdImportRow,
  target: ImportTarget | undefined,
  seen: ReadonlySet<string>,
  lifeIds: LifeIdService,
): ImportFault | undefined {
  if (!life_id) return { error: 'ERROR_LIFE_ID_FORMAT' };
  if (target && box_number_or_calf) {
    const { type, device_mac } = target;
    const number = /^\d+$/.test(box_number_or_calf) ? Number(box_number_or_calf) : 0;
    if (number < 1 || number > ranges[type].highest) return ranges[type];
    const holder =
      type === 'PVN4'
        ? lifeIds
            .getLifeIdUsage(life_id, 'BOXES')
            ?.find((box) => box.box_number !== number || box.taxi_id !== device_mac)
        : lifeIds
            .getLifeIdUsage(life_id, 'CALVES')
            ?.find((calf) => calf.CALF_number !== number || calf.api !== device_mac);
    if (holder) return { error: 'ERROR_LIFE_ID_ALREADY_USED', life_id, holder };
  }
  return seen.has(life_id) ? { error: 'ERROR_LIFE_ID_TWICE' } : undefined;
}
