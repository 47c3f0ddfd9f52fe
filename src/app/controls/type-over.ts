/**
 * Gives the focus to where somebody begins, as the Tab key does: what he types takes the place of what a field
 * holds. Behind a 1 his 30 would be 130.
 */
export function typeOver(target: Element | null | undefined, options?: FocusOptions): void {
  if (!(target instanceof HTMLElement)) return;
  target.focus(options);
  if (target instanceof HTMLInputElement) target.select();
}
