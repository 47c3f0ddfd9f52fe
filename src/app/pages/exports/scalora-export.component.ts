import { Component, computed, inject } from '@angular/core';
import { ScaloraService } from '../../areas/weighing/scalora-service';
import { getCloudProvider } from '../../areas/weighing/weighing-commands';
import { IconComponent } from '../../controls/icon/icon.component';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { LabelPipe } from '../../core/format/label.pipe';
import { LoginService } from '../../core/session/login-service';
import { injectAsked } from '../../core/transport/asked';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import { machinePictures } from '../../widgets/machines/machine-pictures';
import { TabButtonComponent } from '../../widgets/tabs/tab-button.component';
import { ExportFormComponent } from './export-form.component';
import { ExportRunComponent } from './export-run.component';

/** Files of the weighings that the cloud keeps. Those that a scale keeps itself cannot be exported. */
@Component({
  selector: 'app-scalora-export',
  imports: [
    ExportFormComponent,
    ExportRunComponent,
    IconComponent,
    LabelPipe,
    NoAnswerComponent,
    PageComponent,
    TabButtonComponent,
  ],
  template: `
    <app-page label="export" icon="chart-area">
      @if (hasCloud()) {
        <div>
          <app-tab-button
            label="CLOUD"
            item_id="CLOUD"
            selected_item="CLOUD"
            [icon]="picture"
            [online_state]="isOnline()"
            [look_like_tab]="true"
            [border_top]="true"
            [border_bottom]="false"
          />
        </div>
        <section class="card">
          <app-export-form
            #form
            stored="scalora_export_settings"
            [hidden]="hidden"
            [silent]="isOnline() ? undefined : ('you_are_offline' | label)"
          />
          <app-export-run
            type="weighings"
            label="export"
            linkName="CLOUD_"
            fileName="pj_cloud_"
            [device]="cloud"
            [form]="form"
          />
        </section>
      } @else if (!provider.hasData()) {
        <app-no-answer [to]="provider" [rows]="2" />
      } @else {
        <p class="note"><app-icon name="info" />{{ 'need_cloud_sync_device' | label }}</p>
      }
    </app-page>
  `,
})
export class ScaloraExportComponent {
  private readonly login = inject(LoginService);
  private readonly scales = inject(ScaloraService);

  protected readonly picture = machinePictures.scale;
  protected readonly cloud = { pj: 'CLOUD' };
  protected readonly hidden = ['smallweight', 'volume', 'smallvolume', 'temp', 'speed'] as const;
  protected readonly provider = injectAsked(getCloudProvider);
  protected readonly hasCloud = computed(() => this.scales.isCloudServed());
  protected readonly isOnline = computed(() => this.login.getOnlineState() === 'LOGGED_IN_ONLINE');

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-scalora-export';
  }
}
