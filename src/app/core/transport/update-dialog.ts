/** Shows that the farm server is installing an update, whoever started it. */
import type { Config } from '../app/config';
import { recordOf } from '../values';
import type { ServerMessage } from './protocol';

const type = 'app-local-update-dialog';
const installing = ['UNZIP_START', 'UNZIP_DONE', 'CKSUM CHECK', 'CKSUM OK', 'INSTALL'];

/** An update reports its progress many times, and is shown once. */
export function checkIfUpdateRunning({ data, velmora }: ServerMessage, config: Config): void {
  const isOpen = config.open_modals().some((dialog) => dialog.type === type);
  const { stage } = recordOf(recordOf(recordOf(data)['update'])['install']);
  if (!isOpen && installing.includes(String(stage))) config.openModal({ type, velmora });
}
