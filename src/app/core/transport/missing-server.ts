/** Who does not answer, and what the user can try. */
import type { LabelKey, LabelText } from '../format/label-keys';
import { isQuestion, type CommandMessage } from './protocol';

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

/** What nobody has answered. */
export interface Silence {
  readonly message: CommandMessage;
  /** The machine has told since that it has not got it. */
  readonly isMissing?: boolean;
}

/** How a change stands that nobody has answered. */
export const standOf = (isSent: boolean, { isMissing }: Pick<Silence, 'isMissing'>): LabelKey =>
  isMissing ? 'change_not_arrived' : isSent ? 'change_unsure' : 'change_unsent';

/** `name`: of the machine that was meant. */
export function silenceOf(
  missing: Missing,
  silence: Silence,
  isSent: boolean,
  name: string,
): { what: LabelText; advice: LabelKey } {
  const { what, advice } = missingServers[missing];
  return {
    what: missing === 'MACHINE' ? ['not_answered', name] : what,
    advice: isQuestion(silence.message) ? advice : standOf(isSent, silence),
  };
}
