import type { ElementRef } from '@angular/core';
import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  inject,
  Injector,
  viewChild,
} from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { OvSelectMobileComponent } from '../controls/select/ov-select-mobile.component';
import { Config } from '../core/app/config';
import { DataHandler } from '../core/store/data-handler';
import { PhoneRoom } from '../widgets/phone-room';
import { followAccessories } from './accessories';
import { ModalTemplateComponent } from './card/modal-template.component';
import { OpenCards } from './card/open-cards';
import { UniversalModalComponent } from './dialogs/universal-modal.component';
import { keepAboveKeyboard } from './keyboard';
import { followLanguage } from '../core/format/languages';
import { LayerDirective } from './layer.directive';
import { LoadingscreenComponent } from './loading-screen/loadingscreen.component';
import { viewOf } from './loading-screen/views';
import { leaveForbiddenPages } from './routes/lost-right';
import { StepBack } from './step-back';
import { forwardTouches } from './touches';
import { sendWaitingChecks } from './waiting-checks';

/**
 * The frame that lives for the whole run: the page, above it its own cards, then the open
 * dialogs, above those the loading screen. Each shows what `Config` says.
 */
@Component({
  selector: 'app-root',
  imports: [
    LayerDirective,
    LoadingscreenComponent,
    ModalTemplateComponent,
    OvSelectMobileComponent,
    RouterOutlet,
    UniversalModalComponent,
  ],
  templateUrl: './root.component.html',
  styleUrl: './root.component.css',
  host: { '(mousedown)': 'keepFocus($event)' },
})
export class RootComponent {
  protected readonly config = inject(Config);
  protected readonly openCards = inject(OpenCards);
  /** The select over the whole app, once its page has filled all it needs. */
  protected readonly openSelect = computed(() => {
    const { config } = this;
    const id = config.current_select();
    const headline = config.current_select_headline();
    const items = config.select_items();
    const selected = config.selected_item();
    const isFilled = id !== undefined && headline !== undefined && items && selected;
    return config.show_select() && isFilled ? { id, headline, items, selected } : undefined;
  });
  protected readonly isWaiting = computed(() => Boolean(viewOf(this.config.loadingscreen().state)));

  private readonly dataHandler = inject(DataHandler);
  private readonly frame = viewChild.required<ElementRef<HTMLElement>>('frame');
  private readonly pageLayer = viewChild.required('frame', { read: LayerDirective });
  private readonly injector = inject(Injector);

  constructor() {
    followLanguage(this.dataHandler);
    keepAboveKeyboard();
    // Each page grows smaller only after the browser has shown the field that the keyboard is for.
    inject(PhoneRoom);
    leaveForbiddenPages();
    sendWaitingChecks();
    followAccessories();
    const { config } = this;
    const stepBack = inject(StepBack);
    // For pages without a header. Those of other pages come later, and go first.
    config.registerHeaderComponent(config.getHeaderComponentToken(), () => stepBack.end());
    const destroyed = inject(DestroyRef);
    afterNextRender(() => {
      forwardTouches(this.frame().nativeElement, this.dataHandler);
      this.config.setWindowSize(innerWidth, innerHeight);
      const poll = setInterval(() => this.measure(), 250);
      destroyed.onDestroy(() => clearInterval(poll));
    });
  }

  /** The focus comes to the title of a new page: so readers of the screen tell where one is. */
  protected greet(): void {
    afterNextRender(
      () => {
        const title = this.frame().nativeElement.querySelector<HTMLElement>('h1');
        if (title) this.pageLayer().takeFocus(title);
      },
      { injector: this.injector },
    );
  }

  /** A press that nothing takes, such as the second of a double click, leaves the focus where it is. */
  protected keepFocus(event: Event): void {
    if (event.target === event.currentTarget) event.preventDefault();
  }

  /** The frame asks for the window's size; this is the size that it really got. */
  private measure(): void {
    const { offsetWidth: width, offsetHeight: height } = this.frame().nativeElement;
    if (width === this.config.inner_width() && height === this.config.inner_height()) return;
    this.config.setWindowSize(width, height);
    this.dataHandler.sendMessageCallback('VIEWPORT_CHANGED');
  }
}
