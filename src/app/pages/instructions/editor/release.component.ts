import { Component, inject } from '@angular/core';
import { LabelPipe } from '../../../core/format/label.pipe';
import { WaitButtonComponent } from '../../../controls/waiting/wait-button.component';
import { Manuscript } from './manuscript';

/**
 * Gives what is written to the whole farm, or gives it up. Until then nobody else sees it. Another way
 * out can stand in it.
 */
@Component({
  selector: 'app-sop-release',
  imports: [LabelPipe, WaitButtonComponent],
  template: `
    @if (manuscript.isDraft()) {
      <button type="button" class="button danger" (click)="manuscript.discard()">
        {{ 'discard_changes' | label }}
      </button>
    }
    <p role="status">
      @if (!manuscript.isStored()) {
        <strong>{{ 'sop_not_stored' | label }}</strong>
      } @else if (manuscript.isDraft()) {
        <strong>{{ 'sop_is_draft' | label }}</strong>
      }
      <small>{{ 'sop_releases' | label }}</small>
    </p>
    <ng-content />
    <button type="button" class="button primary" appWait="saving" (click)="manuscript.save()">
      {{ 'save' | label }}
    </button>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: flex-end;
      gap: var(--space-8) var(--space-16);
    }
    p {
      flex: 1 1 12em;
      display: grid;
      text-align: end;
    }
    /* What is written needs the room more. */
    @media (width < 1024px) {
      :host(:not(.step)) > p {
        order: -1;
        flex-basis: 100%;
      }
      :host(:not(.step)) > button {
        flex: 1 1 auto;
      }
      :host(:not(.step)) strong + small {
        display: none;
      }
    }
    /* On a phone it is a page of its own. */
    :host(.step) {
      flex-flow: column;
      align-items: stretch;
      gap: var(--space-16);
    }
    :host(.step) > p {
      flex: none;
      margin-block: auto 0;
      text-align: center;
    }
  `,
})
export class SopReleaseComponent {
  protected readonly manuscript = inject(Manuscript);
}
