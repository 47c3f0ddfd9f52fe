import { Component, computed, inject, output } from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { Converters } from '../../core/format/converters';
import { LabelPipe } from '../../core/format/label.pipe';
import { readHelp } from './help-document';
import { HelpItemComponent } from './help-item.component';
import { HelpService } from './help-service';

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    'app-help-component': Dialog;
  }
}

/** The dialog "app-help-component": the help of the screen from which it was opened. */
@Component({
  selector: 'app-help-component',
  imports: [DialogButtonsComponent, HelpItemComponent, LabelPipe],
  template: `
    <h2>{{ 'page_manual' | label }}</h2>
    <!-- In the tab order, so that the keyboard can scroll it. -->
    <div class="scroll" tabindex="0">
      @for (item of items(); track $index) {
        <app-help-item [item]="item" />
      }
    </div>
    <app-dialog-buttons cancel="close" (cancelled)="close.emit(undefined)" />
  `,
  styles: `
    .scroll {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--space-12);
      padding: 0 var(--space-16) var(--space-24);
    }
  `,
  host: { class: 'dialog' },
})
export class HelpComponentComponent {
  readonly close = output<undefined>();

  private readonly converters = inject(Converters);
  /** Stays the same when a screen below names another one. */
  private readonly document = inject(HelpService).getHelpComponents();
  protected readonly items = computed(() =>
    readHelp(this.document, (labels) => this.converters.getBrevantLabel(labels)),
  );
}
