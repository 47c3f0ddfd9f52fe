import { computed, signal } from '@angular/core';

/** The rows that somebody has ticked. Those that others take away meanwhile are kept, to be named. */
export class Ticks<Row> {
  /** By key, as they stood when they were ticked. */
  private readonly ticked = signal<ReadonlyMap<string, Row>>(new Map());

  readonly chosen = computed(() => this.rows().filter((row) => this.has(row)));
  readonly gone = computed((): readonly Row[] => {
    const present = new Set(this.rows().map(this.keyOf));
    return [...this.ticked()].flatMap(([key, row]) => (present.has(key) ? [] : row));
  });

  constructor(
    private readonly rows: () => readonly Row[],
    private readonly keyOf: (row: Row) => string,
  ) {}

  has(row: Row): boolean {
    return this.ticked().has(this.keyOf(row));
  }

  turn(row: Row): void {
    this.set(
      this.has(row)
        ? [...this.ticked().values()].filter((other) => this.keyOf(other) !== this.keyOf(row))
        : [...this.ticked().values(), row],
    );
  }

  add(rows: readonly Row[]): void {
    this.set([...this.ticked().values(), ...rows]);
  }

  set(rows: readonly Row[]): void {
    this.ticked.set(new Map(rows.map((row) => [this.keyOf(row), row])));
  }
}
