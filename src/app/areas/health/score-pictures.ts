/** The pictures of answers, which must be there in a barn without a connection. */
import { signal } from '@angular/core';
import { healthScoreGroups } from './score-groups';

export const pictureOf = (img: string) => `assets/imgs/healthscorer/${img}`;

/** Held for as long as the app runs: the browser shows these again without asking the server. */
const held = new Map<string, HTMLImageElement>();
const there = signal<ReadonlySet<string>>(new Set());

/** Answers whose picture has not come show their words. */
export const hasPicture = (img: string) => there().has(img);

/** Fetches those that are missing. */
export function fetchPictures(): void {
  const names = healthScoreGroups.flatMap(({ level }) => level.map(({ img }) => img));
  for (const img of names.filter((name) => name && !held.has(name))) {
    const picture = new Image();
    held.set(img, picture);
    picture.onload = () => there.update((names) => new Set(names).add(img));
    // The next check tries again.
    picture.onerror = () => held.delete(img);
    picture.src = pictureOf(img);
  }
}
