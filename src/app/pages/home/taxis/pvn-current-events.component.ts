import { Component, computed, inject, signal } from '@angular/core';
import { BoxesListService } from '../../../areas/boxes/boxes-list-service';
import { PvnSettingsService } from '../../../areas/taxis/pvn-settings-service';
import { getBoxEvents, injectToldByTaxis } from '../../../areas/taxis/taxi-commands';
import { IconComponent } from '../../../controls/icon/icon.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { Converters } from '../../../core/format/converters';
import { LabelPipe } from '../../../core/format/label.pipe';

/** The last week may hold dozens, and other tiles stand below. */
const pageSize = 5;

/** What happened at the boxes of all taxis, newest first. */
@Component({
  selector: 'app-pvn-current-events',
  imports: [IconComponent, LabelPipe, NoAnswerComponent],
  templateUrl: './pvn-current-events.component.html',
  styleUrls: ['./tile.css', './pvn-current-events.component.css'],
})
export class PvnCurrentEventsComponent {
  private readonly converters = inject(Converters);
  private readonly boxes = inject(BoxesListService);
  private readonly taxis = inject(PvnSettingsService);

  private readonly events = computed(() => this.boxes.last_boxes_events ?? []);
  protected readonly told = injectToldByTaxis(
    () => this.boxes.last_boxes_events !== undefined,
    getBoxEvents,
  );
  private readonly size = signal(pageSize);
  protected readonly rows = computed(() =>
    this.events()
      .slice(0, this.size())
      .map(({ taxi_id, box_event_id, box_number, timestamp, label }) => ({
        id: `${taxi_id} ${box_event_id}`,
        box_number,
        // Other taxis have the same numbers.
        taxi: this.taxis.getTaxiNameByTaxiId(taxi_id) ?? taxi_id,
        label,
        time: timestamp && this.converters.calcDateTime(timestamp, 'shortdateshorttime'),
      })),
  );
  protected readonly more = computed(() => this.events().length - this.rows().length);

  protected showMore(): void {
    this.size.update((size) => size + 4 * pageSize);
  }
}
