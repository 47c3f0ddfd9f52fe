import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  Injector,
  input,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import {
  faCode,
  faDisplay,
  faMobileScreenButton,
  faTabletScreenButton,
} from '@fortawesome/free-solid-svg-icons';
import type { SopText } from '../../../areas/instructions/sop-records';
import { SopService } from '../../../areas/instructions/sop-service';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import { PermissionsService } from '../../../core/session/permissions-service';
import { LoadingComponent } from '../../../shell/card/loading.component';
import { OpenCards } from '../../../shell/card/open-cards';
import { SopColumnComponent } from './column.component';
import { SopFrontComponent } from './front.component';
import { Manuscript } from './manuscript';
import { SopEditMobileComponent } from './mobile/sop-edit-mobile.component';
import { SopPreviewComponent, type ViewType } from './preview.component';
import { SopReleaseComponent } from './release.component';
import { SopSourceComponent } from './source.component';
import { SopInputComponent } from './text/sop-input.component';

/**
 * Where a manual is written or changed. On a phone and on a laptop it is the same document: nothing is
 * lost when the window becomes another one.
 */
@Component({
  selector: 'sop-edit',
  imports: [
    IconButtonComponent,
    IconComponent,
    LabelPipe,
    LoadingComponent,
    SopColumnComponent,
    SopEditMobileComponent,
    SopFrontComponent,
    SopInputComponent,
    SopPreviewComponent,
    SopReleaseComponent,
    SopSourceComponent,
  ],
  templateUrl: './sop-edit.component.html',
  styleUrl: './sop-edit.component.css',
  providers: [Manuscript],
  host: {
    // Whoever goes has left his field, or hidden the app.
    '(focusout)': 'manuscript.flush()',
    '(document:visibilitychange)': 'manuscript.flush()',
  },
})
export class SopEditComponent {
  readonly id = input<string>();

  protected readonly manuscript = inject(Manuscript);
  protected readonly permissions = inject(PermissionsService);
  private readonly config = inject(Config);
  private readonly openCards = inject(OpenCards);
  private readonly service = inject(SopService);

  protected readonly icons = { source: faCode };
  protected readonly frames = [
    { type: 'mobile', icon: faMobileScreenButton, label: 'preview_mobile' },
    { type: 'web', icon: faTabletScreenButton, label: 'preview_web' },
    { type: 'desktop', icon: faDisplay, label: 'preview_desktop' },
  ] as const;
  /** On a phone one corrects in the steps themselves. What a dialog brings comes back to where it was opened. */
  protected readonly isNarrow = linkedSignal<{ isNarrow: boolean; isBusy: boolean }, boolean>({
    source: () => ({
      isNarrow: this.config.isMobileSize(),
      isBusy:
        this.config.isModalOpen() ||
        this.openCards.cards().length > 0 ||
        this.config.loadingscreen().state !== '',
    }),
    computation: ({ isNarrow, isBusy }, before) => (isBusy && before ? before.value : isNarrow),
  });
  protected readonly view_type = signal<ViewType>('mobile');
  private readonly preview = viewChild(SopPreviewComponent);
  /** A phone has no room for a preview while a new manual is written. Its back arrow stands above. */
  protected readonly frame = computed(() => (this.isNarrow() ? undefined : this.view_type()));
  protected readonly header_open = signal(false);
  protected readonly debug = signal(false);
  private readonly isBlank = computed(() => this.manuscript.sop()?.title === '');

  constructor() {
    effect(() => {
      const id = this.id();
      if (id) untracked(() => void this.manuscript.open(id));
    });
    // Whoever begins a new one writes at once.
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const injector = inject(Injector);
    const write = () => element.querySelector<HTMLElement>('header textarea')?.focus();
    effect(() => {
      if (this.isBlank()) afterNextRender({ write }, { injector });
    });
    inject(DestroyRef).onDestroy(() => this.manuscript.flush());
  }

  protected changeTitle(title: SopText): void {
    this.manuscript.change((sop) => ({ ...sop, title }));
  }

  protected refresh(): void {
    this.preview()?.updatePreview();
  }

  /** What is not released waits in the list. */
  protected back(): void {
    this.service.navigate('');
  }
}
