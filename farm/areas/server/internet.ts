/** What each farm server may do over the internet, and whether the cloud knows it. */
import { once } from '../../area.ts';
import type { Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { managed } from '../../rights.ts';
import { recordOf, sentInt } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { eachServer, homeServerOf, ofEachServer, tellOfServer } from './servers.ts';

const internet = ofEachServer((): Message => ({
  internet: '1',
  v_internet_access: 1,
  v_internet_cloud: 1,
  v_internet_remote: 1,
}));

const tell = (barn: Barn, velmora: string) =>
  tellOfServer(barn, velmora, { cmd: 'EVENT_INTERNET', data: internet.all(barn).get(velmora) });

/** The server on the farm network says by itself how it stands with the cloud. */
export function tellOfLink(barn: Barn): void {
  const device_mac = homeServerOf(barn) ?? '';
  const state = sentInt(internet.all(barn).get(device_mac)?.['v_internet_cloud']) === 1;
  const farm_name = barn.apart.has(device_mac) ? '' : barn.farm_name;
  barn.tell({ cmd: 'VELNET_STATE', data: { state, farm_name, device_mac } }, 'local');
}

const looking = {
  GET_INTERNET: internet.answer((data) => ({ message: 'SUCCESS', data })),
};

const changing = managed('settings/settings_data_privacy', {
  SET_INTERNET_SETTINGS: internet.answer((own, { barn, command, velmora }) => {
    Object.assign(own, recordOf(command['data']));
    tell(barn, velmora);
    tellOfLink(barn);
    return { message: 'SUCCESS' };
  }),
});

export const internetArea: Area = {
  commands: [looking, changing],
  repeats: [eachServer(tell), once(tellOfLink)],
};
