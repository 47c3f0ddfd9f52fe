import { Component, computed, inject } from '@angular/core';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { DataHandler } from '../../../core/store/data-handler';
import { repliesByCalf } from '../../../core/transport/demo-recording';
import type { ServerMessage } from '../../../core/transport/protocol';
import { WebsocketService } from '../../../core/transport/websocket-service';
import { WsHandler } from '../../../core/transport/ws-handler';
import { PageComponent } from '../../../shell/frame/page.component';

/**
 * For the developers: cuts the connection to the cloud, records what the farm says as material for the
 * demo, and shows what has happened lately. Its texts are theirs alone and not translated.
 */
@Component({
  selector: 'app-debug-log',
  imports: [PageComponent],
  template: `
    <app-page label="debug" icon="bug">
      <section class="card">
        <h2>Demo Daten JSON (Aktueller UTC Zeitstempel): {{ getNow() }}</h2>
        <div class="buttons">
          <button type="button" class="button" (click)="offline()">Offline</button>
          <button type="button" class="button" (click)="online()">Online</button>
        </div>
        <div class="buttons">
          <button type="button" class="button" (click)="wsHandler.startDemoJsonLog()">
            Starte Demo JSON Log
          </button>
          <button type="button" class="button" (click)="wsHandler.stopDemoJsonLog()">
            Stoppe Demo JSON Log
          </button>
        </div>
        <ul>
          @for (message of wsHandler.demo_json_log; track $index) {
            <li>
              IN:
              <button type="button" class="button quiet" (click)="downloadJSON(message)">
                {{ message.cmd ?? message.event_type }}
              </button>
            </li>
          }
          @for (cmd of repliesByCalf; track cmd) {
            <li>
              <button type="button" class="button quiet replies" (click)="downloadJSONObject(cmd)">
                {{ cmd }}
              </button>
            </li>
          }
        </ul>
      </section>
      <section class="card">
        <h2>Debug Log:</h2>
        <ul>
          @for (entry of entries(); track $index) {
            <li>{{ entry.time }}: {{ entry.message_count }}x {{ entry.message }}</li>
          }
        </ul>
      </section>
    </app-page>
  `,
  styles: `
    .buttons {
      justify-content: start;
      margin-block: var(--space-16);
    }
    ul {
      margin: 0;
      padding: 0;
      overflow-wrap: anywhere;
      list-style: none;
    }
    .replies {
      color: var(--bad);
    }
  `,
})
export class DebugLogComponent {
  protected readonly wsHandler = inject(WsHandler);
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly websocket = inject(WebsocketService);

  protected readonly repliesByCalf = repliesByCalf;
  protected readonly entries = computed(() =>
    this.dataHandler.debug_log_object.map((entry) => ({
      ...entry,
      time: this.converters.calcDateTime(entry.timestamp, 'time'),
    })),
  );

  protected readonly getNow = computed(() => {
    // New with every message that is recorded, and at least once a minute.
    this.config.minute();
    void this.wsHandler.demo_json_log.length;
    return Math.floor(Date.now() / 1000);
  });

  protected offline(): void {
    this.websocket.stoppCloudWebsocket();
  }

  protected online(): void {
    this.websocket.startCloudWebsocket();
  }

  protected downloadJSON(message: ServerMessage): void {
    void this.converters.copyToClipboard(JSON.stringify(message));
  }

  protected downloadJSONObject(cmd: string): void {
    const replies = this.wsHandler.demo_json_log_object[cmd];
    if (replies) void this.converters.copyToClipboard(JSON.stringify(replies));
  }
}
