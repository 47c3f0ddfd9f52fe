/** What a step is made of, in the order in which it is offered, and how that is called and drawn. */
import {
  faFont,
  faIcons,
  faPhotoFilm,
  faTriangleExclamation,
  type IconDefinition,
} from '@fortawesome/free-solid-svg-icons';
import type { SopComponent } from '../../../../areas/instructions/sop-records';
import type { LabelKey } from '../../../../core/format/label-keys';

type PartType = SopComponent['type'];

export const partTypes: readonly PartType[] = ['TEXT', 'ICON', 'MEDIA', 'WARNING'];

export const partLabels: Readonly<Record<PartType, LabelKey>> = {
  TEXT: 'text',
  ICON: 'icon',
  MEDIA: 'media',
  WARNING: 'warning',
};

export const partIcons: Readonly<Record<PartType, IconDefinition>> = {
  TEXT: faFont,
  ICON: faIcons,
  MEDIA: faPhotoFilm,
  WARNING: faTriangleExclamation,
};
