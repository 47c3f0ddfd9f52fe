/** The place of the farm server in the cloud. That it has one tells only "VELNET_STATE", never a reply. */
import type { Command } from '../../core/transport/ask';
import { saysNoError } from '../../core/transport/protocol';
import { recordOf, textOf } from '../../core/values';

/** What people call the server that the app speaks with. */
export interface ServerDescription {
  readonly velmora_description: string;
}

export const getDescription = (): Command<ServerDescription> => ({
  message: { cmd: 'GET_VELMORA_DESCRIPTION' },
  read: (data) => {
    const velmora_description = textOf(recordOf(data)['velmora_description']);
    if (velmora_description === undefined) throw new Error('No description');
    return { velmora_description };
  },
  isDone: saysNoError,
});

export const setDescription = ({ velmora_description }: ServerDescription): Command => ({
  message: { cmd: 'SET_VELMORA_DESCRIPTION', data: { velmora_description } },
  isDone: saysNoError,
});

/** The cloud shows the code where a farm server is added to a farm. */
export const registerServer = (code: string): Command => ({
  message: { cmd: 'SET_REGISTRATION_TOKEN', data: { registration_token: code || undefined } },
  isDone: saysNoError,
});

export const unregisterServer = (velmora?: string): Command => ({
  message: { cmd: 'UNREGISTER_DEVICE', velmora },
  isDone: saysNoError,
});
