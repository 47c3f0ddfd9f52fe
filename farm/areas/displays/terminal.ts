/**
 * The terminal of a machine: a screen, ten keys beside it, a block of sixteen, and a lamp in each of
 * them. Everybody who looks at it sees the same page, and anybody's keys count.
 */
import { Picture } from '../../picture.ts';
import { draw, screenHeight, screenWidth, touched } from './screen.ts';
import type { Line, Screen } from './screen.ts';

/** What S1 to S26 type. */
const keys = Array.from('qwertzuiop741\b8520963.asd\r');
/** As they arrive: Backspace and Return stand in a range of their own. */
const symbols = keys.map((key) => key.charCodeAt(0) + (key < ' ' ? 0xff00 : 0));
const digitOf = (key: number) => /[\d.]/.exec(keys[key - 1] ?? '')?.[0];
/** Announces each key: without it the terminal takes a key for noise on the line. */
const announcing = 0x78;

/** Those beside the screen. */
const besideScreen = 10;
const [erase, help, up, down, enter] = [14, 23, 24, 25, 26];
/** On every page but the first, and to confirm a number. */
const [back, next] = [5, 10];

/** Seconds after which a key that is still down counts as stuck. */
const longPress = 3;

export interface Leds {
  color: string;
  /** One bit for each key, S1 the lowest. */
  state: number;
}

export interface Page {
  title: string;
  /** The pages behind the keys beside the screen, S1 to S5 at the left, S6 to S10 at the right: "milk - stop". */
  keys?: string;
  /** What stands in the middle. */
  shows?: () => readonly Line[];
  /** What one goes through with triangle and square. */
  rows?: () => readonly string[];
  /** The unit of a number that is asked for. */
  asks?: string;
  /** Seconds for which the machine works; no key answers meanwhile. */
  works?: number;
}

/** What a machine puts on its terminal. */
export interface Machine {
  name: string;
  /** Colour of the lamps. */
  color: string;
  /** The first page, and those behind its keys. */
  home: Page;
  pages: Readonly<Record<string, Page>>;
  /** Unix seconds. */
  now(): number;
  /** The time on the machine's wall, such as "07:14". */
  time(): string;
  /** A word in the language of the terminal. */
  say(word: string): string;
}

export class Terminal {
  readonly machine: Machine;
  readonly picture = new Picture(screenWidth, screenHeight);
  leds: Leds = { color: '', state: 0 };
  /** Called when the picture or the lamps have changed. */
  readonly watchers = new Set<() => void>();
  /** The pages opened from the first one on, the present one last. */
  private readonly trail: Page[] = [];
  private since = 0;
  private typed = '';
  private chosen = 0;
  private helps = false;
  private announced = false;
  /** The keys that are down, and since when. */
  private readonly held = new Map<number, number>();
  private operator: { name: string; until: number } | undefined;
  private shown = '';

  constructor(machine: Machine) {
    this.machine = machine;
    this.refresh();
  }

  private get page(): Page {
    return this.trail.at(-1) ?? this.machine.home;
  }

  /** A key goes down or up, as its symbol. */
  key(symbol: number, isDown: boolean): void {
    if (isDown) this.held.set(symbol, this.machine.now());
    else this.held.delete(symbol);
    if (symbol === announcing) this.announced ||= !isDown;
    else if (isDown && this.announced) {
      this.announced = false;
      this.press(symbols.indexOf(symbol) + 1);
    }
  }

  /** A finger on the screen: the fields beside it do what their keys do. */
  touch(x: number, y: number): void {
    const target = touched(this.screen(), x, y);
    if ('field' in target) this.press(target.field + 1);
    else if (this.page.rows?.()[target.row]) this.chosen = target.row;
    this.refresh();
  }

  /** Who presses keys from afar is named on the screen for a while. */
  operate(name: string): void {
    this.operator = { name, until: this.machine.now() + 30 };
    this.refresh();
  }

  /** Shows how things stand now, and lights the keys that do something. */
  refresh(): void {
    const { works, asks } = this.page;
    if (works && this.machine.now() >= this.since + works) this.leave();
    const state = symbols.reduce((sum, _, at) => sum + (this.answers(at + 1) ? 2 ** at : 0), 0);
    this.leds = { color: asks === undefined ? this.machine.color : 'yellow', state };
    const screen = this.screen();
    const shown = JSON.stringify([screen, this.leds]);
    if (shown === this.shown) return;
    this.shown = shown;
    draw(this.picture, screen);
    for (const tell of this.watchers) tell();
  }

  /** The page behind a key beside the screen. */
  private behind(key: number): Page | undefined {
    return this.machine.pages[this.page.keys?.split(' ')[key - 1] ?? ''];
  }

  private answers(key: number): boolean {
    const { works, asks, rows } = this.page;
    if (works) return false;
    if (this.behind(key) || key === help) return true;
    if (key === back) return this.trail.length > 0;
    if (key === up || key === down) return rows !== undefined;
    return asks !== undefined && ([next, enter, erase].includes(key) || digitOf(key) !== undefined);
  }

  private press(key: number): void {
    if (!this.answers(key)) return;
    const [page, digit] = [this.behind(key), digitOf(key)];
    const last = (this.page.rows?.().length ?? 1) - 1;
    if (page) this.open(page);
    else if (key === help) this.helps = !this.helps;
    else if (key === back) this.leave();
    else if (key === up) this.chosen = Math.max(0, this.chosen - 1);
    else if (key === down) this.chosen = Math.min(last, this.chosen + 1);
    else if (key === erase) this.typed = this.typed.slice(0, -1);
    else if (digit) this.typed = (this.typed + digit).slice(0, 6);
    else if (this.typed) this.leave();
    this.refresh();
  }

  private open(page: Page): void {
    this.trail.push(page);
    this.since = this.machine.now();
    [this.typed, this.chosen, this.helps] = ['', 0, false];
  }

  private leave(): void {
    this.trail.pop();
    [this.typed, this.chosen, this.helps] = ['', 0, false];
  }

  private screen(): Screen {
    const { page, machine, chosen } = this;
    const fields = Array.from({ length: besideScreen }, (_, at) => {
      const behind = this.behind(at + 1);
      if (behind) return machine.say(behind.title);
      return this.answers(at + 1) ? machine.say(at + 1 === back ? 'Back' : 'Next') : undefined;
    });
    return {
      time: machine.time(),
      title: machine.say(page.title),
      fields,
      lines: this.lines(),
      rows: page.rows?.() ?? [],
      chosen,
      notice: this.notice(),
    };
  }

  private lines(): readonly Line[] {
    const { asks, works, shows } = this.page;
    if (works) return [(this.machine.now() - this.since) / works];
    return shows?.() ?? (asks === undefined ? [] : [[`${this.typed || '-'} ${asks}`, 48]]);
  }

  private notice(): string {
    const { machine, held, operator } = this;
    const now = machine.now();
    if ([...held.values()].some((since) => now >= since + longPress)) {
      return machine.say('A key is stuck');
    }
    if (this.helps) return machine.say('Ask your dealer');
    return operator && operator.until > now ? operator.name : '';
  }
}
