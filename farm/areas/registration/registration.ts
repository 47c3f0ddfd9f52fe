/**
 * Registration with a code. The cloud service gives it, somebody enters it on a machine, and then a
 * visitor may open the account of a new farm, or the machine joins the farm of whoever has asked.
 */
import languages from '../../../labels/languages.json' with { type: 'json' };
import translated from '../../../labels/untranslated.json' with { type: 'json' };
import { later, stateOf } from '../../area.ts';
import type { Area, Request, Visit } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { chance, digits } from '../../chance.ts';
import type { Connection } from '../../connection.ts';
import type { Farm } from '../../farm.ts';
import { managed, mayManage } from '../../rights.ts';
import { recordOf, replyTo, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { join, tellOfMachines } from '../machines/devices.ts';
import type { Newcomer } from '../machines/devices.ts';
import { tellOfLink } from '../server/internet.ts';
import { homeServerOf } from '../server/servers.ts';

/** What a machine says of itself when its code was entered. */
interface Machine {
  initial_device: string;
  type: Newcomer;
}

interface Registration {
  registration_id: string;
  session_id: string;
  /** Unix seconds. */
  asked: number;
  /** On which the code was entered. */
  machine?: Machine;
  /** The app that waits for it. */
  connection: Connection;
  /** The farm that gets one more machine. A visitor opens a new one. */
  barn?: Barn | undefined;
  isAdded?: boolean;
  /** The wish to be told when the machine was added. */
  adding?: Message | undefined;
}

/** Seconds that it takes somebody to walk to a machine and enter the code. */
const walk = 10;
const validFor = 3600;
const kinds = ['PJ', 'API', 'VL'] as const;
/** The app also has a few languages that are hardly translated. */
const wholeLanguages = languages.filter((code) => code === 'en' || code in translated);

const registrationsOf = stateOf((): Registration[] => []);

const isValid = ({ asked }: Registration, { home }: Farm) => home.now() - asked < validFor;

function registrationOf(farm: Farm, data: unknown): Registration | undefined {
  const { registration_id, session_id } = recordOf(data);
  return registrationsOf(farm.home).find(
    (registration) =>
      registration.registration_id === registration_id &&
      registration.session_id === session_id &&
      isValid(registration, farm),
  );
}

/** A visitor learns by himself that his code was entered; on a farm every app does. */
function tell({ connection, registration_id, machine, barn }: Registration): void {
  if (!machine) return;
  const data = { ...machine, registration_id };
  const message = { cmd: 'SET_REGISTRATION_TOKEN', message: 'SUCCESS', data };
  if (barn) barn.tell(message, 'cloud');
  else connection.send(message);
}

const isHomeApart = ({ home }: Farm) => home.apart.has(homeServerOf(home) ?? '');

/** The code is typed on the page of the farm server. Tells whether the cloud takes it. */
export function enterAtHome(farm: Farm, code: string): boolean {
  const asked = registrationsOf(farm.home).find(
    ({ registration_id, barn, machine }) =>
      registration_id === code && barn === farm.home && !machine,
  );
  const initial_device = homeServerOf(farm.home);
  if (!asked || !initial_device || !isValid(asked, farm) || !isHomeApart(farm)) return false;
  asked.machine = { initial_device, type: 'VL' };
  tell(asked);
  return true;
}

/** A server that has left the farm comes back before there is another new machine. */
function machineFor({ barn, session_id }: Registration, count: number): Machine {
  const [back] = barn?.apart ?? [];
  if (back) return { initial_device: back, type: 'VL' };
  const mac = digits(chance('machine', session_id), 12).toUpperCase();
  return { initial_device: mac, type: kinds[count % kinds.length] ?? 'PJ' };
}

function walkToMachines(farm: Farm): void {
  const all = registrationsOf(farm.home);
  for (const registration of all) {
    const { asked, barn, machine, isAdded, adding, connection } = registration;
    if (isAdded && adding) {
      connection.send(replyTo(adding, { message: 'SUCCESS' }));
      registration.adding = undefined;
    }
    // A farm server without a cloud waits for somebody who types the code on its page.
    const isForServer = barn === farm.home && isHomeApart(farm);
    if (machine || isForServer || farm.home.now() - asked < walk) continue;
    const before = all.filter((other) => other.barn === barn && other.machine);
    registration.machine = machineFor(registration, before.length);
    tell(registration);
  }
}

function addMachine({ barn, command, connection }: Request): Message {
  const { device_mac, type, registration_id } = recordOf(command['data']);
  const found = registrationsOf(connection.farm.home).find(
    ({ machine, ...registration }) =>
      registration.barn === barn &&
      registration.registration_id === registration_id &&
      machine?.initial_device === device_mac &&
      machine?.type === type,
  );
  if (!found?.machine) return { message: 'ERROR' };
  // Every open app passes the machine on.
  if (found.isAdded) return { message: 'SUCCESS' };
  const { initial_device } = found.machine;
  const server = Object.keys(barn.devices).find((velmora) => !barn.apart.has(velmora)) ?? '';
  const isBack = barn.apart.delete(initial_device);
  if (!isBack && !join(barn, found.machine.type, initial_device, server)) {
    return { message: 'ERROR' };
  }
  found.isAdded = true;
  tellOfLink(barn);
  return tellOfMachines(barn);
}

const isFree = ({ barns }: Farm, name: string) =>
  [...barns.values()].every(({ farm_name }) => farm_name.toLowerCase() !== name.toLowerCase());

function register({ farm, command }: Visit): Message {
  const registration = registrationOf(farm, command['data']);
  const data = recordOf(command['data']);
  const [farm_name, user_name, password] = [data['farm'], data['username'], data['password']].map(
    sentText,
  );
  if (!registration?.machine || registration.barn) return { message: 'ERROR' };
  if (!farm_name || !user_name || !password) return { message: 'ERROR' };
  if (!isFree(farm, farm_name)) return { message: 'FARM_EXISTS' };
  const { farm_id } = farm.found(farm_name);
  const settings = { is_admin: true, language: data['language'] };
  farm.accounts.add(user_name, { farm_id, password, mail: sentText(data['mail']), settings });
  const registrations = registrationsOf(farm.home);
  registrations.splice(registrations.indexOf(registration), 1);
  return { message: 'SUCCESS' };
}

const adding = managed('settings/settings_device_overview', {
  /** Answered when the machine of the code that the app asked for last has joined the farm. */
  ADD_DEVICE({ connection, command }) {
    const asked = registrationsOf(connection.farm.home).findLast(
      (registration) => registration.connection === connection,
    );
    if (!asked) return { message: 'ERROR' };
    asked.adding = command;
    return later;
  },
  ADD_DEVICE_TO_FARM: addMachine,
});

export const registrationArea: Area = {
  commands: [adding],
  visits: {
    GET_LANGUAGES: () => ({ message: 'SUCCESS', data: wholeLanguages }),
    /** Only a visitor gets the session with which he can come again: others log in. */
    GET_REGISTRATION_ID({ farm, connection }) {
      const { side, user, barn } = connection;
      const isAllowed = !user || mayManage(user.user_access, 'settings/settings_device_overview');
      if (side === 'local' || !isAllowed) return { message: 'ERROR' };
      const registrations = registrationsOf(farm.home);
      const draw = chance(farm.home.seed, 'registration', farm.home.now(), registrations.length);
      const [registration_id, session_id] = [digits(draw, 6).toUpperCase(), digits(draw, 32)];
      const asked = farm.home.now();
      const own = user && { barn };
      registrations.push({ registration_id, session_id, asked, connection, ...own });
      return { message: 'SUCCESS', data: { registration_id, ...(!user && { session_id }) } };
    },
    REGISTRATION_RECONNECT({ farm, connection, command }) {
      const registration = registrationOf(farm, command['data']);
      if (!registration) return { message: 'ERROR' };
      registration.connection = connection;
      tell(registration);
      return { message: 'SUCCESS' };
    },
    CHECK_FARM: ({ farm, command }) => ({
      message: isFree(farm, sentText(command['data'])) ? 'FARM_FREE' : 'FARM_EXISTS',
    }),
    REGISTER_FARM: register,
  },
  tick: walkToMachines,
};
