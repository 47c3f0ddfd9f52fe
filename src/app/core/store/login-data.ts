/** Who is logged in, to which farm, and what the farm server allows and offers. */
import type { TechnicianFarms, UnitTable, UserAccess, VelnetState } from './records';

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

/** Notes that the technician turns to a farm now. */
export function useFarm(farms: TechnicianFarms | undefined, id: number | string) {
  const farm = farms?.[id];
  if (!farm) return farms;
  return { ...farms, [id]: { ...farm, last_usage: Math.floor(Date.now() / 1000) } };
}
