/** Ear tags registered in advance, as the server sends them, and where each is in use. */
import { whether } from '../transport/arrivals';
import type { Command } from '../transport/ask';
import { intOf, isRecord, isSet, recordOf, textOf } from '../values';

export interface LifeIdAssignment {
  BoxNumber?: number;
  BoxId?: number | string;
  TaxiId?: string;
  CalfNumber?: number;
}

export interface AssignableLifeId {
  /** Ear tag as 15 digits. */
  LifeId: string;
  AvailableForAssignment: boolean;
  Devices?: Record<string, { Assignment?: LifeIdAssignment }>;
  calves?: { CALF_number: number; api: string }[];
  boxes?: { box_number: number; box_id?: number | string; taxi_id?: string; velmora: string }[];
  visible?: boolean;
  display_life_id?: string;
}

export type LifeIdRegistration = Pick<AssignableLifeId, 'LifeId' | 'AvailableForAssignment'>;

export function readLifeId(value: unknown): AssignableLifeId | undefined {
  if (!isRecord(value)) return undefined;
  const LifeId = textOf(value['LifeId']);
  const AvailableForAssignment = isSet(value['AvailableForAssignment']);
  return LifeId ? { ...value, LifeId, AvailableForAssignment } : undefined;
}

export function readLifeIds(list: readonly unknown[]): AssignableLifeId[] {
  return list.map(readLifeId).filter((record) => record !== undefined);
}

/** Lists the calves and boxes that hold the ear tag, in the order of the devices. */
export function listHolders(record: AssignableLifeId): void {
  record.calves = [];
  record.boxes = [];
  for (const [device, state] of Object.entries(recordOf(record.Devices))) {
    const { CalfNumber, BoxNumber, BoxId, TaxiId } = recordOf(recordOf(state)['Assignment']);
    const calf = intOf(CalfNumber);
    const box = intOf(BoxNumber);
    if (calf) record.calves.push({ CALF_number: calf, api: device });
    if (box) {
      record.boxes.push({
        box_number: box,
        box_id: textOf(BoxId) ?? intOf(BoxId),
        taxi_id: textOf(TaxiId),
        velmora: device,
      });
    }
  }
}

export const assignableLifeIds = (): Command<AssignableLifeId[]> => ({
  message: { cmd: 'GET_ASSIGNABLE_LIFE_IDS' },
  read: (data) => readLifeIds(data as unknown[]),
  isDone: ({ answer, data }) => answer === 'SUCCESS' && Array.isArray(data),
  timeout: 10_000,
});

/** Tells whether the service that keeps them can be reached. */
export const lifeIdService = (): Command => ({
  message: { cmd: 'GET_CDM_SERVER_STATES' },
  isDone: ({ data }) => isRecord(data),
});

/** The list follows when the server tells of the change. */
export const registerLifeId = (data: LifeIdRegistration): Command => ({
  message: { cmd: 'SET_ASSIGNABLE_LIFE_ID', data },
  isDone: ({ answer }) => answer === 'SUCCESS',
  arrived:
    data.AvailableForAssignment &&
    whether(assignableLifeIds(), (known) =>
      known.some((tag) => tag.LifeId === data.LifeId && tag.AvailableForAssignment),
    ),
});
