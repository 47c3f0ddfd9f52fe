import {
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  Directive,
  effect,
  ElementRef,
  inject,
  input,
  inputBinding,
  output,
  outputBinding,
  signal,
  viewChild,
  ViewContainerRef,
} from '@angular/core';
import type { LabelKey } from '../../../core/format/label-keys';
import { LabelPipe } from '../../../core/format/label.pipe';
import { placeHint } from './walk';

/** A bubble over everything, which points at one element. One touch anywhere ends it. */
@Component({
  selector: 'app-sop-view-help',
  imports: [LabelPipe],
  template: `
    <dialog
      #dialog
      tabindex="-1"
      [attr.aria-label]="hint() | label"
      (click)="close()"
      (cancel)="close()"
      (keydown.escape)="close()"
    >
      <i
        class="spot"
        [style.left.px]="spot().left"
        [style.top.px]="spot().top"
        [style.width.px]="spot().width"
        [style.height.px]="spot().height"
      ></i>
      <div
        #bubble
        class="bubble"
        [class]="place().side"
        [style.left.px]="place().left"
        [style.top.px]="place().top"
        [style.--arrow.px]="place().arrow"
      >
        <p>{{ hint() | label }}</p>
        <button type="button" class="button">{{ 'continue' | label }}</button>
      </div>
    </dialog>
  `,
  styleUrl: './help.directive.css',
  host: { '(window:resize)': 'measure()' },
})
export class SopViewHelpComponent {
  readonly hint = input.required<LabelKey>();
  readonly element = input.required<Element>();
  readonly closeEvent = output<true>();

  private readonly dialog = viewChild.required<ElementRef<HTMLDialogElement>>('dialog');
  private readonly bubble = viewChild.required<ElementRef<HTMLElement>>('bubble');
  protected readonly spot = signal({ left: 0, top: 0, width: 0, height: 0 });
  private readonly size = signal({ width: 0, height: 0 });
  protected readonly place = computed(() => {
    const room = { width: innerWidth, height: innerHeight };
    return placeHint(this.spot(), this.size(), room);
  });
  private isClosed = false;

  constructor() {
    // The card may still be on its way.
    const measure = () => this.measure();
    const options = { capture: true, passive: true };
    addEventListener('scroll', measure, options);
    inject(DestroyRef).onDestroy(() => removeEventListener('scroll', measure, options));
    afterRenderEffect({
      mixedReadWrite: () => {
        this.element();
        const dialog = this.dialog().nativeElement;
        if (!dialog.open) dialog.showModal();
        this.measure();
      },
    });
  }

  protected measure(): void {
    const { left, top, width, height } = this.element().getBoundingClientRect();
    this.spot.set({ left, top, width, height });
    const { offsetWidth, offsetHeight } = this.bubble().nativeElement;
    this.size.set({ width: offsetWidth, height: offsetHeight });
  }

  protected close(): void {
    if (this.isClosed) return;
    this.isClosed = true;
    this.dialog().nativeElement.close();
    this.closeEvent.emit(true);
  }
}

/** `<h2 help="sop_help_explanation_header" [show]="…" (close)="…">`: a hint at this element. */
@Directive({ selector: '[help]' })
export class HelpDirective {
  readonly help_label = input.required<LabelKey>({ alias: 'help' });
  readonly show = input(false);
  readonly close = output<true>();

  constructor() {
    const room = inject(ViewContainerRef);
    const element = inject<ElementRef<Element>>(ElementRef).nativeElement;
    effect(() => {
      room.clear();
      if (!this.show()) return;
      room.createComponent(SopViewHelpComponent, {
        bindings: [
          inputBinding('hint', this.help_label),
          inputBinding('element', () => element),
          outputBinding<true>('closeEvent', (told) => this.close.emit(told)),
        ],
      });
    });
  }
}
