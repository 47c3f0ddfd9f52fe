/** The pictures of the answers. Not every answer has one. */
import type { OptionKey } from '../../../areas/health/valuation-records';

/** By question: the answers that have one. */
const drawn: Partial<Record<string, string>> = {
  'level_1@excrement': '12',
  'level_1@general_condition': '12',
  'level_1@respiration': '1',
  'level_2@dehydration': '13',
  'level_2@drinking': '123',
  'level_2@excrement': '123',
  'level_2@eyes': '12',
  'level_2@general_condition': '12',
  'level_2@navel': '123',
  'level_2@nose': '1',
};

const pathOf = (question: string, key: string) =>
  `assets/imgs/healthScorer_new/${question.replaceAll('@', '/')} ${key}.jpg`;

export const pictureOf = (question: string, key: OptionKey): string | undefined =>
  drawn[question]?.includes(key) ? pathOf(question, key) : undefined;

const loaded: HTMLImageElement[] = [];

/** In the barn there may be no network: the browser keeps what the page holds on to. */
export function loadPictures(): void {
  if (loaded.length > 0) return;
  for (const [question, keys = ''] of Object.entries(drawn)) {
    for (const key of keys) {
      const picture = new Image();
      picture.fetchPriority = 'low';
      picture.src = pathOf(question, key);
      loaded.push(picture);
    }
  }
}
