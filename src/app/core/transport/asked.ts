/**
 * A part of a page that shows what a machine must be asked for. It asks when it opens, when its
 * question has become another one, and after each interruption, as what was told meanwhile is lost.
 */
import {
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  Injectable,
  Injector,
  signal,
  untracked,
  type Signal,
} from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { filter, firstValueFrom } from 'rxjs';
import { Config } from '../app/config';
import { lasting } from '../app/lasting';
import { LoginService } from '../session/login-service';
import { canHear } from '../store/addressee';
import type { BusMessages, BusState } from '../store/bus-messages';
import { DataHandler } from '../store/data-handler';
import { DevicesService } from '../store/devices-service';
import { sameJson } from '../store/tables';
import { isSet } from '../values';
import { injectAsk, type Answer, type AskOne, type Command } from './ask';
import type { CommandMessage } from './protocol';

/** Most interruptions end before anybody needs to know. */
export const shortInterruption = 3000;
/** The demo answers at once, or has no answer. */
export const demoPatience = 500;

/** Why there is no answer, or no newer one. */
export interface Failure {
  readonly state: 'refused' | 'timeout' | 'offline';
  /** What the machine said instead. */
  readonly word?: string;
  /** The command that failed, which names the machine. */
  readonly message?: CommandMessage;
}

/** How a question stands, for whoever tells of it: `<app-no-answer>`. */
export interface Question {
  /** What is asked now; nothing while the page has no question. */
  readonly messages: Signal<readonly CommandMessage[]>;
  readonly hasData: Signal<boolean>;
  /** Unix seconds of the answer on show, once a newer one has failed to come. */
  readonly asOf: Signal<number | undefined>;
  readonly isWaiting: Signal<boolean>;
  readonly failure: Signal<Failure | undefined>;
  /** Asks once more; what is on show stays until the answer is here. */
  again(): void;
}

export interface Asked<T> extends Question {
  readonly data: Signal<T | undefined>;
  /** Lays over the answer what the page knows better, such as a value that the machine has taken. */
  change(how: (data: T) => T): void;
}

/** Several commands: by name, with one answer for all of them, or as a list, which shows what has come. */
export type Commands<T> = { readonly [Name in keyof T]: Command<T[Name]> };

export interface AskedOptions<T> {
  /** Asks anew whenever this changes, such as the passing minute. */
  renewed?: () => unknown;
  /**
   * What machines tell by themselves, by its name on the bus: either a change, which is also laid over
   * an answer that is still on its way, or a reason to ask again.
   */
  told?: { readonly [State in BusState]?: 'again' | ((data: T, told: BusMessages[State]) => T) };
  /** What they tell by themselves that is all of an answer; nothing when it is about something else. */
  answers?: { readonly [State in BusState]?: (told: BusMessages[State]) => T | undefined };
  /**
   * For a store that keeps what was answered. It hears of each question when it is sent, and says who
   * takes the answers to it: each as soon as it comes, however late.
   */
  kept?: () => (answer: ItemOf<T>) => void;
}

/** What one command of a list answers. */
type ItemOf<T> = T extends readonly (infer Item)[] ? Item : T;

/**
 * Another question, machine or farm empties the part at once; a failure leaves what is there. Two
 * questions are the same when their messages are.
 */
export function injectAsked<T>(
  question: () => Command<T> | undefined,
  options?: AskedOptions<T>,
): Asked<T>;
export function injectAsked<T extends object>(
  question: () => Commands<T> | undefined,
  options?: AskedOptions<T>,
): Asked<T>;
export function injectAsked<T>(
  question: () => Command<T> | Commands<T> | undefined,
  options: AskedOptions<T> = {},
): Asked<T> {
  return new Inquiry(question, options);
}

/**
 * For what the farm tells the stores by itself: it is asked for only when it is late, so that the page
 * can say who does not answer.
 */
