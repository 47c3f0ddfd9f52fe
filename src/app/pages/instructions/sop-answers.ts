import type { LabelKey } from '../../core/format/label-keys';

interface Look {
  /** As it is stored. */
  readonly class: string;
  /** As it is drawn. */
  readonly look: string;
  readonly label: LabelKey;
}

/** How the buttons of a question can look, in the order in which it is offered. */
export const interactionButtonClasses: readonly Look[] = [
  { class: 'btn btn-primary', look: 'primary', label: 'color-blue' },
  { class: 'btn btn-danger', look: 'danger', label: 'color-red' },
  { class: 'btn btn-success', look: 'good', label: 'color-green' },
];

/** Also of one that nobody has given a look. */
export const lookOf = (button: Pick<Look, 'class'>): string =>
  interactionButtonClasses.find((look) => look.class === button.class)?.look ?? 'primary';
