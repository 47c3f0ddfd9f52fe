/** Users of the farm server and the cloud: logging in, staying logged in, logging out. */
import { each } from '../../area.ts';
import type { Area, Commands, Visit, Visits } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { chance, digits } from '../../chance.ts';
import type { Connection } from '../../connection.ts';
import type { Farm, Side } from '../../farm.ts';
import { rights } from '../../rights.ts';
import type { Rights } from '../../rights.ts';
import { sentInt, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { tellOfLink } from '../server/internet.ts';
import { newSettings, units } from '../settings/settings.ts';

export interface User {
  user_id: number;
  user_name: string;
  password: string;
  /** The only farm of somebody who has registered it; the others work on all farms of the beginning. */
  farm_id?: number;
  /** Where a new password can be sent to, if he has an address. */
  mail: string;
  /** Chooses one of several farms. */
  technician: boolean;
  /** Has agreed to the privacy terms. */
  agreed: boolean;
  /** When he agreed to the terms of the health check, in Unix seconds. */
  agreed_to_checks?: number;
  user_access: Rights;
  settings: Message;
}

type Roles = Partial<Omit<User, 'user_id' | 'user_name'>>;

function user(user_id: number, user_name: string, roles: Roles = {}): User {
  return {
    user_id,
    user_name,
    password: user_name,
    mail: `${user_name}@farm.example`,
    technician: false,
    agreed: true,
    user_access: rights('granted', 'granted'),
    ...roles,
    settings: newSettings(roles.settings ?? {}),
  };
}

/** Each user's password is the user's name. */
const newUsers = (): User[] => [
  user(1, 'farmer', {
    user_access: rights('granted_fixed', 'granted_fixed'),
    settings: { is_admin: true },
    agreed_to_checks: Date.UTC(2026, 2, 1, 9) / 1000,
  }),
  user(2, 'helper', { user_access: rights('granted', 'none') }),
  user(3, 'newcomer', { agreed: false }),
  user(4, 'service', { settings: { is_service: true } }),
  user(5, 'technician', { technician: true, settings: { is_service: true } }),
  user(6, 'developer', { settings: { is_developer: true, is_admin: true } }),
  user(7, 'apprentice', {
    user_access: rights('granted', 'none', ['start_page', 'feeder']),
    mail: '',
    settings: { language: 'de' },
  }),
  user(8, 'herdsman', {
    user_access: rights('granted', 'granted', ['start_page', 'feeder', 'health_score']),
  }),
  // The build knows him by his id, and shows him the page for new farm servers.
  user(9, 'installer', { settings: { is_service: true } }),
];

/** Apps older than this are told to update. */
const oldestApp = [1, 5, 0];

function isTooOld(version: unknown): boolean {
  const parts = sentText(version).split('.').map(Number);
  const difference = oldestApp.map((part, at) => (parts[at] ?? 0) - part).find((step) => step);
  return parts.length === 3 && (difference ?? 0) < 0;
}

/** Who is logged in, and the tokens that prove it later. */
export class Accounts {
  readonly users = newUsers();
  private readonly seed: number;
  private readonly sessions = new Map<string, User>();
  private readonly withdrawn = new Set<string>();
  private logins: number;
  /** No id is given twice: a login token of a deleted account would open the next one. */
  private lastId = this.users.length;

  /** `began`: Unix seconds. Logins count on from there, so that a restart gives no token twice. */
  constructor(seed: number, timezone: string, began: number) {
    this.seed = seed;
    this.logins = began;
    for (const { settings } of this.users) settings['timezone'] = timezone;
  }

  /** Login tokens can be checked without a list, so they outlive a restart of the server. */
  private token(user: User, farm_id: number, login: number): string {
    const proof = digits(chance(this.seed, user.user_id, farm_id, login), 32);
    return [user.user_id, farm_id, login, proof].join('-');
  }

  /** Another one than `known`, with which the user may have come. */
  newLoginToken(user: User, farm_id: number, known = ''): string {
    const token = this.token(user, farm_id, ++this.logins);
    return token === known ? this.newLoginToken(user, farm_id) : token;
  }

  newSession(user: User): string {
    const session = digits(chance(this.seed, 'session', ++this.logins), 32);
    this.sessions.set(session, user);
    return session;
  }

  byName(name: unknown, farm_id: number): User | undefined {
    return this.users.find((user) => user.user_name === name && this.isOf(user, farm_id));
  }

  /** Whether somebody may work on that farm. */
  isOf({ farm_id: own }: User, farm_id: number): boolean {
    return own === undefined
      ? this.users.every((user) => user.farm_id !== farm_id)
      : own === farm_id;
  }

  /** Whoever belongs to a farm. Technicians only visit it. */
  of = ({ farm_id }: Barn): User[] =>
    this.users.filter((user) => !user.technician && this.isOf(user, farm_id));

  /** Somebody new, who is asked for the privacy agreement when he comes first. */
  add(user_name: string, { settings, ...roles }: Roles): void {
    const timezone = this.users[0]?.settings['timezone'];
    const own = { ...roles, agreed: false, settings: { timezone, ...settings } };
    this.users.push(user(++this.lastId, user_name, own));
  }

  remove = (user: User) => void this.users.splice(this.users.indexOf(user), 1);

  byLoginToken(token: string): { user: User; farm_id: number } | undefined {
    const [id, farm_id = 0, login = 0] = token.split('-').map(Number);
    const user = this.users.find((user) => user.user_id === id);
    const valid = user && !this.withdrawn.has(token) && token === this.token(user, farm_id, login);
    return valid ? { user, farm_id } : undefined;
  }

  bySession(session: string): User | undefined {
    const user = this.sessions.get(session);
    return user && this.users.includes(user) ? user : undefined;
  }

  withdraw = (token: string) => void this.withdrawn.add(token);
}

/** Of all farms, by the label keys of the machines. */
const products = { _DV: 1, _PVN: 1, _PJ: 1, _VL: 1 };

const barnOf = ({ barns, home }: Farm, side: Side, name: unknown): Barn | undefined =>
  side === 'local' ? home : [...barns.values()].find(({ farm_name }) => farm_name === name);

function loginRecord(farm: Farm, connection: Connection, user: User, login_token: string): Message {
  const local = connection.side === 'local';
  const technician = user.technician && !local;
  const farms = [...farm.barns.values()];
  const home = technician ? undefined : connection.barn;
  return {
    login_token,
    session_token: farm.accounts.newSession(user),
    user_id: user.user_id,
    user_name: user.user_name,
    technician,
    ...(home && { farm_id: home.farm_id, farm_name: home.farm_name }),
    ...(technician && {
      farm_ids: Object.fromEntries(
        farms.map(({ farm_id, farm_name, last_usage }) => [
          farm_id,
          { farm_id, farm_name, last_usage },
        ]),
      ),
    }),
    units,
    user_access: user.user_access,
    products,
    settings: user.settings,
    summary_settings: user.settings['summary_settings'],
    language: user.settings['language'],
    timestamp_healthscore_agreement: user.agreed_to_checks ?? 0,
    ...(user.agreed_to_checks && { timestamp_healthscorer_agreement: user.agreed_to_checks }),
    velnet_registration: true,
    ...(local && { local_velmora_version: 1006002 }),
    current_browser_version: '1.5.17',
    current_ios_app_version: '1.5.17',
    current_android_app_version: '1.5.17',
    current_windows_app_version: '1.5.17',
  };
}

/** Who asks to be let in, and to which farm: by token, or by name and password. */
function admit({ farm, connection, command }: Visit): { user?: User; barn?: Barn } {
  const { accounts, barns, home, nowhere } = farm;
  const token = sentText(command['login_token']);
  if (token) {
    const known = accounts.byLoginToken(token);
    const barn = connection.side === 'local' ? home : barns.get(known?.farm_id ?? 0);
    return known
      ? { user: known.user, barn: barn ?? (known.user.technician ? nowhere : undefined) }
      : {};
  }
  if (command['service_connection_token'] === 'service') {
    return { user: accounts.byName('service', home.farm_id), barn: home };
  }
  const barn = barnOf(farm, connection.side, command['farm_name']);
  const user = barn && accounts.byName(command['user_name'], barn.farm_id);
  return user?.password === command['password'] ? { user, barn } : {};
}

function login(visit: Visit): Message {
  const { farm, connection, command } = visit;
  if (isTooOld(command['version'])) return { message: 'WRONG_VERSION' };
  const { user, barn } = admit(visit);
  if (!user || !barn) return { message: 'DENIED' };
  // Each login has a token of its own. The app withdraws the last one when it has the new one.
  const known = sentText(command['login_token']);
  const login_token = farm.accounts.newLoginToken(user, barn.farm_id, known);
  const choosing = user.technician && connection.side === 'cloud';
  const chosen = farm.barns.get(sentInt(command['farm_id'])) ?? farm.nowhere;
  connection.user = user;
  connection.barn = choosing ? chosen : barn;
  if (connection.side === 'local') tellOfLink(barn);
  return {
    message: 'SUCCESS',
    privacy_agreement: user.agreed,
    data: loginRecord(farm, connection, user, login_token),
  };
}

const visits: Visits = {
  LOGIN: login,
  LOGIN_TECHNICIAN: login,
  RECONNECT({ farm, connection, command }) {
    const user = farm.accounts.bySession(sentText(command['session_token']));
    if (!user || (user.technician && connection.side === 'cloud')) return { message: 'DENIED' };
    const barn =
      connection.side === 'local' ? farm.home : farm.barns.get(sentInt(command['farm_id']));
    if (!barn || !farm.accounts.isOf(user, barn.farm_id)) return { message: 'DENIED' };
    connection.user = user;
    connection.barn = barn;
    if (connection.side === 'local') tellOfLink(barn);
    return { message: 'SUCCESS', data: { current_browser_version: '1.5.17' } };
  },
  GET_DEMO_DATA: ({ farm, command }) => farm.demoData(command),
  PASSWORD_RECOVERY({ farm, connection, command }) {
    const barn = barnOf(farm, connection.side, command['farm']);
    const user = barn && farm.accounts.byName(command['username'], barn.farm_id);
    if (!user) return { message: 'INVALID_ACCOUNT' };
    return { message: user.mail ? 'SUCCESS' : 'ERROR' };
  },
};

const commands: Commands = {
  AGREE_PRIVACY({ user }) {
    user.agreed = true;
    return { message: 'SUCCESS' };
  },
  REMOVE_OLD_LOGIN_TOKEN({ connection, command }) {
    connection.farm.accounts.withdraw(sentText(command['login_token']));
    return { message: 'SUCCESS' };
  },
  LOGOUT({ connection, command }) {
    connection.farm.accounts.withdraw(sentText(command['login_token']));
    connection.user = undefined;
    return { message: 'SUCCESS' };
  },
  GET_USER_ACCESS: ({ user }) => ({ message: 'SUCCESS', data: user.user_access }),
  SELECT_FARM({ connection, command, user }) {
    const barn = connection.farm.barns.get(sentInt(command['data']));
    if (!barn || !user.technician) return { message: 'DENIED' };
    barn.last_usage = barn.now();
    connection.barn = barn;
    return { message: 'SUCCESS', user_access: user.user_access, products };
  },
};

export const tellOfRights = (barn: Barn, user: User) =>
  barn.tell({ cmd: 'GET_USER_ACCESS', data: user.user_access }, user);

export const accountArea: Area = {
  commands: [commands],
  visits,
  repeats: [each((_, { accounts }) => accounts.users, tellOfRights)],
};
