/** The app's single register of entries that are not saved: whoever leaves a page asks it first. */
import type { Services } from '../../services';

export type LeaveCallback = () => Promise<boolean>;

export interface OpenDraft {
  hasChanges(): boolean;
  /** Gives the entries up. */
  drop(): void;
}

export class CanDeactiveService {
  private readonly drafts = new Set<OpenDraft>();
  private has_change = false;
  private has_change_callback?: LeaveCallback;
  private config?: Pick<Services['config'], 'openModal'>;

  initClasses({ config }: Pick<Services, 'config'>): void {
    this.config = config;
  }

  /** Gives what takes it out again. */
  add(draft: OpenDraft): () => void {
    this.drafts.add(draft);
    return () => this.drafts.delete(draft);
  }

  /** For a page with a question of its own. It replaces that of any other page. */
  setChange(flag: boolean, callback?: LeaveCallback): void {
    this.has_change = flag;
    this.has_change_callback = flag ? callback : undefined;
  }

  hasChange(): boolean {
    return this.has_change || this.openDrafts().length > 0;
  }

  /** Yields false when the user wants to stay with his edit. One question speaks for all drafts. */
  async callbackPage(): Promise<boolean> {
    const drafts = this.openDrafts();
    const ask = this.has_change_callback ?? (drafts.length > 0 ? this.mayDiscard : undefined);
    if (!ask) return true;
    const leave = await ask();
    if (!leave) return false;
    this.setChange(false);
    for (const draft of drafts) draft.drop();
    return true;
  }

  canDeactivate(): Promise<boolean> {
    return this.callbackPage();
  }

  private openDrafts(): OpenDraft[] {
    return [...this.drafts].filter((draft) => draft.hasChanges());
  }

  private readonly mayDiscard = () =>
    new Promise<boolean>((resolve) => {
      this.config?.openModal({
        type: 'text_dialog',
        header: 'caution',
        content: 'unsaved_changes',
        cancel_button: 'cancel',
        ok_button: 'discard_changes',
        destroys: true,
        callback: (discard) => resolve(discard !== undefined),
      });
    });
}
