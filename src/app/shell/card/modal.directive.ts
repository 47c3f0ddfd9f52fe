import { DestroyRef, Directive, effect, inject, input, TemplateRef } from '@angular/core';
import { OpenCards } from './open-cards';

/**
 * Shows a piece of a page on a card over it while a condition holds:
 * `<section *modal="isOpen(); callback: closed; id: 'tags'">`. Only its page closes it.
 */
@Directive({ selector: '[modal]', exportAs: 'ModalDirective' })
export class ModalDirective {
  readonly modal = input.required<unknown>();
  /** Told that the card was closed: with false and the id. */
  readonly callback = input<(isOpen: false, id?: string) => void>(undefined, {
    alias: 'modalCallback',
  });
  readonly id = input<string>(undefined, { alias: 'modalId' });

  private readonly cards = inject(OpenCards);
  private readonly piece = inject<TemplateRef<unknown>>(TemplateRef);
  private isShown = false;

  constructor() {
    effect(() => {
      const isWanted = Boolean(this.modal());
      this.callback();
      this.id();
      if (isWanted) this.create();
      else this.destroyModal();
    });
    inject(DestroyRef).onDestroy(() => this.cards.remove(this.piece));
  }

  create(): void {
    if (this.isShown) return;
    this.isShown = true;
    this.cards.add(this.piece);
  }

  /** Also while the condition still holds: the card opens again once it was false. */
  destroyModal(): void {
    if (!this.isShown) return;
    this.isShown = false;
    this.cards.remove(this.piece);
    this.callback()?.(false, this.id());
  }
}
