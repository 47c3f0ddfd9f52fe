/** Shows that the farm server which the app uses is installing an update, whoever started it. */
import type { Services } from '../../services';
import { isSet, recordOf } from '../values';
import type { ServerMessage } from './protocol';

const type = 'app-local-update-dialog';
const installing = ['UNZIP_START', 'UNZIP_DONE', 'CKSUM CHECK', 'CKSUM OK', 'INSTALL'];

type Needs = Pick<Services, 'config' | 'devicesService'>;

/** An update reports its progress many times, and is shown once. */
export function checkIfUpdateRunning(
  { data, velmora }: ServerMessage,
  { config, devicesService }: Needs,
): void {
  const { stage } = recordOf(recordOf(recordOf(data)['update'])['install']);
  if (!installing.includes(String(stage))) return;
  // Other servers of the farm are heard as well, and name themselves.
  const isOther = isSet(velmora) && velmora !== devicesService.getConnectedServer()?.velmora;
  const isOpen = config.open_modals().some((dialog) => dialog.type === type);
  if (!isOther && !isOpen) config.openModal({ type, velmora });
}
