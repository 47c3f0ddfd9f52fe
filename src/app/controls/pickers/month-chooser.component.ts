import { Component, computed, inject, input, model } from '@angular/core';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { IconButtonComponent } from '../icon/icon-button.component';
import { stepMonth, type Month } from './calendar';

/** A month and a year, each to step through or to pick from a list. */
@Component({
  selector: 'app-month-chooser',
  imports: [IconButtonComponent, LabelPipe],
  templateUrl: './month-chooser.component.html',
  styleUrl: './month-chooser.component.css',
})
export class MonthChooserComponent {
  readonly shown = model.required<Month>();
  readonly years = input.required<readonly number[]>();
  readonly names = input.required<readonly string[]>();

  /** Its lists would cover the panel that they stand in. */
  protected readonly hasLists = !inject(Config).is_ios;
  protected readonly isFirstYear = computed(() => this.shown().year <= (this.years()[0] ?? 0));
  protected readonly isLastYear = computed(() => this.shown().year >= (this.years().at(-1) ?? 0));

  protected stepMonth(step: 1 | -1): void {
    this.shown.update((shown) => stepMonth(shown, step, this.years()));
  }

  protected previousYear(): void {
    if (!this.isFirstYear()) this.change({ year: this.shown().year - 1 });
  }

  protected nextYear(): void {
    if (!this.isLastYear()) this.change({ year: this.shown().year + 1 });
  }

  protected change(change: Partial<Month>): void {
    this.shown.update((shown) => ({ ...shown, ...change }));
  }
}
