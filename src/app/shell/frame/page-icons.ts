/** The icons of pages: in their header and in the side menu, with which they are loaded. */
import {
  faBars,
  faBell,
  faBolt,
  faBook,
  faBug,
  faCalendarDays,
  faChartArea,
  faChartLine,
  faCircleExclamation,
  faCircleInfo,
  faCircleQuestion,
  faCow,
  faDesktop,
  faDownload,
  faEarthEurope,
  faFileExport,
  faFillDrip,
  faGear,
  faGears,
  faHouse,
  faListCheck,
  faMicrochip,
  faMobileScreenButton,
  faNetworkWired,
  faPersonChalkboard,
  faRightLeft,
  faScaleBalanced,
  faScroll,
  faSliders,
  faSquareCheck,
  faStopwatch,
  faSuitcaseMedical,
  faTag,
  faTowerBroadcast,
  faTrashArrowUp,
  faTriangleExclamation,
  faUsersGear,
  faUtensils,
  faWarehouse,
  faWeightScale,
  faWifi,
  faWrench,
  type IconDefinition,
} from '@fortawesome/free-solid-svg-icons';

/** Pictures of our own machines: solid like the others, on a square of 512. */
const machine = (path: string): Pick<IconDefinition, 'icon'> => ({
  icon: [512, 512, [], '', path],
});

/** A cabinet with its display, a door and the slot for the hose. */
const feeder = machine(
  'M112 24h288a24 24 0 0 1 24 24v416a24 24 0 0 1-24 24H112a24 24 0 0 1-24-24V48a24 24 0 0 1 24-24z' +
    'M152 80v72h208V80z M88 200v28h336v-28z M238 296v104h36V296z',
);

/** A tank on wheels that one pushes along the boxes. */
const taxi = machine(
  'M8 72h96a24 24 0 0 1 23 17l11 39h342a24 24 0 0 1 24 24v152a48 48 0 0 1-48 48H176a24 24 0 0 1-23-17' +
    'L86 112H8z M320 168c-30 38-50 62-50 88a50 50 0 0 0 100 0c0-26-20-50-50-88z' +
    'M200 384a50 50 0 1 1 0 100a50 50 0 1 1 0-100z M408 384a50 50 0 1 1 0 100a50 50 0 1 1 0-100z',
);

export const pageIcons = {
  'alarm-clock': faStopwatch,
  'balance-scale': faScaleBalanced,
  bars: faBars,
  bell: faBell,
  bluetooth: faTowerBroadcast,
  bolt: faBolt,
  book: faBook,
  bug: faBug,
  'calendar-alt': faCalendarDays,
  'chart-area': faChartArea,
  'chart-line': faChartLine,
  'check-square': faSquareCheck,
  'codes-of-law-white': faScroll,
  cogs: faGears,
  cow: faCow,
  desktop: faDesktop,
  download: faDownload,
  'exchange-alt': faRightLeft,
  'exclamation-circle': faCircleExclamation,
  'exclamation-triangle': faTriangleExclamation,
  farm: faWarehouse,
  feeder,
  'feeder-settings': faGear,
  feedingcurves: faUtensils,
  'file-export': faFileExport,
  fill: faFillDrip,
  'globe-europe': faEarthEurope,
  home: faHouse,
  'info-circle': faCircleInfo,
  'life-id': faTag,
  'medical-bag': faSuitcaseMedical,
  microchip: faMicrochip,
  'mobile-alt': faMobileScreenButton,
  'network-wired': faNetworkWired,
  presentation: faPersonChalkboard,
  pvn: taxi,
  'question-circle': faCircleQuestion,
  router: faWifi,
  'scalora-calf': faCow,
  'scalora-weight': faWeightScale,
  'sliders-v': faSliders,
  tasks: faListCheck,
  'trash-restore': faTrashArrowUp,
  'users-cog': faUsersGear,
  wrench: faWrench,
} satisfies Record<string, Pick<IconDefinition, 'icon'>>;

export type PageIconName = keyof typeof pageIcons;
