import { Component, computed, inject, input } from '@angular/core';
import { Converters } from '../../core/format/converters';

/** Stands in for a list whose rows have not come yet, as high as they will be. */
@Component({
  selector: 'app-waiting-rows',
  template: `
    <span class="unseen" role="status">{{ converters.getLabel('loading') }}</span>
    @for (row of places(); track row) {
      <div class="row" aria-hidden="true">
        <i class="icon"></i>
        <span>
          <i></i>
          @if (lines() === 2) {
            <i class="facts"></i>
          }
        </span>
      </div>
    }
  `,
  styleUrl: './waiting-rows.component.css',
  host: { class: 'rows' },
})
export class WaitingRowsComponent {
  readonly rows = input(5);
  /** Of text in each row. */
  readonly lines = input<1 | 2>(2);

  protected readonly converters = inject(Converters);
  protected readonly places = computed(() => Array.from({ length: this.rows() }, (_, row) => row));
}
