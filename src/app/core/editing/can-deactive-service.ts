/**
 * The app's single register of entries that are not saved. Whatever would lose them asks it first:
 * another page, view or farm, a logout, and the end of the window.
 */
import type { Services } from '../../services';
import { answerOf } from '../window/dialogs';
import { OpenWindows } from '../window/open-windows';

export type LeaveCallback = () => Promise<boolean>;

export interface OpenDraft {
  hasChanges(): boolean;
  /** They are being sent: whoever leaves does not lose them, and hears later whether that has failed. */
  isOnItsWay?(): boolean;
  /** Gives the entries up. */
  drop(): void;
}

type Needs = Pick<Services, 'config' | 'platform' | 'storage'>;

export class CanDeactiveService {
  private readonly drafts = new Set<OpenDraft>();
  private has_change = false;
  private has_change_callback?: LeaveCallback;
  private services!: Needs;
  /** The question that is open. Whoever goes on pressing is not asked twice. */
  private question?: Promise<boolean>;
  private windows!: OpenWindows;

  initClasses(services: Needs): void {
    this.services = services;
    const { platform, storage } = services;
    platform.device.askBeforeUnload(() => this.hasChange());
    this.windows = new OpenWindows(storage, () => this.hasChange() && !this.isDemo());
  }

  /** It goes on whoever logs out elsewhere, and ends in its own window alone. */
  private isDemo(): boolean {
    return this.services.config.is_demo_version();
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
    return this.has_change || [...this.drafts].some((draft) => draft.hasChanges());
  }

  /** Yields false when the user wants to stay with his entries. One question speaks for all. */
  async callbackPage(): Promise<boolean> {
    if (!(this.has_change_callback ? await this.has_change_callback() : await this.mayDrop())) {
      return false;
    }
    this.forget();
    return true;
  }

  canDeactivate(): Promise<boolean> {
    return this.callbackPage();
  }

  /** A logout is one for all windows of this browser. */
  async canLogOut(): Promise<boolean> {
    if (this.isDemo() || !(await this.windows.ask())) return this.callbackPage();
    if (!(await this.ask('unsaved_elsewhere'))) return false;
    this.forget();
    return true;
  }

  /** For the end of a part of the page: only these entries are lost with it. */
  async mayDrop(drafts: Iterable<OpenDraft> = this.drafts): Promise<boolean> {
    const open = [...drafts].filter((draft) => draft.hasChanges());
    const areOnTheirWay = open.every((draft) => draft.isOnItsWay?.());
    const question = areOnTheirWay ? 'save_on_its_way' : 'unsaved_changes';
    if (open.length > 0 && !(await this.ask(question))) return false;
    for (const draft of open) draft.drop();
    return true;
  }

  /** The entries are lost, whatever their user says. */
  forget(): void {
    this.setChange(false);
    // A logout also takes the question away, and nobody answers it.
    this.question = undefined;
    for (const draft of this.drafts) draft.drop();
  }

  private ask(
    content: 'unsaved_changes' | 'unsaved_elsewhere' | 'save_on_its_way',
  ): Promise<boolean> {
    const destroys = content !== 'save_on_its_way';
    this.question ??= answerOf(this.services.config, {
      type: 'text_dialog',
      header: 'caution',
      content,
      cancel_button: 'cancel',
      ok_button: destroys ? 'discard_changes' : 'continue',
      destroys,
    })
      .then((discard) => discard !== undefined)
      .finally(() => (this.question = undefined));
    return this.question;
  }
}
