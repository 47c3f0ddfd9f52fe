/** What the relay says beside the picture: the lamps of a machine and, in a demo, who gets a terminal. */
import { pack, recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import type { Frame, Line, Service } from './relay.ts';
import type { Leds, Terminal } from './terminal.ts';

const textOf = (frame: Frame): string =>
  typeof frame === 'string' ? frame : Buffer.from(frame).toString();

function parse(text: string): Message {
  try {
    return recordOf(JSON.parse(text));
  } catch {
    return {};
  }
}

/** Tells each change of the lamps until the function that it gives is called. */
function watchLeds(terminal: Terminal, tell: (leds: Leds) => void): () => void {
  let told = JSON.stringify(terminal.leds);
  const watch = () => {
    const leds = JSON.stringify(terminal.leds);
    if (leds !== told) tell(terminal.leds);
    told = leds;
  };
  terminal.watchers.add(watch);
  return () => terminal.watchers.delete(watch);
}

/**
 * The control channel of a machine. The relay's own words are text; what the machine says is passed
 * on in the bytes in which it came, and a scale packs it.
 */
export function controlChannel(line: Line, terminal: Terminal, isPacked: boolean): Service {
  const pass = (message: Message, data: Leds) => {
    const packed = isPacked ? { data: pack(data), packed: 'zlib' } : { data };
    line.send(Buffer.from(JSON.stringify({ ...message, ...packed })));
  };
  const answers: Record<string, (command: Message) => void> = {
    GET_LED: () => pass({ cmd: 'GET_LED' }, terminal.leds),
    PING: () => line.send(JSON.stringify({ cmd: 'PONG' })),
    SET_REMOTE_user: ({ user }) => terminal.operate(sentText(user)),
  };
  const close = watchLeds(terminal, (leds) => pass({ event_type: 'EVENT_LED' }, leds));
  line.send(JSON.stringify({ event_type: 'EVENT_WELCOME' }));
  let rest = '';
  return {
    receive(frame) {
      // A command ends with its line.
      const lines = (rest + textOf(frame)).split('\n');
      rest = lines.pop() ?? '';
      for (const command of lines.map(parse)) {
        line.meet(command, () => answers[sentText(command['cmd'])]?.(command));
      }
    },
    close,
  };
}

/** Gives the token for the picture of a terminal that is free. */
export type Seat = (
  language: string,
  connected: (terminal: Terminal) => void,
) => string | undefined;

/** The channel on which somebody asks for a terminal of the demo, and hears of its lamps. */
export function demoChannel(line: Line, seat: Seat): Service {
  const say = (message: Message) => line.send(JSON.stringify(message));
  let owesAnswer = false;
  let close = () => {};
  const connected = (terminal: Terminal) => {
    const tell = (leds: Leds) => say({ event_type: 'EVENT_LED', data: { data: leds } });
    close = watchLeds(terminal, tell);
    say({ cmd: 'VNC_CONNECTED' });
    tell(terminal.leds);
  };
  const answers: Record<string, (command: Message) => void> = {
    PONG: () => (owesAnswer = false),
    REQUEST_VNC(command) {
      const refuse = () => say({ cmd: 'REQUEST_FAILED' });
      const admit = () => {
        const vnc_request_token = seat(sentText(command['language']), connected);
        if (vnc_request_token) say({ cmd: 'REQUEST_OK', vnc_request_token });
        else refuse();
      };
      line.meet(command, admit, refuse);
    },
  };
  return {
    receive(frame) {
      const command = parse(textOf(frame));
      answers[sentText(command['cmd'])]?.(command);
    },
    /** Who leaves a ping without an answer has gone. */
    ping() {
      if (owesAnswer) line.hangUp();
      else say({ cmd: 'PING' });
      owesAnswer = true;
    },
    close: () => close(),
  };
}
