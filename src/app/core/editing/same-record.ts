import { ApplicationRef, inject, untracked } from '@angular/core';
import { Config } from '../app/config';
import { Converters } from '../format/converters';
import { catchUp } from '../store/changes';
import { sameJson } from '../store/tables';
import { injectAsk, type AskOne } from '../transport/ask';
import { injectRenewals } from '../transport/asked';

/**
 * For questions about a record. While one is open, others may delete what it names, or put something else
 * in its place: the next alarm gets the number of the last one, and the next calves get their box.
 *
 * `find` gives all by which the question knows the record, as it is now: its machine, number and name.
 * What comes back is called once the user has agreed. It gives whether all of that still holds, and tells
 * him when it does not. Whoever only changes a draft needs no connection for it: `isLocal`.
 */
export function injectSameRecord({ isLocal = false } = {}) {
  const app = inject(ApplicationRef);
  const ask = injectAsk();
  const config = inject(Config);
  const converters = inject(Converters);
  const renewals = injectRenewals();

  return (name: string, find: () => unknown): (() => Promise<boolean>) => {
    const named = untracked(find);
    return async () => {
      const hear = isLocal ? undefined : renewals();
      const isHeard = hear ? await ask.together(unlessGivenUp(hear), { tellSilence: false }) : true;
      if (isHeard === false) {
        config.openModal({ type: 'info_dialog', header_no_label: name, content: 'change_unsent' });
      }
      if (!isHeard) return false;
      // The Enter key that has answered is still on its way: it would press what gets the focus back now.
      await new Promise((resolve) => setTimeout(resolve));
      // Stores tell a burst of changes closely together, and inputs follow them when the page is drawn.
      catchUp();
      app.tick();
      if (named !== undefined && sameJson(untracked(find), named)) return true;
      const content_no_label = converters.getExtLabel('changed_since_asked', name);
      config.openModal({ type: 'info_dialog', header: 'caution', content_no_label });
      return false;
    };
  };
}

/** Whoever gives the wait up, or leaves the page, knows it. */
const unlessGivenUp =
  (hear: (ask: AskOne) => Promise<boolean>) =>
  async (ask: AskOne, isGivenUp: () => boolean): Promise<boolean | undefined> => {
    const isHeard = await hear(ask);
    return isGivenUp() ? undefined : isHeard;
  };
