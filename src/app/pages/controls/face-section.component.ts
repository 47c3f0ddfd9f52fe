import { Component, inject } from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { IconComponent } from '../../controls/icon/icon.component';
import { EmptyComponent } from '../../controls/state/empty.component';
import { StateComponent } from '../../controls/state/state.component';
import { WaitButtonComponent } from '../../controls/waiting/wait-button.component';
import { WaitingRowsComponent } from '../../controls/waiting/waiting-rows.component';
import { Config } from '../../core/app/config';

/** What every screen is made of: rows, states, buttons, notes, and what stands in for a list. */
@Component({
  selector: 'app-face-section',
  imports: [
    DialogButtonsComponent,
    EmptyComponent,
    IconComponent,
    StateComponent,
    WaitButtonComponent,
    WaitingRowsComponent,
  ],
  templateUrl: './face-section.component.html',
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(100%, 340px), 1fr));
      align-items: start;
      gap: var(--space-16);
    }
    .samples {
      display: grid;
      gap: var(--space-8);
    }
    .dialog {
      padding: 0;
    }
    .figure {
      font-size: var(--size-figure);
    }
    .code {
      font-size: var(--size-code);
    }
  `,
})
export class FaceSectionComponent {
  protected readonly now = Math.floor(Date.now() / 1000);
  private readonly config = inject(Config);

  /** Plays an answer that takes its time. */
  protected wait(): void {
    this.config.setLoadingScreen({ state: 'LOADING', token: undefined });
    setTimeout(() => this.config.setLoadingScreen({ state: '' }), 3000);
  }
}
