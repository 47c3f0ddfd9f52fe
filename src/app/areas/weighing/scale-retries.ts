/** A scale that is busy answers that one should ask again: this does, for a while. */
import { Changes } from '../../core/store/changes';
import type { CommandMessage, ServerMessage } from '../../core/transport/protocol';
import { intOf } from '../../core/values';

interface Series {
  readonly pj: string;
  count: number;
  /** Until the scale is asked again. */
  timer?: ReturnType<typeof setTimeout>;
}

const mostRetries = 20;

export class ScaleRetries {
  private readonly series = new Map<string, Series>();
  private readonly changes = new Changes();

  constructor(private readonly send: (message: CommandMessage) => void) {}

  /** The scale has asked for patience, and will hear the question again. */
  isWaitingFor(pj: string): boolean {
    this.changes.watch();
    return [...this.series.values()].some((series) => series.pj === pj && series.timer);
  }

  /** Hears every answer. The cloud is never asked again. */
  verifyRequest({ pj, cmd = '', event_type = '', mqtt_return }: ServerMessage): void {
    const name = cmd || event_type;
    if (!pj || pj === 'CLOUD') return;
    const key = `${name} ${pj}`;
    const series = this.series.get(key) ?? { pj, count: 0 };
    this.series.set(key, series);
    this.changes.tell();
    clearTimeout(series.timer);
    series.timer = undefined;
    if (intOf(mqtt_return) !== 1 || series.count >= mostRetries) {
      series.count = 0;
      return;
    }
    series.timer = setTimeout(() => {
      series.timer = undefined;
      series.count++;
      this.changes.tell();
      this.send({ cmd: name, pj });
    }, 5000);
  }

  clear(): void {
    for (const { timer } of this.series.values()) clearTimeout(timer);
    this.series.clear();
  }
}
