import { computed, inject, Injectable, signal } from '@angular/core';
import { getCalfDetail, type CalfDetail } from '../../../areas/calves/calf-commands';
import { Config } from '../../../core/app/config';
import { injectAsk } from '../../../core/transport/ask';
import { intOf } from '../../../core/values';
import type { CalfRow } from '../rows/calf-row';
import { injectWayBack } from './panel-focus';

const day = 86_400;

/** The calf whose panel lies over the list. Its life comes a little later than its name. */
@Injectable()
export class OpenCalf {
  private readonly ask = injectAsk();
  private readonly config = inject(Config);
  private readonly wayBack = injectWayBack();

  private readonly opened = signal<CalfRow | undefined>(undefined);
  private readonly received = signal<CalfDetail | undefined>(undefined);

  /** As it stood in the list when it was opened. */
  readonly calf = this.opened.asReadonly();
  readonly detail = this.received.asReadonly();
  /** What is missing today can still be drunk. */
  readonly is_yellow = computed(() => {
    const [calf, detail] = [this.calf(), this.detail()];
    return calf !== undefined && detail !== undefined && isOpenToday(calf, detail);
  });

  async openCalfDetails(calf: CalfRow): Promise<void> {
    this.wayBack.begin();
    this.received.set(undefined);
    this.opened.set(calf);
    this.config.show_calf_details.set(true);
    const answer = await this.ask(getCalfDetail(calf), { loading: '' });
    // Meanwhile another calf may have been opened.
    if (this.calf() !== calf) return;
    // Without days the panel says that there is no curve.
    this.received.set(answer.state === 'done' ? answer.data : { days: {} });
  }

  closeCalfModal(): void {
    this.opened.set(undefined);
    this.config.show_calf_details.set(false);
    this.wayBack.end();
  }
}

export function isOpenToday(
  { CALF_impossible_amount, local_time }: Pick<CalfRow, 'CALF_impossible_amount' | 'local_time'>,
  { days }: CalfDetail,
): boolean {
  if (CALF_impossible_amount !== 0) return false;
  const last = Math.max(...Object.keys(days).map(Number));
  const { time_start, cons_amount, amount } = days[last] ?? {};
  return (
    intOf(time_start) === local_time - (local_time % day) &&
    (intOf(cons_amount) ?? 0) < (intOf(amount) ?? 0)
  );
}
