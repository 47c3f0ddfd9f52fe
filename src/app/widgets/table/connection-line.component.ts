import { Component, computed, inject } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { Interruption } from '../../core/session/interruption';
import { LoginService } from '../../core/session/login-service';
import { Converters } from '../../core/format/converters';
import { DevicesService } from '../../core/store/devices-service';

/** Tells the connection below a table, where the tabs of a phone have taken the footer's place. */
@Component({
  selector: 'app-connection-line',
  imports: [IconComponent, LabelPipe],
  template: `
    @let state = connection();
    <small role="status">{{ state.text }}</small>
    <app-icon [class]="state.kind" [name]="state.icon" [label]="state.name | label" />
  `,
  styles: `
    /* Its text and its sign stand beside the numbers of the table. */
    :host {
      display: contents;
    }
    small {
      order: -1;
      flex: 1 0 100%;
      line-height: 16px;
      text-align: center;
    }
    small:empty {
      flex: none;
    }
    /* A lost connection takes their place, so that the list keeps its room. */
    :host(.over) small {
      order: 0;
      flex: 10000 1 0;
      margin-inline: -4px;
      color: var(--text);
      font-size: 1rem;
      font-weight: 600;
      /* Three lines are as high as the buttons beside them. */
      line-height: 16px;
    }
    /* Its longest word fits between four buttons. */
    @media (width < 350px) {
      :host(.over) small {
        font-size: 0.875rem;
      }
    }
    .good {
      color: var(--good-strong);
    }
    .some,
    .none {
      width: 1.65em;
      height: auto;
      margin-block: -0.2em;
      padding: 0.2em;
      border-radius: 999px;
    }
    .some {
      background: var(--warn);
      color: var(--warn-strong);
    }
    .none {
      background: var(--bad);
      color: var(--on-dark);
    }
  `,
  host: { '[class.over]': "connection().kind === 'none'" },
})
export class ConnectionLineComponent {
  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly devices = inject(DevicesService);
  private readonly interruption = inject(Interruption);
  private readonly login = inject(LoginService);

  protected readonly connection = computed(() => {
    if (this.interruption.since() !== undefined) {
      const text = this.converters.getText(this.interruption.what());
      return this.login.getServerNotConnected()
        ? ({ kind: 'none', icon: 'unlinked', name: 'offline', text } as const)
        : ({ kind: 'some', icon: 'linked', name: 'fehler', text } as const);
    }
    if (this.login.getServerNotConnected() || this.devices.isEveryFeederOnline()) {
      return { kind: 'good', icon: 'linked', name: 'online', text: '' } as const;
    }
    const text = this.config.last_update_calf_list();
    return { kind: 'some', icon: 'linked', name: 'some_feeder_offline', text } as const;
  });
}