export function injectAwaited(
  isThere: () => boolean,
  question: () => Command | Commands<readonly unknown[]> | undefined,
): Question {
  const isMissed = computed(() => !isThere() && question() !== undefined);
  const isLate = lasting(isMissed, shortInterruption);
  const asked = new Inquiry<unknown>(() => (isLate() ? question() : undefined), {});
  const hasData = computed(() => isThere() || asked.hasData());
  return {
    hasData,
    messages: asked.messages,
    failure: asked.failure,
    asOf: computed(() => undefined),
    isWaiting: computed(() => !hasData()),
    again: () => asked.again(),
  };
}

/** What is on show and was asked for. */
interface OpenQuestion extends Question {
  /** What is asked again after an interruption, until it is answered: of several, what has failed. */
  readonly renewal: Signal<Command | undefined>;
}

@Injectable({ providedIn: 'root' })
class OpenQuestions {
  readonly all = new Set<OpenQuestion>();
}

/**
 * What others have changed during an interruption is known only with the renewed answers: whoever saves
 * over them hears them first. Nothing while all are there. Gives false when nobody answers.
 */
export function injectRenewals(): () => ((ask: AskOne) => Promise<boolean>) | undefined {
  const { all } = inject(OpenQuestions);
  const injector = inject(Injector);
  const missing = () => [...all].filter(({ renewal }) => renewal() !== undefined);
  const isRefused = ({ failure }: Question) => failure()?.state === 'refused';
  /** An answer that has failed is asked for once more. Who refuses it again will never give it. */
  const hear = async (ask: AskOne): Promise<boolean> => {
    let open = untracked(missing);
    for (let [first] = open; first; [first] = open) {
      const question = untracked(first.renewal);
      const { state } = question ? await ask(question) : { state: 'done' };
      if (state !== 'done' && state !== 'refused') return false;
      for (const asked of open) if (!untracked(asked.isWaiting)) asked.again();
      const areSettled = computed(() => !open.some(({ isWaiting }) => isWaiting()));
      const settled = toObservable(areSettled, { injector }).pipe(filter(Boolean));
      await firstValueFrom(settled, { defaultValue: true });
      open = untracked(missing).filter((asked) => !untracked(() => isRefused(asked)));
    }
    return true;
  };
  return () => (untracked(missing).length > 0 ? hear : undefined);
}

/** What came of the question with this text. */
interface Result<T> {
  readonly question: string;
  /** Which connection it was asked on. */
  readonly connection?: number;
  readonly data?: T;
  /** Unix seconds. */
  readonly time?: number;
  /** Of a list: which commands its answers are for. Without them it has one for each. */
  readonly places?: readonly number[];
  readonly failure?: Failure;
}

class Inquiry<T> implements Asked<T>, OpenQuestion {
  private readonly ask = injectAsk();
  private readonly config = inject(Config);
  private readonly devices = inject(DevicesService);
  private readonly login = inject(LoginService);

  private readonly wish = computed(() => wishOf(this.question()));
  readonly messages = computed(() => this.wish().commands.map(({ message }) => message));
  private readonly text = computed(() =>
    JSON.stringify([String(this.login.getFarmId()), this.messages()]),
  );

  private readonly result = signal<Result<T>>({ question: '' });
  private readonly current = computed(() => this.resultOf(this.text()));
  readonly data = computed(() => this.current().data);
  readonly hasData = computed(() => this.data() !== undefined);

  private readonly isOnline = computed(() => this.login.getOnlineState() === 'LOGGED_IN_ONLINE');
  private readonly isOffline = lasting(() => !this.isOnline(), shortInterruption);
  /** How many of those that are asked can hear it. */
  private readonly listeners = computed(() => {
    const { devices } = this;
    const hears = (message: CommandMessage) => canHear(message, devices);
    return this.isOnline() ? 1 + this.messages().filter(hears).length : 0;
  });

  /** The question that is on its way. */
  private readonly wait = signal<AbortController | undefined>(undefined);
  /** Something has happened since it was sent, and the answer may not know of it. */
  private isOutdated = false;
  private changes: ((data: T) => T)[] = [];
  /** How often it was sent, and which of them has the newest answer. */
  private sendings = 0;
  private answered = 0;

