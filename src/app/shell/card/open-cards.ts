import { Injectable, signal, type TemplateRef } from '@angular/core';

/** The pieces of pages that lie over their page as a card, which the root screen draws. */
@Injectable({ providedIn: 'root' })
export class OpenCards {
  private readonly open = signal<readonly TemplateRef<unknown>[]>([]);
  readonly cards = this.open.asReadonly();

  add(card: TemplateRef<unknown>): void {
    this.open.update((cards) => [...cards, card]);
  }

  remove(card: TemplateRef<unknown>): void {
    this.open.update((cards) => cards.filter((other) => other !== card));
  }
}
