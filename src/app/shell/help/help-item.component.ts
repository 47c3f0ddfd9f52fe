import { Component, inject, input } from '@angular/core';
import { faDownload } from '@fortawesome/free-solid-svg-icons';
import { IconComponent } from '../../controls/icon/icon.component';
import { Config } from '../../core/app/config';
import { Converters } from '../../core/format/converters';
import type { HelpItem } from './help-document';

/** One element of a help document. A row draws its members by the same rules. */
@Component({
  selector: 'app-help-item',
  imports: [IconComponent],
  templateUrl: './help-item.component.html',
  styleUrl: './help-item.component.css',
})
export class HelpItemComponent {
  readonly item = input.required<HelpItem>();

  protected readonly downloadIcon = faDownload;
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);

  protected async save(name: string, base64: string): Promise<void> {
    if (await this.converters.openFile(document, base64, name)) return;
    this.config.openModal({ type: 'info_dialog', header: 'caution', content: 'file_not_saved' });
  }
}
