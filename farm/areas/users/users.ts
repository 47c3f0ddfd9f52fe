/** The accounts of a farm: who has one, what each may do, and the end of the farm in the cloud. */
import type { Area, Commands, Request } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import type { Farm } from '../../farm.ts';
import { choose, managed, mayManage, mayOpen, noted, rights } from '../../rights.ts';
import { recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { tellOfRights } from '../login/accounts.ts';
import type { User } from '../login/accounts.ts';
import { tellOfLink } from '../server/internet.ts';

const page = 'settings/settings_user_management';
const mostAccounts = 100;

const isAdmin = ({ settings }: User) => settings['is_admin'] === true;
const isService = ({ settings }: User) => settings['is_service'] === true;

const listOf = ({ accounts }: Farm, barn: Barn): Message => ({
  farm_users: accounts.of(barn).map((user) => ({
    user_id: user.user_id,
    user_name: user.user_name,
    mail: user.mail,
    user_access: user.user_access,
    is_admin: isAdmin(user),
    is_service: isService(user),
  })),
});

/** Only those who may open the page hear of it, as there are mail addresses in the list. */
function tellOfUsers(barn: Barn, farm: Farm): void {
  const message = { cmd: 'GET_ALL_FARM_USERS', data: listOf(farm, barn) };
  const readers = farm.accounts.users.filter((user) => mayOpen(user.user_access, page));
  for (const user of readers) barn.tell(message, user);
}

/** The same people may work on several farms. */
function tellEverywhere({ connection: { farm } }: Request): Message {
  for (const barn of farm.all) tellOfUsers(barn, farm);
  return { message: 'SUCCESS' };
}

/** The account that a command is about, if the user may change it: everybody may change his own. */
function accountOf({ barn, command, connection, user }: Request): User | undefined {
  const { user_id } = recordOf(command['data']);
  const found = connection.farm.accounts.of(barn).find((one) => one.user_id === user_id);
  return found === user || mayManage(user.user_access, page) ? found : undefined;
}

type Entries = Pick<User, 'user_name' | 'mail' | 'password'>;

/** Why nobody can have an account like this. */
function faultOf({ barn, connection }: Request, entries: Entries, own?: User): Message | undefined {
  const { user_name, mail, password } = entries;
  const fits = (text: string, least: number, most: number) =>
    text.length >= least && text.length <= most;
  if (!fits(user_name, 3, 60) || !fits(password, 5, 60) || !fits(mail, 4, 90)) {
    return { message: 'ERROR' };
  }
  const holder = connection.farm.accounts.byName(user_name, barn.farm_id);
  return holder && holder !== own ? { message: 'USER_EXISTS' } : undefined;
}

function entriesOf({ command }: Request): Entries {
  const { user_name, mail, password } = recordOf(command['data']);
  return { user_name: sentText(user_name), mail: sentText(mail), password: sentText(password) };
}

const own: Commands = {
  UPDATE_USER(request) {
    const account = accountOf(request);
    if (!account || isService(account)) return { message: 'ERROR' };
    // Otherwise the password is only what the form shows in its place.
    const isNew = recordOf(request.command['data'])['password_changed'] === true;
    const entries = { ...entriesOf(request), ...(!isNew && { password: account.password }) };
    const fault = faultOf(request, entries, account);
    if (fault) return fault;
    Object.assign(account, entries);
    return tellEverywhere(request);
  },

  /** Whoever is logged in with the account is sent away. The app that asked leaves by itself. */
  DELETE_USER(request) {
    const { connection } = request;
    const account = accountOf(request);
    if (!account || isAdmin(account)) return { message: 'ERROR' };
    connection.farm.accounts.remove(account);
    connection.farm.dismiss((app) => app !== connection && app.user === account);
    if (connection.user === account) connection.user = undefined;
    return tellEverywhere(request);
  },
};

const changes = managed(page, {
  /** Somebody new may look at everything, until his rights are chosen. */
  ADD_USER(request) {
    const { barn, connection } = request;
    const { accounts } = connection.farm;
    const others = accounts.of(barn);
    if (others.length >= mostAccounts) return { message: 'ERROR' };
    const { user_name, ...entries } = entriesOf(request);
    const fault = faultOf(request, { user_name, ...entries });
    if (fault) return fault;
    const user_access = rights('granted', 'none');
    accounts.add(user_name, { ...entries, user_access, farm_id: others[0]?.farm_id });
    return tellEverywhere(request);
  },

  UPDATE_USER_ACCESS(request) {
    const account = accountOf(request);
    const wanted = recordOf(request.command['data'])['user_access'];
    if (!account || isAdmin(account) || isService(account)) return { message: 'ERROR' };
    choose(account.user_access, wanted);
    for (const barn of request.connection.farm.all) tellOfRights(barn, account);
    return tellEverywhere(request);
  },

  /** In the cloud only. The farm server goes on, and keeps its users. */
  DELETE_FARM({ barn, connection, user }) {
    const { farm, side } = connection;
    if (side === 'local' || isService(user) || !farm.barns.delete(barn.farm_id)) {
      return { message: 'ERROR' };
    }
    farm.dismiss((app) => app !== connection && app.side === 'cloud' && app.barn === barn);
    connection.user = undefined;
    for (const velmora of Object.keys(barn.devices)) barn.apart.add(velmora);
    tellOfLink(barn);
    return { message: 'SUCCESS' };
  },
});

const looking = noted(page, {
  GET_ALL_FARM_USERS: ({ barn, connection }) => ({
    message: 'SUCCESS',
    data: listOf(connection.farm, barn),
  }),
});

export const userArea: Area = {
  commands: [looking, own, changes],
  repeats: [(barn, farm) => [() => tellOfUsers(barn, farm)]],
};
