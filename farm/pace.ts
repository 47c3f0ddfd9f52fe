/**
 * Machines need different times for an answer, so answers overtake one another as on a real farm.
 * Each machine still answers in the order in which it was asked.
 */
import { chance } from './chance.ts';
import { machinesOf } from './wire.ts';
import type { Message } from './wire.ts';

interface Work {
  time: number;
  run: () => void;
}

/** The machine that works on a command; nothing for the server itself. Feeders share a controller. */
const machineOf = (command: Message): string | undefined =>
  machinesOf({ ...command, feeder: undefined, vorda_feeder: undefined })[0];

export class Pace {
  private readonly seed: number;
  private readonly slowest: number;
  private asked: Work[] = [];

  /**
   * `slowest`: milliseconds that the slowest machine needs. With 0 no time passes: what was asked in
   * one go is answered at once, the faster machines first.
   */
  constructor(seed: number, slowest: number) {
    this.seed = seed;
    this.slowest = slowest;
  }

  /** The server answers for itself at once, machines a little later. */
  handOver(command: Message, run: () => void): void {
    const machine = machineOf(command);
    if (!machine) {
      run();
      return;
    }
    const time = chance(this.seed, 'pace', machine)();
    if (this.slowest > 0) {
      setTimeout(run, Math.ceil(time * this.slowest));
      return;
    }
    this.asked.push({ time, run });
    if (this.asked.length === 1) queueMicrotask(() => this.answerAll());
  }

  private answerAll(): void {
    const asked = this.asked.sort((a, b) => a.time - b.time);
    this.asked = [];
    for (const { run } of asked) run();
  }
}
