/** Languages and their flags. */
import type { DataHandler } from '../store/data-handler';

/** The app's codes that differ from those of browsers. */
const tags = new Map([
  ['se', 'sv'],
  ['dk', 'da'],
  ['jp', 'ja'],
]);
/** Countries that lend a language their flag, where their code is another. */
const countries = new Map([
  ['cs', 'cz'],
  ['el', 'gr'],
  ['en', 'gb'],
  ['et', 'ee'],
  ['sl', 'si'],
  ['uk', 'ua'],
  ['zh', 'cn'],
]);

/** Those in which the demos can be tried. */
export const demoLanguages: readonly string[] =
  'de en es fr nl pt ru se dk zh cs fi it lt pl ro sk jp uk tr lv'.split(' ');

/** The code as HTML and `Intl` know it. */
export function languageTag(code: string): string {
  return tags.get(code) ?? code;
}

/** The languages that the device's owner reads, the best first, as the app calls them. */
export function deviceLanguages(): string[] {
  const codes = new Map([...tags].map(([code, tag]) => [tag, code]));
  return navigator.languages.map((language) => {
    const [tag = ''] = language.toLowerCase().split('-');
    return codes.get(tag) ?? tag;
  });
}

/** The language in its own words. */
export function languageName(code: string): string {
  const tag = languageTag(code);
  return new Intl.DisplayNames(tag, { type: 'language' }).of(tag) ?? code;
}

/** "January 2027", "2027年1月": in the order of the language. */
export function monthAndYear(month: number, year: number, code = 'en'): string {
  const form = { month: 'long', year: 'numeric', timeZone: 'UTC' } as const;
  return new Intl.DateTimeFormat(languageTag(code), form).format(Date.UTC(year, month));
}

export function flagAddress(code: string): string {
  return `assets/flags/${countries.get(code) ?? code}.svg`;
}

/** Readers of the screen pronounce the app in the language of the farm's settings. */
export function followLanguage(dataHandler: DataHandler): void {
  dataHandler.getMessage().subscribe(({ state }) => {
    const { language } = dataHandler.getSettings();
    if (state !== 'GET_SETTINGS' || !language) return;
    const tag = languageTag(language);
    // Browsers lay a page out anew even for the language that it has.
    if (document.documentElement.lang !== tag) document.documentElement.lang = tag;
  });
}
