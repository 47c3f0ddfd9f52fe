/** The accounts of a farm. The server tells the whole list after each change, also of somebody else. */
import type { UserAccess } from '../../core/store/records';
import { keyOf } from '../../core/store/tables';
import type { Command } from '../../core/transport/ask';
import { whether } from '../../core/transport/arrivals';
import { saysNoError } from '../../core/transport/protocol';
import { intOf, isSet, listOf, recordOf } from '../../core/values';

export interface FarmUser {
  readonly user_id: number;
  readonly user_name: string;
  readonly mail: string;
  readonly user_access: UserAccess;
  /** The farm's own administrator, and service staff of the maker. */
  readonly is_admin: boolean;
  readonly is_service: boolean;
}

/** Nothing when there is no list in it. */
export function readFarmUsers(data: unknown): FarmUser[] | undefined {
  const { farm_users } = recordOf(data);
  if (!farm_users) return undefined;
  return listOf(farm_users).flatMap((sent) => {
    const user = recordOf(sent);
    const user_id = intOf(user['user_id']);
    if (user_id === undefined) return [];
    return {
      user_id,
      user_name: keyOf(user['user_name']),
      mail: keyOf(user['mail']),
      user_access: recordOf(user['user_access']) as UserAccess,
      is_admin: isSet(user['is_admin']),
      is_service: isSet(user['is_service']),
    };
  });
}

export const getAllFarmUsers = (): Command<FarmUser[]> => ({
  message: { cmd: 'GET_ALL_FARM_USERS' },
  read: (data) => readFarmUsers(data) ?? [],
  isDone: (reply) => saysNoError(reply) && readFarmUsers(reply.data) !== undefined,
});

export interface NewAccount {
  user_name: string;
  mail: string;
  password: string;
}

export const addUser = (data: NewAccount): Command => ({
  message: { cmd: 'ADD_USER', data },
  arrived: whether(getAllFarmUsers(), (users) =>
    users.some(({ user_name, mail }) => user_name === data.user_name && mail === data.mail),
  ),
});

/** Without `password_changed` the server keeps the password that the account has. */
export const updateUser = (
  data: NewAccount & { user_id: number; password_changed: boolean },
): Command => ({ message: { cmd: 'UPDATE_USER', data } });

export const updateUserAccess = (user_id: number, user_access: UserAccess): Command => ({
  message: { cmd: 'UPDATE_USER_ACCESS', data: { user_access, user_id } },
});

export const deleteUser = (user_id: number): Command => ({
  message: { cmd: 'DELETE_USER', data: { user_id } },
});

/** The farm's account at the cloud, with all that belongs to it. */
export const deleteFarm = (): Command => ({ message: { cmd: 'DELETE_FARM' } });
