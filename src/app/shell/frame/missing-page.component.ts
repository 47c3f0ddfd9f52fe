import { Component, computed, inject } from '@angular/core';
import { EmptyComponent } from '../../controls/state/empty.component';
import { Config } from '../../core/app/config';
import { LoginService } from '../../core/session/login-service';
import { pages } from '../routes/pages';
import { PageComponent } from './page.component';

/** Stands in for pages that are still to be built. */
@Component({
  selector: 'app-missing-page',
  imports: [EmptyComponent, PageComponent],
  template: `
    <app-page
      [label]="menu()?.label ?? 'Velmora'"
      [icon]="menu()?.icon"
      [standsAlone]="true"
      [hide_menu_and_logout]="isGuest()"
      [is_dvx_demo_header]="isGuest()"
    >
      <app-empty icon="tractor" missing="page_missing" why="page_missing_why" />
    </app-page>
  `,
})
export class MissingPageComponent {
  private readonly config = inject(Config);

  private readonly login = inject(LoginService);
  /** Came from the login page, and finds the way back there in the header. */
  protected readonly isGuest = computed(() => !this.login.getUserLoggedIn());
  protected readonly menu = computed(() => {
    const path = this.config.current_page.join('/');
    return pages.find((page) => page.path === path)?.menu;
  });
}
