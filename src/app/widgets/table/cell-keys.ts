/** Where the left and right keys lead in a row of cells. */

type Turn = 1 | -1;

const turns: Partial<Record<string, Turn>> = { ArrowRight: 1, ArrowLeft: -1 };

/**
 * The cell that a key leads to. Where the cells end it is the way to turn the columns; nothing for
 * other keys, and in fields, where these keys move the caret.
 */
export function nextCell({ key, target }: KeyboardEvent): HTMLElement | Turn | undefined {
  const turn = turns[key];
  if (!turn || !(target instanceof HTMLElement) || !target.role) return undefined;
  const row = target.closest<HTMLElement>('[role=row]');
  const cells = cellsOf(row);
  const place = cells.indexOf(target) + turn;
  return target === row && turn < 0 ? undefined : (cells[place] ?? turn);
}

export const cellsOf = (row: HTMLElement | null): HTMLElement[] =>
  row ? [...row.querySelectorAll<HTMLElement>(':scope > [role][tabindex]')] : [];
