import { Component, computed, input, signal } from '@angular/core';
import type { Sop } from '../../../areas/instructions/sop-records';
import { InputComponent } from '../../../controls/input/input.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import { findIn } from './source';

/** The document itself, for developers. */
@Component({
  selector: 'app-sop-source',
  imports: [InputComponent, LabelPipe],
  template: `
    <app-input
      [show_search]="true"
      [times]="true"
      [placeholder]="'search' | label"
      [input]="sop_search()"
      (output)="sop_search.set(String($event.value))"
    />
    <div class="json" tabindex="0">
      @for (piece of getSOPAsJSON(); track $index) {
        <span [class.found]="piece.isFound">{{ piece.text }}</span>
      }
    </div>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: var(--space-8);
      min-width: 0;
      min-height: 0;
      padding: var(--space-16) 0;
    }
    .json {
      flex: 1;
      overflow: auto;
      font-size: var(--size-small);
      white-space: pre;
    }
    .found {
      background: #5ea7eb;
    }
  `,
})
export class SopSourceComponent {
  readonly sop = input.required<Sop>();

  protected readonly String = String;
  protected readonly sop_search = signal('');
  protected readonly getSOPAsJSON = computed(() =>
    findIn(JSON.stringify(this.sop(), undefined, 5), this.sop_search()),
  );
}
