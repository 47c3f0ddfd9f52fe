import { Component, computed, inject, input, linkedSignal, output, signal } from '@angular/core';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../core/window/dialogs';
import { Converters } from '../../core/format/converters';
import { DialogButtonsComponent } from '../dialog/dialog-buttons.component';
import { IconButtonComponent } from '../icon/icon-button.component';
import { IconComponent } from '../icon/icon.component';
import { compressImage } from './scaled-image';
import {
  isApproved,
  megabytesOf,
  totalMegabytes,
  type UploadFile,
  type UploadOptions,
  type UploadResult,
} from './upload';

const longestSide = 1920;
const jpegQuality = 0.8;
const cameraOptions = { quality: 90, width: 300, height: 300 };

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    file_upload: Dialog<UploadOptions, UploadResult>;
  }
}

/** The dialog "file_upload": gathers files, and makes pictures small on the way. */
@Component({
  selector: 'app-file-upload',
  imports: [DialogButtonsComponent, IconButtonComponent, IconComponent, LabelPipe],
  templateUrl: './file-upload.component.html',
  styleUrl: './file-upload.component.css',
  host: { class: 'dialog' },
})
export class FileUploadComponent implements ModalBody<'file_upload'> {
  readonly settings = input.required<ModalRequest<'file_upload'>>();
  readonly content_height = input.required<number>();
  readonly close = output<UploadResult | undefined>();

  protected readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly platforms = this.config.getAvailablePlatforms();
  protected readonly megabytesOf = megabytesOf;
  protected readonly canDrop = 'desktop' in this.platforms;
  protected readonly canTakePhoto = computed(
    () => 'native' in this.platforms && !this.settings().denie_photo,
  );

  protected readonly files = linkedSignal<readonly UploadFile[]>(() => this.settings().files ?? []);
  /** Names of the files that gave no content. */
  protected readonly unreadable = signal<readonly string[]>([]);
  /** A drag is over the drop area. */
  protected readonly isOver = signal(false);
  private readonly batches = signal(0);
  protected readonly isReading = computed(() => this.batches() > 0);

  protected readonly current_file_size = computed(() => totalMegabytes(this.files()));
  protected readonly file_size_exceeded = computed(
    () => this.current_file_size() > (this.settings().maximum_file_size || Infinity),
  );
  protected readonly maximum_files_exceeded = computed(
    () => this.files().length > (this.settings().maximum_files || Infinity),
  );
  protected readonly no_approved_file_types = computed(() =>
    this.files().some(({ name }) => !isApproved(name, this.settings().approved_file_types)),
  );
  protected readonly isRefused = computed(
    () =>
      this.file_size_exceeded() || this.maximum_files_exceeded() || this.no_approved_file_types(),
  );

  protected fileDialogFiles(chooser: HTMLInputElement): void {
    const files = [...(chooser.files ?? [])];
    // The same file can be chosen again after it was removed.
    chooser.value = '';
    void this.add(files);
  }

  protected dropFile(event: DragEvent): void {
    event.preventDefault();
    this.isOver.set(false);
    void this.add([...(event.dataTransfer?.files ?? [])]);
  }

  protected takePhoto(): void {
    this.config.takePhoto((photo) => {
      const [, data] = photo?.dataUrl.split('base64,') ?? [];
      if (data) void this.whileReading(() => this.processFile(`img${Date.now()}.jpg`, data));
    }, cameraOptions);
  }

  protected removeFile(index: number): void {
    this.files.update((files) => files.filter((_, other) => other !== index));
  }

  protected saveModal(): void {
    const { id } = this.settings();
    const files = [...this.files()];
    this.close.emit(id ? { id, files } : files);
  }

  private add(files: readonly File[]): Promise<void> {
    this.unreadable.set([]);
    return this.whileReading(async () => {
      for (const file of files) {
        const { name, size } = file;
        if (this.settings().return_as_file_url) this.list({ name, size, file_url: file });
        else await this.addData(name, await this.converters.readFile(file));
      }
    });
  }

  private async processFile(name: string, data: string): Promise<void> {
    if (!this.settings().return_as_file_url) return this.addData(name, data);
    const file_url = this.converters.dataURItoBlob(data, 'image/jpeg');
    this.list({ name, size: file_url.size, file_url });
  }

  private async addData(name: string, content: string | false): Promise<void> {
    if (content === false) {
      this.unreadable.update((names) => [...names, name]);
      return;
    }
    const data = await this.compressPngOrJpg(name, content);
    this.list({ name, size: data.length, data });
  }

  private list(file: UploadFile): void {
    this.files.update((files) => [...files, file]);
  }

  /** Content that only claims to be a picture stays as it is. */
  private async compressPngOrJpg(name: string, base64: string): Promise<string> {
    const mark = !this.settings().dont_compress_images && this.converters.isJpgOrPngFile(name);
    if (!mark) return base64;
    const picture = await compressImage(mark + base64, longestSide, jpegQuality).catch(() => '');
    return picture.split('base64,')[1] || base64;
  }

  private async whileReading(work: () => Promise<void>): Promise<void> {
    this.batches.update((batches) => batches + 1);
    await work().finally(() => this.batches.update((batches) => batches - 1));
  }
}
