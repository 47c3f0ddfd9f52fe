/** How machines look wherever one stands for a page, a tab or a row. */
import {
  faMicrochip,
  faScaleBalanced,
  faServer,
  type IconDefinition,
} from '@fortawesome/free-solid-svg-icons';

export type Picture = Pick<IconDefinition, 'icon'>;

/** Our own are solid like the others, on a square of 512. */
export const ownPicture = (path: string): Picture => ({ icon: [512, 512, [], '', path] });

export const machinePictures = {
  /** A cabinet with its display, a door and the slot for the hose. */
  feeder: ownPicture(
    'M112 24h288a24 24 0 0 1 24 24v416a24 24 0 0 1-24 24H112a24 24 0 0 1-24-24V48a24 24 0 0 1 24-24z' +
      'M152 80v72h208V80z M88 200v28h336v-28z M238 296v104h36V296z',
  ),
  /** A tank on wheels that one pushes along the boxes. */
  taxi: ownPicture(
    'M8 72h96a24 24 0 0 1 23 17l11 39h342a24 24 0 0 1 24 24v152a48 48 0 0 1-48 48H176a24 24 0 0 1-23-17' +
      'L86 112H8z M320 168c-30 38-50 62-50 88a50 50 0 0 0 100 0c0-26-20-50-50-88z' +
      'M200 384a50 50 0 1 1 0 100a50 50 0 1 1 0-100z M408 384a50 50 0 1 1 0 100a50 50 0 1 1 0-100z',
  ),
  scale: faScaleBalanced as Picture,
  hub: faMicrochip as Picture,
  server: faServer as Picture,
};
