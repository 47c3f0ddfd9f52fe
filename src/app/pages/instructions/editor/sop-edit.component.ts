import { Component, input } from '@angular/core';
import { LoadingComponent } from '../../../shell/card/loading.component';

/** Still to come. */
@Component({
  selector: 'sop-edit',
  imports: [LoadingComponent],
  template: '<loading />',
})
export class SopEditComponent {
  readonly id = input<string>();
}
