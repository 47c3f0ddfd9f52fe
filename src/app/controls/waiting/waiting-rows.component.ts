import { Component, computed, input } from '@angular/core';
import { LabelPipe } from '../../core/format/label.pipe';

/** Stands in for a list whose rows have not come yet, as high as they will be. */
@Component({
  selector: 'app-waiting-rows',
  imports: [LabelPipe],
  template: `
    <span class="unseen" role="status">{{ 'loading' | label }}</span>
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

  protected readonly places = computed(() => Array.from({ length: this.rows() }, (_, row) => row));
}
