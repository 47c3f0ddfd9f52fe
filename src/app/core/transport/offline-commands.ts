/** Commands that must reach the server even after a restart: kept in storage until answered. */
import { intOf, isRecord, recordOf } from '../values';
import type { CommandMessage, OfflineBuffer, Token } from './protocol';

/** The server may need this long to answer; then the command is sent again. */
const patience = 15000;

export class OfflineCommands {
  private last = 0;
  private readonly commands = new Map<Token, { message: CommandMessage; sentAt: number }>();

  constructor(
    private readonly send: (message: CommandMessage) => void,
    private readonly store: (buffer: OfflineBuffer) => Promise<unknown>,
  ) {}

  get isEmpty(): boolean {
    return this.commands.size === 0;
  }

  async add(message: CommandMessage): Promise<void> {
    this.last = this.last < 999999 ? this.last + 1 : 0;
    const token = `O${this.last}`;
    this.commands.set(token, { message: { ...message, token }, sentAt: -Infinity });
    await this.save();
    this.sendUnanswered();
  }

  /** What finds no open connection is lost and sent again later. */
  sendUnanswered(): void {
    const now = Date.now();
    for (const command of this.commands.values()) {
      if (now - command.sentAt <= patience) continue;
      command.sentAt = now;
      this.send(command.message);
    }
  }

  answered(token: Token): void {
    if (this.commands.delete(token)) void this.save();
  }

  /** Takes what was stored; without it, everything kept so far is forgotten. */
  restore(stored?: unknown): void {
    const { token, buffer } = recordOf(stored);
    this.commands.clear();
    // Otherwise counting goes on: a late answer to a forgotten command must not match a new one.
    this.last = intOf(token) ?? this.last;
    for (const [key, message] of Object.entries(recordOf(buffer))) {
      if (!isRecord(message) || typeof message['cmd'] !== 'string') continue;
      this.commands.set(key, { message: { ...message, cmd: message['cmd'] }, sentAt: -Infinity });
    }
  }

  private save(): Promise<unknown> {
    const buffer = Object.fromEntries(
      [...this.commands].map(([key, { message }]) => [key, message]),
    );
    return this.store({ token: this.last, buffer });
  }
}
