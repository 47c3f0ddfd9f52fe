import { Component, input, signal } from '@angular/core';
import type { IconDefinition } from '@fortawesome/free-solid-svg-icons';
import { IconComponent } from '../../controls/icon/icon.component';
import type { IconName } from '../../controls/icon/icons';

/** A list of curves under its title. Where there is little room it is folded, and says what is chosen. */
@Component({
  selector: 'app-curve-list',
  imports: [IconComponent],
  template: `
    <button type="button" [attr.aria-expanded]="isOpen()" (click)="isOpen.set(!isOpen())">
      <app-icon [name]="icon()" />
      <span>
        <small>{{ heading() }}</small>
        <strong>{{ chosen() }}</strong>
      </span>
      <app-icon [name]="isOpen() ? 'caret-up' : 'caret-down'" />
    </button>
    <h2><app-icon [name]="icon()" /> {{ heading() }}</h2>
    <div class="content" [class.open]="isOpen()"><ng-content /></div>
  `,
  styles: `
    :host {
      display: block;
      min-width: 0;
    }
    button {
      display: flex;
      align-items: center;
      gap: var(--space-12);
      width: 100%;
      min-height: 56px;
      padding: var(--space-4) 0;
      border: 0;
      background: none;
      text-align: start;
      cursor: pointer;
    }
    span {
      flex: 1;
      min-width: 0;
    }
    small,
    strong {
      display: block;
    }
    h2 {
      display: none;
      padding: var(--space-8) 0;
    }
    .content:not(.open) {
      display: none;
    }
    @container curves (min-width: 856px) {
      button {
        display: none;
      }
      h2,
      .content:not(.open) {
        display: block;
      }
    }
  `,
})
export class CurveListComponent {
  readonly heading = input.required<string>();
  readonly icon = input.required<IconName | IconDefinition>();
  readonly chosen = input.required<string>();

  protected readonly isOpen = signal(false);
}
