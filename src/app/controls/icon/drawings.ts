/**
 * Fetches the named icons while the app starts. The first page does not wait for them: a package's
 * file is never divided, and with one icon of it those of all pages would come.
 */
import { signal } from '@angular/core';
import type { icons, IconName } from './icons';

export const drawings = signal<Partial<typeof icons>>({});

function fetchDrawings(): void {
  import('./icons').then(
    ({ icons }) => drawings.set(icons),
    () => setTimeout(fetchDrawings, 3000),
  );
}
fetchDrawings();

/** Names that come with data may be any text. */
export function isIconName(name: string | undefined): name is IconName {
  return name !== undefined && Object.hasOwn(drawings(), name);
}
