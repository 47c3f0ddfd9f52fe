import { inject, Injectable } from '@angular/core';
import { Config } from '../../core/app/config';
import { LoginService } from '../../core/session/login-service';
import { Changes } from '../../core/store/changes';
import { DataHandler } from '../../core/store/data-handler';
import type { Command } from '../../core/transport/ask';
import { WsHandler } from '../../core/transport/ws-handler';
import { recordOf } from '../../core/values';
import type { AnyCalfAddress } from '../calves/calf-commands';
import { getHealthChecks, setHealthScore } from './health-commands';
import { readChecks, type HealthCheck } from './health-checks';
import { healthScoreOf, type HealthAnswers } from './score-groups';

/** A result, perhaps one that the farm has not got yet. */
export interface ListedCheck extends HealthCheck {
  isWaiting: boolean;
}

/**
 * The results of the health check in nine questions, calf by calf: what feeders have told since the
 * start of the app, and what waits on this device for a connection.
 */
@Injectable({ providedIn: 'root' })
export class ScoreResults {
  private readonly config = inject(Config);
  private readonly dataHandler = inject(DataHandler);
  private readonly login = inject(LoginService);
  private readonly wsHandler = inject(WsHandler);
  private readonly changes = new Changes();
  /** By farm and calf. */
  private readonly told = new Map<string, readonly HealthCheck[]>();

  /** In the feeder's order, before them those that wait. Nothing while neither is known. */
  of(CALF_iso: string): readonly ListedCheck[] | undefined {
    this.changes.watch();
    const waiting = this.waitingOf(CALF_iso);
    const told = this.told.get(this.keyOf(CALF_iso));
    if (!told && waiting.length === 0) return undefined;
    const isOther = ({ time }: HealthCheck) => !waiting.some((check) => check.time === time);
    return [
      ...waiting.map((check) => ({ ...check, isWaiting: true })),
      ...(told ?? []).filter(isOther).map((check) => ({ ...check, isWaiting: false })),
    ];
  }

  /** Asks the calf's feeder; what it tells is kept here. */
  ask(calf: AnyCalfAddress & { CALF_iso: string }): Command<unknown> {
    const { read = readChecks, ...command } = getHealthChecks(calf);
    const key = this.keyOf(calf.CALF_iso);
    return { ...command, read: (data, reply) => this.take(key, read(data, reply)) };
  }

  /**
   * Settles as soon as the result lies on this device: it reaches the farm with the next connection. A
   * device that cannot store it says so while there is none.
   */
  async save(calf: AnyCalfAddress & { CALF_iso: string }, answers: HealthAnswers): Promise<void> {
    const { CALF_iso: iso } = calf;
    const score = healthScoreOf(iso, answers, Math.floor(Date.now() / 1000));
    // It may feed elsewhere by now.
    const present = this.dataHandler.getCalvesListIso()[iso] ?? calf;
    const key = this.keyOf(iso);
    // On show until the feeder lists it.
    const made = readChecks([{ ...score, time: score.timestamp }]);
    const told = this.told.get(key);
    if (told) this.take(key, [...made, ...told]);
    const isKept = await this.wsHandler.sendOfflineMessage(setHealthScore(present, score).message);
    if (!isKept && this.login.getOnlineState() !== 'LOGGED_IN_ONLINE') {
      this.config.openModal({
        type: 'info_dialog',
        header: 'check_waits',
        content: 'check_unkept_why',
        ok_button: 'ok',
      });
    }
    this.dataHandler.sendMessageCallback('SAVED_HEALTHSCORER', { iso });
  }

  /** The newest first. */
  private waitingOf(CALF_iso: string): HealthCheck[] {
    const own = this.wsHandler
      .getOfflineMessages()
      .filter((message) => message.cmd === 'SET_HEALTHSCORE' && message['CALF_iso'] === CALF_iso)
      .map(({ data }) => ({ ...recordOf(data), time: recordOf(data)['timestamp'] }));
    return readChecks(own.reverse());
  }

  private take(key: string, checks: readonly HealthCheck[]): void {
    this.told.set(key, checks);
    this.changes.tell();
  }

  private keyOf(CALF_iso: string): string {
    return `${String(this.login.getFarmId())} ${CALF_iso}`;
  }
}
