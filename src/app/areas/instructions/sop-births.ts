/** How work instructions and their parts begin: empty, or as a copy with ids of its own. */
import { SopColors } from './sop-icons';
import {
  SopActionType,
  type Sop,
  type SopAction,
  type SopComponent,
  type SopGroup,
  type SopIcon,
  type SopInteraction,
  type SopPartFields,
  type SopPlainStep,
  type SopQuestion,
  type SopStep,
} from './sop-records';
import { componentsOf, generateID, stepsOf } from './sop-tree';
import { SopPartType, SopSpecial } from './sop-words';

/** Who writes it, on which farm. */
export interface SopAuthor {
  readonly creator_id?: number | string;
  readonly creator_farm_id?: number | string;
}

const now = () => Math.round(Date.now() / 1000);

/** Every document opens with the reason why it matters. */
export const whyLabel = 'why_is_that_important';

export const newStep = (owner: { id?: string; sop_id?: string }): SopPlainStep => ({
  id: generateID(),
  type: SopPartType.Step,
  title: '',
  components: [],
  owner_id: owner.id,
  sop_id: owner.sop_id,
});

export const newQuestion = (owner: { id?: string; sop_id?: string }): SopQuestion => ({
  id: generateID(),
  type: SopPartType.UserInteraction,
  title: '',
  interactions: [],
  owner_id: owner.id,
  sop_id: owner.sop_id,
});

/** A part of this type in the place of another. Its words stay where the new one has some. */
export function newComponent(
  type: SopComponent['type'],
  before: Partial<SopComponent>,
): SopComponent {
  const { id = generateID(), owner_id, sop_id } = before;
  const place = { id, owner_id, sop_id };
  const text = 'text' in before ? (before.text ?? '') : '';
  if (type === SopPartType.Text) return { ...place, type, text };
  if (type === SopPartType.Media) return { ...place, type, name: '', mime_type: '', data: '' };
  if (type === SopPartType.Icon) return { ...place, type, icon: '', color: SopColors.Normal };
  return { ...place, type, text, media: newSign(place) };
}

/** Of a warning. */
export const newSign = ({ id, sop_id }: SopPartFields): SopIcon => ({
  id: generateID(),
  type: SopPartType.Icon,
  icon: '',
  color: SopColors.Normal,
  owner_id: id,
  sop_id,
});

/** Where it leads is chosen next. */
export function newAction(type: SopActionType): SopAction {
  const from = type === SopActionType.repeat || type === SopActionType.append;
  const to = type === SopActionType.exclude || type === SopActionType.append;
  return Object.assign({ type }, from && { from: '' }, to && { to: '' });
}

export const newGroup = (sop_id: string): SopGroup => ({
  id: generateID(),
  type: SopPartType.Group,
  title: '',
  steps: [],
  owner_id: sop_id,
  sop_id,
});

export function newSop(author: SopAuthor): Sop {
  const id = generateID();
  const owner = { id, sop_id: id };
  return Object.assign(
    {
      id,
      type: SopPartType.Sop,
      state: 'edit' as const,
      title: '',
      description: '',
      product: '',
      tags: [],
      creation_date: now(),
      orvane_original: false,
      initial: [Object.assign(newStep(owner), { title: { label: whyLabel } })],
      groups: [],
      last_word: Object.assign(newStep(owner), { special: SopSpecial.Last_Word }),
    },
    author,
  );
}

/** With a first section of this title, so that its author begins with step 1. */
export function begunSop(author: SopAuthor, title: string): Sop {
  const sop = newSop(author);
  const group = newGroup(sop.id);
  return Object.assign(sop, { groups: [Object.assign(group, { title, steps: [newStep(group)] })] });
}

/** New ids by the old ones: of a whole document, or of parts that are taken into another one. */
type NewIds = Map<string | undefined, string>;

