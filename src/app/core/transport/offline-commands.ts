/**
 * Commands that must reach the server even after a restart: kept in storage until answered. All
 * windows of a browser share them, and each command waits for the user and the farm it was made for.
 */
import type { StorageService } from '../storage/storage-service';
import type { Author, Named } from '../session/author';
import { Changes } from '../store/changes';
import { intOf, isRecord, recordOf, textOf, type UnknownRecord } from '../values';
import type { CommandMessage, OfflineBuffer, Token } from './protocol';

const key = 'OFFLINE_MESSAGE';

/** The server may need this long to answer; then the command is sent again. */
const longestAnswer = 15000;

/** After this number they begin anew. */
const longestCount = 999999;

interface Unsent {
  message: CommandMessage;
  /**
   * Older versions stored the name of the user in place of his id; the first ones nobody, as only the
   * user of the stored login could have any.
   */
  author?: Author & { user?: string };
  sentAt: number;
  /** False: only this window has it, and no other knows its number. */
  isStored: boolean;
}

type Buffer = OfflineBuffer['buffer'];

interface Needs {
  storage: Pick<StorageService, 'change' | 'getStorage' | 'onChangedElsewhere'>;
  send: (message: CommandMessage) => void;
  author: () => Author;
}

export class OfflineCommands {
  private last = 0;
  private readonly commands = new Map<Token, Unsent>();
  /** Until the storage has dropped them, too: a reading may still bring them. */
  private readonly dropped = new Set<Token>();
  private readonly changes = new Changes();
  /** Not to be sent while nobody knows whether the user leaves them behind. */
  private aside: readonly Token[] = [];

  constructor(private readonly needs: Needs) {
    // Whoever made the command sends it first.
    needs.storage.onChangedElsewhere(key, () => void this.read(Date.now()));
  }

  /** What the user has made on this farm and the server has not answered yet, the oldest first. */
  getWaiting(): CommandMessage[] {
    this.changes.watch();
    return this.ownTokens().flatMap((token) => this.commands.get(token)?.message ?? []);
  }

  /** Whether the user has any left, on this farm or on all. */
  isWaiting(onAllFarms = false): boolean {
    return this.ownTokens(onAllFarms).length > 0;
  }

  /** False when the device could not store it: then it ends with this window. */
  async add(message: CommandMessage): Promise<boolean> {
    const author = this.needs.author();
    let token = '';
    const isStored = await this.change((buffer) => {
      do {
        this.last = this.last < longestCount ? this.last + 1 : 0;
        token = `O${this.last}`;
      } while (token in buffer || this.commands.has(token));
      return { ...buffer, [token]: { ...message, token, author } };
    });
    if (!isStored) {
      // The browser may remember it until the page is left.
      await this.change((buffer) => without(buffer, [token]));
      token = this.ownNumber();
    }
    const command = { message: { ...message, token }, author, sentAt: -Infinity, isStored };
    this.commands.set(token, command);
    this.changes.tell();
    this.sendUnanswered();
    return isStored;
  }

  /** Other windows go on counting from what is stored, and must not come to the same. */
  private ownNumber(): Token {
    const token = `O${Math.floor(Math.random() * longestCount)}`;
    return this.commands.has(token) ? this.ownNumber() : token;
  }

  /** What finds no open connection is lost and sent again later. */
  sendUnanswered(patience = longestAnswer): void {
    const now = Date.now();
    for (const [token, command] of this.commands) {
      // The device clock may have been set back since.
      if (Math.abs(now - command.sentAt) <= patience || !this.isOwn(command.author)) continue;
      if (this.aside.includes(token)) continue;
      command.sentAt = now;
      this.needs.send(command.message);
    }
  }

  /** Gives the command, which the server may have refused. */
  answered(token: Token): CommandMessage | undefined {
    const command = this.commands.get(token);
    if (command) void this.drop([token]);
    return command?.message;
  }

  /**
   * The user is about to turn to another farm. The result is told whether he has: then they are given
   * up, otherwise they are sent after all.
   */
  setAside(): (hasLeft: boolean) => void {
    const tokens = this.ownTokens();
    this.aside = tokens;
    return (hasLeft) => {
      this.aside = [];
      if (hasLeft) void this.drop(tokens);
    };
  }

