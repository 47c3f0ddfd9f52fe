/** How the columns of a page are rearranged. */

/** The first column stays in its place, as the others move beside it. */
export function canMove(columns: readonly string[], index: number, up: boolean): boolean {
  return up ? index > 1 : index > 0 && index < columns.length - 1;
}

export function moveColumn(columns: readonly string[], index: number, up: boolean): string[] {
  const moved = [...columns];
  moved.splice(up ? index - 1 : index + 1, 0, ...moved.splice(index, 1));
  return moved;
}
