import { Component, computed, effect, inject, input, signal } from '@angular/core';
import { remainingTime } from '../../../areas/taxis/process-records';
import { PvnProcessService } from '../../../areas/taxis/process-service';
import { getProcesses, injectToldByTaxis } from '../../../areas/taxis/taxi-commands';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { Converters } from '../../../core/format/converters';
import { LabelPipe } from '../../../core/format/label.pipe';
import { PvnSelectionComponent } from './pvn-selection.component';
import { injectShownTaxi } from './shown-taxi';
import { workNames } from './work-names';

/** What a taxi does now, and above all how long it still takes. */
@Component({
  selector: 'app-pvn-current-tasks',
  imports: [LabelPipe, NoAnswerComponent, PvnSelectionComponent],
  templateUrl: './pvn-current-tasks.component.html',
  styleUrls: ['./tile.css', './pvn-current-tasks.component.css'],
})
export class PvnCurrentTasksComponent {
  readonly taxi_selection_type = input('');

  protected readonly converters = inject(Converters);
  private readonly processes = inject(PvnProcessService);
  protected readonly shown = injectShownTaxi(this.taxi_selection_type);

  protected readonly told = injectToldByTaxis(
    () => this.processes.hasToldOf(this.shown.taxi() ?? {}),
    getProcesses,
    () => this.shown.taxi()?.velmora,
  );
  protected readonly process = computed(() =>
    this.processes.getCurrentProcess(this.shown.taxi()?.taxi_id),
  );
  /** Nobody needs to be told of feeding: who feeds stands beside the taxi. */
  protected readonly work = computed(() => {
    const type = this.process()?.type;
    return type && type !== 'Fuettern' ? workNames[type] : undefined;
  });

  private readonly now = signal(Date.now());
  private readonly seconds = computed(() => {
    const process = this.process();
    return process && remainingTime(process, this.now());
  });
  protected readonly timeLeft = computed(() => {
    const seconds = this.seconds();
    return typeof seconds === 'number' && seconds > 0
      ? this.converters.secondsToTime(seconds)
      : seconds || '';
  });

  constructor() {
    // Each second, as long as time passes and somebody looks: a page out of view gets no frames.
    effect((onCleanup) => {
      const process = this.process();
      this.now();
      if (!process || typeof this.seconds() !== 'number' || !this.seconds()) return;
      let frame = 0;
      const untilNext = 1000 - ((Date.now() - process.as_of) % 1000);
      const timer = setTimeout(() => {
        frame = requestAnimationFrame(() => this.now.set(Date.now()));
      }, untilNext);
      onCleanup(() => {
        clearTimeout(timer);
        cancelAnimationFrame(frame);
      });
    });
  }
}
