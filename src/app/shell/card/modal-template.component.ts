import { NgTemplateOutlet } from '@angular/common';
import { Component, input, type TemplateRef } from '@angular/core';

/** The card on which a piece of a page lies over the page. */
@Component({
  selector: 'app-modal-template',
  imports: [NgTemplateOutlet],
  template: `
    <div class="veil">
      <section role="dialog" aria-modal="true" tabindex="-1" class="panel">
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
}
