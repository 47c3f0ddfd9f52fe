/** What each farm server may do over the internet. */
import type { Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { managed } from '../../rights.ts';
import { recordOf } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { eachServer, ofEachServer, tellOfServer } from './servers.ts';

const internet = ofEachServer((): Message => ({
  internet: '1',
  v_internet_access: 1,
  v_internet_cloud: 1,
  v_internet_remote: 1,
}));

const tell = (barn: Barn, velmora: string) =>
  tellOfServer(barn, velmora, { cmd: 'EVENT_INTERNET', data: internet.all(barn).get(velmora) });

const looking = {
  GET_INTERNET: internet.answer((data) => ({ message: 'SUCCESS', data })),
};

const changing = managed('settings/settings_data_privacy', {
  SET_INTERNET_SETTINGS: internet.answer((own, { barn, command, velmora }) => {
    Object.assign(own, recordOf(command['data']));
    tell(barn, velmora);
    return { message: 'SUCCESS' };
  }),
});

export const internetArea: Area = {
  commands: [looking, changing],
  repeats: [eachServer(tell)],
};
