import { Component, computed, inject, input, output } from '@angular/core';
import { IconButtonComponent } from '../../controls/icon/icon-button.component';
import { IconComponent } from '../../controls/icon/icon.component';
import { StateComponent } from '../../controls/state/state.component';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { PermissionsService } from '../../core/session/permissions-service';
import { DevicesService } from '../../core/store/devices-service';
import { isSet } from '../../core/values';
import type { MachineRow } from './machine-families';

/** The machines of one family: a table, or rows under each other where that is too narrow. */
@Component({
  selector: 'app-machine-table',
  imports: [IconButtonComponent, IconComponent, LabelPipe, StateComponent],
  templateUrl: './machine-table.component.html',
  styleUrl: './machine-table.component.css',
  host: { '[class.for-developers]': 'permissions.isDeveloper()' },
})
export class MachineTableComponent {
  readonly rows = input.required<readonly MachineRow[]>();
  readonly mayManage = input(false);
  readonly renamed = output<MachineRow>();
  readonly removed = output<MachineRow>();

  private readonly config = inject(Config);
  protected readonly permissions = inject(PermissionsService);
  protected readonly devices = inject(DevicesService);
  protected readonly isDemo = computed(() => isSet(this.config.is_demo_version()));
  protected readonly columns = computed(() => this.rows()[0]?.facts ?? []);

  /** A silent machine does not hear its name. */
  protected mayRename({ isOnline, isPaired }: MachineRow): boolean {
    return isOnline || (isPaired && !this.permissions.isCloud());
  }
}
