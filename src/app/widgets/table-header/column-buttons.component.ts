import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
} from '@angular/core';
import { IconButtonComponent } from '../../controls/icon/icon-button.component';
import type { TableHeaderSettings } from './table-header-settings';

/** The buttons at one side of a table that bring the columns, and the column pages, out of view. */
@Component({
  selector: 'app-column-buttons',
  imports: [IconButtonComponent],
  template: `
    @if (side() === 'left') {
      @if (hasPages()) {
        <button
          type="button"
          class="button"
          appIconButton="first"
          label="previous_column_page"
          (click)="settings().navigateLeftPage()"
        ></button>
      }
      @if (page()?.show_left_button) {
        <button
          type="button"
          class="button"
          appIconButton="previous"
          label="previous_column"
          (click)="turn(-1)"
        ></button>
      }
    } @else {
      @if (page()?.show_right_button) {
        <button
          type="button"
          class="button"
          appIconButton="next"
          label="next_column"
          (click)="turn(1)"
        ></button>
      }
      @if (hasPages()) {
        <button
          type="button"
          class="button"
          appIconButton="last"
          label="next_column_page"
          (click)="settings().navigateRightPage()"
        ></button>
      }
    }
  `,
  styles: `
    :host {
      flex: none;
      display: flex;
      align-items: center;
      justify-content: space-between;
    }
    /* As large as a thumb; the circle in it is smaller. */
    .button {
      width: 48px;
      height: 48px;
      padding: 0;
      border: 4px solid transparent;
      border-radius: 50%;
      background-clip: padding-box;
      box-shadow: inset 0 0 0 1px var(--line-strong);
    }
  `,
})
export class ColumnButtonsComponent<Row extends object> {
  readonly side = input.required<'left' | 'right'>();
  readonly settings = input.required<TableHeaderSettings<Row>>();

  protected readonly page = computed(() => this.settings().page());
  protected readonly hasPages = computed(() => this.settings().pages().length > 1);

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);

  /** Where the last column takes its button away, the keyboard goes on in the heads. */
  protected turn(step: 1 | -1): void {
    const button = document.activeElement;
    const table = this.element.closest('app-list-table');
    if (step > 0) this.settings().navigateRight();
    else this.settings().navigateLeft();
    const read = () => {
      if (button?.isConnected) return;
      const heads = table?.querySelectorAll<HTMLElement>('.head > button:enabled') ?? [];
      [...heads].at(step > 0 ? -1 : 0)?.focus();
    };
    afterNextRender({ read }, { injector: this.injector });
  }
}
