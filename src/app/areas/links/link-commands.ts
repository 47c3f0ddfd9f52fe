/** How programs of others fetch the farm's data from its server: each with a token of its own. */
import type { Settings } from '../../core/store/records';
import type { Command } from '../../core/transport/ask';
import type { ServerMessage } from '../../core/transport/protocol';
import { recordOf, textOf, timeOf, type UnknownRecord } from '../../core/values';

export type LinkedProgram = '_VelmoraLink' | '_VIDORarar';

export interface Link {
  /** Empty while nobody has set the link up. */
  readonly token: string;
  /** When the program came last, in Unix seconds; 0 if it never did. */
  readonly lastSeen: number;
}

/** How data are written for the link. Goes back whole, with fields that no page shows. */
export type LinkSettings = UnknownRecord &
  Pick<
    Settings,
    | 'language'
    | 'weight'
    | 'smallweight'
    | 'volume'
    | 'smallvolume'
    | 'temp'
    | 'speed'
    | 'dateformat'
  >;

export interface Links {
  readonly programs: Readonly<Record<LinkedProgram, Link>>;
  readonly settings: LinkSettings;
}

export const noLinks: Links = {
  programs: {
    _VelmoraLink: { token: '', lastSeen: 0 },
    _VIDORarar: { token: '', lastSeen: 0 },
  },
  settings: {
    language: 'en',
    weight: 1,
    smallweight: 15,
    volume: 9,
    smallvolume: 24,
    temp: 13,
    speed: 20,
    dateformat: 'd.m.y',
  },
};

const isDone = ({ message }: ServerMessage) => message === 'SUCCESS';

function readLink(value: unknown): Link {
  const { token, last_data_timestamp } = recordOf(value);
  return { token: textOf(token) ?? '', lastSeen: timeOf(last_data_timestamp) ?? 0 };
}

export const getLinks = (): Command<Links> => ({
  message: { cmd: 'GET_VELMORA_LINKS' },
  read: (data) => {
    const { _VelmoraLink, _VIDORarar, velmora_link_settings } = recordOf(data);
    return {
      programs: { _VelmoraLink: readLink(_VelmoraLink), _VIDORarar: readLink(_VIDORarar) },
      settings: { ...noLinks.settings, ...recordOf(velmora_link_settings) },
    };
  },
  isDone,
});

/** Some apps let the server keep `hide_lom`, which is about their screen alone. */
export const setLinkSettings = (settings: LinkSettings): Command => ({
  message: { cmd: 'SET_VELMORA_LINK_SETTINGS', data: { ...settings, hide_lom: undefined } },
  isDone,
});

const generators: Readonly<Record<LinkedProgram, string>> = {
  _VelmoraLink: 'GENERATE_VELMORA_LINK_CONNECTION_TOKEN',
  _VIDORarar: 'GENERATE_ROREZ_AROV_CONNECTION_TOKEN',
};

/** The old token opens nothing any more. */
export const renewToken = (product: LinkedProgram): Command<string | undefined> => ({
  message: { cmd: generators[product], data: { product } },
  read: (data) => textOf(recordOf(data)['token']),
  isDone,
});

/** The manual for those who write such programs is there in two languages. */
export const linkManualAddress = (host: string, language: string | undefined, hash: string) =>
  `https://${host}/velmora_link/${language === 'de' ? 'de' : 'en'}/index.php?hash=${encodeURIComponent(hash)}`;
