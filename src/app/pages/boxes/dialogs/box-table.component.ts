import { Component, computed, inject, input } from '@angular/core';
import type { Box } from '../../../areas/boxes/box-records';
import { PvnSettingsService } from '../../../areas/taxis/pvn-settings-service';
import { LabelPipe } from '../../../core/format/label.pipe';
import { LifeIdService } from '../../../core/format/life-id-service';
import { activeTags } from '../edit/edit-box';

/** The boxes that are meant: what is in each of them now. */
@Component({
  selector: 'app-box-table',
  imports: [LabelPipe],
  template: `
    <table>
      <thead>
        <tr>
          <th>{{ 'box' | label }}</th>
          <th>{{ 'age_curve' | label }}</th>
          <th>{{ 'curve' | label }}</th>
          <th>{{ 'count' | label }}</th>
          <th>{{ 'buckets' | label }}</th>
          <th>{{ 'earmarkers' | label }}</th>
        </tr>
      </thead>
      @for (taxi of taxis(); track taxi) {
        <tbody>
          <!-- Two of them may both have a box 3. -->
          @if (selection.available_pvn().length > 1) {
            <tr class="taxi">
              <th colspan="6">{{ selection.getTaxiNameByTaxiId(taxi) ?? taxi }}</th>
            </tr>
          }
          @for (box of boxes(); track $index) {
            @if (box.taxi_id === taxi) {
              <tr>
                <th scope="row">{{ box.box_number }}</th>
                <td>{{ box.age }}</td>
                <td>{{ box.curve }}</td>
                <td>{{ box.number }}</td>
                <td>{{ box.buckets }}</td>
                <td>
                  @for (tag of activeTags(box); track tag.life_id) {
                    <div>{{ lifeIds.displayLifeId(tag.life_id) }}</div>
                  }
                </td>
              </tr>
            }
          }
        </tbody>
      }
    </table>
  `,
  styleUrl: './box-table.component.css',
})
export class BoxTableComponent {
  readonly boxes = input.required<readonly Box[]>();

  protected readonly lifeIds = inject(LifeIdService);
  protected readonly selection = inject(PvnSettingsService);
  protected readonly taxis = computed(() => [
    ...new Set(this.boxes().map(({ taxi_id }) => taxi_id)),
  ]);
  protected readonly activeTags = activeTags;
}
