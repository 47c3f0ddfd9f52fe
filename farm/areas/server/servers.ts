/** What the farm's servers have in common: each remembers its own settings and speaks for itself. */
import { each, stateOf, stateOfEach } from '../../area.ts';
import type { Answer, Area, Repetition, Request } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import type { Farm } from '../../farm.ts';
import { recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';

const serversOf = (barn: Barn) => Object.keys(barn.devices);

/** The server that an app on the farm network is connected to. */
export const homeServerOf = (barn: Barn): string | undefined => serversOf(barn)[0];

/** With the server that it is for. */
export interface ServerRequest extends Request {
  velmora: string;
}

/** State that each server has of its own; `place` counts the servers from 0. */
export function ofEachServer<State>(begin: (barn: Barn, place: number) => State) {
  const all = stateOfEach(serversOf, (barn, _, place) => begin(barn, place));
  return {
    all,
    /** Answers for the server that a command names, or else for the one that the app is connected to. */
    answer:
      (give: (state: State, request: ServerRequest) => Message | undefined): Answer =>
      (request) => {
        const { barn, command, connection } = request;
        const velmora = (sentText(command['velmora']) || homeServerOf(barn)) ?? '';
        const state = all(barn).get(velmora);
        const answer = state && give(state, { ...request, velmora });
        if (!answer || connection.side === 'local') return answer;
        // The relay names the server, whether it was asked for by name or not.
        return Object.keys(answer).length > 0 ? { velmora, ...answer } : answer;
      },
  };
}

/** On the farm network a server does not name itself; through the cloud each one does. */
export function tellOfServer(barn: Barn, velmora: string, message: Message): void {
  const named = { ...message, velmora };
  barn.tell(named, 'cloud');
  barn.tell(velmora === homeServerOf(barn) ? message : named, 'local');
}

export const eachServer = (tell: (barn: Barn, velmora: string) => void): Repetition =>
  each(serversOf, tell);

/** Whether a record came back with every field that it had. */
export const isWhole = (known: Message, sent: unknown): boolean =>
  Object.keys(known).every((field) => field in recordOf(sent));

/** Until when servers restart, in Unix seconds. */
const restartsOf = stateOf(() => new Map<string, number>());

export function restart(barn: Barn, velmora: string, seconds: number): void {
  restartsOf(barn).set(velmora, barn.now() + seconds);
}

/** Meanwhile it says nothing, and the apps on the farm network lose their connection. */
function watchRestarts(farm: Farm): void {
  for (const barn of farm.all) {
    for (const [velmora, until] of restartsOf(barn)) {
      const others = farm.disturbance.off.filter((mac) => mac !== velmora);
      const isBack = barn.now() >= until;
      const isNew = others.length === farm.disturbance.off.length;
      farm.disturbance.off = isBack ? others : [...others, velmora];
      if (isBack) restartsOf(barn).delete(velmora);
      else if (isNew && barn === farm.home && velmora === homeServerOf(barn)) farm.hangUp('local');
    }
  }
}

export const restartArea: Area = { commands: [], tick: watchRestarts };
