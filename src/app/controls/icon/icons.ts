/**
 * The icons that come with the first page, by the name that screens use. Each has a file of its own
 * here: from the file of all icons, those of every page would come along.
 */
import type { IconDefinition } from '@fortawesome/free-solid-svg-icons';
import { faAngleDown } from '@fortawesome/free-solid-svg-icons/faAngleDown';
import { faAngleLeft } from '@fortawesome/free-solid-svg-icons/faAngleLeft';
import { faAngleRight } from '@fortawesome/free-solid-svg-icons/faAngleRight';
import { faAnglesLeft } from '@fortawesome/free-solid-svg-icons/faAnglesLeft';
import { faAnglesRight } from '@fortawesome/free-solid-svg-icons/faAnglesRight';
import { faArrowDown } from '@fortawesome/free-solid-svg-icons/faArrowDown';
import { faArrowLeft } from '@fortawesome/free-solid-svg-icons/faArrowLeft';
import { faArrowUp } from '@fortawesome/free-solid-svg-icons/faArrowUp';
import { faArrowsRotate } from '@fortawesome/free-solid-svg-icons/faArrowsRotate';
import { faBars } from '@fortawesome/free-solid-svg-icons/faBars';
import { faBottleDroplet } from '@fortawesome/free-solid-svg-icons/faBottleDroplet';
import { faBoxArchive } from '@fortawesome/free-solid-svg-icons/faBoxArchive';
import { faBoxOpen } from '@fortawesome/free-solid-svg-icons/faBoxOpen';
import { faCalendarDays } from '@fortawesome/free-solid-svg-icons/faCalendarDays';
import { faCamera } from '@fortawesome/free-solid-svg-icons/faCamera';
import { faCaretDown } from '@fortawesome/free-solid-svg-icons/faCaretDown';
import { faCaretLeft } from '@fortawesome/free-solid-svg-icons/faCaretLeft';
import { faCaretRight } from '@fortawesome/free-solid-svg-icons/faCaretRight';
import { faCaretUp } from '@fortawesome/free-solid-svg-icons/faCaretUp';
import { faChartColumn } from '@fortawesome/free-solid-svg-icons/faChartColumn';
import { faChartPie } from '@fortawesome/free-solid-svg-icons/faChartPie';
import { faCheck } from '@fortawesome/free-solid-svg-icons/faCheck';
import { faCircleInfo } from '@fortawesome/free-solid-svg-icons/faCircleInfo';
import { faCircleXmark } from '@fortawesome/free-solid-svg-icons/faCircleXmark';
import { faClipboard } from '@fortawesome/free-solid-svg-icons/faClipboard';
import { faClipboardCheck } from '@fortawesome/free-solid-svg-icons/faClipboardCheck';
import { faClock } from '@fortawesome/free-solid-svg-icons/faClock';
import { faCopy } from '@fortawesome/free-solid-svg-icons/faCopy';
import { faCow } from '@fortawesome/free-solid-svg-icons/faCow';
import { faEnvelope } from '@fortawesome/free-solid-svg-icons/faEnvelope';
import { faEye } from '@fortawesome/free-solid-svg-icons/faEye';
import { faEyeSlash } from '@fortawesome/free-solid-svg-icons/faEyeSlash';
import { faFile } from '@fortawesome/free-solid-svg-icons/faFile';
import { faFlagCheckered } from '@fortawesome/free-solid-svg-icons/faFlagCheckered';
import { faFloppyDisk } from '@fortawesome/free-solid-svg-icons/faFloppyDisk';
import { faHourglassHalf } from '@fortawesome/free-solid-svg-icons/faHourglassHalf';
import { faList } from '@fortawesome/free-solid-svg-icons/faList';
import { faListOl } from '@fortawesome/free-solid-svg-icons/faListOl';
import { faLock } from '@fortawesome/free-solid-svg-icons/faLock';
import { faMagnifyingGlass } from '@fortawesome/free-solid-svg-icons/faMagnifyingGlass';
import { faMinus } from '@fortawesome/free-solid-svg-icons/faMinus';
import { faPen } from '@fortawesome/free-solid-svg-icons/faPen';
import { faPlug } from '@fortawesome/free-solid-svg-icons/faPlug';
import { faPlugCircleXmark } from '@fortawesome/free-solid-svg-icons/faPlugCircleXmark';
import { faPlus } from '@fortawesome/free-solid-svg-icons/faPlus';
import { faRightFromBracket } from '@fortawesome/free-solid-svg-icons/faRightFromBracket';
import { faRotateLeft } from '@fortawesome/free-solid-svg-icons/faRotateLeft';
import { faServer } from '@fortawesome/free-solid-svg-icons/faServer';
import { faSort } from '@fortawesome/free-solid-svg-icons/faSort';
import { faSuitcaseMedical } from '@fortawesome/free-solid-svg-icons/faSuitcaseMedical';
import { faTractor } from '@fortawesome/free-solid-svg-icons/faTractor';
import { faTrashCan } from '@fortawesome/free-solid-svg-icons/faTrashCan';
import { faTriangleExclamation } from '@fortawesome/free-solid-svg-icons/faTriangleExclamation';
import { faUpload } from '@fortawesome/free-solid-svg-icons/faUpload';
import { faUser } from '@fortawesome/free-solid-svg-icons/faUser';
import { faWarehouse } from '@fortawesome/free-solid-svg-icons/faWarehouse';
import { faXmark } from '@fortawesome/free-solid-svg-icons/faXmark';

