/**
 * The terminal of a machine: a screen, ten keys beside it, a block of sixteen, and a lamp in each of
 * them. Everybody who looks at it sees the same page, and anybody's keys count.
 */
import { Picture } from './picture.ts';

/** S1 to S26 as the symbols that arrive; those of Backspace and Return stand in a range of their own. */
const symbols = Array.from('qwertzuiop741\b8520963.asd\r', (key) =>
  key < ' ' ? 0xff00 + key.charCodeAt(0) : key.charCodeAt(0),
);
/** Announces each key: without it the terminal takes a key for noise on the line. */
const announcing = 0x78;

const beside = 10;
const [erase, help, up, down, enter] = [14, 23, 24, 25, 26];
const numbers = { 11: '7', 12: '4', 13: '1', 15: '8', 16: '5', 17: '2', 18: '0' } as const;
const typing: Readonly<Record<number, string>> = { ...numbers, 19: '9', 20: '6', 21: '3', 22: '.' };
/** On every page but the first, and to confirm a number. */
const [back, next] = [5, 10];

export interface Leds {
  color: string;
  /** One bit for each key, S1 the lowest. */
  state: number;
}

/** A text with its height in pixels, or a bar that is filled to a share. */
export type Line = readonly [text: string, size: number] | number;

export interface Page {
  title: string;
  /** Pages behind the keys beside the screen: S1 to S5 at the left, S6 to S10 at the right. */
  keys?: readonly (string | undefined)[];
  /** What stands in the middle. */
  shows?: () => readonly Line[];
  /** What one goes through with triangle and square. */
  rows?: () => readonly string[];
  /** The unit of a number that is asked for. */
  asks?: string;
  /** Seconds for which the machine works; no key answers meanwhile. */
  works?: number;
}

/** What a machine puts on its terminal. The page "home" is the first. */
export interface Machine {
  name: string;
  /** Colour of the lamps. */
  color: string;
  pages: Readonly<Record<string, Page>>;
  /** Unix seconds. */
  now(): number;
  /** The time on the machine's wall, such as "07:14". */
  time(): string;
  /** A word in the language of the terminal. */
  say(word: string): string;
}

const [ground, field, chosen, ink, soft, green] = [
  0xf3f8fc, 0xd3e3f1, 0x1b5c99, 0x13263a, 0x384c5f, 0x2e8b57,
];
const rowHeight = 96;
const fieldWidth = 232;
const listed = 6;

export class Terminal {
  readonly machine: Machine;
  readonly picture = new Picture(800, 5 * rowHeight);
  leds: Leds = { color: '', state: 0 };
  /** Called after the picture or the lamps may have changed. */
  readonly watchers = new Set<() => void>();
  /** The pages gone through, the present one last. */
  private trail = ['home'];
  private since = 0;
  private typed = '';
  private row = 0;
  private helps = false;
  private announced = false;
  private operator: { name: string; until: number } | undefined;

  constructor(machine: Machine) {
    this.machine = machine;
    this.refresh();
  }

  private get page(): Page {
    return this.machine.pages[this.trail.at(-1) ?? 'home'] ?? { title: '' };
  }

  private get isHome(): boolean {
    return this.trail.length === 1;
  }

  /** A key goes down or up, as its symbol. */
  key(symbol: number, isDown: boolean): void {
    if (symbol === announcing) {
      this.announced ||= !isDown;
      return;
    }
    if (!isDown || !this.announced) return;
    this.announced = false;
    this.press(symbols.indexOf(symbol) + 1);
  }

  /** A finger on the screen: the fields beside it do what their keys do. */
  touch(x: number, y: number): void {
    const key = Math.floor(y / rowHeight) + 1;
    if (x < fieldWidth) this.press(key);
    else if (x >= this.picture.width - fieldWidth) this.press(key + back);
  }

  /** Who presses keys from afar is named on the screen for a while. */
  operate(name: string): void {
    this.operator = { name, until: this.machine.now() + 30 };
    this.refresh();
  }

  /** Draws the screen anew, and lights the keys that do something. */
  refresh(): void {
    const { works } = this.page;
    if (works && this.machine.now() >= this.since + works) this.goBack();
    this.draw();
    const state = symbols.reduce((sum, _, at) => sum + (this.answers(at + 1) ? 2 ** at : 0), 0);
    this.leds = { color: this.page.asks ? 'yellow' : this.machine.color, state };
    for (const tell of this.watchers) tell();
  }

