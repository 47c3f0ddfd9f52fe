/** The firmware of a farm server: what runs there, what is on offer, and how far an installation is. */
import type { Command } from '../../core/transport/ask';
import { saysNoError, type CommandMessage } from '../../core/transport/protocol';
import { intOf, isSet, listOf, recordOf, textOf } from '../../core/values';
import type { ServerAddress } from './addressing';

export interface UpdateInstallState {
  readonly stage?: string;
  /** How long the stage is expected to take, in seconds. */
  readonly stage_duration: number;
}

export interface UpdateSettings {
  /** Without the two characters of its channel, as all versions here. */
  readonly version: string;
  /** Of each part of the firmware, for developers. */
  readonly parts: readonly (readonly [name: string, version: string])[];
  /** As the server names it; nothing when there is no newer one. */
  readonly candidate?: string;
  /** What is new in it, as HTML. */
  readonly changes: string;
  readonly install: UpdateInstallState;
  /** The channels from which the server can take its updates. */
  readonly stages: readonly string[];
  readonly stage?: string;
}

export const withoutChannel = (version: unknown): string => (textOf(version) ?? '').slice(2);

export function readUpdateSettings(data: unknown): UpdateSettings {
  const known = recordOf(data);
  const valueOf = (field: string) => recordOf(known[field])['value'];
  const update = recordOf(known['update']);
  const install = recordOf(update['install']);
  const candidate = textOf(update['firmware_candidat']);
  return {
    version: withoutChannel(valueOf('v_pkg_version_Velmora')),
    parts: Object.entries(recordOf(known['versions'])).map(([name, version]) => [
      name,
      textOf(version) ?? '',
    ]),
    candidate: candidate && candidate !== 'none' ? candidate : undefined,
    changes: textOf(update['firmware_changelog_text']) ?? '',
    install: {
      stage: textOf(install['stage']),
      stage_duration: intOf(install['stage_duration']) ?? 0,
    },
    stages: listOf(recordOf(known['v_update_stages'])['list']).flatMap(
      (name) => textOf(name) ?? [],
    ),
    stage: textOf(valueOf('v_update_stage')),
  };
}

export const getUpdateSettings = ({ velmora }: ServerAddress): Command<UpdateSettings> => ({
  message: { cmd: 'GET_UPDATE_SETTINGS', velmora },
  isDone: ({ data }) => isSet(data),
  read: readUpdateSettings,
});

/** Only a refusal is answered: the server tells each stage of the installation by itself. */
export const installUpdate = (
  { velmora }: ServerAddress,
  firmware_candidat: string,
): CommandMessage => ({ cmd: 'INSTALL_UPDATE', velmora, data: { firmware_candidat } });

export const setUpdateStage = ({ velmora }: ServerAddress, v_update_stage: string): Command => ({
  message: { cmd: 'SET_UPDATE_STAGE', velmora, data: { v_update_stage } },
  isDone: saysNoError,
});
