import { Component, inject } from '@angular/core';
import { Config } from '../../core/app/config';

/** The bar under every page. */
@Component({
  selector: 'app-footer',
  template: `<footer>{{ config.getAppVersion() }}</footer>`,
  styles: `
    footer {
      display: flex;
      align-items: center;
      justify-content: flex-end;
      min-height: 46px;
      padding: 0 var(--edge) env(safe-area-inset-bottom);
      border-top: 1px solid var(--line);
      background: var(--card);
    }
  `,
})
export class FooterComponent {
  protected readonly config = inject(Config);
}
