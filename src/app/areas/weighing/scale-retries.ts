/** A scale that is busy answers that one should ask again: this does, for a while. */
import type { CommandMessage, ServerMessage } from '../../core/transport/protocol';
import { intOf } from '../../core/values';

interface Series {
  count: number;
  timer?: ReturnType<typeof setTimeout>;
}

const mostRetries = 20;

export class ScaleRetries {
  private readonly series = new Map<string, Series>();

  constructor(private readonly send: (message: CommandMessage) => void) {}

  /** Hears every answer. The cloud is never asked again. */
  verifyRequest({ pj, cmd = '', event_type = '', mqtt_return }: ServerMessage): void {
    const name = cmd || event_type;
    if (!pj || pj === 'CLOUD') return;
    const key = `${name} ${pj}`;
    const series = this.series.get(key) ?? { count: 0 };
    this.series.set(key, series);
    clearTimeout(series.timer);
    if (intOf(mqtt_return) !== 1 || series.count >= mostRetries) {
      series.count = 0;
      return;
    }
    series.timer = setTimeout(() => {
      series.count++;
      this.send({ cmd: name, pj });
    }, 5000);
  }

  clear(): void {
    for (const { timer } of this.series.values()) clearTimeout(timer);
    this.series.clear();
  }
}
