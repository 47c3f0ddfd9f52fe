import { Component, computed, inject, input } from '@angular/core';
import { Converters } from '../../../core/format/converters';
import { LifeIdService } from '../../../core/format/life-id-service';
import { textOf } from '../../../widgets/table-header/columns';
import { boxColumns, type BoxColumn } from '../columns/box-columns';
import type { BoxRow } from './box-row';

/** Those whose cells are more than a text: ear tags, and the milk of a day. */
export const cellColumns = [
  'earmarks',
  'amount_consumed',
  'amount_consumed_yesterday',
] as const satisfies readonly BoxColumn[];

/** One value of a box, to be read. */
@Component({
  selector: 'app-box-cell',
  template: `
    @if (column() === 'earmarks') {
      @for (lifeId of box().life_ids; track lifeId) {
        <div class="tag">{{ lifeIds.displayLifeId(lifeId) }}</div>
      }
    } @else if (milk(); as milk) {
      <div class="milk" [class.small]="isSmall()">
        @if (isSmall()) {
          <span>{{ milk.consumed }}</span>
          <span class="due">{{ milk.due }}</span>
        } @else {
          {{ milk.consumed }}{{ milk.due && milk.between + milk.due }}
        }
      </div>
      <div class="bar">
        <div class="drunk" [style.width.%]="milk.bar.width_green"></div>
        <div class="given" [style.width.%]="milk.bar.width_yellow"></div>
        <div class="open" [style.width.%]="milk.bar.width_grey"></div>
        <div class="left" [style.width.%]="milk.bar.width_red"></div>
      </div>
    } @else {
      {{ text() }}
    }
  `,
  styles: `
    /* Alone in its cell, which says whether it has figures. */
    :host {
      display: block;
      padding-inline-end: var(--figures-end, 0);
      text-align: var(--figures-align, inherit);
    }
    /* The number that names the row. */
    :host(.name) {
      font-weight: 600;
    }
    .tag,
    .milk {
      white-space: nowrap;
    }
    .milk.small {
      display: grid;
      justify-content: center;
      line-height: 1.125;
    }
    .due {
      border-top: 1px solid var(--line-strong);
    }
    .bar {
      display: flex;
      align-items: end;
      height: 8px;
      margin-inline: var(--space-8);
    }
    .small + .bar {
      margin: 2px var(--space-4) 0;
    }
    .bar div {
      height: 5px;
    }
    .bar div:first-child {
      border-radius: var(--radius-small) 0 0 var(--radius-small);
    }
    .drunk {
      background: #307d62;
    }
    .given {
      background: repeating-linear-gradient(45deg, #307d62 0 4px, #ffc107 4px 8px);
    }
    .open {
      background: #ffc107;
    }
    /* Thicker than the others, so that it is seen without colours. */
    .bar .left {
      height: 8px;
      background: #e30613;
    }
    @media (forced-colors: active) {
      .bar div {
        forced-color-adjust: none;
      }
    }
  `,
  host: { '[class.name]': 'column() === "box_number"' },
})
export class BoxCellComponent {
  readonly box = input.required<BoxRow>();
  readonly column = input.required<BoxColumn>();
  /** The amounts stand one above the other. */
  readonly isSmall = input(false);

  protected readonly lifeIds = inject(LifeIdService);
  private readonly converters = inject(Converters);

  protected readonly text = computed(() => {
    const column = boxColumns.get(this.column());
    const isBar = this.column().startsWith('amount_consumed');
    return column && !isBar ? textOf(this.box(), column, this.converters) : '';
  });
  protected readonly milk = computed(() => {
    const isToday = this.column() === 'amount_consumed';
    const { today, yesterday } = this.box();
    const bar = isToday ? today : this.column() === 'amount_consumed_yesterday' && yesterday;
    if (!bar) return undefined;
    const consumed = this.write(bar.consumed);
    const due = consumed && this.write(bar.amount_target);
    // Today's sum is still growing towards what is due.
    return { bar, consumed, due, between: isToday ? ' /' : ' / ' };
  });

  /** An amount that the taxi has not told is none. */
  private write(amount: number | undefined): string {
    const { converters } = this;
    const value = converters.measures.milk.shown(amount);
    return converters.writeDecimals(converters.numberToFloatStr(value));
  }
}
