/** Programs of others that fetch the farm's data from its server, each with a token of its own. */
import { stateOf } from '../../area.ts';
import type { Answer, Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { chance, digits } from '../../chance.ts';
import { managed, noted } from '../../rights.ts';
import { recordOf } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { isWhole } from '../server/servers.ts';

const page = 'settings/settings_velmora_link';

/** Seconds from one visit of a program to the next. */
const every = 900;

interface Link {
  token: string;
  /** When it came last before its token was replaced; nothing while it goes on coming. */
  stopped?: number;
}

interface Links {
  _VelmoraLink: Link;
  _VIDORarar: Link;
  /** How many tokens were made. */
  made: number;
  settings: Message;
}

const linksOf = stateOf(({ seed }): Links => ({
  _VelmoraLink: { token: digits(chance(seed, 'link'), 32) },
  // Nobody has set it up yet.
  _VIDORarar: { token: '', stopped: 0 },
  made: 0,
  settings: {
    language: 'de',
    weight: 1,
    smallweight: 15,
    volume: 9,
    smallvolume: 24,
    temp: 13,
    speed: 20,
    dateformat: 'y-m-d',
    decimal_separator: ',',
  },
}));

const lastVisit = ({ now }: Barn, { stopped }: Link) =>
  stopped ?? Math.floor(now() / every) * every;

/** The program keeps the old token until somebody gives it the new one. */
const replace =
  (product: '_VelmoraLink' | '_VIDORarar'): Answer =>
  ({ barn, command }) => {
    if (recordOf(command['data'])['product'] !== product) return { message: 'ERROR' };
    const links = linksOf(barn);
    const token = digits(chance(barn.seed, product, ++links.made), 32);
    links[product] = { token, stopped: lastVisit(barn, links[product]) };
    return { message: 'SUCCESS', data: { token } };
  };

const looking = noted(page, {
  GET_VELMORA_LINKS({ barn }) {
    const { settings, _VelmoraLink, _VIDORarar } = linksOf(barn);
    const recordFor = (link: Link) => ({
      token: link.token,
      last_data_timestamp: lastVisit(barn, link),
    });
    return {
      message: 'SUCCESS',
      data: {
        _VelmoraLink: recordFor(_VelmoraLink),
        _VIDORarar: recordFor(_VIDORarar),
        _VAS: { dairyId: `${4000 + barn.farm_id}`, last_data_timestamp: 0 },
        velmora_link_settings: settings,
      },
    };
  },
});

const changes = managed(page, {
  /** They are kept as they come, so one that lacks a field would lose it. */
  SET_VELMORA_LINK_SETTINGS({ barn, command }) {
    const { settings } = linksOf(barn);
    const wanted = recordOf(command['data']);
    const isKnown = isWhole(wanted, settings);
    if (!isKnown || !isWhole(settings, wanted)) return { message: 'ERROR' };
    Object.assign(settings, wanted);
    return { message: 'SUCCESS' };
  },
  GENERATE_VELMORA_LINK_CONNECTION_TOKEN: replace('_VelmoraLink'),
  GENERATE_ROREZ_AROV_CONNECTION_TOKEN: replace('_VIDORarar'),
});

export const linkArea: Area = { commands: [looking, changes] };