/**
 * A name leads to a drawing in two steps: IconComponent looks it up with drawings()[name], then
 * reads `icon` of the definition, where [0] and [1] give the width and height of the viewBox and
 * [4] the path. Some names tell a purpose and not the picture: farm is faWarehouse, sums is
 * faChartPie, and reset is faRotateLeft while refresh is faArrowsRotate. Another drawing can
 * therefore stand behind such a name without a change to the templates that use it. The order of
 * the entries means nothing here, but a key with a hyphen needs its quotes.
 */
export const icons = {
  archive: faBoxArchive,
  ascending: faArrowUp,
  back: faArrowLeft,
  bottle: faBottleDroplet,
  calendar: faCalendarDays,
  camera: faCamera,
  'caret-down': faCaretDown,
  'caret-left': faCaretLeft,
  'caret-right': faCaretRight,
  'caret-up': faCaretUp,
  chart: faChartColumn,
  check: faCheck,
  clock: faClock,
  checks: faClipboardCheck,
  close: faXmark,
  copy: faCopy,
  cow: faCow,
  descending: faArrowDown,
  down: faAngleDown,
  edit: faPen,
  error: faCircleXmark,
  eye: faEye,
  'eye-off': faEyeSlash,
  farm: faWarehouse,
  file: faFile,
  first: faAnglesLeft,
  info: faCircleInfo,
  last: faAnglesRight,
  list: faList,
  lock: faLock,
  logout: faRightFromBracket,
  mail: faEnvelope,
  medical: faSuitcaseMedical,
  menu: faBars,
  minus: faMinus,
  next: faAngleRight,
  notes: faClipboard,
  offline: faPlugCircleXmark,
  online: faPlug,
  ordered: faListOl,
  plus: faPlus,
  previous: faAngleLeft,
  refresh: faArrowsRotate,
  reset: faRotateLeft,
  save: faFloppyDisk,
  search: faMagnifyingGlass,
  server: faServer,
  sums: faChartPie,
  tractor: faTractor,
  sort: faSort,
  trash: faTrashCan,
  unpack: faBoxOpen,
  finish: faFlagCheckered,
  waiting: faHourglassHalf,
  upload: faUpload,
  user: faUser,
  warning: faTriangleExclamation,
} satisfies Record<string, IconDefinition>;

/**
 * `satisfies` above checks that each entry is an IconDefinition and still keeps the exact keys, so
 * this is a union of literal names: 'caret-down' fits and 'caretDown' does not compile. Had the
 * table been annotated as Record<string, IconDefinition>, this would be plain string and a
 * misspelt name would only show as an empty place, since IconComponent draws nothing when the
 * lookup gives undefined. InputField types its icon, image and mat_icon with it and names 'search'
 * itself, so renaming a key reaches into that class too. Both import it as a type, which vanishes
 * when compiled and pulls no drawings along.
 */
export type IconName = keyof typeof icons;