  readonly failure = computed((): Failure | undefined => {
    if (this.messages().length === 0) return undefined;
    if (this.isOffline()) return { state: 'offline' };
    return this.wait() ? undefined : this.current().failure;
  });
  readonly asOf = computed(() => {
    const { failure, time } = this.current();
    return this.isOffline() || failure ? time : undefined;
  });
  readonly isWaiting = computed(() => {
    const isEmpty = !this.hasData() && !this.failure();
    return this.wait() !== undefined || (this.messages().length > 0 && isEmpty);
  });

  readonly renewal = computed(() => {
    const isNew = this.isOnline() && this.current().connection === this.login.onlineCount();
    // A machine that is off tells nothing, and takes nothing either.
    const isInVain = this.listeners() === 1;
    if (!this.hasData() || isNew || isInVain) return undefined;
    const { commands } = this.wish();
    const { message } = this.current().failure ?? {};
    // Pages look up their machines in stores, and make the same question anew with each change there.
    return commands.find((command) => sameJson(command.message, message)) ?? commands[0];
  });

  constructor(
    private readonly question: () => object | undefined,
    private readonly options: AskedOptions<T>,
  ) {
    const { renewed, told = {}, answers = {} } = options;
    let before = { text: '', connection: 0, listeners: 0 };
    effect(() => {
      const connection = this.login.onlineCount();
      const now = { text: this.text(), connection, listeners: this.listeners() };
      renewed?.();
      untracked(() => {
        const isNew = now.text !== before.text || now.connection !== before.connection;
        if (isNew || now.listeners > before.listeners) void this.send();
        else if (now.listeners === before.listeners) this.again();
        before = now;
      });
    });
    inject(DataHandler)
      .getMessage()
      .pipe(takeUntilDestroyed())
      .subscribe(({ state, data: news }) => {
        const reaction = told[state] as 'again' | ((data: T, news: unknown) => T) | undefined;
        if (reaction === 'again') this.again();
        else if (reaction) this.change((data) => reaction(data, news));
        // What the farm has told the stores is forgotten. Another farm makes it another question.
        if (state === 'SELECT_FARM' && this.text() === before.text) this.again();
        const answer = (answers[state] as ((news: unknown) => T | undefined) | undefined)?.(news);
        if (answer !== undefined) this.accept(answer);
      });
    const { all } = inject(OpenQuestions);
    // A service goes on asking when no page shows it any more.
    const isOnPage = inject(ElementRef, { optional: true }) !== null;
    if (isOnPage) all.add(this);
    inject(DestroyRef).onDestroy(() => {
      all.delete(this);
      this.wait()?.abort();
    });
  }

  again(): void {
    if (this.wait()) this.isOutdated = true;
    else void this.send();
  }

  change(how: (data: T) => T): void {
    if (this.wait()) this.changes.push(how);
    const { data, failure } = this.current();
    if (data !== undefined) this.result.update((known) => ({ ...known, data: how(data) }));
    // Whoever tells something is there again.
    else if (failure?.state === 'timeout') this.again();
  }

  /** Also from a machine that has not answered the question. One that is still to come may be older. */
  private accept(data: T): void {
    if (this.messages().length === 0) return;
    if (this.wait()) this.changes.push(() => data);
    const connection = this.login.onlineCount();
    this.result.set({
      question: this.text(),
      connection,
      data,
      time: secondsNow(),
    });
  }

