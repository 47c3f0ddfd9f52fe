/** Who is logged in, to which farm, and what the farm server allows and offers. */
import { intOf, isRecord, numberOf, recordOf, textOf, type UnknownRecord } from '../values';
import { numberOrText } from './device-readers';
import type {
  TechnicianFarm,
  TechnicianFarms,
  Unit,
  UnitTable,
  UserAccess,
  UserLogin,
  VelnetState,
} from './records';
import { keyOf, table } from './tables';

export interface LoginData {
  user_id?: number;
  user_name: string;
  farm_id?: number | string;
  farm_name: string;
  /** The farms of a technician. */
  farms?: TechnicianFarms;
  units: UnitTable;
  user_access: UserAccess;
  products: Record<string, unknown>;
  local_velmora_version?: number | string;
  /** The farm server's link to the cloud. */
  velnet: VelnetState;
}

export const loggedOut: LoginData = {
  user_id: -1,
  user_name: '',
  farm_name: '',
  units: {},
  user_access: {},
  products: {},
  velnet: {},
};

/** What the server says of whoever has logged in, and what the browser keeps of it. */
export function readLogin(sent: unknown): UserLogin {
  const login = recordOf(sent);
  const { farm_id, farm_ids, farm_name, units, user_id, user_name } = login;
  return {
    ...login,
    user_id: intOf(user_id),
    farm_id: numberOrText(farm_id),
    // A name may be all digits.
    user_name: keyOf(user_name),
    farm_name: keyOf(farm_name),
    farm_ids: isRecord(farm_ids) ? tableOf(farm_ids, readFarm) : undefined,
    units: tableOf(units, readUnit),
  };
}

const readFarm = (farm: UnknownRecord, id: string): TechnicianFarm => ({
  ...farm,
  farm_id: numberOrText(farm['farm_id']) ?? id,
  farm_name: keyOf(farm['farm_name']),
  last_usage: intOf(farm['last_usage']) ?? 0,
});

const readUnit = (unit: UnknownRecord, id: string): Unit => ({
  ...unit,
  id: intOf(id) ?? 0,
  context: unit['context'] as Unit['context'],
  einheiten_label: textOf(unit['einheiten_label']) ?? '',
  calc: numberOf(unit['calc']) ?? NaN,
  // More than this no number can be written with.
  nachkomma: Math.min(Math.max(intOf(unit['nachkomma']) ?? 0, 0), 100),
});

/** Entries that are no records are left out. */
function tableOf<T>(sent: unknown, read: (entry: UnknownRecord, key: string) => T) {
  const entries = table<T>();
  for (const [key, entry] of Object.entries(recordOf(sent))) {
    if (isRecord(entry)) entries[key] = read(entry, key);
  }
  return entries;
}

/** Notes that the technician turns to a farm now. */
export function useFarm(farms: TechnicianFarms | undefined, id: number | string) {
  const farm = farms?.[id];
  if (!farm) return farms;
  return { ...farms, [id]: { ...farm, last_usage: Math.floor(Date.now() / 1000) } };
}
