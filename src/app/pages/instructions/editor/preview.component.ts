import {
  Component,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import type { Sop } from '../../../areas/instructions/sop-records';
import { SopViewComponent } from '../player/sop-view.component';

/** On what the manual is shown. */
export type ViewType = 'mobile' | 'web' | 'desktop';

/**
 * The manual as the barn will see it, with every letter that is typed. The frame is as large as a real
 * one, and is drawn smaller where there is less room.
 */
@Component({
  selector: 'app-sop-preview',
  imports: [SopViewComponent],
  template: `
    <div class="frame" [class]="view_type()">
      @for (pass of [pass()]; track pass) {
        <sop-view [sop]="sop()" [preview]="true" [mobile]="view_type() === 'mobile'" />
      }
    </div>
  `,
  styleUrl: './preview.component.css',
  host: { '[style.--room-width]': 'room().width', '[style.--room-height]': 'room().height' },
})
export class SopPreviewComponent {
  readonly sop = input.required<Sop>();
  readonly view_type = input.required<ViewType>();
  /** The step that its author writes, by its id. */
  readonly step = input<string>();

  protected readonly room = signal({ width: 0, height: 0 });
  protected readonly pass = signal(0);
  private readonly player = viewChild(SopViewComponent);

  constructor() {
    const { nativeElement: host } = inject<ElementRef<HTMLElement>>(ElementRef);
    const sizes = new ResizeObserver(() =>
      this.room.set({ width: host.clientWidth, height: host.clientHeight }),
    );
    sizes.observe(host);
    inject(DestroyRef).onDestroy(() => sizes.disconnect());
    effect(() => {
      const player = this.player();
      const steps = player?.unfolded_steps() ?? [];
      const at = steps.findIndex(({ step }) => step.id !== undefined && step.id === this.step());
      if (at >= 0) untracked(() => player?.setCurrentPosition(at));
    });
  }

  /** As somebody sees it who opens it now. */
  updatePreview(): void {
    this.pass.update((pass) => pass + 1);
  }
}
