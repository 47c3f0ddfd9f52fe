/**
 * The drawings of all icons. They weigh more than the app's own code on the first page, so they come
 * after it, in a file of their own.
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