  /** While the app is offline nothing is sent: the next connection asks. */
  private async send(): Promise<void> {
    this.wait()?.abort();
    this.wait.set(undefined);
    this.isOutdated = false;
    this.changes = [];
    const wish = this.wish();
    const { commands } = wish;
    if (commands.length === 0 || !this.isOnline()) return;

    const wait = new AbortController();
    this.wait.set(wait);
    const show = this.takerOf(wish);
    const keep = this.options.kept?.();
    const take = (answer: Answer, place: number): void => {
      if (answer.state === 'done') keep?.(answer.data as ItemOf<T>);
      show(answer, place);
    };
    const timeout = isSet(this.config.is_demo_version()) ? { timeout: demoPatience } : {};
    const work = (ask: AskOne) =>
      commands.map(async (command, place) => {
        const answer = await ask({ ...command, ...timeout });
        // Another question may have taken its place.
        if (!wait.signal.aborted) take(answer, place);
        if (answer.state === 'timeout') void answer.late?.then((late) => take(late, place));
      });
    await this.ask.together((ask) => Promise.all(work(ask)), { loading: '', signal: wait.signal });
    if (wait.signal.aborted) return;
    this.wait.set(undefined);
    if (this.isOutdated) void this.send();
  }

  /** Puts the answers on show: a list with each of them, where it keeps what it had of the others. */
  private takerOf({ commands, isList, join }: Wish) {
    const question = this.text();
    const connection = this.login.onlineCount();
    const before = this.current();
    const known = isList && (before.data as readonly unknown[] | undefined);
    const places = known ? (before.places ?? [...commands.keys()]) : [];
    const held = new Map(places.map((place, at) => [place, { data: known && known[at] }]));
    const answers: (Answer | undefined)[] = commands.map(() => undefined);
    const sending = ++this.sendings;
    return (answer: Answer, place: number): void => {
      // A late answer is one as well, until a newer one is there.
      if (question !== this.text() || sending < this.answered) return;
      if (answer.state === 'done') this.answered = sending;
      answers[place] = answer;
      const failure = failureOf(answers, commands);
      const parts = answers.map((answer, place) =>
        answer?.state === 'done' ? answer : held.get(place),
      );
      const kept = commands.filter((_, place) => parts[place] && parts[place] !== answers[place]);
      const data = join(parts);
      if (data === undefined) {
        this.result.set({ ...this.resultOf(question), failure });
        return;
      }
      const isMissed = kept.some(({ message }) => canHear(message, this.devices));
      this.result.set({
        question,
        connection: isMissed ? before.connection : connection,
        data: this.changes.reduce((data, how) => how(data), data as T),
        time: kept.length > 0 ? before.time : secondsNow(),
        places: [...parts.keys()].filter((place) => parts[place]),
        failure,
      });
    };
  }

  private resultOf(question: string): Result<T> {
    const result = this.result();
    return result.question === question ? result : { question };
  }
}

const secondsNow = () => Math.floor(Date.now() / 1000);

type Done = { data: unknown } | undefined;

interface Wish {
  commands: readonly Command[];
  /** Each answer stands for itself. */
  isList?: boolean;
  /** What the answers are together; nothing while too many are missing. */
  join: (answers: readonly Done[]) => unknown;
}

function wishOf(question: object | undefined): Wish {
  if (!question) return { commands: [], join: () => undefined };
  if ('message' in question) {
    return { commands: [question as Command], join: ([answer]) => answer && (answer.data ?? null) };
  }
  const commands = Object.values(question) as Command[];
  if (Array.isArray(question)) {
    const there = (answers: readonly Done[]) => answers.flatMap((answer) => answer ?? []);
    const join: Wish['join'] = (answers) =>
      there(answers).length > 0 ? there(answers).map(({ data }) => data) : undefined;
    return { commands, isList: true, join };
  }
  const names = Object.keys(question);
  const join: Wish['join'] = (answers) =>
    answers.includes(undefined)
      ? undefined
      : Object.fromEntries(names.map((name, place) => [name, answers[place]?.data]));
  return { commands, join };
}

/** The first one. */
function failureOf(
  answers: readonly (Answer | undefined)[],
  commands: readonly Command[],
): Failure | undefined {
  for (const [place, answer] of answers.entries()) {
    const message = commands[place]?.message;
    if (answer?.state === 'refused') return { state: 'refused', word: answer.word, message };
    if (answer?.state === 'timeout' || answer?.state === 'offline') {
      return { state: answer.state, message };
    }
  }
  return undefined;
}
