/** Work instructions as a tree, which screens show, and as a list of parts, which travels. */
import { sameJson } from '../../core/store/tables';
import { isRecord } from '../../core/values';
import type {
  Sop,
  SopComponent,
  SopGroup,
  SopPacket,
  SopPart,
  SopPlainStep,
  SopPreview,
  SopStep,
  SopTextValue,
  SopWarning,
} from './sop-records';
import { SopImportance, SopPartType, SopSpecial } from './sop-words';

/** A random UUID. The browser's own is there only on pages that came by https. */
export function generateID(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  bytes[6] = ((bytes[6] ?? 0) & 0x0f) | 0x40;
  bytes[8] = ((bytes[8] ?? 0) & 0x3f) | 0x80;
  const digits = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
  return digits.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5');
}

const fields = ['initial', 'groups', 'last_word', 'type', 'product', 'id', 'state', 'title'];

/** Whether nothing is missing: the list of the farm has only previews. */
export const isSop = (sop: unknown): sop is Sop =>
  isRecord(sop) && fields.every((field) => Object.hasOwn(sop, field));

/** A document may still have what was removed from it, marked as that. */
export const isThere = ({ state }: SopGroup | SopStep): boolean => state !== 'DELETED';

export const stepsOf = (group: SopGroup): readonly SopStep[] => group.steps ?? [];

export const componentsOf = (step: SopStep): readonly SopComponent[] =>
  step.type === SopPartType.Step ? (step.components ?? []) : [];

/** From the first to the last. */
export const allSteps = ({ initial, groups, last_word }: Sop): SopStep[] => [
  ...initial,
  ...groups.flatMap(stepsOf),
  last_word,
];

/**
 * With which the manual begins: its own, and one that collects its important warnings, each text once.
 * That one is made anew each time, and belongs to nobody.
 */
export function openingSteps(sop: Sop, textOf: (text?: SopTextValue) => string): SopStep[] {
  const warnings = sop.groups.flatMap(stepsOf).flatMap(componentsOf).filter(isImportant);
  const components = firstOfEach(warnings, ({ text }) => textOf(text));
  const warning: SopStep = { type: SopPartType.Step, title: { label: 'warning' }, components };
  return components.length > 0 ? [...sop.initial, warning] : [...sop.initial];
}

/** Of those with the same name only the first. */
export function firstOfEach<T>(items: readonly T[], nameOf: (item: T) => string): T[] {
  const names = items.map(nameOf);
  return items.filter((_, at) => names.indexOf(names[at] ?? '') === at);
}

const isImportant = (part: SopComponent): part is SopWarning =>
  part.type === SopPartType.Warning &&
  part.media?.type === SopPartType.Icon &&
  part.media.color?.importance === SopImportance.Important;

/** As a copy. Fields that are there without a value would count as there. */
const without = (record: object, ...names: readonly string[]) =>
  Object.fromEntries(Object.entries(record).filter(([name]) => !names.includes(name)));

/** Every part with its owner and its place: each step before its components, each group before its steps. */
export function sliceInToParts(sop: Sop): SopPart[] {
  const parts: SopPart[] = [];
  function add(part: SopPart, owner_id?: string): void {
    if (!part.id) return;
    const place = { owner_id, sop_id: sop.id, index: parts.length + 1 };
    parts.push(Object.assign(without(part, 'steps', 'components'), place) as unknown as SopPart);
  }
  function addStep(step: SopStep, owner: string): void {
    add(step, owner);
    for (const component of componentsOf(step)) add(component, step.id);
  }
  for (const step of sop.initial) addStep(step, sop.id);
  for (const group of sop.groups) {
    add(group, sop.id);
    for (const step of stepsOf(group)) addStep(step, group.id ?? '');
  }
  addStep(sop.last_word, sop.id);
  return parts;
}

export const previewOf = (sop: Sop): SopPreview =>
  without(sop, 'initial', 'groups', 'last_word') as unknown as SopPreview;

/** Pictures, whose own server has them, and what a server has written down for itself. */
const unsent: readonly string[] = ['_id', 'data'];
const embedded = /data:[^;"]*;base64,[^"]*/gi;

/** What the farm server gets: nothing but words. */
const asSent = <T>(value: T): T =>
  JSON.parse(
    JSON.stringify(value, (name, field: unknown) => {
      if (unsent.includes(name)) return undefined;
      return typeof field === 'string' ? field.replace(embedded, '') : field;
    }),
  ) as T;

export const sopToSendPacket = (sop: Sop): SopPacket =>
  asSent({ sop_preview: previewOf(sop), parts: sliceInToParts(sop) });

/**
 * Parts whose owner is missing, or can own nothing, are left out. Older versions sent important
 * warnings twice: the later place is the one in their own step.
 */
export function toSop(parts: readonly SopPart[], preview: SopPreview): SopPreview | Sop {
  const sorted = parts.toSorted((one, other) => (one.index ?? 0) - (other.index ?? 0));
  const byId = new Map(sorted.map((part) => [part.id, part]));
  const last = sorted.filter((part) => byId.get(part.id) === part);
  const of = ({ id }: { id?: string }) => last.filter(({ owner_id }) => owner_id === id);

  const withComponents = (step: SopStep): SopStep =>
    step.type === SopPartType.Step
      ? Object.assign({}, step, { components: of(step).filter(isComponent) })
      : step;
  const withSteps = (group: SopGroup): SopGroup =>
    Object.assign({}, group, { steps: of(group).filter(isStep).map(withComponents) });

  const own = of(preview);
  const steps = own.filter(isStep);
  const initial = steps.filter((step) => !specialOf(step)).map(withComponents);
  const last_word = steps.findLast((step) => specialOf(step) === SopSpecial.Last_Word);
  const tree = { groups: own.filter(isGroup).map(withSteps) };
  if (initial.length > 0) Object.assign(tree, { initial });
  if (last_word) Object.assign(tree, { last_word: withComponents(last_word) });
  return Object.assign({}, preview, tree);
}

const isGroup = (part: SopPart): part is SopGroup => part.type === SopPartType.Group;

export const isStep = (part: SopPart): part is SopStep =>
  part.type === SopPartType.Step || part.type === SopPartType.UserInteraction;

const shown: readonly string[] = [
  SopPartType.Text,
  SopPartType.Media,
  SopPartType.Warning,
  SopPartType.Icon,
];
const isComponent = (part: SopPart): part is SopComponent => shown.includes(part.type);

const specialOf = (step: SopStep) => (step as SopPlainStep).special;

/**
 * What a save sends: parts that the server has not or has otherwise, and those that it is to remove.
 * Its own fields are no change, and neither is the order of fields.
 */
export function changedParts(own: readonly SopPart[], servers: readonly SopPart[]): SopPart[] {
  const known = new Map(asSent(servers).map((part) => [part.id, part]));
  const changed = asSent(own).flatMap((part): SopPart[] => {
    const before = known.get(part.id);
    known.delete(part.id);
    if (before && sameJson(without(part, 'state'), without(before, 'state'))) return [];
    return [Object.assign({}, part, { state: before ? 'EDITED' : 'NEW' } as const)];
  });
  return [
    ...changed,
    ...[...known.values()].map((part) => Object.assign({}, part, { state: 'DELETED' } as const)),
  ];
}
