/**
 * Questions whose answers fill the stores, and for which nobody else waits. An answer that is lost would
 * leave old records on show for good, so they are asked again.
 */
import { Changes } from '../store/changes';
import { saysNoError, type CommandMessage, type ServerMessage, type Token } from './protocol';

/** Ms without any answer: all that a large farm has to tell may take a while over a slow relay. */
const patience = 10_000;
/** Some machines never answer what they do not know. */
const longestPatience = 300_000;

interface Needs {
  send: (message: CommandMessage) => void;
  newToken: () => Token;
  /** Whoever comes back later is asked anew. */
  canHear: (message: CommandMessage) => boolean;
}

/** What was told before an interruption and not since: by whom, and since when it is old, in Unix seconds. */
export interface OldAnswer {
  readonly message: CommandMessage;
  readonly since: number;
  /** It had to be asked for again. */
  readonly isLate: boolean;
}

interface Question {
  readonly text: string;
  readonly message: CommandMessage;
  isLate: boolean;
}

export class StoreQuestions {
  private readonly waiting = new Map<Token, Question>();
  /** By the text of its question: since when an answer is old; nothing while it holds. */
  private readonly answers = new Map<string, number | undefined>();
  private readonly changes = new Changes();
  private timer?: ReturnType<typeof setTimeout>;

  constructor(private readonly needs: Needs) {}

  ask(message: CommandMessage): void {
    const text = JSON.stringify(message);
    for (const [token, other] of this.waiting) if (other.text === text) this.waiting.delete(token);
    const token = this.needs.newToken();
    this.waiting.set(token, { text, message, isLate: false });
    this.changes.tell();
    this.wait(patience);
    this.needs.send({ ...message, token });
  }

  /** Hears of every reply. One that refuses has told nothing. */
  answered(token: Token, reply: ServerMessage): void {
    const question = this.waiting.get(token);
    if (!question || !saysNoError(reply)) return;
    this.waiting.delete(token);
    this.answers.set(question.text, undefined);
    this.changes.tell();
    this.wait(patience);
  }

  /** Whatever is still to come is lost. The next connection asks anew. */
  interrupted(): void {
    const now = Math.floor(Date.now() / 1000);
    for (const [text, since] of this.answers) this.answers.set(text, since ?? now);
    this.forgetQuestions();
  }

  /** There is another farm, or none. */
  clear(): void {
    this.answers.clear();
    this.forgetQuestions();
  }

  /** The first answer that is old, and not here anew. */
  getOld(): OldAnswer | undefined {
    this.changes.watch();
    for (const { text, message, isLate } of this.waiting.values()) {
      const since = this.answers.get(text);
      if (since !== undefined) return { message, since, isLate };
    }
    return undefined;
  }

  private forgetQuestions(): void {
    this.waiting.clear();
    this.changes.tell();
    clearTimeout(this.timer);
  }

  private wait(delay: number): void {
    clearTimeout(this.timer);
    if (this.waiting.size > 0) this.timer = setTimeout(() => this.askAgain(delay), delay);
  }

  private askAgain(delay: number): void {
    this.wait(Math.min(2 * delay, longestPatience));
    for (const [token, question] of [...this.waiting]) {
      const { message } = question;
      question.isLate = true;
      if (this.needs.canHear(message)) this.needs.send({ ...message, token });
      else this.waiting.delete(token);
    }
    this.changes.tell();
  }
}
