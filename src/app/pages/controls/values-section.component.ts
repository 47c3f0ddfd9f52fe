import { Component, signal } from '@angular/core';
import { FoldComponent } from '../../controls/fold/fold.component';
import { InputComponent } from '../../controls/input/input.component';
import { injectDraft } from '../../core/editing/draft';

@Component({
  selector: 'app-sample-form',
  imports: [InputComponent],
  template: `
    <app-input
      label="Name of the barn"
      [input]="draft.value().name"
      (output)="draft.change({ name: '' + $event.value })"
    />
  `,
})
class SampleFormComponent {
  private readonly barn = signal({ name: 'North' });
  protected readonly draft = injectDraft(() => this.barn());
}

/** What a page reads out: facts, short tables, and sections that fold. */
@Component({
  selector: 'app-values-section',
  imports: [FoldComponent, SampleFormComponent],
  template: `
    <h2>Facts, values and sections</h2>
    <dl class="facts">
      <div>
        <dt>Start</dt>
        <dd>06:12</dd>
      </div>
      <div>
        <dt>Lowest temperature</dt>
        <dd>38.2 °C</dd>
      </div>
    </dl>
    <div class="values-room">
      <table class="values">
        <thead>
          <tr>
            @for (column of columns; track column) {
              <th>{{ column }}</th>
            }
          </tr>
        </thead>
        <tbody>
          @for (row of rows; track $index) {
            <tr>
              @for (cell of row; track $index) {
                <td [attr.data-name]="columns[$index]">{{ cell }}</td>
              }
            </tr>
          }
        </tbody>
      </table>
    </div>
    <div class="folds">
      <app-fold heading="One at once" icon="chart" group="sample" [open]="true">
        <ng-template>Opening the other section closes this one.</ng-template>
      </app-fold>
      <app-fold heading="Asks before it closes" icon="edit" group="sample">
        <ng-template><app-sample-form /></ng-template>
      </app-fold>
    </div>
  `,
  styleUrl: './section.css',
  styles: `
    .values-room,
    .folds {
      grid-column: 1 / -1;
    }
    .folds {
      display: grid;
      gap: var(--space-16);
    }
  `,
})
export class ValuesSectionComponent {
  protected readonly columns = ['Name', 'Type', 'Criteria', 'Limit'];
  protected readonly rows = [
    ['Milk too cold', 'Feeding', 'Minimum dosing temperature', '36 °C'],
    ['Pause too long', 'Feeding', 'Maximum time interval between dosings', '5 minutes'],
  ];
}
