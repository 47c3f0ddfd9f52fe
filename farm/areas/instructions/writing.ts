/** Turns a manual as people write it down into the numbered parts in which the server keeps it. */
import { chance, digits } from '../../chance.ts';
import { daySeconds } from '../../drinking.ts';
import { recordOf } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import type { Subject } from './drawings.ts';

/** Own words, or a label that each reader sees in his language. */
export type Words = string | { label: string };

export interface Step {
  title: Words;
  shows?: Message[];
}

/** Where a button leads: steps and groups are named by their titles. */
export type Way =
  | { type: 'CONTINUE' }
  | { type: 'REPEAT'; from: string }
  | { type: 'EXCLUDE'; to: string }
  | { type: 'APPEND'; from: string; to: string };

export interface Question {
  title: string;
  /** Nothing behind it is seen before it is answered. */
  required?: true;
  answers: { text: string; look: 'primary' | 'danger' | 'success'; way: Way }[];
}

export interface Manual {
  title: Words;
  description: string;
  cover?: Subject;
  product: '_DV' | '_PVN' | '_PJ' | '_VL' | '';
  tags: string[];
  /** How many days ago it was saved last. */
  age: number;
  state?: 'deleted';
  /** The maker's manuals are the same on every farm. */
  byMaker?: true;
  why: Message[];
  groups: { title: Words; steps: (Step | Question)[] }[];
  end: Step;
}

/** Nobody can log in to it. */
const makersFarm = 1000;

export interface Packet {
  sop_preview: Message;
  parts: Message[];
}

/** A UUID of version 4 that is the same with every start: QR codes on a barn's wall hold it. */
export function uuid(...purpose: (string | number)[]): string {
  const draw = chance('uuid', ...purpose);
  const variant = '89ab'.charAt(Math.floor(draw() * 4));
  return [
    digits(draw, 8),
    digits(draw, 4),
    `4${digits(draw, 3)}`,
    `${variant}${digits(draw, 3)}`,
    digits(draw, 12),
  ].join('-');
}

const written = (words: Words) =>
  typeof words === 'string' ? { label: '', text: words } : { ...words, text: '' };
const nameOf = (words: Words) => (typeof words === 'string' ? words : words.label);

export const text = (words: Words): Message => ({ type: 'TEXT', text: written(words) });

const importances = {
  green: 'not_important',
  red: 'important',
  yellow: 'important',
  normal: 'normal',
};
type Colour = keyof typeof importances;

export const icon = (name: string, colour: Colour = 'normal'): Message => ({
  type: 'ICON',
  icon: name,
  color: { color: `color-${colour}`, importance: importances[colour] },
});

/** The data server has the same drawings for all farms. */
export const pictureId = (subject: Subject) => uuid('picture', subject);

export const picture = (subject: Subject): Message => ({
  type: 'MEDIA',
  name: `${subject}.png`,
  mime_type: 'image/png',
  remote_filename: pictureId(subject),
});

/** With an icon or a picture of its own. */
export const warning = (words: Words, media = icon('exclamationTriangle', 'yellow')): Message => ({
  type: 'WARNING',
  text: written(words),
  media,
});

/** Counts groups and steps from 0, for the ends of a stretch that is added. */
function placeOf({ groups }: Manual, title: string): [group: number, step: number] {
  const group = groups.findIndex(({ steps }) => steps.some((step) => step.title === title));
  return [group, groups[group]?.steps.findIndex((step) => step.title === title) ?? -1];
}

function actionOf(manual: Manual, way: Way, idOf: (title: string) => string): Message {
  if (way.type === 'REPEAT') return { ...way, from: idOf(way.from) };
  if (way.type === 'EXCLUDE') return { ...way, to: idOf(way.to) };
  if (way.type === 'CONTINUE') return way;
  const [start_group_index, start_step_index] = placeOf(manual, way.from);
  const [end_group_index, end_step_index] = placeOf(manual, way.to);
  return {
    type: way.type,
    from: idOf(way.from),
    to: idOf(way.to),
    start_group_index,
    start_step_index,
    end_group_index,
    end_step_index,
  };
}

export function packetOf(
  manual: Manual,
  farm: { seed: string; farm_id: number; now: number },
): Packet {
  const { title, description, cover, product, tags, age, state, byMaker, why, groups, end } =
    manual;
  const idIn = (...path: string[]) => uuid(byMaker ? 'maker' : farm.seed, nameOf(title), ...path);
  const sop_id = idIn();
  const parts: Message[] = [];

  function add(owner_id: string, path: string[], fields: Message): string {
    const id = idIn(...path);
    parts.push({ ...fields, id, owner_id, sop_id, index: parts.length + 1 });
    return id;
  }
  function addStep(owner: string, { title: heading, shows = [] }: Step, more: Message = {}): void {
    const path = [nameOf(heading)];
    const id = add(owner, path, { type: 'STEP', title: written(heading), ...more });
    shows.forEach((piece, at) => {
      const place = [...path, `${at}`];
      const owned = { id: idIn(...place, 'media'), owner_id: idIn(...place), sop_id };
      const media = piece['media'] ? { media: { ...recordOf(piece['media']), ...owned } } : {};
      add(id, place, { ...piece, ...media });
    });
  }

  addStep(sop_id, { title: { label: 'why_is_that_important' }, shows: why });
  for (const group of groups) {
    const id = add(sop_id, [nameOf(group.title)], { type: 'GROUP', title: written(group.title) });
    for (const step of group.steps) {
      if (!('answers' in step)) {
        addStep(id, step);
        continue;
      }
      const interactions = step.answers.map((answer) => ({
        type: 'INTERACTION_PART',
        text: written(answer.text),
        class: `btn btn-${answer.look}`,
        action: actionOf(manual, answer.way, idIn),
      }));
      add(id, [step.title], {
        type: 'USER_INTERACTION',
        title: written(step.title),
        required: step.required ?? false,
        interactions,
      });
    }
  }
  addStep(sop_id, end, { special: 'Last_Word' });

  const sop_preview: Message = {
    id: sop_id,
    type: 'SOP',
    state: state ?? 'released',
    title: written(title),
    description: written(description),
    ...(cover && { media: { ...picture(cover), owner_id: sop_id, sop_id } }),
    product,
    tags: tags.map(written),
    creator_id: 1,
    creator_farm_id: byMaker ? makersFarm : farm.farm_id,
    creation_date: farm.now - age * daySeconds,
    orvane_original: byMaker ?? false,
  };
  return { sop_preview, parts };
}
