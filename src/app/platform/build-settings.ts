/**
 * The settings of the build: one record, read at start from `settings.json` beside `index.html`.
 * The same build thus serves as the farm server's page, the cloud page and the app.
 */
const environments = ['VELMORA.APP', 'VELMORA.APP.LOCAL', 'VELMORA.LOCAL', 'VELMORA.NET'] as const;

export type Environment = (typeof environments)[number];

export interface BuildSettings {
  environment: Environment;
  app_version: string;
  /** Selects the test endpoints. */
  test_client: boolean;
  /** TCP port of the farm server's websocket. */
  local_port: number;
  /** Host name or IP address of the farm server until the user enters another. */
  default_local_url: string;
  /** The farm server used by a test client in a local environment. */
  test_local_url: string;
  /** Websocket address of the cloud relay without its path; empty: the page's own host. */
  relay_url: string;
  /** Key of the cipher of the stored login: 73 lower-case letters. */
  easy_key: string;
  service_user_name: string;
  /** The user who puts a new farm server into service. */
  commissioning_user_id: number;
  /** Sent in place of a password that is to stay as it is. */
  password_placeholder: string;
  demo_farm_name: string;
  demo_user_name: string;
  demo_password: string;
  fair_demo_user_name: string;
  /** Websocket address, without its path, of the relay that shows the displays of machines. */
  display_relay_url: string;
  /** Websocket addresses of the relay's two displays that anybody may try. */
  feeder_demo_url: string;
  scale_demo_url: string;
  /** The relay answers for it: it is never sent, but without one the display does not open. */
  display_password: string;
  /** Opens the displays of the demo feeder and the demo scale for a while; an empty one opens nothing. */
  display_demo_password: string;
  /** Opens them without an end. */
  display_service_password: string;
  /** Whom the privacy notice names; the address may have several lines. */
  maker_address: string;
  maker_phone: string;
  maker_mail: string;
  maker_register: string;
  data_protection_mail: string;
  hosting_privacy_url: string;
  hosting_terms_url: string;
  /** Host name of the server with the online manuals; empty where there is none. */
  manual_host: string;
  /** Host name of the server that describes the link for other programs; empty where there is none. */
  link_manual_host: string;
  /** On this farm everybody sees what developers see of work instructions; 0: on none. */
  developer_farm_id: number;
  /** Https address of the service that draws QR codes; empty where there is none. */
  qr_code_url: string;
  /** Whether pages that nobody has opened yet are fetched for the time without a connection. */
  fetch_ahead: boolean;
  /** The page of this app in the store that it came from. */
  store_url: string;
}

const defaults: BuildSettings = {
  environment: 'VELMORA.LOCAL',
  app_version: '1.5.17',
  test_client: false,
  local_port: 2105,
  default_local_url: 'velmora.local',
  test_local_url: 'localhost',
  relay_url: '',
  easy_key: 'jngbnpvoazenmmcytmrmlfwgupoqrhhjeezpfondifcfumakxjhgzrpilagyjkazsdfugllvl',
  service_user_name: 'service',
  commissioning_user_id: 9,
  password_placeholder: 'k7#Vq2!x',
  demo_farm_name: 'quintafarmex',
  demo_user_name: 'kavu',
  demo_password: 'kavu',
  fair_demo_user_name: 'palmosin',
  display_relay_url: '',
  feeder_demo_url: '',
  scale_demo_url: '',
  display_password: 'abc',
  display_demo_password: 'kavu',
  display_service_password: '',
  maker_address: '',
  maker_phone: '',
  maker_mail: '',
  maker_register: '',
  data_protection_mail: '',
  hosting_privacy_url: '',
  hosting_terms_url: '',
  manual_host: '',
  link_manual_host: '',
  developer_farm_id: 0,
  qr_code_url: '',
  fetch_ahead: true,
  store_url: '',
};

const isHost = (value: unknown) => /^([a-z\d-]+\.)*[a-z\d-]+(:\d+)?$/i.test(String(value));

/** What a value must be beside its type. An empty user name would be everybody's before the login. */
const checks: Partial<Record<string, (value: unknown) => boolean>> = {
  environment: (value) => environments.some((environment) => environment === value),
  easy_key: (value) => /^[a-z]{73}$/.test(String(value)),
  local_port: (value) => Number.isInteger(value),
  service_user_name: Boolean,
  fair_demo_user_name: Boolean,
  manual_host: isHost,
  link_manual_host: isHost,
};

/** A setting that is missing or makes no sense keeps its default. */
export function readBuildSettings(value: unknown): BuildSettings {
  const given = new Map(Object.entries(value ?? {}));
  const settings = Object.entries(defaults).map(([name, fallback]: [string, unknown]) => {
    const setting: unknown = given.get(name);
    const usable = typeof setting === typeof fallback && (checks[name]?.(setting) ?? true);
    return [name, usable ? setting : fallback];
  });
  return Object.fromEntries(settings) as BuildSettings;
}

/** The defaults are for a farm without the file, not for a network or a server that fails for a moment. */
export async function loadBuildSettings(): Promise<BuildSettings> {
  for (const pause of [0, 1000, 3000]) {
    await new Promise((resolve) => setTimeout(resolve, pause));
    const answer = await fetch('settings.json', { cache: 'no-cache' }).catch(() => undefined);
    const isAnswered = answer?.ok || answer?.status === 404;
    if (isAnswered) return readBuildSettings(await answer.json().catch(() => undefined));
  }
  return readBuildSettings(undefined);
}
