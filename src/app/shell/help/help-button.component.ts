import { Component, inject } from '@angular/core';
import { faCircleQuestion } from '@fortawesome/free-solid-svg-icons';
import { IconButtonComponent } from '../../controls/icon/icon-button.component';
import { Config } from '../../core/app/config';
import { HelpService } from './help-service';

/** Opens the help of the screen, and is there only when there is some. */
@Component({
  selector: 'app-help-button',
  imports: [IconButtonComponent],
  template: `
    @if (help.hasHelpComponents()) {
      <button
        type="button"
        class="button bare"
        [appIconButton]="icon"
        label="page_manual"
        (click)="config.openModal({ type: 'app-help-component' })"
      ></button>
    }
  `,
  styles: ':host { display: contents; }',
})
export class HelpButtonComponent {
  protected readonly help = inject(HelpService);
  protected readonly config = inject(Config);
  protected readonly icon = faCircleQuestion;
}
