import { Component, computed, inject, input } from '@angular/core';
import { IconComponent } from '../../../controls/icon/icon.component';
import { Converters } from '../../../core/format/converters';
import { LabelPipe } from '../../../core/format/label.pipe';
import { LifeIdService } from '../../../core/format/life-id-service';
import { textOf } from '../../../widgets/table-header/columns';
import { calfColumns } from '../columns/calf-columns';
import { Stations } from '../list/stations';
import type { CalfRow } from './calf-row';
import { boxOf } from './cell-boxes';

/** One value of a calf, to be read. */
@Component({
  selector: 'app-calf-cell',
  imports: [IconComponent, LabelPipe],
  template: `
    @switch (column()) {
      @case ('CALF_number') {
        <strong>{{ calf().CALF_number }}</strong>
        @if (calf().feeder_state === 'OFFLINE') {
          <app-icon class="state" name="offline" [label]="'offline' | label" />
        } @else if (stations.has(calf())) {
          <app-icon class="state" name="bottle" [label]="'in_station' | label" />
        }
      }
      @case ('CALF_lom') {
        @if (calf().CALF_lom; as tag) {
          <span class="tag">{{ lifeIds.displayLifeId(tag) }}</span>
        } @else {
          <span class="tag missing" aria-hidden="true">{{ lifeIds.displayLifeIdDummy() }}</span>
        }
      }
      @default {
        @if (box(); as box) {
          <span class="box" [class]="box.kind">
            @if (box.icon; as icon) {
              <app-icon [name]="icon" />
            }
            {{ box.text }}
          </span>
        } @else {
          {{ text() }}
        }
      }
    }
  `,
  styleUrl: './calf-cell.css',
  styles: `
    /* Alone in its cell, which says whether it has figures. */
    :host {
      display: block;
      padding-inline-end: var(--figures-end, 0);
      text-align: var(--figures-align, inherit);
    }
  `,
})
export class CalfCellComponent {
  readonly calf = input.required<CalfRow>();
  readonly column = input.required<string>();

  private readonly converters = inject(Converters);
  protected readonly lifeIds = inject(LifeIdService);
  protected readonly stations = inject(Stations);

  protected readonly box = computed(() => boxOf(this.calf(), this.column(), this.converters));
  protected readonly text = computed(() => {
    const column = calfColumns.get(this.column());
    return column && textOf(this.calf(), column, this.converters);
  });
}
