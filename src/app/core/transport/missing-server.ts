/** Who does not answer, and what the user can try. */
import type { LabelKey } from '../format/label-keys';

/** The device's own network, the cloud, or the farm server. */
export type MissingServer = 'NETWORK' | 'CLOUD' | 'LOCAL';
/** A machine is missing when its server is there, and no answer came all the same. */
export type Missing = MissingServer | 'MACHINE';

export const missingServers: Readonly<Record<Missing, { what: LabelKey; advice: LabelKey }>> = {
  NETWORK: { what: 'no_network', advice: 'no_network_advice' },
  CLOUD: { what: 'cloud_silent', advice: 'cloud_silent_advice' },
  LOCAL: { what: 'farm_server_silent', advice: 'farm_server_silent_advice' },
  MACHINE: { what: 'machine_silent', advice: 'machine_silent_advice' },
};
