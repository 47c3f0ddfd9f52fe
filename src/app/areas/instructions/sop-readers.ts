/** Reads work instructions that came from the farm server or from an older version of the app. */
import { isRecord, isSet, listOf, numberOf, recordOf, textOf } from '../../core/values';
import type { Sop, SopPart, SopPreview, SopTextValue } from './sop-records';
import { isSop } from './sop-tree';
import { SopPartType } from './sop-words';

/** What names a picture, or is it. */
const names = ['name', 'mime_type', 'remote_filename', 'data'] as const;
const partTypes: readonly unknown[] = Object.values(SopPartType);

const readText = (value: unknown): SopTextValue | undefined =>
  isRecord(value) ? { label: textOf(value['label']), text: textOf(value['text']) } : textOf(value);

const readState = (state: unknown): SopPreview['state'] =>
  state === 'edit' || state === 'deleted' ? state : 'released';

/** What it does not know stays in it: the author's next save brings it back to the server. */
export function readPreview(value: unknown): SopPreview | undefined {
  if (!isRecord(value)) return undefined;
  const id = textOf(value['id']);
  if (!id) return undefined;
  const media = isRecord(value['media']) ? readPart(value['media']) : undefined;
  return Object.assign({}, value, {
    id,
    type: SopPartType.Sop,
    state: readState(value['state']),
    title: readText(value['title']) ?? '',
    description: readText(value['description']),
    media: media?.type === SopPartType.Media ? media : undefined,
    product: textOf(value['product']) ?? '',
    tags: listOf(value['tags']).flatMap((tag) => readText(tag) ?? []),
    creation_date: numberOf(value['creation_date']),
    orvane_original: isSet(value['orvane_original']),
  });
}

/** Nothing for what is no part of instructions. */
export function readPart(value: unknown): SopPart | undefined {
  const { type, title, text, interactions, media, index } = recordOf(value);
  if (!partTypes.includes(type)) return undefined;
  const part: Record<string, unknown> = Object.assign({}, value, { index: numberOf(index) });
  if (title !== undefined) part['title'] = readText(title) ?? '';
  if (text !== undefined) part['text'] = readText(text) ?? '';
  if (interactions !== undefined) part['interactions'] = listOf(interactions).flatMap(readButton);
  if (media !== undefined) part['media'] = readPart(media);
  for (const name of names) if (name in part) part[name] = textOf(part[name]);
  return part as unknown as SopPart;
}

const readButton = (value: unknown) =>
  isRecord(value)
    ? [
        Object.assign({}, value, {
          text: readText(value['text']) ?? '',
          class: textOf(value['class']) ?? '',
          action: isRecord(value['action']) ? value['action'] : undefined,
        }),
      ]
    : [];

/** A whole document, as this device has stored it. */
export function readSop(value: unknown): Sop | undefined {
  const preview = readPreview(value);
  if (!isSop(preview)) return undefined;
  const { initial, groups, last_word } = preview;
  return Array.isArray(initial) && Array.isArray(groups) && isRecord(last_word)
    ? preview
    : undefined;
}
