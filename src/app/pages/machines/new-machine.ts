/** Adds a machine by a code that somebody enters on it, and those on which others enter theirs. */
import { DestroyRef, effect, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  addToFarm,
  awaitNewMachine,
  codeValidity,
  getRegistrationCode,
  registrationCodeOf,
} from '../../areas/machines/machine-commands';
import { Config } from '../../core/app/config';
import { injectCountdown } from '../../core/app/countdown';
import { PermissionsService } from '../../core/session/permissions-service';
import { DataHandler } from '../../core/store/data-handler';
import { injectAsk } from '../../core/transport/ask';
import { isSet, recordOf } from '../../core/values';

/** What can be added by a code: a feeder, a scale, a farm server. */
export type NewMachine = 'DVX' | 'PJ' | 'VL';

/** `mayAdd`: whoever only looks on passes nothing to the farm. */
export function injectNewMachine(mayAdd: () => boolean): (kind: NewMachine) => Promise<void> {
  const ask = injectAsk();
  const config = inject(Config);
  const permissions = inject(PermissionsService);
  const countdown = injectCountdown(() => endWait());

  let code: string | undefined;
  let wait: AbortController | undefined;
  /** The code is no longer on show. The farm's answer would be about nothing any more. */
  const endWait = () => wait?.abort();
  inject(DestroyRef).onDestroy(endWait);
  effect(() => config.setLoadingScreen({ timer: countdown.text() }));

  const entered = async (data: unknown) => {
    const { initial_device, type, registration_id } = recordOf(data);
    const isOwn = !isSet(registration_id) || registrationCodeOf(data) === code;
    if (isOwn) endWait();
    const isWhole = [initial_device, type, registration_id].every(isSet);
    if (!isWhole || !permissions.isCloud() || !mayAdd()) return;
    // Others add machines, too. Nobody waits for theirs, and a code on show stays there.
    const options = isOwn ? { tellRefusal: 'device_not_added' as const } : { loading: '' as const };
    await ask(addToFarm({ initial_device, type, registration_id }), options);
  };
  inject(DataHandler)
    .getMessage()
    .pipe(takeUntilDestroyed())
    .subscribe(({ state, data }) => {
      if (state === 'SET_REGISTRATION_TOKEN') void entered(recordOf(data)['data']);
    });

  return async (kind) => {
    endWait();
    const answer = await ask(getRegistrationCode(), { tellRefusal: 'device_not_added' });
    if (answer.state !== 'done') return;
    code = answer.data;
    wait = new AbortController();
    config.setLoadingScreen({ registration_id: code });
    countdown.start(codeValidity);
    await ask(awaitNewMachine(), {
      loading: `REGISTRATION_${kind}`,
      signal: wait.signal,
      tellRefusal: 'device_not_added',
    });
    countdown.stop();
  };
}
