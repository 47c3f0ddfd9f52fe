/** What the steps of the farm's work instructions say, for a search that looks into them. */
import { computed, inject, linkedSignal } from '@angular/core';
import { getSop } from '../../../areas/instructions/sop-commands';
import { SopLibrary } from '../../../areas/instructions/sop-library';
import type { Sop } from '../../../areas/instructions/sop-records';
import { isSop, toSop } from '../../../areas/instructions/sop-tree';
import { injectAsked } from '../../../core/transport/asked';

/** The farm is asked for them with the first search, as the device has only those that were read on it. */
export function injectSearchedSteps() {
  const library = inject(SopLibrary);
  const hasSearched = linkedSignal<string, boolean>({
    source: library.search,
    computation: (search, before) => search !== '' || before?.value === true,
  });
  const released = computed(() =>
    [...library.sops().values()].filter(({ state }) => state === 'released'),
  );
  const versions = computed(() =>
    released()
      .map((sop) => sop.creation_date)
      .join(),
  );
  const asked = injectAsked(
    () => (hasSearched() ? released().map(({ id }) => getSop(id)) : undefined),
    { renewed: versions },
  );
  const wholes = computed(() => {
    const answers = asked.data() ?? [];
    const sops = answers.map(({ sop_preview, parts }) => sop_preview && toSop(parts, sop_preview));
    return new Map(sops.filter(isSop).map((sop) => [sop.id, sop]));
  });
  return {
    isWaiting: asked.isWaiting,
    of: (id: string): Sop | undefined => library.wholeOf(id) ?? wholes().get(id),
  };
}
