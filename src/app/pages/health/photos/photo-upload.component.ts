import { Component, computed, inject, input, output, signal } from '@angular/core';
import { saveImage } from '../../../areas/health/health-commands';
import { compressImage } from '../../../controls/files/scaled-image';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { EmptyComponent } from '../../../controls/state/empty.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import { answerOf, type LoadingWord } from '../../../core/window/dialogs';
import { injectKept } from '../../../core/storage/kept-for-user';
import { registerEntries } from '../../../core/editing/section-entries';
import { Converters } from '../../../core/format/converters';
import { WsHandler } from '../../../core/transport/ws-handler';
import { isRecord, textOf } from '../../../core/values';
import type { Photo } from '../../../platform/platform';

/** The kind under which the device keeps them. */
const kind = 'camera_images';
const mostImages = 10;
/** Characters that travel at once. */
const packetLength = 100_000;
/** In px. It shows every hair, and ten of them still have room on a phone. */
const longestSide = 1920;
const jpegQuality = 0.9;
const jpeg = 'data:image/jpeg;base64,';

interface CameraImage {
  id: string;
  /** Base64 text. */
  image_data: string;
  image_description: string;
  /** The device could not store it: it goes with the page. */
  isLoose?: boolean;
}

function readImage(id: string, stored: unknown): CameraImage[] {
  const image_data = isRecord(stored) && textOf(stored['image_data']);
  if (!image_data) return [];
  return [{ id, image_data, image_description: textOf(stored['image_description']) ?? '' }];
}

/** Photos for better pictures of the health check: up to ten wait here until their user uploads them. */
@Component({
  selector: 'app-photo-upload',
  imports: [EmptyComponent, IconButtonComponent, IconComponent, LabelPipe],
  templateUrl: './photo-upload.component.html',
  styleUrl: './photo-upload.component.css',
  host: { '[hidden]': '!display()' },
})
export class PhotoUploadComponent {
  readonly display = input(false);
  readonly closeDialog = output();

  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly kept = injectKept();
  private readonly wsHandler = inject(WsHandler);

  protected readonly jpeg = jpeg;
  /** Nothing until the device has read them. */
  protected readonly images = signal<readonly CameraImage[] | undefined>(undefined);
  protected readonly isUnreadable = signal(false);
  protected readonly full = computed(
    () =>
      (this.images()?.length ?? 0) >= mostImages &&
      this.converters.getExtLabel('max_images_saved', mostImages),
  );

  constructor() {
    void this.loadImageList();
    registerEntries({
      hasChanges: () => this.images()?.some(({ isLoose }) => isLoose) ?? false,
      drop: () => this.images.update((images) => images?.filter(({ isLoose }) => !isLoose)),
    });
  }

  protected async loadImageList(): Promise<void> {
    this.isUnreadable.set(false);
    try {
      const stored = await this.whileShown('LOADING_NO_CANCEL', () => this.kept.read(kind));
      this.images.set([...stored].flatMap(([id, image]) => readImage(id, image)));
    } catch {
      this.isUnreadable.set(true);
    }
  }

  protected takePhoto(): void {
    this.config.takePhoto((photo) => void this.storeImage(photo), { quality: 100 });
  }

  private async storeImage(photo?: Photo): Promise<void> {
    if (!photo?.dataUrl) return;
    const picture = await compressImage(photo.dataUrl, longestSide, jpegQuality).catch(() => '');
    if (!picture.startsWith(jpeg)) return this.tell('photo_unreadable');
    const entry = await answerOf(this.config, {
      type: 'text_input',
      header: 'Bezeichnung',
      text_input: '',
      cancel_button: 'cancel',
      ok_button: 'ok',
    });
    if (!entry) return;
    // They are read again in the order of their ids.
    const id = String(Date.now()).padStart(15, '0');
    const image = {
      image_data: picture.slice(jpeg.length),
      image_description: entry.text_input,
    };
    const isKept = await this.whileShown('SAVE', () =>
      this.kept.keep(kind, id, { ...image, image_uploaded: false }),
    );
    this.images.update((images = []) => [...images, { id, ...image, isLoose: !isKept }]);
    if (!isKept) this.tell('photo_not_stored');
  }

  protected async deleteImage(entry: CameraImage): Promise<void> {
    const confirmed = await answerOf(this.config, {
      type: 'delete_dialog',
      header: 'delete_photo',
      content_no_label: entry.image_description,
      cancel_button: 'cancel',
      ok_button: 'delete_photo',
    });
    if (confirmed) await this.drop(entry);
  }

  protected uploadImage(entry: CameraImage): void {
    const { image_data: image, image_description: description } = entry;
    const show = (progress_bar_current: number, progress_bar_max: number) =>
      this.config.setLoadingScreen({
        state: 'PROGRESS_BAR',
        token: undefined,
        closeModal: undefined,
        progress_bar_current,
        progress_bar_max,
      });
    show(0, 10);
    const { message } = saveImage({ description, image });
    this.wsHandler.sendPackets(message, packetLength, (sent, all) => {
      show(sent, all);
      if (sent === all) void this.uploaded(entry);
    });
  }

  private async uploaded(entry: CameraImage): Promise<void> {
    if (await this.drop(entry)) {
      this.config.openModal({
        type: 'info_dialog',
        header: 'photo_upload',
        content: 'upload_complete',
        ok_button: 'ok',
      });
    }
  }

  /** One that the device cannot give up stays on show, as it would come back. */
  private async drop({ id, isLoose }: CameraImage): Promise<boolean> {
    const isGone = await this.whileShown('SAVE', async () => isLoose || this.kept.drop(kind, id));
    if (isGone) this.images.update((images) => images?.filter((image) => image.id !== id));
    else this.tell('photo_not_deleted');
    return isGone;
  }

  private tell(content: 'photo_unreadable' | 'photo_not_stored' | 'photo_not_deleted'): void {
    this.config.openModal({ type: 'info_dialog', header: 'caution', content, ok_button: 'ok' });
  }

  /** The device may take a moment. Whatever comes of it, the wait ends. */
  private async whileShown<T>(state: LoadingWord, work: () => Promise<T>): Promise<T> {
    this.config.setLoadingScreen({ state, token: undefined, closeModal: undefined });
    try {
      return await work();
    } finally {
      this.config.setLoadingScreen({ state: '' });
    }
  }
}
