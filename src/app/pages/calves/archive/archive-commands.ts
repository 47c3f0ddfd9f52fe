/** What the archive asks of the feeders' controllers. */
import type { Device } from '../../../core/store/device-records';
import type { ArchiveCalf } from '../../../core/store/records';
import type { Command } from '../../../core/transport/ask';
import { isRecord, recordOf } from '../../../core/values';
import type { ArchiveCalfDetail } from '../details/calf-archive-details.component';

/** All calves that have left the feeders of one controller. The store takes them from the reply. */
export function getArchiveCalves({ type, device_mac, feeder = {}, velmora }: Device): Command {
  const [first = device_mac] = Object.keys(feeder);
  const address =
    type === 'VORDA'
      ? { vorda_api: device_mac, vorda_feeder: first }
      : { api: device_mac, feeder: first };
  return {
    message: { cmd: 'GET_ARCHIVE_CALVES', ...address, velmora },
    isDone: ({ data }) => isRecord(data),
  };
}

/** What the feeder kept of one calf: its days, health checks and notes. */
export const getArchiveCalfDetail = (calf: ArchiveCalf): Command<ArchiveCalfDetail> => {
  const { api, vorda_api, feeder, vorda_feeder, calf_archiv_filename, velmora } = calf;
  const address = { api, vorda_api, feeder, vorda_feeder, calf_archiv_filename, velmora };
  return {
    message: { cmd: 'GET_ARCHIVE_CALF_detail', ...address },
    read: recordOf,
    isDone: ({ data }) => isRecord(data),
  };
};
