/** How the columns of a page are rearranged. */

/** The first columns, so many as are `fixed`, stay in their places: the others move beside them. */
export function canMove(
  columns: readonly string[],
  index: number,
  up: boolean,
  fixed: number,
): boolean {
  return up ? index > fixed : index >= fixed && index < columns.length - 1;
}

export function moveColumn(columns: readonly string[], index: number, up: boolean): string[] {
  const moved = [...columns];
  moved.splice(up ? index - 1 : index + 1, 0, ...moved.splice(index, 1));
  return moved;
}
