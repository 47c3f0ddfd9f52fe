/**
 * Whose the things are that wait on this device until the farm has them. People are renamed, so these
 * belong to ids.
 */
import type { Services } from '../../services';
import type { UserLogin } from '../store/records';

export interface Author {
  farm: string;
  /** Empty while nobody is logged in. */
  user_id: string;
}

/** As one text: the owner of what is kept. */
export const ownerOf = ({ farm, user_id }: Author): string => `${farm}/${user_id}`;

/** Somebody for whom things may lie here by his name. */
export interface Named extends Author {
  user_name: string;
  /** All those on which he works. */
  farms: readonly string[];
}

/** Older versions knew only the name: what lies here under it is from now on his who has it today. */
export function takeOverByName(
  { user_name = '', farm_ids = {} }: UserLogin,
  author: Author,
  { storage, wsHandler }: Pick<Services, 'storage' | 'wsHandler'>,
): void {
  const farms = [...new Set([author.farm, ...Object.keys(farm_ids)])];
  const owners = farms.map(
    (farm) => [`${farm} ${user_name}`, ownerOf({ ...author, farm })] as const,
  );
  storage.handOver(new Map(owners));
  wsHandler.takeOverOfflineMessages({ ...author, user_name, farms });
}
