import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  Component,
  type ElementRef,
  input,
  type TemplateRef,
  viewChild,
} from '@angular/core';

let cards = 0;

/** The card on which a piece of a page lies over the page. Its title names it. */
@Component({
  selector: 'app-modal-template',
  imports: [NgTemplateOutlet],
  template: `
    <div class="veil">
      <section #card role="dialog" aria-modal="true" tabindex="-1" class="panel">
        <ng-container [ngTemplateOutlet]="modal()" />
      </section>
    </div>
  `,
  styles: `
    .panel {
      display: flex;
      flex-direction: column;
      width: auto;
    }
  `,
})
export class ModalTemplateComponent {
  readonly modal = input.required<TemplateRef<unknown>>();

  private readonly card = viewChild.required<ElementRef<HTMLElement>>('card');

  constructor() {
    afterNextRender(() => {
      const card = this.card().nativeElement;
      const title = card.querySelector('h1, h2');
      if (!title) return;
      title.id ||= `card-title-${++cards}`;
      card.setAttribute('aria-labelledby', title.id);
    });
  }
}
