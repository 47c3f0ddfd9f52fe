/** The app's single register of unsaved changes: whoever leaves a page asks it first. */
export type LeaveCallback = () => Promise<boolean>;

export class CanDeactiveService {
  private has_change = false;
  private has_change_callback?: LeaveCallback;

  /** A new registration replaces the previous one, whichever page made it. */
  setChange(flag: boolean, callback?: LeaveCallback): void {
    this.has_change = flag;
    this.has_change_callback = flag ? callback : undefined;
  }

  hasChange(): boolean {
    return this.has_change;
  }

  /** Yields false when the user wants to stay with his edit. */
  async callbackPage(): Promise<boolean> {
    if (!this.has_change_callback) return true;
    const leave = await this.has_change_callback();
    if (leave) this.setChange(false);
    return leave;
  }

  canDeactivate(): Promise<boolean> {
    return this.callbackPage();
  }
}
