import { Component, computed, inject, input, output, signal, viewChild } from '@angular/core';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { answerOf } from '../../core/window/dialogs';
import { injectSameRecord } from '../../core/editing/same-record';
import { Converters } from '../../core/format/converters';
import { markup } from '../../core/format/markup';
import { IconComponent } from '../icon/icon.component';
import { canRemove, removePoint, type Curve, type CurveRules } from './curve';
import type { CurveBeside } from './curve-chart';
import { CurveDrawingComponent } from './curve-drawing.component';
import { CurveTableComponent } from './curve-table.component';

/**
 * Shows a curve as a drawing and as a table, and lets one change it in either. It keeps nothing: the
 * page hands it the curve of its draft, in which that is one value, and hears what becomes of it. With
 * `class="apart"` both stand in the page's own grid, in its areas "drawing" and "table".
 */
@Component({
  selector: 'app-curve-editor',
  imports: [CurveDrawingComponent, CurveTableComponent, IconComponent, LabelPipe],
  template: `
    <div class="parts">
      <div class="drawing">
        <app-curve-drawing
          [curve]="curve()"
          [rules]="rules()"
          [name]="name()"
          [color]="color()"
          [height]="room()"
          [beside]="beside()"
          [isReadonly]="isReadonly() || isLocked()"
          (grabbed)="table().endEntry($event)"
          (dragged)="dragged.set($event)"
          (changed)="draw($event)"
          (picked)="askToRemove($event)"
        />
        @if (isLocked()) {
          <p class="note bad">
            <app-icon name="error" />
            {{ 'error_coordinates_text' | label: wrongPoint() }}
          </p>
        }
      </div>
      <app-curve-table
        [curve]="shown()"
        [rules]="rules()"
        [name]="name()"
        [id]="id()"
        [isReadonly]="isReadonly()"
        (changed)="changed.emit($event)"
        (removed)="removeRow($event)"
      />
    </div>
  `,
  styleUrl: './curve-editor.component.css',
})
export class CurveEditorComponent {
  readonly curve = input.required<Curve>();
  readonly rules = input.required<CurveRules>();
  readonly name = input.required<string>();
  readonly color = input('#3c85c9');
  /** At most; a low window shows it whole. */
  readonly height = input(320);
  readonly isReadonly = input(false);
  /** Other curves to compare it with. */
  readonly beside = input<readonly CurveBeside[]>([]);
  /** Tells curves apart: another one's fields are not those that somebody was typing in. */
  readonly id = input<unknown>();

  readonly changed = output<Curve>();

  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly sameRecord = injectSameRecord({ isLocal: true });
  protected readonly table = viewChild.required(CurveTableComponent);

  protected readonly room = computed(() =>
    Math.min(this.height(), Math.max(180, this.config.inner_height() - 170)),
  );
  protected readonly dragged = signal<Curve | undefined>(undefined);
  protected readonly shown = computed(() => this.dragged() ?? this.curve());
  /** Number of the point whose entry does not fit. */
  readonly wrongPoint = computed(() => this.table().wrongPoint());
  protected readonly isLocked = computed(() => this.table().isLocked());

  protected draw(curve: Curve): void {
    this.table().endEntry();
    this.changed.emit(curve);
  }

  protected async askToRemove(index: number): Promise<void> {
    const [point, { measure }] = [this.curve()[index], this.rules()];
    if (!point || !canRemove(this.curve(), index, this.rules())) return;
    const label = this.converters.getLabel.bind(this.converters);
    const name = `${label('day')} ${point.day} - ${measure.text(point.value)}`;
    const isThere = ({ day, value }: typeof point) => day === point.day && value === point.value;
    const isSame = this.sameRecord(name, () => [this.id(), this.curve().some(isThere)]);
    const isSure = await answerOf(this.config, {
      type: 'delete_dialog',
      header: 'delete_point_info',
      content_no_label: markup`<strong>${label('remove_point')}</strong><br>${name}`,
      ok_button: 'remove_point',
      cancel_button: 'abort',
    });
    if (isSure && (await isSame())) this.remove(this.curve().findIndex(isThere));
  }

  protected async removeRow(index: number): Promise<void> {
    if (this.rules().removesAtOnce) this.remove(index);
    else await this.askToRemove(index);
    this.table().focusNear(index);
  }

  private remove(index: number): void {
    if (index < 0) return;
    this.table().endEntry(index);
    this.changed.emit(removePoint(this.curve(), index, this.rules()));
  }
}
