import { Component, input, output } from '@angular/core';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import { placeIn } from './writing';

/**
 * Which of its list something is, counted from 1. Another figure swaps the two. The arrows beside it, and
 * those of the keyboard, move it on by one.
 */
@Component({
  selector: 'app-sop-place',
  imports: [IconButtonComponent, LabelPipe],
  template: `
    <button
      type="button"
      class="button bare"
      appIconButton="ascending"
      [text]="('move_up' | label) + ': ' + name()"
      [attr.aria-disabled]="at() === 0"
      (click)="move(at() - 1)"
    ></button>
    <input
      #field
      inputmode="numeric"
      autocomplete="off"
      [attr.aria-label]="'place_of' | label: name()"
      [value]="at() + 1"
      [disabled]="of() < 2"
      (focus)="field.select()"
      (change)="enter(field)"
      (keydown.arrowUp)="$event.preventDefault(); move(at() - 1)"
      (keydown.arrowDown)="$event.preventDefault(); move(at() + 1)"
    />
    <span>/ {{ of() }}</span>
    <button
      type="button"
      class="button bare"
      appIconButton="descending"
      [text]="('move_down' | label) + ': ' + name()"
      [attr.aria-disabled]="at() === of() - 1"
      (click)="move(at() + 1)"
    ></button>
  `,
  styleUrl: './place.component.css',
})
export class SopPlaceComponent {
  /** From 0. */
  readonly at = input.required<number>();
  readonly of = input.required<number>();
  /** Of what is moved, for readers of the screen. */
  readonly name = input.required<string>();
  readonly moved = output<number>();

  protected move(to: number): void {
    if (to >= 0 && to < this.of() && to !== this.at()) this.moved.emit(to);
  }

  protected enter(field: HTMLInputElement): void {
    const to = placeIn(field.value, this.of());
    field.value = String(this.at() + 1);
    // By then whoever goes on with Tab has come to the next field.
    if (to !== undefined) setTimeout(() => this.move(to));
  }
}
