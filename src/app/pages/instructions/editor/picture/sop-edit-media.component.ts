import { Component, computed, input, output } from '@angular/core';
import { faImage } from '@fortawesome/free-solid-svg-icons';
import type { SopMedia } from '../../../../areas/instructions/sop-records';
import { IconComponent } from '../../../../controls/icon/icon.component';
import { LabelPipe } from '../../../../core/format/label.pipe';
import { SopPictureComponent } from '../../sop-picture.component';
import { injectChoosePicture } from './choose-picture';

/** A picture that a tap changes: `<sop-edit-media [media]="part" (changed)="…" />`. */
@Component({
  selector: 'sop-edit-media',
  imports: [IconComponent, LabelPipe, SopPictureComponent],
  template: `
    @let text = (isThere() ? 'change_picture' : 'choose_picture') | label;
    <button type="button" [title]="text" (click)="openFileDialog()">
      @if (isThere()) {
        <app-sop-picture [media]="media()" />
        <app-icon class="pen" name="edit" [label]="text" />
      } @else {
        <app-icon [name]="icon" />
        {{ text }}
      }
    </button>
  `,
  styleUrl: './sop-edit-media.component.css',
})
export class SopEditMediaComponent {
  readonly media = input.required<SopMedia>();
  readonly changed = output<SopMedia>();

  private readonly choosePicture = injectChoosePicture();
  protected readonly icon = faImage;
  protected readonly isThere = computed(() => Boolean(this.media().mime_type));

  protected async openFileDialog(): Promise<void> {
    const picture = await this.choosePicture();
    if (picture) this.changed.emit({ ...this.media(), ...picture });
  }
}