function take<Part extends SopPartFields>(
  part: Part,
  owner: { id?: string; sop_id?: string },
  ids: NewIds,
): Part & { id: string } {
  const id = generateID();
  ids.set(part.id, id);
  return Object.assign({}, part, { id, owner_id: owner.id, sop_id: owner.sop_id });
}

/** A copy with what is in it, for another place. */
function copyStep(
  step: SopStep,
  owner: { id?: string; sop_id?: string },
  ids: NewIds = new Map(),
): SopStep {
  const copy = take(step, owner, ids);
  if (copy.type !== SopPartType.Step) return copy;
  const components = componentsOf(step).map((part) => copyComponent(part, copy, ids));
  return Object.assign(copy, { components });
}

function copyComponent(
  component: SopComponent,
  owner: { id?: string; sop_id?: string },
  ids: NewIds = new Map(),
): SopComponent {
  const copy = take(component, owner, ids);
  if (copy.type !== SopPartType.Warning || !copy.media) return copy;
  return Object.assign(copy, { media: take(copy.media, copy, ids) });
}

/**
 * An earlier step or part with all that is in it, in the place of this one; of another kind only its
 * words. Where the buttons of another manual led is not there.
 */
export function takeOver<Part extends SopStep | SopComponent>(
  part: Part,
  earlier: SopStep | SopComponent,
): Part {
  if (part.type !== earlier.type) {
    const text = 'text' in earlier && { text: earlier.text };
    return Object.assign({}, part, text, { copy_id: earlier.id });
  }
  const { id, type, owner_id, sop_id } = part;
  const special = 'special' in part ? part.special : undefined;
  const copy = { state: undefined, copy_id: earlier.id, id, type, owner_id, sop_id, special };
  return Object.assign({}, earlier, copy, insideOf(part, earlier)) as unknown as Part;
}

function insideOf(part: SopPartFields, earlier: SopStep | SopComponent): object {
  if (earlier.type === SopPartType.Step) {
    return { components: componentsOf(earlier).map((inside) => copyComponent(inside, part)) };
  }
  if (earlier.type === SopPartType.Warning) {
    return { media: earlier.media && take(earlier.media, part, new Map()) };
  }
  if (earlier.type !== SopPartType.UserInteraction || earlier.sop_id === part.sop_id) return {};
  const interactions = (earlier.interactions ?? []).map((button) =>
    Object.assign({}, button, button.action && { action: newAction(button.action.type) }),
  );
  return { interactions };
}

/** The farm's own copy of what somebody else has written. Its buttons lead into the copy. */
export function copySop(sop: Sop, author: SopAuthor): Sop {
  const ids: NewIds = new Map();
  const id = generateID();
  ids.set(sop.id, id);
  const owner = { id, sop_id: id };
  const initial = sop.initial.map((step) => copyStep(step, owner, ids));
  const groups = sop.groups.map((group) => {
    const copy = take(group, owner, ids);
    return Object.assign(copy, { steps: stepsOf(group).map((step) => copyStep(step, copy, ids)) });
  });
  const last_word = copyStep(sop.last_word, owner, ids) as SopPlainStep;
  const copy = Object.assign(
    { id, initial, groups: groups.map((group) => redirected(group, ids)), last_word },
    // Nobody else sees it yet.
    { state: 'edit' as const },
    { creation_date: now(), orvane_original: false },
    author,
  );
  return Object.assign({}, sop, copy);
}

function redirected(group: SopGroup, ids: NewIds): SopGroup {
  const steps = stepsOf(group).map((step) => {
    if (step.type !== SopPartType.UserInteraction || !step.interactions) return step;
    return Object.assign({}, step, { interactions: step.interactions.map(withTarget) });
  });
  function withTarget(button: SopInteraction): SopInteraction {
    if (!button.action) return button;
    const action: SopAction = Object.assign({}, button.action);
    const from = ids.get(action.from);
    const to = ids.get(action.to);
    return Object.assign({}, button, {
      action: Object.assign(action, from && { from }, to && { to }),
    });
  }
  return Object.assign({}, group, { steps });
}
