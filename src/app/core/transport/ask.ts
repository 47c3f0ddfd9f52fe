/** The one way in which screens and services send a command: typed, with the wait shown. */
import { DestroyRef, inject, untracked } from '@angular/core';
import type { Services } from '../../services';
import { Config } from '../app/config';
import type { LoadingWord, Refusal } from '../window/dialogs';
import type { LabelKey } from '../format/label-keys';
import { arrivalsOf, type Arrivals } from './arrivals';
import type { Silence } from './missing-server';
import {
  isQuestion,
  refusalWord,
  saysDone,
  type CommandMessage,
  type ServerMessage,
  type Token,
} from './protocol';
import { isSet } from '../values';
import { WsHandler } from './ws-handler';

/** The word with which the demo refuses every change. */
export const demoWord = 'DEMO';

/** One command of the farm server, made by a small function in the file of its area. */
export interface Command<T = unknown> {
  readonly message: CommandMessage;
  /** Fields that count from now, such as the last 30 days: worked out when the command is sent. */
  readonly timed?: () => Partial<CommandMessage>;
  /** Reads what came from outside; without one the data stay unknown. */
  readonly read?: (data: unknown, reply: ServerMessage) => T;
  /** Tells a reply that did what was asked, for commands with a result word of their own or none. */
  readonly isDone?: (reply: ServerMessage) => boolean;
  /** Milliseconds until the reply counts as missing; 20000 when not given. */
  readonly timeout?: number;
  /** For what would be there twice if it was sent twice: asks the machine whether it has it. */
  readonly arrived?: Command<boolean> | false;
}

/** `message`: what was asked, which names the machine. */
export type Answer<T = unknown> =
  | { state: 'done'; data: T; reply: ServerMessage }
  /** `word` is the server's own, such as "DENIED"; empty when it gave none. */
  | { state: 'refused'; word: string; reply: ServerMessage; message?: CommandMessage }
  /** The machine may have done it all the same, unless it has told that `isMissing`. */
  | { state: 'timeout'; late?: Promise<Answer>; isMissing?: boolean; message?: CommandMessage }
  | { state: 'offline' }
  /** The user gave the wait up, or left the farm, and what was not sent yet stays unsent. */
  | { state: 'aborted' };

/**
 * A late answer is one as well: `take` gets it after the time-out. A refusal is news only as long as what
 * the time-out has left on show is still there, and not that of the next try.
 */
export function takeAnswer<T>(
  answer: Answer<T>,
  onShow: () => unknown,
  take: (answer: Answer) => void,
): void {
  take(answer);
  if (answer.state !== 'timeout') return;
  const left = onShow();
  void answer.late?.then((late) => {
    if (late.state !== 'refused') take(late);
    else if (onShow() === left) take({ ...late, message: answer.message });
  });
}

export interface WaitOptions {
  /** What the loading screen shows meanwhile; empty: it is left alone, whatever happens. */
  loading?: LoadingWord;
  /**
   * Tells the user of a refusal, for pages that have no place of their own for it. A label key says
   * what has not come about.
   */
  tellRefusal?: boolean | LabelKey;
  /** False for pages that say themselves which machine did not answer. */
  tellSilence?: boolean;
  /** Whoever leaves the page gets the answer all the same, as with every change: a file that he wanted. */
  outlastsPage?: boolean;
  /** Gives the wait up, as its cancel button does. */
  signal?: AbortSignal;
}

export type AskOne = <T>(command: Command<T>) => Promise<Answer<T>>;

export interface Ask {
  <T>(command: Command<T>, options?: WaitOptions): Promise<Answer<T>>;
  /**
   * Several commands under one wait: its cancel button stops those that follow, and a failure is told
   * once, at the end.
   */
  together<R>(
    work: (ask: AskOne, isGivenUp: () => boolean) => Promise<R>,
    options?: WaitOptions,
  ): Promise<R>;
}

type Needs = Pick<Services, 'config' | 'wsHandler'>;

/** `page` ends when the page is left from which all this is asked. */
export function askWith(services: Needs, page?: AbortSignal): Ask {
  const arrivals = arrivalsOf(services.wsHandler);
  const together: Ask['together'] = async (work, options = {}) => {
    const wait = new Wait(services, arrivals, options, page);
    try {
      // What the transport looks at must not make an effect send its command for ever.
      return await untracked(() =>
        work(
          (command) => wait.send(command),
          () => wait.isAborted,
        ),
      );
    } finally {
      wait.end();
    }
  };
  return Object.assign(
    <T>(command: Command<T>, options?: WaitOptions) =>
      together((ask: AskOne) => ask(command), options),
    { together },
  );
}

/** For components and the services of screens: no wait outlasts them. */
export function injectAsk(): Ask {
  const page = new AbortController();
  inject(DestroyRef).onDestroy(() => page.abort());
  return askWith({ config: inject(Config), wsHandler: inject(WsHandler) }, page.signal);
}

interface Request {
  token?: Token;
  readonly giveUp: () => void;
}

