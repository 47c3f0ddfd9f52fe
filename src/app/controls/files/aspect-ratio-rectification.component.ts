import { Component, computed, inject, input, output, signal } from '@angular/core';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { IconButtonComponent } from '../icon/icon-button.component';
import { frameIn, limitedOffset, placeOn, shownSize, smallestZoom, type Offset } from './crop';
import { whiteSurface } from './scaled-image';

const keyStep = 20;
const zoomStep = 1.1;
/** Px of the wheel that would double the picture, or make it vanish. */
const wheelRange = 2500;

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    /** Gives the picture as text that an image can show. */
    aspect_ratio_rectification: Dialog<
      { img?: HTMLImageElement; target_ratio?: number; target_height?: number },
      string
    >;
  }
}

/**
 * The dialog "aspect_ratio_rectification": the user moves and zooms a picture behind a frame, and
 * gets what the frame shows as a picture of its own.
 */
@Component({
  selector: 'app-aspect-ratio-rectification',
  imports: [IconButtonComponent, LabelPipe],
  templateUrl: './aspect-ratio-rectification.component.html',
  styleUrl: './aspect-ratio-rectification.component.css',
})
export class AspectRatioRectificationComponent {
  readonly img = input.required<HTMLImageElement>();
  /** Width divided by height. */
  readonly target_ratio = input.required<number>();
  /** Px of the result. */
  readonly target_height = input.required<number>();
  readonly export_type = input<string>();
  readonly export_quality = input(1);
  /** The result as a data URL. */
  readonly close = output<string | undefined>();

  private readonly config = inject(Config);

  private readonly picture = computed(() => {
    const { naturalWidth: width, naturalHeight: height } = this.img();
    return { width, height };
  });
  protected readonly frame = computed(() => {
    const window = {
      width: this.config.orientation_width(),
      height: this.config.orientation_height(),
    };
    return frameIn(window, this.target_ratio());
  });
  private readonly wantedZoom = signal(1);
  private readonly wantedOffset = signal<Offset>({ x: 0, y: 0 });
  private readonly scalar = computed(() =>
    Math.max(this.wantedZoom(), smallestZoom(this.picture(), this.frame())),
  );
  protected readonly shown = computed(() => shownSize(this.picture(), this.frame(), this.scalar()));
  protected readonly mouse = computed(() =>
    limitedOffset(this.wantedOffset(), this.shown(), this.frame()),
  );
  /** Where each finger, or the mouse with its button down, was last. */
  private readonly pointers = new Map<number, Offset>();

  protected mouseDown(event: PointerEvent, stage: HTMLElement): void {
    stage.setPointerCapture(event.pointerId);
    this.pointers.set(event.pointerId, { x: event.clientX, y: event.clientY });
  }

  /** One pointer moves the picture, two also zoom it. */
  protected mouseMove({ pointerId, clientX: x, clientY: y }: PointerEvent): void {
    const last = this.pointers.get(pointerId);
    if (!last) return;
    const other = [...this.pointers.values()].find((pointer) => pointer !== last);
    if (other) {
      const distance = (from: Offset) => Math.hypot(from.x - other.x, from.y - other.y) || 1;
      this.zoom(distance({ x, y }) / distance(last));
    }
    this.move((x - last.x) / this.pointers.size, (y - last.y) / this.pointers.size);
    this.pointers.set(pointerId, { x, y });
  }

  protected mouseUp(event: PointerEvent): void {
    this.pointers.delete(event.pointerId);
  }

  protected changeScalar(event: WheelEvent): void {
    event.preventDefault();
    this.zoom(1 - event.deltaY / wheelRange);
  }

  protected press(event: KeyboardEvent): void {
    const actions = new Map([
      ['ArrowLeft', () => this.move(-keyStep, 0)],
      ['ArrowRight', () => this.move(keyStep, 0)],
      ['ArrowUp', () => this.move(0, -keyStep)],
      ['ArrowDown', () => this.move(0, keyStep)],
      ['+', () => this.zoomIn()],
      ['-', () => this.zoomOut()],
    ]);
    const action = actions.get(event.key);
    if (!action) return;
    event.preventDefault();
    action();
  }

  protected zoomIn(): void {
    this.zoom(zoomStep);
  }

  protected zoomOut(): void {
    this.zoom(1 / zoomStep);
  }

  protected reset(): void {
    this.wantedZoom.set(1);
    this.wantedOffset.set({ x: 0, y: 0 });
  }

  protected closeModal(): void {
    this.close.emit(this.cropImage());
  }

  private zoom(factor: number): void {
    this.wantedZoom.set(this.scalar() * factor);
  }

  private move(x: number, y: number): void {
    const from = this.mouse();
    this.wantedOffset.set({ x: from.x + x, y: from.y + y });
  }

  private cropImage(): string {
    const height = this.target_height();
    // 720 * (7 / 5) is 1007.9999999999999.
    const surfaceSize = { width: Math.floor(height * this.target_ratio() + 1e-6), height };
    const [surface, context] = whiteSurface(surfaceSize);
    const place = placeOn(surfaceSize, this.shown(), this.mouse(), this.frame());
    context.drawImage(this.img(), place.x, place.y, place.width, place.height);
    return surface.toDataURL(this.export_type(), this.export_quality());
  }
}
