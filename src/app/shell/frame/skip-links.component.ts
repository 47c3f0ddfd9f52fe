import { afterNextRender, Component, ElementRef, inject, Injector, input } from '@angular/core';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { LoginService } from '../../core/session/login-service';

/**
 * Stands behind the title, where the focus is when a page opens: the first press of Tab shows the way
 * to the menu, and past the header.
 */
@Component({
  selector: 'app-skip-links',
  imports: [LabelPipe],
  template: `
    @if (hasMenu() && login.getUserLoggedIn()) {
      <button type="button" class="button" (click)="openMenu()">{{ 'to_menu' | label }}</button>
    }
    <button type="button" class="button" (click)="goToContent()">
      {{ 'to_content' | label }}
    </button>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: var(--space-8);
      position: absolute;
      z-index: 3;
      top: var(--space-8);
      left: var(--space-8);
      padding: var(--space-8);
      border: 1px solid var(--line-strong);
      border-radius: var(--radius);
      background: var(--card);
      color: var(--text);
      box-shadow: var(--shadow-high);
    }
    :host(:not(:focus-within)) {
      clip-path: inset(50%);
      pointer-events: none;
    }
  `,
})
export class SkipLinksComponent {
  readonly hasMenu = input(true);

  private readonly config = inject(Config);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  protected readonly login = inject(LoginService);

  /** To the row of this page, or else the first one. */
  protected openMenu(): void {
    this.config.setSideMenu('expanded');
    const focus = async () => {
      const menu = document.querySelector('app-side-menu');
      // On a phone it is still coming.
      await Promise.allSettled(menu?.getAnimations().map(({ finished }) => finished) ?? []);
      const row =
        menu?.querySelector<HTMLElement>('[aria-current]') ?? menu?.querySelector('button');
      row?.focus();
    };
    afterNextRender(() => void focus(), { injector: this.injector });
  }

  /** What comes next is the first thing in it. */
  protected goToContent(): void {
    const main = document.querySelector('main');
    const content = main?.contains(this.element) ? this.behindTitle() : main;
    if (!content) return;
    content.tabIndex = -1;
    content.addEventListener('blur', () => content.removeAttribute('tabindex'), { once: true });
    content.focus();
  }

  /** On a phone the title is a part of the content. */
  private behindTitle(): HTMLElement | undefined {
    const title = this.element.parentElement;
    const parts = [...(title?.parentElement?.children ?? [])] as HTMLElement[];
    return parts.find((part) => part !== title && part.checkVisibility());
  }
}
