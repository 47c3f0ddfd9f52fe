/** What the farm server may do over the internet. */
import { once, stateOf } from '../../area.ts';
import type { Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { managed } from '../../rights.ts';
import { recordOf } from '../../wire.ts';
import type { Message } from '../../wire.ts';

const internetOf = stateOf((): Message => ({
  internet: '1',
  v_internet_access: 1,
  v_internet_cloud: 1,
  v_internet_remote: 1,
}));

const tellOfInternet = (barn: Barn) => barn.tell({ cmd: 'EVENT_INTERNET', data: internetOf(barn) });

const looking = {
  GET_INTERNET: ({ barn }: { barn: Barn }) => ({ message: 'SUCCESS', data: internetOf(barn) }),
};

const changing = managed('settings/settings_data_privacy', {
  SET_INTERNET_SETTINGS({ barn, command }) {
    Object.assign(internetOf(barn), recordOf(command['data']));
    tellOfInternet(barn);
    return { message: 'SUCCESS' };
  },
});

export const internetArea: Area = {
  commands: [looking, changing],
  repeats: [once(tellOfInternet)],
};
