/** The farm server's own page about the cloud: it joins a farm there, leaves it, and describes itself. */
import type { Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { managed } from '../../rights.ts';
import { recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { leaveCloud } from '../machines/devices.ts';
import { enterAtHome } from '../registration/registration.ts';
import { eachServer, ofEachServer, tellOfServer } from '../server/servers.ts';

const longest = 255;

const descriptions = ofEachServer((_, place): Message => ({
  velmora_description: place === 0 ? 'In the office, above the desk' : '',
}));

const tell = (barn: Barn, velmora: string) =>
  tellOfServer(barn, velmora, {
    cmd: 'EVENT_VELMORA_DESCRIPTION',
    data: descriptions.all(barn).get(velmora),
  });

const looking = {
  GET_VELMORA_DESCRIPTION: descriptions.answer((data) => ({ message: 'SUCCESS', data })),
};

const changes = managed('settings/settings_velmora_net_registration', {
  SET_VELMORA_DESCRIPTION: descriptions.answer((own, { barn, command, velmora }) => {
    const { velmora_description } = recordOf(command['data']);
    if (typeof velmora_description !== 'string' || velmora_description.length > longest) {
      return { message: 'ERROR' };
    }
    own['velmora_description'] = velmora_description;
    tell(barn, velmora);
    return { message: 'SUCCESS' };
  }),

  /** The code that an app shows which looks at the farm through the cloud. */
  SET_REGISTRATION_TOKEN({ command, connection: { farm, side } }) {
    const code = sentText(recordOf(command['data'])['registration_token']);
    return { message: side === 'local' && enterAtHome(farm, code) ? 'SUCCESS' : 'ERROR' };
  },

  UNREGISTER_DEVICE: ({ barn, command }) => leaveCloud(barn, sentText(command['velmora'])),
});

export const cloudArea: Area = {
  commands: [looking, changes],
  repeats: [eachServer(tell)],
};
