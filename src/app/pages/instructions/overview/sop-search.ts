/** Which work instructions the list shows. */
import type {
  Sop,
  SopPreview,
  SopStep,
  SopTextValue,
} from '../../../areas/instructions/sop-records';
import { componentsOf, stepsOf } from '../../../areas/instructions/sop-tree';
import { SopPartType } from '../../../areas/instructions/sop-words';

/** One that can be searched. */
export interface SearchedSop {
  readonly sop: SopPreview;
  /** All that one reads in it, in lower case. */
  readonly text: string;
}

export interface SopWish {
  readonly search: string;
  /** None: all of them. */
  readonly products: readonly string[];
}

/** Any shorter text is in nearly every id: "feed" could be one. */
const leastOfId = 5;

export const oneBlank = (search: string) => search.replace(/\s{2,}/g, ' ');

/** `whole`: its steps, where they are known here. What its buttons say is not searched. */
export function searchedSop(
  sop: SopPreview,
  whole: Sop | undefined,
  textOf: (text?: SopTextValue) => string,
): SearchedSop {
  const steps = [...(whole?.initial ?? []), ...(whole?.groups ?? []).flatMap(stepsOf)];
  const texts = [sop.title, sop.description, ...steps.flatMap(textsOf)];
  // Words that somebody seeks together may stand in two lines.
  const lines = texts.map((text) => textOf(text).replace(/\s+/g, ' '));
  return { sop, text: lines.join('\n').toLowerCase() };
}

function textsOf(step: SopStep): (SopTextValue | undefined)[] {
  if (step.type !== SopPartType.Step) return [];
  return [
    step.title,
    ...componentsOf(step).map((part) => ('text' in part ? part.text : undefined)),
  ];
}

export function isSearchedSop({ sop, text }: SearchedSop, { search, products }: SopWish): boolean {
  const wanted = oneBlank(search).trim().toLowerCase();
  // Whoever knows its id finds it in any case.
  if (wanted.length >= leastOfId && sop.id.includes(wanted)) return true;
  if (sop.state === 'deleted') return false;
  const isChosen = products.length === 0 || products.includes(sop.product);
  return isChosen && text.includes(wanted);
}