  /** The page behind a key beside the screen. */
  private behind(key: number): string | undefined {
    return key <= beside ? this.page.keys?.[key - 1] : undefined;
  }

  private answers(key: number): boolean {
    const { works, asks, rows } = this.page;
    if (works) return false;
    if (this.behind(key) || key === help) return true;
    if (key === back) return !this.isHome;
    if (key === up || key === down) return rows !== undefined;
    return asks !== undefined && (key === next || key === enter || key === erase || key in typing);
  }

  private press(key: number): void {
    if (!this.answers(key)) return;
    const page = this.behind(key);
    const rows = this.page.rows?.().length ?? 0;
    if (page) this.open(page);
    else if (key === help) this.helps = !this.helps;
    else if (key === back) this.goBack();
    else if (key === up) this.row = Math.max(0, this.row - 1);
    else if (key === down) this.row = Math.min(rows - 1, this.row + 1);
    else if (key === erase) this.typed = this.typed.slice(0, -1);
    else if (key in typing) this.typed = (this.typed + typing[key]).slice(0, 6);
    else if (this.typed) this.goBack();
    this.refresh();
  }

  private open(page: string): void {
    this.trail.push(page);
    this.since = this.machine.now();
    [this.typed, this.row, this.helps] = ['', 0, false];
  }

  private goBack(): void {
    this.trail.pop();
    [this.typed, this.row, this.helps] = ['', 0, false];
  }

  private draw(): void {
    const { picture, page, machine, operator } = this;
    const { width, height } = picture;
    const middle = width / 2;
    picture.fill({ x: 0, y: 0, width, height }, ground);
    for (let key = 1; key <= beside; key++) this.drawField(key);
    picture.write(machine.time(), middle, 16, 18, soft, true);
    if (!this.isHome) picture.write(machine.say(page.title), middle, 56, 22, ink, true);
    if (this.helps)
      this.drawLines([
        [machine.say('Ask your dealer'), 18],
        ['0000 000000', 26],
      ]);
    else if (page.rows) this.drawRows(page.rows());
    else if (page.asks) this.drawLines([[`${this.typed || '_'} ${page.asks}`, 44]]);
    else this.drawLines(page.shows?.() ?? []);
    if (operator && operator.until > machine.now()) {
      picture.write(operator.name, middle, height - 28, 14, chosen, true);
    }
  }

  private drawField(key: number): void {
    const { picture, machine } = this;
    const named = this.machine.pages[this.behind(key) ?? '']?.title;
    const title = named ?? (this.answers(key) ? (key === back ? 'Back' : 'Next') : undefined);
    if (title === undefined) return;
    const x = key <= back ? 8 : picture.width - fieldWidth + 8;
    const y = ((key - 1) % back) * rowHeight + 10;
    picture.fill({ x, y, width: fieldWidth - 16, height: rowHeight - 20 }, field);
    picture.write(machine.say(title), x + fieldWidth / 2 - 8, y + 29, 19, ink, true);
  }

  private drawLines(lines: readonly Line[]): void {
    const { picture } = this;
    const heights = lines.map((line) => (typeof line === 'number' ? 24 : line[1]) + 20);
    let y = (picture.height - heights.reduce((sum, height) => sum + height, 0)) / 2 + 20;
    lines.forEach((line, at) => {
      if (typeof line === 'number') {
        const bar = { x: 290, y: Math.round(y), height: 22 };
        picture.fill({ ...bar, width: 220 }, field);
        picture.fill({ ...bar, width: Math.round(220 * line) }, green);
      } else picture.write(line[0], picture.width / 2, y, line[1], ink, true);
      y += heights[at] ?? 0;
    });
  }

  private drawRows(rows: readonly string[]): void {
    const first = Math.max(0, Math.min(this.row - 2, rows.length - listed));
    rows.slice(first, first + listed).forEach((row, at) => {
      const isChosen = first + at === this.row;
      const place = { x: fieldWidth + 8, y: 104 + at * 52, width: 320, height: 46 };
      this.picture.fill(place, isChosen ? chosen : field);
      this.picture.write(row, place.x + 14, place.y + 14, 17, isChosen ? ground : ink);
    });
  }
}
