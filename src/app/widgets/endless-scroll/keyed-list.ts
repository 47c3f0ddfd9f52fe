/** A list whose rows are told apart by a field, or by their place where they have none. */
export class KeyedList<Row> {
  constructor(
    readonly rows: readonly Row[],
    private readonly field?: string,
  ) {}

  get length(): number {
    return this.rows.length;
  }

  keyAt(index: number): unknown {
    return this.keyOf(this.rows[index], index);
  }

  /** -1 for a key that is not in the list. */
  indexOf(key: unknown): number {
    return this.rows.findIndex((row, index) => this.keyOf(row, index) === key);
  }

  private keyOf(row: Row | undefined, index: number): unknown {
    const { field } = this;
    return (field && (row as Record<string, unknown> | undefined)?.[field]) ?? index;
  }
}
