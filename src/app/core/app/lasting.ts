import { effect, signal, untracked, type Signal } from '@angular/core';

/** True once a state has held for so many milliseconds, false as soon as it ends. */
export function lasting(state: () => boolean, milliseconds: number): Signal<boolean> {
  const hasLasted = signal(false);
  effect((onCleanup) => {
    if (!state()) return untracked(() => hasLasted.set(false));
    const timer = setTimeout(() => hasLasted.set(true), milliseconds);
    onCleanup(() => clearTimeout(timer));
  });
  return hasLasted.asReadonly();
}