  /** The user gives up what has not reached this farm, or any. */
  async forget(onAllFarms = false): Promise<void> {
    await this.drop(this.ownTokens(onAllFarms));
  }

  /** Takes the record out of the storage when it is empty. */
  async tidy(): Promise<void> {
    await this.needs.storage.change(key, (stored) => {
      const isEmpty = Object.keys(recordOf(recordOf(stored)['buffer'])).length === 0;
      return isEmpty ? undefined : stored;
    });
  }

  private ownTokens(onAllFarms = false): Token[] {
    return [...this.commands]
      .filter(([, { author }]) => this.isOwn(author, onAllFarms))
      .map(([token]) => token);
  }

  private async drop(tokens: readonly Token[]): Promise<void> {
    const stored = tokens.filter((token) => this.commands.get(token)?.isStored);
    for (const token of tokens) this.commands.delete(token);
    this.changes.tell();
    if (stored.length === 0) return;
    for (const token of stored) this.dropped.add(token);
    const isDropped = await this.change((buffer) => without(buffer, stored));
    if (isDropped) for (const token of stored) this.dropped.delete(token);
  }

  /** What was stored by name. */
  async takeOver({ user_name, user_id, farm, farms }: Named): Promise<void> {
    await this.read();
    const found = new Map<Token, Author>();
    for (const [token, command] of this.commands) {
      const { author } = command;
      const isHis = !author || (author.user === user_name && farms.includes(author.farm));
      if (!isHis) continue;
      command.author = { farm: author?.farm ?? farm, user_id };
      found.set(token, command.author);
    }
    if (found.size === 0) return;
    this.changes.tell();
    await this.change((buffer) => {
      const withAuthor = ([token, message]: [Token, CommandMessage]) => {
        const author = found.get(token);
        return [token, author ? { ...message, author } : message] as const;
      };
      return Object.fromEntries(Object.entries(buffer).map(withAuthor));
    });
  }

  /** What was stored by this or by another window. A storage that does not answer changes nothing. */
  async read(sentAt = -Infinity): Promise<void> {
    const stored = await this.needs.storage.getStorage(key, {}).catch(() => undefined);
    if (stored !== undefined) this.take(stored, sentAt);
  }

  take(stored: unknown, sentAt = -Infinity): void {
    const { token, buffer } = recordOf(stored);
    // Counting goes on: a late answer to a command that is gone must not match a new one.
    this.last = Math.max(this.last, intOf(token) ?? 0);
    const commands = recordOf(buffer);
    // Another window has sent it, or its user has given it up.
    for (const [known, { isStored }] of this.commands) {
      if (isStored && !commands[known]) this.commands.delete(known);
    }
    for (const [token, entry] of Object.entries(commands)) {
      if (this.commands.has(token) || this.dropped.has(token) || !isRecord(entry)) continue;
      const { author, ...message } = entry;
      if (typeof message['cmd'] !== 'string') continue;
      this.commands.set(token, {
        message: { ...message, cmd: message['cmd'] },
        author: isRecord(author) ? readAuthor(author) : undefined,
        sentAt,
        isStored: true,
      });
    }
    this.changes.tell();
  }

  private isOwn(author: Author | undefined, onAllFarms = false): boolean {
    const own = this.needs.author();
    const { user_id, farm } = author ?? own;
    return user_id !== '' && user_id === own.user_id && (onAllFarms || farm === own.farm);
  }

  private async change(change: (buffer: Buffer) => Buffer): Promise<boolean> {
    let isKept = true;
    const changed = (stored: unknown): OfflineBuffer => {
      const { token, buffer } = recordOf(stored);
      this.last = Math.max(this.last, intOf(token) ?? 0);
      const changed = change(recordOf(buffer) as Buffer);
      return { token: this.last, buffer: changed };
    };
    await this.needs.storage.change(key, changed, () => (isKept = false));
    return isKept;
  }
}

function without(buffer: Buffer, tokens: readonly Token[]): Buffer {
  return Object.fromEntries(Object.entries(buffer).filter(([token]) => !tokens.includes(token)));
}

function readAuthor({ farm, user, user_id }: UnknownRecord): Unsent['author'] {
  return { farm: textOf(farm) ?? '', user_id: textOf(user_id) ?? '', user: textOf(user) };
}
