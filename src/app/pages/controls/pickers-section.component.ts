import { Component, inject, signal } from '@angular/core';
import {
  OvDatepickerComponent,
  type DateSelection,
} from '../../controls/pickers/ov-datepicker.component';
import { Config } from '../../core/app/config';
import { answerOf, type DialogName } from '../../core/window/dialogs';

@Component({
  selector: 'app-pickers-section',
  imports: [OvDatepickerComponent],
  templateUrl: './pickers-section.component.html',
  styleUrl: './section.css',
})
export class PickersSectionComponent {
  private readonly config = inject(Config);

  protected readonly now = Math.floor(Date.now() / 1000);
  protected readonly birth = signal(this.now - 20 * 86400);
  protected readonly result = signal('');

  protected show(result: unknown): void {
    this.result.set(JSON.stringify(result) ?? 'cancelled');
  }

  protected setBirth(selection: DateSelection): void {
    this.birth.set(selection.timestamp ?? this.now);
    this.show(selection);
  }

  protected async open(type: DialogName, fields: object = {}): Promise<void> {
    this.show(await answerOf(this.config, { type, ...fields }));
  }

  protected openUpload(fields: object = {}): Promise<void> {
    return this.open('file_upload', { maximum_file_size: 5, ...fields });
  }

  /** A picture of squares, so that one sees what the frame cuts. */
  protected async openCrop(width: number, height: number): Promise<void> {
    const squares = Array.from({ length: 100 }, (_, index) => {
      const [x, y] = [index % 10, Math.floor(index / 10)];
      return `<rect x="${x}" y="${y}" width="1" height="1" fill="hsl(${x * 36} 60% ${20 + y * 7}%)"/>`;
    });
    const img = new Image();
    img.src = `data:image/svg+xml,${encodeURIComponent(
      `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 10 10" preserveAspectRatio="none">${squares.join('')}</svg>`,
    )}`;
    await img.decode();
    await this.open('aspect_ratio_rectification', { img, target_ratio: 19 / 9 });
  }
}
