/** What a dialog needs in which a phone edits one row of a table. */
import type { Draft } from '../../core/editing/draft';
import { once } from '../../core/editing/once';
import { registerEntries } from '../../core/editing/section-entries';

export interface RowDialog<Row extends object | undefined> {
  /** Of the list behind the dialog, which stays on what was entered. */
  readonly draft: Pick<Draft<Row>, 'drop' | 'hasChanges' | 'value'>;
  /** Gives whether everything is saved. */
  readonly save: () => Promise<boolean>;
}

/** Gives the save of the dialog: it ends once everything is saved. Whoever leaves it is asked. */
export function injectRowSave<Row extends object | undefined>(
  request: () => RowDialog<Row>,
  fault: () => unknown,
  end: (row: Row) => void,
): () => Promise<void> {
  registerEntries({
    hasChanges: () => request().draft.hasChanges(),
    drop: () => request().draft.drop(),
  });
  return once(async () => {
    if (fault() || !(await request().save())) return;
    end(request().draft.value());
  });
}
