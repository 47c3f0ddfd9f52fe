/** The pictures of a feeder's parts, and of what can be wrong with them by the names that feeders use. */
import {
  faBlender,
  faBottleDroplet,
  faBoxOpen,
  faBroom,
  faCircleInfo,
  faCow,
  faDroplet,
  faDropletSlash,
  faFlask,
  faFlaskVial,
  faGauge,
  faHand,
  faLinkSlash,
  faRightLeft,
  faScaleBalanced,
  faSdCard,
  faSnowflake,
  faTemperatureHalf,
  faVial,
  faWheatAwn,
} from '@fortawesome/free-solid-svg-icons';
import {
  machinePictures,
  ownPicture,
  type Picture,
} from '../../../widgets/machines/machine-pictures';

/** By the names that feeders give their parts. */
export const partPictures: ReadonlyMap<string, Picture> = new Map([
  ['FEEDER', machinePictures.feeder],
  ['MIXER', faBlender],
  // Between two posts hangs the teat.
  [
    'STATION',
    ownPicture(
      'M56 48h56v416H56z M400 48h56v416h-56z M112 112h288v48H112z' +
        'M228 160h56v72h44v136a72 72 0 0 1-144 0V232h44z',
    ),
  ],
  ['CONCENTRATE_STATION', faWheatAwn],
  ['WATER_STATION', faDroplet],
  [
    'MILKJUG',
    ownPicture(
      'M176 32h160v56H176z M192 112h128l72 96v240a32 32 0 0 1-32 32H152a32 32 0 0 1-32-32V208z' +
        'M168 280v48h176v-48z',
    ),
  ],
]);

export const problemPictures: ReadonlyMap<string | undefined, Picture> = new Map([
  ['baby', faCow],
  ['drop', faDroplet],
  ['gauge', faGauge],
  ['hint', faCircleInfo],
  ['link_broken', faLinkSlash],
  ['milk', faBottleDroplet],
  ['sd_card', faSdCard],
  ['snowflake', faSnowflake],
  ['thermometer', faTemperatureHalf],
  ['wheat', faWheatAwn],
  ['mixer_mix', faBlender],
  ['cleaning', faBroom],
  ['cup_calib_icf', faScaleBalanced],
  ['lid_open', faBoxOpen],
  ['milk_cross', faDropletSlash],
  ['reinigungsmittel_alkalisch', faFlask],
  ['reinigungsmittel_alkalisch_einzeln', faFlask],
  ['reinigungsmittel_alkalisch_sauer', faFlaskVial],
  ['reinigungsmittel_sauer', faVial],
  ['reinigungsmittel_sauer_einzeln', faVial],
  ['stop', faHand],
  ['swap_horiz', faRightLeft],
]);
