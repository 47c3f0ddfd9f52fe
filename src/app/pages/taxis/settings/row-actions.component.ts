import { Component, computed, inject, output } from '@angular/core';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import { isSet } from '../../../core/values';

/** The pen and the bin of a row, far enough apart for a thumb. The demo deletes nothing. */
@Component({
  selector: 'app-row-actions',
  imports: [IconButtonComponent, LabelPipe],
  template: `
    <button
      type="button"
      class="button"
      appIconButton="edit"
      label="edit"
      (click)="edited.emit()"
    ></button>
    <button
      type="button"
      class="button delete"
      appIconButton="trash"
      label="delete"
      [why]="isDemo() ? ('demo_saves_nothing' | label) : undefined"
      [disabled]="isDemo()"
      (click)="delete($event)"
    ></button>
  `,
  styles: `
    :host {
      display: flex;
      gap: var(--space-16);
    }
  `,
})
export class RowActionsComponent {
  readonly edited = output();
  readonly deleted = output();

  private readonly config = inject(Config);
  protected readonly isDemo = computed(() => isSet(this.config.is_demo_version()));

  /** By the second press of a double one, the next row may stand there. */
  protected delete({ detail }: MouseEvent): void {
    if (detail < 2) this.deleted.emit();
  }
}
