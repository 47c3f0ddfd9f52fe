import {
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  signal,
} from '@angular/core';
import { faImage } from '@fortawesome/free-solid-svg-icons';
import { SopPictures } from '../../areas/instructions/sop-pictures';
import type { SopMedia } from '../../areas/instructions/sop-records';
import { IconComponent } from '../../controls/icon/icon.component';
import { Config } from '../../core/app/config';
import { LoginService } from '../../core/session/login-service';

/**
 * A picture or film of a work instruction, fetched when it comes into view. Until it is there, and where
 * it cannot be had, its frame stands in its place with its name: nothing moves when it arrives.
 */
@Component({
  selector: 'app-sop-picture',
  imports: [IconComponent],
  template: `
    @if (data(); as data) {
      @if (isFilm()) {
        <video controls playsinline [src]="data" [attr.aria-label]="media().name"></video>
      } @else {
        <img [src]="data" [alt]="media().name ?? ''" />
      }
    } @else {
      <app-icon [name]="icon" />
      <small>{{ media().name }}</small>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      /* As authors cut them. */
      aspect-ratio: 19 / 9;
      border: 1px solid var(--line);
      border-radius: var(--radius-small);
      background: var(--card);
      overflow: hidden;
      color: var(--text-soft);
    }
    :host(.missing) {
      border: 1px dashed var(--line-strong);
    }
    img,
    video {
      width: 100%;
      height: 100%;
      object-fit: contain;
    }
    small {
      max-width: 100%;
      padding: 0 var(--space-8);
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
  `,
  host: { '[class.missing]': '!data()', '[hidden]': '!isShown()' },
})
export class SopPictureComponent {
  readonly media = input.required<SopMedia>();

  private readonly pictures = inject(SopPictures);
  private readonly isInView = signal(false);
  private readonly found = signal<{ media: SopMedia; data?: string } | undefined>(undefined);

  protected readonly icon = faImage;
  protected readonly isFilm = computed(() => this.media().mime_type?.includes('video') === true);
  protected readonly isShown = computed(
    () => this.isFilm() || this.media().mime_type?.includes('image') === true,
  );
  /** Another picture in its place is not the one that was found. */
  protected readonly data = computed(() => {
    const found = this.found();
    const isSame = found?.media.remote_filename === this.media().remote_filename;
    return this.media().data || (isSame ? found?.data : undefined);
  });

  constructor() {
    const observer = new IntersectionObserver(([entry]) => {
      this.isInView.set(entry?.isIntersecting === true);
    });
    observer.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
    const config = inject(Config);
    const login = inject(LoginService);
    effect(() => {
      // One that was missing is asked for again once there is a connection, and from time to time.
      login.getOnlineState();
      config.minute();
      if (this.isInView() && !this.data()) void this.fetch(this.media());
    });
  }

  private async fetch(media: SopMedia): Promise<void> {
    const data = await this.pictures.get(media);
    if (data) this.found.set({ media, data });
  }
}
