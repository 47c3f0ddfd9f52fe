import { Component, computed, inject, output } from '@angular/core';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { IconComponent } from '../../controls/icon/icon.component';
import { SilentServerComponent } from '../../controls/state/silent-server.component';
import { OnlineStatus, type OnlineStatusEntry } from '../../core/app/online-status';
import { LabelPipe } from '../../core/format/label.pipe';
import { PermissionsService } from '../../core/session/permissions-service';
import type { LabelKey } from '../../core/format/label-keys';
import { WsHandler } from '../../core/transport/ws-handler';

interface Sign {
  word: LabelKey;
  kind: 'good' | 'warn' | 'bad';
}

/** Every connection with its state, what to try when the farm's is lost, and details for developers. */
@Component({
  selector: 'app-connections',
  imports: [DialogButtonsComponent, IconComponent, LabelPipe, SilentServerComponent],
  templateUrl: './connections.component.html',
  styleUrl: './connections.component.css',
  host: { class: 'dialog', '(document:keydown.escape)': 'close.emit()' },
})
export class ConnectionsComponent {
  readonly close = output();

  protected readonly isDeveloper = inject(PermissionsService).isDeveloper();
  protected readonly wsHandler = inject(WsHandler);
  private readonly status = inject(OnlineStatus);

  protected readonly connections = computed(() =>
    this.status.status.map((entry) => {
      // Read once: the entry may test its connection each time.
      const current = { ...entry };
      return { ...current, sign: signOf(current) };
    }),
  );
}

function signOf({ online, hasProblem }: OnlineStatusEntry): Sign {
  if (online) return { word: 'online', kind: 'good' };
  return hasProblem ? { word: 'fehler', kind: 'warn' } : { word: 'offline', kind: 'bad' };
}
