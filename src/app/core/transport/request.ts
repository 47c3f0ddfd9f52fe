/** The one way in which screens send a command: with the wait shown, and one of five outcomes. */
import type { Config } from '../app/config';
import type { LoadingWord } from '../app/dialogs';
import type { CommandMessage, ResponseState, ServerMessage } from './protocol';
import type { WsHandler } from './ws-handler';

export type Outcome =
  | { state: 'done'; data: unknown; reply: ServerMessage }
  /** `word` is the server's own, such as "DENIED"; empty when it gave none. */
  | { state: 'refused'; word: string; reply: ServerMessage }
  | { state: 'timeout' | 'offline' }
  /** The user closed the loading screen. */
  | { state: 'aborted' };

export interface RequestOptions {
  /** What the loading screen shows meanwhile; empty: it is left alone, whatever happens. */
  loading?: LoadingWord;
  /** Milliseconds until the reply counts as missing; 20000 when not given. */
  timeout?: number;
  /** Tells the user of a refusal, for pages that have no place or words of their own for it. */
  tellRefusal?: boolean;
  /** Tells a reply that did what was asked, for commands with a result word of their own or none. */
  isDone?: (reply: ServerMessage) => boolean;
}

export function saysDone({ message, answer }: ServerMessage): boolean {
  return message === 'SUCCESS' || answer === 'OK' || answer === 'SUCCESS';
}

/** A refusal hides the loading screen too: the page tells the word in its own way. */
export function request(
  config: Config,
  wsHandler: WsHandler,
  message: CommandMessage,
  { loading = 'LOADING', timeout, tellRefusal, isDone = saysDone }: RequestOptions = {},
): Promise<Outcome> {
  return new Promise((resolve) => {
    const abort = () => resolve({ state: 'aborted' });
    /** False once another request has taken the loading screen over. */
    const isShown = () => loading !== '' && config.loadingscreen().closeModal === abort;
    const finish = (state: ResponseState, outcome: Outcome) => {
      if (isShown() || (loading !== '' && state !== 'SUCCESS')) {
        config.setLoadingScreen({ state, token: undefined, closeModal: undefined });
      }
      resolve(outcome);
    };

    if (loading !== '') {
      config.setLoadingScreen({ state: loading, token: undefined, closeModal: abort });
    }
    const token = wsHandler.sendWithResponse(
      message,
      (reply, state) => {
        if (!reply) finish(state, { state: state === 'OFFLINE' ? 'offline' : 'timeout' });
        else if (isDone(reply)) finish(state, { state: 'done', data: reply.data, reply });
        else {
          finish(state, { state: 'refused', word: reply.message ?? reply.answer ?? '', reply });
          if (tellRefusal) {
            const content = 'request_refused';
            config.openModal({ type: 'info_dialog', header: 'caution', content });
          }
        }
      },
      timeout,
    );
    // The demo answers before the token is known.
    if (isShown()) config.setLoadingScreen({ token });
  });
}
