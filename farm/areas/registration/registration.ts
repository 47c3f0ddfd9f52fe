/**
 * Registration of new farms at the cloud service. The visitor gets a code, somebody enters it on one
 * of the farm's machines, and then the visitor may open the account.
 */
import languages from '../../../labels/languages.json' with { type: 'json' };
import { later, stateOf } from '../../area.ts';
import type { Area, Visit } from '../../area.ts';
import { chance, digits } from '../../chance.ts';
import type { Connection } from '../../connection.ts';
import type { Farm } from '../../farm.ts';
import { recordOf, replyTo, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';

interface Registration {
  registration_id: string;
  session_id: string;
  /** Unix seconds. */
  asked: number;
  /** Machine on which the code was entered. */
  initial_device?: string;
  /** The app that waits for it. */
  connection: Connection;
  /** Its wish to be told when a machine of its farm was added. */
  adding?: Message;
}

/** Seconds that it takes somebody to walk to a machine and enter the code. */
const walk = 10;
const validFor = 3600;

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

/** The app learns by itself that its code was entered. */
function tell({ connection, registration_id, initial_device, adding }: Registration): void {
  if (!initial_device) return;
  const data = { initial_device, type: 'PJ', registration_id };
  connection.send({ cmd: 'SET_REGISTRATION_TOKEN', message: 'SUCCESS', data });
  if (adding) connection.send(replyTo(adding, { message: 'SUCCESS' }));
}

const isFree = ({ barns }: Farm, name: string) =>
  [...barns.values()].every(({ farm_name }) => farm_name.toLowerCase() !== name.toLowerCase());

function register({ farm, command }: Visit): Message {
  const registration = registrationOf(farm, command['data']);
  const data = recordOf(command['data']);
  const [farm_name, user_name, password] = [data['farm'], data['username'], data['password']].map(
    sentText,
  );
  if (!registration?.initial_device) return { message: 'ERROR' };
  if (!farm_name || !user_name || !password) return { message: 'ERROR' };
  if (!isFree(farm, farm_name)) return { message: 'FARM_EXISTS' };
  const { farm_id } = farm.found(farm_name);
  const settings = { is_admin: true, language: data['language'] };
  farm.accounts.add(user_name, { farm_id, password, mail: sentText(data['mail']), settings });
  const registrations = registrationsOf(farm.home);
  registrations.splice(registrations.indexOf(registration), 1);
  return { message: 'SUCCESS' };
}

export const registrationArea: Area = {
  commands: [
    {
      /** Answered when the code that the app asked for last was entered, which may take an hour. */
      ADD_DEVICE({ connection, command }) {
        const asked = registrationsOf(connection.farm.home).findLast(
          (registration) => registration.connection === connection,
        );
        if (!asked) return { message: 'ERROR' };
        asked.adding = command;
        return later;
      },
    },
  ],
  visits: {
    GET_LANGUAGES: () => ({ message: 'SUCCESS', data: languages }),
    GET_REGISTRATION_ID({ farm, connection }) {
      const registrations = registrationsOf(farm.home);
      const draw = chance(farm.home.seed, 'registration', farm.home.now(), registrations.length);
      const [registration_id, session_id] = [digits(draw, 6).toUpperCase(), digits(draw, 32)];
      const asked = farm.home.now();
      registrations.push({ registration_id, session_id, asked, connection });
      return { message: 'SUCCESS', data: { registration_id, session_id } };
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
  tick(farm) {
    for (const registration of registrationsOf(farm.home)) {
      if (registration.initial_device || farm.home.now() - registration.asked < walk) continue;
      registration.initial_device = digits(chance('machine', registration.session_id), 12);
      tell(registration);
    }
  },
};
