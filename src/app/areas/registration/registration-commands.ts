/**
 * What a visitor without a login asks of the cloud service to open the account of a new farm. The
 * page sends these over the cloud's connection only, as a password is among them.
 */
import { keyOf } from '../../core/store/tables';
import type { Command } from '../../core/transport/ask';
import { isRecord, listOf, recordOf, textOf } from '../../core/values';

/** What the cloud service knows a registration by. */
export interface Registration {
  /** The code that somebody enters on a machine. */
  registration_id: string;
  session_id: string;
}

export interface FarmAccount {
  farm: string;
  username: string;
  password: string;
  mail: string;
}

export const getLanguages = (): Command<string[]> => ({
  message: { cmd: 'GET_LANGUAGES' },
  read: (data) => listOf(data).flatMap((code) => textOf(code) || []),
  isDone: ({ data }) => Array.isArray(data),
});

export const getRegistrationId = (): Command<Registration> => ({
  message: { cmd: 'GET_REGISTRATION_ID' },
  read: readRegistration,
  isDone: ({ data }) => isRecord(data),
});

function readRegistration(data: unknown): Registration {
  const { registration_id, session_id } = recordOf(data);
  // A code of digits alone may come as a number.
  const [code, session] = [registration_id, session_id].map(keyOf);
  if (!code || !session) throw new Error('A registration without its code or session');
  return { registration_id: code, session_id: session };
}

export const checkFarm = (name: string): Command => ({
  message: { cmd: 'CHECK_FARM', data: name },
  isDone: ({ message }) => message === 'FARM_FREE',
});

/** After a lost connection: the cloud tells the code's entry to the connection that asked last. */
export const resumeRegistration = (registration: Registration): Command => ({
  message: { cmd: 'REGISTRATION_RECONNECT', data: { ...registration } },
  isDone: ({ message }) => message !== 'ERROR',
});

export const registerFarm = (
  account: FarmAccount,
  registration: Registration,
  language: string,
): Command => ({
  message: { cmd: 'REGISTER_FARM', data: { ...account, ...registration, language } },
});
