import {
  afterNextRender,
  ChangeDetectorRef,
  Component,
  computed,
  DestroyRef,
  inject,
  Injector,
  input,
  inputBinding,
  output,
  outputBinding,
  reflectComponentType,
  signal,
  viewChild,
  ViewContainerRef,
} from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { typeOver } from '../../controls/type-over';
import { CanDeactiveService } from '../../core/editing/can-deactive-service';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import type { OpenDialog } from '../../core/window/dialogs';
import { MissingCode } from '../../core/app/missing-code';
import { SectionEntries } from '../../core/editing/section-entries';
import { Converters } from '../../core/format/converters';
import { dialogTypes, type DialogType } from './dialog-types';

const focusable =
  'button:enabled, input:enabled:not([hidden]), select:enabled, textarea:enabled, a[href], [tabindex="0"]';

/** The frame of every dialog: a veil, a card, and in it the body that the request's type names. */
@Component({
  selector: 'app-universal-modal',
  imports: [DialogButtonsComponent, LabelPipe],
  templateUrl: './universal-modal.component.html',
  styleUrl: './universal-modal.component.css',
  providers: [SectionEntries],
})
export class UniversalModalComponent {
  readonly settings = input.required<OpenDialog>();
  readonly close = output<unknown>();

  protected readonly type = computed(() => dialogTypes[this.settings().type] as DialogType);
  protected readonly frame = computed(() => {
    const { frame } = this.type();
    return typeof frame === 'function' ? frame(this.settings()) : frame;
  });
  protected readonly name = computed(() => {
    const { header, header_no_label } = this.settings();
    const key = this.type().name ?? header;
    return key ? this.converters.getLabel(key) : header_no_label;
  });

  /** The body is there; before, the wait for its code can be given up. */
  protected readonly isFilled = signal(false);

  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly missing = inject(MissingCode);
  private readonly changes = inject(ChangeDetectorRef);
  private readonly entries = inject(SectionEntries);
  private readonly leaving = inject(CanDeactiveService);
  private readonly injector = inject(Injector);
  private readonly slot = viewChild.required('slot', { read: ViewContainerRef });
  private ended = false;

  constructor() {
    afterNextRender(() => void this.fill());
    // It may be taken away before its code has come.
    inject(DestroyRef).onDestroy(() => (this.ended = true));
  }

  /** So does the way back of a phone, which is easily pressed by mistake. */
  protected async escape(event: Event): Promise<void> {
    event.stopPropagation();
    const { mustAnswer } = this.type();
    const isBound = typeof mustAnswer === 'function' ? mustAnswer(this.settings()) : mustAnswer;
    if (event.defaultPrevented || isBound) return;
    if (await this.leaving.mayDrop(this.entries.drafts)) this.end();
  }

  /** A press beside the card closes nothing, and must not take the focus out of the dialog. */
  protected keepFocus(event: Event): void {
    if (event.target === event.currentTarget) event.preventDefault();
  }

  private async fill(): Promise<void> {
    const type = this.type();
    const body = await Promise.resolve(type.load()).catch(() => undefined);
    if (this.ended) return;
    if (!body) {
      this.end();
      void this.missing.tell();
      return;
    }
    const inputs = (): Record<string, unknown> => ({
      settings: this.settings(),
      content_height: this.config.inner_height() - 170,
      ...type.inputs?.(this.settings()),
    });
    const wanted = reflectComponentType(body)?.inputs.map((input) => input.templateName) ?? [];
    const { location } = this.slot().createComponent(body, {
      bindings: [
        ...wanted
          .filter((name) => name in inputs())
          .map((name) => inputBinding(name, () => inputs()[name])),
        outputBinding(type.result ?? 'close', (result) => this.end(result)),
      ],
    });
    this.isFilled.set(true);
    this.changes.detectChanges();
    // The body itself may know better where to begin.
    afterNextRender(() => this.takeFocus(location.nativeElement as HTMLElement), {
      injector: this.injector,
    });
  }

  private takeFocus(body: HTMLElement): void {
    if (body.contains(document.activeElement)) return;
    typeOver(body.querySelector(focusable), { preventScroll: true });
  }

  /** A dialog has one result, even when its button is hit twice. */
  protected end(result?: unknown): void {
    if (this.ended) return;
    this.ended = true;
    this.close.emit(result);
  }
}