/** The loading screen over the commands of one wish of the user. */
class Wait {
  private readonly loading: LoadingWord;
  private readonly unanswered = new Set<Request>();
  isAborted = false;
  private refusal?: Refusal;
  private changesSomething = false;
  private silence?: Silence & { state: 'TIMEOUT' | 'OFFLINE' };

  constructor(
    private readonly services: Needs,
    private readonly arrivals: Arrivals,
    private readonly options: WaitOptions,
    private readonly page?: AbortSignal,
  ) {
    this.loading = options.loading ?? 'LOADING';
    options.signal?.addEventListener('abort', this.abort);
    if (this.loading === '') return;
    page?.addEventListener('abort', this.leave);
    const { loading: state, abort: closeModal } = this;
    untracked(() => services.config.setLoadingScreen({ state, token: undefined, closeModal }));
  }

  async send<T>(command: Command<T>): Promise<Answer<T>> {
    const { message } = command;
    this.changesSomething ||= !isQuestion(message);
    const answer = await this.arrivals.send(
      command,
      (command) => this.request(command),
      () => this.services.config.getTechnicianFarmId(),
      () => this.services.config.openModal({ type: 'info_dialog', content: 'arrived_twice' }),
    );
    if (answer.state === 'refused') this.refusal ??= { message, word: answer.word };
    if (answer.state === 'offline') this.silence = { state: 'OFFLINE', message };
    if (answer.state === 'timeout') {
      this.silence = { state: 'TIMEOUT', message, isMissing: answer.isMissing };
    }
    return answer.state === 'refused' || answer.state === 'timeout'
      ? { ...answer, message }
      : answer;
  }

  private request<T>(command: Command<T>): Promise<Answer<T>> {
    if (this.isAborted) return Promise.resolve({ state: 'aborted' });
    const { config, wsHandler } = this.services;
    return new Promise((resolve) => {
      const request: Request = { giveUp: () => resolve({ state: 'aborted' }) };
      this.unanswered.add(request);
      let takeLate: (answer: Answer<T>) => void;
      const late = new Promise<Answer<T>>((resolve) => (takeLate = resolve));
      request.token = wsHandler.sendWithResponse(
        { ...command.message, ...command.timed?.() },
        (reply, state) => {
          this.unanswered.delete(request);
          if (state === 'ABORTED') this.abort();
          if (reply) resolve(answerOf(command, reply));
          else if (state === 'ABORTED') resolve({ state: 'aborted' });
          else resolve(state === 'OFFLINE' ? { state: 'offline' } : { state: 'timeout', late });
        },
        command.timeout,
        (reply) => takeLate(answerOf(command, reply)),
      );
      // The demo answers at once, or never.
      const isInVain = this.unanswered.has(request) && isSet(config.is_demo_version());
      if (isInVain && !isQuestion(command.message)) {
        this.unanswered.delete(request);
        wsHandler.clearResponseQueue(request.token);
        resolve({ state: 'refused', word: demoWord, reply: {} });
      }
    });
  }

  end(): void {
    const { config } = this.services;
    const { tellRefusal, tellSilence = true } = this.options;
    this.page?.removeEventListener('abort', this.leave);
    const failure = this.loading !== '' && tellSilence && !this.isAborted && this.silence;
    if (failure) this.uncover(failure.state, failure);
    else this.uncover();
    const { refusal } = this;
    if (refusal?.word === demoWord) {
      const isTold = this.loading !== '' && tellSilence;
      if (isTold) config.openModal({ type: 'info_dialog', content: 'demo_saves_nothing' });
    } else if (refusal && tellRefusal) {
      const header = tellRefusal === true ? 'caution' : tellRefusal;
      config.openModal({ type: 'info_dialog', header, refusal });
    }
  }

  private uncover(failure?: LoadingWord, unanswered?: Silence): void {
    const { config } = this.services;
    // Another wait may have taken the loading screen over.
    const isShown = this.loading !== '' && config.loadingscreen().closeModal === this.abort;
    if (!isShown && !failure) return;
    const state = failure ?? 'SUCCESS';
    config.setLoadingScreen({ state, unanswered, token: undefined, closeModal: undefined });
  }

  /** Nobody waits for data any more. A change goes on, and its user hears of it when it fails. */
  private readonly leave = (): void => {
    if (!this.changesSomething && !this.options.outlastsPage) this.abort();
    this.uncover();
  };

  private readonly abort = (): void => {
    this.isAborted = true;
    for (const { token, giveUp } of this.unanswered) {
      if (token) this.services.wsHandler.clearResponseQueue(token);
      giveUp();
    }
    this.unanswered.clear();
  };
}

function answerOf<T>({ read, isDone = saysDone }: Command<T>, reply: ServerMessage): Answer<T> {
  const refused = { state: 'refused', word: refusalWord(reply), reply } as const;
  if (!isDone(reply)) return refused;
  try {
    return { state: 'done', data: read ? read(reply.data, reply) : (reply.data as T), reply };
  } catch {
    // Data that make no sense are no answer.
    return { ...refused, word: '' };
  }
}
