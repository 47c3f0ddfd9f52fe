/** The firmware of each server: the update on offer, and its installation, during which it restarts. */
import { later } from '../../area.ts';
import type { Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { managed } from '../../rights.ts';
import { recordOf } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { eachServer, ofEachServer, restart, tellOfServer } from './servers.ts';

interface Firmware {
  /** With two characters of the channel in front. */
  version: string;
  candidate: string;
  channel: string;
  /** When the installation began, in Unix seconds. */
  began?: number | undefined;
  stage?: string;
  stage_duration?: number | undefined;
  /** Its first package has arrived damaged. */
  isDamaged: boolean;
}

/** Seconds; only steps that tell their duration have a bar. */
const steps = [
  { stage: 'UNZIP_START', seconds: 10, isLong: true },
  { stage: 'UNZIP_DONE', seconds: 1 },
  { stage: 'CKSUM CHECK', seconds: 5, isLong: true },
  { stage: 'CKSUM OK', seconds: 1 },
  { stage: 'INSTALL', seconds: 40, isLong: true },
];

/** Seconds at the end of the installation. */
const silence = 25;

const channels = ['stable', 'preview'];

const changes = `<h3>New</h3><ul><li>Taxis tell their fill level every 10 seconds.</li><li>Backups need half the space.</li></ul>
<h3>Mended</h3><ul><li>After a power cut the clock is right again.</li></ul>`;

const firmware = ofEachServer((_, place): Firmware => ({
  version: 'S-2.8.4',
  candidate: 'S-2.9.0',
  channel: 'stable',
  isDamaged: place > 0,
}));

const recordFor = ({ version, candidate, channel, stage, stage_duration }: Firmware): Message => ({
  v_pkg_version_Velmora: { value: version },
  versions: { kernel: '6.6.31', webserver: '1.24.0', velmora_core: version.slice(2) },
  update: {
    firmware_candidat: candidate,
    firmware_changelog_text: candidate === 'none' ? '' : changes,
    install: { stage, stage_duration },
  },
  v_update_stages: { list: channels },
  v_update_stage: { value: channel },
});

function tell(barn: Barn, velmora: string): void {
  const own = firmware.all(barn).get(velmora);
  if (own) tellOfServer(barn, velmora, { cmd: 'EVENT_UPDATE_SETTINGS', data: recordFor(own) });
}

/** The step after that many seconds; nothing when all are over. */
function stepAt(passed: number) {
  let end = 0;
  return steps.find(({ seconds }) => passed < (end += seconds));
}

function install(barn: Barn): void {
  for (const [velmora, own] of firmware.all(barn)) {
    if (own.began === undefined) continue;
    const passed = barn.now() - own.began;
    const step = stepAt(passed);
    const whole = steps.reduce((sum, { seconds }) => sum + seconds, 0);
    if (step?.stage === 'INSTALL' && passed >= whole - silence) {
      restart(barn, velmora, whole - passed);
    }
    let stage = step?.stage ?? 'DONE';
    if (own.isDamaged && !stage.startsWith('UNZIP') && stage !== 'CKSUM CHECK') {
      stage = 'ERROR CKSUM WRONG';
      own.isDamaged = false;
    }
    if (stage === own.stage) continue;
    own.stage = stage;
    own.stage_duration = step?.isLong && stage === step.stage ? step.seconds : undefined;
    if (stage === 'DONE') Object.assign(own, { version: own.candidate, candidate: 'none' });
    if (stage === 'DONE' || stage.startsWith('ERROR')) own.began = undefined;
    tell(barn, velmora);
  }
}

export const updateArea: Area = {
  commands: [
    {
      GET_UPDATE_SETTINGS: firmware.answer((own) => ({ message: 'SUCCESS', data: recordFor(own) })),
    },
    managed('settings/settings_updates', {
      /** Only a refusal is answered; the installation tells of itself. */
      INSTALL_UPDATE: firmware.answer((own, { barn, command }) => {
        const wanted = recordOf(command['data'])['firmware_candidat'];
        const isOffered = own.candidate !== 'none' && wanted === own.candidate;
        if (!isOffered || own.began !== undefined) return { message: 'ERROR' };
        own.began = barn.now();
        install(barn);
        return later;
      }),
      SET_UPDATE_STAGE: firmware.answer((own, { barn, command, velmora }) => {
        const channel = channels.find((one) => one === recordOf(command['data'])['v_update_stage']);
        if (!channel) return { message: 'ERROR' };
        own.channel = channel;
        tell(barn, velmora);
        return { message: 'SUCCESS' };
      }),
    }),
  ],
  live: install,
  repeats: [eachServer(tell)],
};
