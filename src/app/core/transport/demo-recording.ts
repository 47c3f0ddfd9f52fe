/** Records received messages, from which the data set of the demo farm is put together. */
import { Changes } from '../store/changes';
import type { ServerMessage } from './protocol';

/** Replies about one calf each: the demo chooses among them. */
export const repliesByCalf = [
  'GET_CALF_history',
  'GET_CALF_detail',
  'GET_CALF_summaries',
  'GET_HEALTHSCORE',
];

const secret = /(^|_)token$|password|^(v_wlan0_)?pw$/i;

export class DemoRecording {
  messages: ServerMessage[] = [];
  replies: Record<string, ServerMessage[]> = {};
  readonly changes = new Changes();
  private isOn = false;

  start(): void {
    this.messages = [];
    this.replies = {};
    this.isOn = true;
    this.changes.tell();
  }

  stop(): void {
    this.isOn = false;
  }

  add(message: ServerMessage): void {
    const { cmd = '' } = message;
    if (!this.isOn || cmd === 'PING') return;
    const list = repliesByCalf.includes(cmd) ? (this.replies[cmd] ??= []) : this.messages;
    list.push(withoutSecrets(message));
    this.changes.tell();
  }
}

/** The demo needs a login token, but nobody's own. That of the message itself only numbers it. */
function withoutSecrets({ token, ...message }: ServerMessage): ServerMessage {
  const text = JSON.stringify(message, (name, value: unknown) =>
    value && secret.test(name) ? 'DEMO' : value,
  );
  return { ...(JSON.parse(text) as ServerMessage), token };
}
