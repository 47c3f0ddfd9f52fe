import { Component, computed, inject, input, signal } from '@angular/core';
import { faAward, faListCheck, faQrcode } from '@fortawesome/free-solid-svg-icons';
import { SopDrafts } from '../../../areas/instructions/sop-drafts';
import { SopLibrary } from '../../../areas/instructions/sop-library';
import type { SopPreview } from '../../../areas/instructions/sop-records';
import { SopService } from '../../../areas/instructions/sop-service';
import { SopTextPipe } from '../../../areas/instructions/sop-texts';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { StateComponent } from '../../../controls/state/state.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import { labelKey } from '../../../core/format/label-keys';
import { PermissionsService } from '../../../core/session/permissions-service';
import { BUILD_SETTINGS } from '../../../shell/build-settings';
import { ModalDirective } from '../../../shell/card/modal.directive';
import { SopPictureComponent } from '../sop-picture.component';
import { QrCodeComponent } from './qr-code.component';

/** One work instruction in the list: what the work is, whether it is there without a connection, the way in. */
@Component({
  selector: 'app-sop-card',
  imports: [
    IconButtonComponent,
    IconComponent,
    LabelPipe,
    ModalDirective,
    QrCodeComponent,
    SopPictureComponent,
    SopTextPipe,
    StateComponent,
  ],
  templateUrl: './sop-card.component.html',
  styleUrl: './sop-card.component.css',
  host: { class: 'card' },
})
export class SopCardComponent {
  readonly sop = input.required<SopPreview>();
  /** In the list, from 1. */
  readonly position = input.required<number>();

  protected readonly permissions = inject(PermissionsService);
  protected readonly service = inject(SopService);
  protected readonly library = inject(SopLibrary);
  private readonly drafts = inject(SopDrafts);
  private readonly qr_code_url = inject(BUILD_SETTINGS).qr_code_url;

  protected readonly icons = { maker: faAward, code: faQrcode, work: faListCheck };
  protected readonly isDraft = computed(() => this.sop().state === 'edit');
  /** Whoever has begun one goes on with it. */
  protected readonly mayEdit = computed(
    () => this.drafts.all().has(this.sop().id) || this.permissions.getUserAccess('manage', 'sop'),
  );
  protected readonly cover = computed(() => {
    const { media } = this.sop();
    return media?.mime_type ? media : undefined;
  });
  protected readonly product = computed(() => labelKey(this.sop().product));
  /** The address of the app on a phone leads no other phone to it. */
  protected readonly hasCode = this.qr_code_url !== '' && this.permissions.isBrowser();
  protected readonly isCodeOpen = signal(false);
}
