import {
  afterNextRender,
  Component,
  ElementRef,
  inject,
  input,
  linkedSignal,
  output,
} from '@angular/core';
import type { SelectItem } from '../../core/app/dialogs';
import { Converters } from '../../core/format/converters';
import { IconComponent } from '../icon/icon.component';
import type { IconName } from '../icon/icons';

/** The rows of every select. The arrow keys go through them; Tab leaves them. */
@Component({
  selector: 'app-select-list',
  imports: [IconComponent],
  templateUrl: './select-list.component.html',
  styleUrl: './select-list.component.css',
  host: { '(keydown)': 'move($event)' },
})
export class SelectListComponent {
  readonly items = input.required<readonly SelectItem[]>();
  readonly isMarked = input.required<(item: SelectItem) => boolean>();
  readonly isBlocked = input((item: SelectItem) => Boolean(item.disabled));
  /** The texts of the rows are label keys. */
  readonly labels = input(false);
  readonly pick = output<SelectItem>();

  protected readonly converters = inject(Converters);
  /** The row that Tab comes to. */
  protected readonly current = linkedSignal(() =>
    Math.max(0, this.items().findIndex(this.isMarked())),
  );
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    // The list opens where the choice stands.
    afterNextRender(() => this.element.querySelector<HTMLElement>('[tabindex="0"]')?.focus());
  }

  protected iconOf(item: SelectItem): IconName | undefined {
    return item.icon as IconName | undefined;
  }

  protected move(event: KeyboardEvent): void {
    const rows = [...this.element.querySelectorAll('button')];
    const row = rows.findIndex((button) => button === document.activeElement);
    const target = { ArrowDown: row + 1, ArrowUp: row - 1, Home: 0, End: rows.length - 1 }[
      event.key
    ];
    if (target === undefined) return;
    event.preventDefault();
    rows[target]?.focus();
  }
}
