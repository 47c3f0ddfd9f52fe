/** The texts of each language, from the files that come with the app. */
import type { DeviceFiles } from '../../platform/platform';
import { isRecord } from '../values';
import type { LabelTable } from './records';

export interface Labels {
  translations: LabelTable;
  /** Codes of all languages that the app has texts for. */
  languages: string[];
}

const fileOf = (name: string) => `./assets/label/${name}.json`;

export class LabelFiles {
  private readonly contents = new Map<string, Promise<unknown>>();
  private readonly loaded = new Map<unknown, Labels>();

  constructor(private readonly files: Pick<DeviceFiles, 'readShipped'>) {}

  /** Each file is fetched once; one that could not be read is tried again at the next call. */
  read(path: string): Promise<unknown> {
    let content = this.contents.get(path);
    if (!content) {
      content = this.files.readShipped(path).then((value) => {
        if (value === undefined) this.contents.delete(path);
        return value;
      });
      this.contents.set(path, content);
    }
    return content;
  }

  /** Begins to fetch the texts that will probably be shown first. */
  expect(code: string): void {
    for (const name of ['languages', code]) void this.read(fileOf(name));
  }

  /** There are no texts in the language: no use in trying again. */
  async lacks(code: unknown): Promise<boolean> {
    const languages = await this.read(fileOf('languages'));
    return Array.isArray(languages) && !languages.includes(code);
  }

  /** Nothing for a language without texts. Only a code of the list becomes part of a path. */
  async load(code: unknown): Promise<Labels | undefined> {
    const languages = await this.read(fileOf('languages'));
    if (!Array.isArray(languages) || !languages.includes(code)) return undefined;
    const translations = await this.read(fileOf(code as string));
    if (!isRecord(translations)) return undefined;
    const labels = { translations: translations as LabelTable, languages: languages as string[] };
    this.loaded.set(code, labels);
    return labels;
  }

  /** What was loaded before, at once. */
  known(code: unknown): Labels | undefined {
    return this.loaded.get(code);
  }
}
