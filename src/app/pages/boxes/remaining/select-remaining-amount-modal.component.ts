import { Component, computed, ElementRef, inject, input, output, signal } from '@angular/core';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import type { ModalBody, ModalRequest } from '../../../core/window/dialogs';
import { Converters } from '../../../core/format/converters';

declare module '../../../core/window/dialogs' {
  interface DialogTypes {
    /** `name` tells the box from those of other taxis. */
    select_remaining_amount_modal: Dialog<{ name: string }, number>;
  }
}

/** ml. As many as fit under a thumb. */
const amounts = [500, 1000, 2000, 3000, 4000, 5000, 10_000, 15_000, 20_000, 25_000, 30_000];

/** How much milk was left in a box, put together from a few amounts. Gives ml. */
@Component({
  selector: 'app-select-remaining-amount-modal',
  imports: [DialogButtonsComponent, IconComponent],
  template: `
    <h2>{{ settings().name }}</h2>
    <div class="amounts">
      <output>{{ milk.text(calculated_amount()) }}</output>
      <button type="button" class="none" (click)="close.emit(0)">{{ milk.text(0) }}</button>
      @for (amount of amounts; track amount) {
        @let isChosen = chosen().includes(amount);
        <button
          type="button"
          [attr.aria-pressed]="isChosen"
          (click)="selectAmount(amount)"
          (keydown.enter)="enter($event, isChosen)"
        >
          {{ milk.text(amount) }}
          @if (isChosen) {
            <app-icon name="check" />
          }
        </button>
      }
    </div>
    <app-dialog-buttons
      ok="ok"
      (cancelled)="close.emit(undefined)"
      (confirmed)="close.emit(calculated_amount())"
    />
  `,
  styles: `
    /* So all amounts are in view on a phone. */
    h2 {
      padding-block: var(--space-12);
    }
    .amounts {
      display: flex;
      flex-direction: column;
      min-height: 0;
      overflow: auto;
    }
    output {
      position: sticky;
      top: 0;
      padding: var(--space-4);
      background: var(--accent-soft);
      font-size: var(--size-figure);
      line-height: 2rem;
      font-weight: 600;
      text-align: center;
    }
    button {
      display: flex;
      flex: none;
      align-items: center;
      justify-content: space-between;
      min-height: 44px;
      padding: 2px var(--space-16);
      border: 0;
      border-bottom: 1px solid var(--line);
      background: var(--card);
      font-weight: 600;
      cursor: pointer;
    }
    button:focus-visible {
      outline-offset: -3px;
    }
    button[aria-pressed='true'] {
      background: var(--accent-strong);
      color: var(--on-dark);
    }
    .none {
      background: var(--good-soft);
      color: var(--good-strong);
    }
  `,
  host: { class: 'dialog', '(keydown)': 'press($event)' },
})
export class SelectRemainingAmountModalComponent implements ModalBody<'select_remaining_amount_modal'> {
  readonly settings = input.required<ModalRequest<'select_remaining_amount_modal'>>();
  readonly close = output<number | undefined>();

  private readonly converters = inject(Converters);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly milk = this.converters.measures.milk;
  protected readonly amounts = amounts;
  protected readonly chosen = signal<readonly number[]>([]);
  protected readonly calculated_amount = computed(() =>
    this.chosen().reduce((sum, amount) => sum + amount, 0),
  );

  protected selectAmount(amount: number): void {
    this.chosen.update((chosen) =>
      chosen.includes(amount) ? chosen.filter((one) => one !== amount) : [...chosen, amount],
    );
  }

  /** Enter first takes an amount, as Space does, and then ends the entry. */
  protected enter(event: Event, isChosen: boolean): void {
    if (!isChosen) return;
    event.preventDefault();
    this.close.emit(this.calculated_amount());
  }

  protected press(event: KeyboardEvent): void {
    // Enter that is held opens one box, and does not say of all that follow that nothing was left.
    if (event.key === 'Enter' && event.repeat) event.preventDefault();
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (!step) return;
    const buttons = [...this.element.querySelectorAll('button')];
    buttons[buttons.findIndex((button) => button === event.target) + step]?.focus();
    // The list would scroll as well.
    event.preventDefault();
  }
}
