import { Component, input, output } from '@angular/core';
import type { BoxDetail } from '../../../areas/boxes/box-detail';
import { BoxDetailComponent } from './box-detail.component';

/** A box that is no longer in use. */
@Component({
  selector: 'app-box-archive-details',
  imports: [BoxDetailComponent],
  template: `<app-box-detail [box]="box()" [isArchived]="true" (close)="close.emit()" />`,
  styles: ':host { display: contents }',
})
export class BoxArchiveDetailsComponent {
  readonly box = input.required<BoxDetail>();
  readonly close = output();
}
