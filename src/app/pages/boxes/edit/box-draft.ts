/** A box in edit, whether in its row or in a dialog. */
import { computed, effect, inject, type Signal } from '@angular/core';
import { boxKey, type Box } from '../../../areas/boxes/box-records';
import { BoxesListService } from '../../../areas/boxes/boxes-list-service';
import { injectHolderName } from '../../../areas/ear-tags/holders';
import { Config } from '../../../core/app/config';
import { injectDraft, type Draft, type DraftOptions } from '../../../core/editing/draft';
import { Converters } from '../../../core/format/converters';
import { toldDay } from '../../../core/format/days';
import { LifeIdService } from '../../../core/format/life-id-service';
import type { LabelKey } from '../../../core/format/label-keys';
import {
  activeTags,
  boxLimits,
  boxNumbers,
  hasTooManyTags,
  takenTag,
  wrongEntry,
  type BoxNumber,
} from './edit-box';

export type BoxDraft = Draft<Box | undefined>;

export function injectBoxDraft(
  address: () => Pick<Box, 'taxi_id' | 'box_number' | 'box_id'> | undefined,
): BoxDraft {
  const boxes = inject(BoxesListService);
  const source = () => {
    const box = address();
    return box && boxes.getBox(box);
  };
  const id = () => {
    const box = address();
    return box && boxKey(box);
  };
  return injectAgingDraft(source, id);
}

/** Calves whose birth was entered grow older over an open form. */
export function injectAgingDraft(source: () => Box | undefined, id: () => unknown): BoxDraft {
  const config = inject(Config);
  const { farmClock } = inject(Converters);
  const form = injectBoxForm();
  /** Nobody else has changed their age. */
  const byBirth = (box: Box): Box => {
    const birth = toldDay(box.birth);
    return birth ? { ...box, age: farmClock.daysSince(birth) } : box;
  };
  const draft = injectDraft(source, { id, ...form, tell: (box) => form.tell(byBirth(box)) });
  effect(() => {
    config.minute();
    const { birth } = draft.entries();
    if (birth) draft.change({ age: farmClock.daysSince(birth) });
  });
  return draft;
}

/** How several people edit a box. */
function injectBoxForm(): Required<Omit<DraftOptions<Box>, 'id'>> {
  const lifeIds = inject(LifeIdService);
  const tagsOf = (box: Box) => activeTags(box).map(({ life_id }) => lifeIds.displayLifeId(life_id));
  return {
    keys: { life_ids: ({ life_id }) => life_id },
    tell: (box) => [
      ...boxNumbers.map((name) => [boxLabels[name], String(box[name] ?? '')] as const),
      ['earmarkers', tagsOf(box).join(', ')],
    ],
  };
}

export const boxLabels = {
  number: 'count',
  buckets: 'buckets',
  curve: 'curve',
  age: 'age',
} as const satisfies Record<BoxNumber, LabelKey>;

/** What a field takes that is empty, or holds something else. */
export function rangeOf(field: BoxNumber, converters: Converters): string {
  const [least, most] = boxLimits[field];
  const range = converters.getExtLabel('only_integer', least, '', most, '');
  return `${converters.getLabel(boxLabels[field])}: ${range}`;
}

/** Why the box cannot be saved; nothing when it can. */
export function injectBoxFault(draft: () => BoxDraft): Signal<string | undefined> {
  const boxes = inject(BoxesListService);
  const config = inject(Config);
  const converters = inject(Converters);
  const holderName = injectHolderName();
  const lifeIds = inject(LifeIdService);
  return computed(() => {
    const box = draft().value();
    if (config.is_demo_version()) return converters.getLabel('demo_saves_nothing');
    if (!box || !draft().isThere()) return converters.getLabel('box_gone');
    const wrong = wrongEntry(draft().entries());
    if (wrong) return rangeOf(wrong, converters);
    if (hasTooManyTags(box)) return converters.getLabel('too_many_eartags');
    const taken = draft().entries().life_ids && takenTag(box, boxes.boxes);
    if (!taken) return undefined;
    const holder = holderName(taken.life_id, { velmora: '', ...taken.box });
    const why = converters.getExtLabel('earmark_in_use', holder);
    return `${lifeIds.displayLifeId(taken.life_id)}: ${why}`;
  });
}
