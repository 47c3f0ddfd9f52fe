/** The line to one app: frames in, replies and events out in their order. */
import { later } from './area.ts';
import type { Request } from './area.ts';
import type { User } from './areas/login/accounts.ts';
import type { Barn } from './barn.ts';
import { commands, visits } from './commands.ts';
import type { Farm, Peer, PeerEvents, Side } from './farm.ts';
import { mishapOf } from './mishaps.ts';
import { isPiece, Uploads } from './uploads.ts';
import { isAboutMachine, pack, recordOf, refusalOf, replyTo, sentText } from './wire.ts';
import type { Message } from './wire.ts';

/** Length of a message from which its data travel packed. */
const packedFrom = 8000;

/** What the app says to the server without wanting an answer. */
const unanswered = new Set(['PING', 'PONG', 'CONFIRM']);

type Sender = Pick<Request, 'barn' | 'user'>;

export class Connection implements Peer {
  readonly farm: Farm;
  readonly side: Side;
  /** Nobody until a login. */
  user: User | undefined;
  /** The farm looked at. */
  barn: Barn;
  private readonly events: PeerEvents;
  private readonly waiting: string[] = [];
  private readonly uploads = new Uploads();
  private open = true;

  constructor(farm: Farm, side: Side, events: PeerEvents) {
    this.farm = farm;
    this.side = side;
    this.barn = farm.home;
    this.events = events;
  }

  get dataHost(): string {
    return this.events.dataHost ?? 'localhost:2106';
  }

  /** Who is logged in, and the farm that he looks at. */
  get sender(): Sender | undefined {
    const { barn, user } = this;
    return user && { barn, user };
  }

  /** A frame holds one JSON text, usually with a line break behind it. */
  receive(text: string): void {
    if (!this.open) return;
    let command: Message;
    try {
      command = recordOf(JSON.parse(text));
    } catch {
      return;
    }
    const { farm, sender } = this;
    farm.hear(command);
    const name = sentText(command['cmd']);
    const { drop, refuse, delay, after } = mishapOf(farm.disturbance.mishaps, command) ?? {};
    if (drop || farm.disturbance.drop.includes(name) || !this.reaches(command)) return;
    const run = () => {
      const reply = refuse
        ? replyTo(command, refuse === true ? refusalOf(command) : refuse)
        : this.settle(text, command, sender);
      if (reply && reply !== later) this.send(reply);
      else if (!reply && !unanswered.has(name)) farm.miss(name);
      farm.spreadNews();
      farm.release(name);
    };
    if (after) farm.hold(after, run);
    else if (delay) setTimeout(run, delay);
    else farm.pace.handOver(command, run);
  }

  private reaches(command: Message): boolean {
    if (this.side === 'cloud' && this.barn.isApart(command)) return false;
    return isAboutMachine(command) || !this.farm.isOff(command);
  }

  /** An app repeats a command of its offline buffer until it hears an answer; it is done once. */
  private settle(text: string, command: Message, sender: Sender | undefined): Message | undefined {
    if (isPiece(command)) return this.gather(command, sender);
    const { settled } = this.farm;
    const reply = settled.get(text) ?? this.answer(command, sender);
    if (reply && sentText(command['token']).startsWith('O')) settled.set(text, reply);
    return reply;
  }

  private gather(piece: Message, sender: Sender | undefined): Message {
    const command = this.uploads.add(piece);
    if (command) this.farm.hear(command);
    if (command) this.answer(command, sender);
    const { packet_nr } = recordOf(piece['data']);
    return replyTo(piece, { message: 'SUCCESS', data: { packet_nr } });
  }

  /**
   * The whole reply; nothing to a command that nobody knows, or that came before a login. Its sender
   * may have logged out since.
   */
  answer(command: Message, sender = this.sender): Message | undefined {
    const name = sentText(command['cmd']);
    const visit = visits.get(name);
    const answer = visit
      ? visit({ farm: this.farm, connection: this, command })
      : sender && commands.get(name)?.({ ...sender, command, connection: this });
    return answer === later ? later : answer && replyTo(command, answer);
  }

  send(message: Message): void {
    const relayed = this.side === 'cloud' && message['cmd'] !== 'PING';
    const response_farm = this.barn.farm_id;
    let text = JSON.stringify(relayed ? { ...message, response_farm } : message);
    if (text.length > packedFrom && typeof message['data'] === 'object') {
      // The farm server and the relay mark packed data each in a way of its own.
      const mark = relayed ? { response_farm, packed: 'zlib' } : { zip: true };
      text = JSON.stringify({ ...message, data: pack(message['data']), ...mark });
    }
    this.say(`${text}\n`);
  }

  /** Nothing is said inside the app's own call: a real answer never comes at once either. */
  say(text: string): void {
    const { silent, delay } = this.farm.disturbance;
    if (silent || !this.open) return;
    this.waiting.push(text);
    const sayNext = () => {
      const next = this.waiting.shift();
      if (next !== undefined && this.open) this.events.message(next);
    };
    if (delay > 0) setTimeout(sayNext, delay);
    else queueMicrotask(sayNext);
  }

  /** The app hangs up. */
  close(): void {
    this.open = false;
    this.farm.forget(this);
  }

  /** The server hangs up. */
  hangUp(): void {
    this.close();
    this.events.close();
  }
}
