import {
  afterNextRender,
  Component,
  ElementRef,
  inject,
  input,
  linkedSignal,
  output,
} from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { LabelPipe } from '../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../core/window/dialogs';
import { lightColors } from './light-colors';

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    /** Colours are written as "#CCE5FF". */
    color_picker: Dialog<
      Omit<Words, 'content'> & { selected_color?: string },
      { selected_color?: string }
    >;
  }
}

/** The dialog "color_picker": one of nine light colours. */
@Component({
  selector: 'app-color-picker-dialog',
  imports: [DialogButtonsComponent, LabelPipe],
  template: `
    @if (settings().header; as header) {
      <h2>{{ header | label }}</h2>
    }
    <div class="scroll" role="radiogroup" [attr.aria-label]="'color' | label">
      @for (color of colors; track color[0]) {
        <input
          type="radio"
          name="color"
          [attr.aria-label]="color[1] | label"
          [style.--tile]="color[0]"
          [checked]="color[0] === selected_color()"
          (change)="selected_color.set(color[0])"
        />
      }
    </div>
    <app-dialog-buttons
      [cancel]="settings().cancel_button ?? 'cancel'"
      [ok]="settings().ok_button ?? 'ok'"
      (cancelled)="close.emit(undefined)"
      (confirmed)="close.emit({ selected_color: selected_color() })"
    />
  `,
  styleUrl: './color-picker-dialog.component.css',
  host: { class: 'dialog' },
})
export class ColorPickerDialogComponent implements ModalBody<'color_picker'> {
  readonly settings = input.required<ModalRequest<'color_picker'>>();
  readonly close = output<{ selected_color?: string } | undefined>();

  protected readonly colors = [...lightColors];
  protected readonly selected_color = linkedSignal(() => this.settings().selected_color);

  constructor() {
    const { nativeElement: element } = inject<ElementRef<HTMLElement>>(ElementRef);
    // Arrow keys go on from the colour that is chosen.
    afterNextRender(() => element.querySelector<HTMLElement>('input:checked')?.focus());
  }
}
