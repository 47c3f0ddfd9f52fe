import { Component, inject } from '@angular/core';
import { LabelPipe } from '../../core/format/label.pipe';
import { BUILD_SETTINGS } from '../build-settings';
import { privacyNotice } from './privacy-notice';

/** What the maker does with the data of a farm: the whole text, in the dialog and on its own page. */
@Component({
  selector: 'app-privacy-notice',
  imports: [LabelPipe],
  templateUrl: './privacy-notice.component.html',
  styleUrl: './privacy-notice.component.css',
})
export class PrivacyNoticeComponent {
  protected readonly build = inject(BUILD_SETTINGS);
  protected readonly notice = privacyNotice;
}
