/** What is entered in a section of a page, which can be closed while the page stays. */
import { DestroyRef, inject, Injectable } from '@angular/core';
import { CanDeactiveService, type OpenDraft } from './can-deactive-service';

/** Each section provides its own. */
@Injectable()
export class SectionEntries {
  readonly drafts = new Set<OpenDraft>();
}

/** Stands in the one register until its component ends, and in the list of the section around it. */
export function registerEntries(draft: OpenDraft): void {
  const end = inject(DestroyRef);
  end.onDestroy(inject(CanDeactiveService).add(draft));
  const section = inject(SectionEntries, { optional: true });
  if (!section) return;
  section.drafts.add(draft);
  end.onDestroy(() => section.drafts.delete(draft));
}
