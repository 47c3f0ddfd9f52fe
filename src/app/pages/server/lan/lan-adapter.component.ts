import { faBarcode } from '@fortawesome/free-solid-svg-icons';
import { Component, computed, inject, input, signal } from '@angular/core';
import {
  setNetworkSettings,
  type NetworkSettings,
  type NetworkState,
} from '../../../areas/server/network-commands';
import { IconComponent } from '../../../controls/icon/icon.component';
import { check, type InputResult } from '../../../controls/input/input-rules';
import { InputTwoWayDatabindingComponent } from '../../../controls/input/input-two-way-databinding.component';
import { SaveComponent } from '../../../controls/settings/save.component';
import { OvCheckboxComponent } from '../../../controls/toggle/ov-checkbox.component';
import { injectDraft } from '../../../core/editing/draft';
import { injectSaving } from '../../../core/editing/saving';
import { Converters } from '../../../core/format/converters';
import type { LabelText } from '../../../core/format/label-keys';
import { LabelPipe } from '../../../core/format/label.pipe';
import { textOf } from '../../../core/values';
import type { ChosenServer } from '../chosen-server';
import { mayBeGone } from '../cut-off';

const rows = [
  { label: 'ipadresse', fields: ['ip'] },
  { label: 'subnetzmaske', fields: ['netmask'] },
  { label: 'gateway', fields: ['gateway'] },
  { label: 'dns', fields: ['dns1', 'dns2'], mayBeEmpty: true },
] as const;

type Field = (typeof rows)[number]['fields'][number] | 'mode';
type Address = Partial<Record<Field, string>>;

const fields = ['mode', ...rows.flatMap((row) => row.fields)] as const;

/** One wired adapter of the farm server, with an address of its own or one from the network. */
@Component({
  selector: 'app-lan-adapter',
  imports: [
    IconComponent,
    InputTwoWayDatabindingComponent,
    LabelPipe,
    OvCheckboxComponent,
    SaveComponent,
  ],
  template: `
    <h2>{{ 'ur_network_settings' | label }} {{ number() + 1 }}</h2>
    <app-ov-checkbox
      label="dhcp_active"
      [state]="isAutomatic()"
      [active]="server().isOnFarmNetwork()"
      (output)="draft.change({ mode: $event.state ? 'dhcp' : 'static' })"
    />
    @for (row of rows; track row.label) {
      <div class="address">
        <span aria-hidden="true">{{ row.label | label }}</span>
        <div>
          @for (field of row.fields; track field) {
            @if (isTyped()) {
              <app-input-two-way-databinding
                type="ip"
                [hides_label]="true"
                [label]="nameOf(row.label, $index)"
                [input]="draft.value()[field]"
                [ignore_empty_ip]="'mayBeEmpty' in row"
                (output)="enter(field, $event)"
              />
            } @else {
              <app-input-two-way-databinding
                type="text"
                [hides_label]="true"
                [label]="nameOf(row.label, $index)"
                [input]="present(field) || '-'"
                [disabled]="true"
              />
            }
          }
        </div>
      </div>
    }
    @if (present('mac'); as mac) {
      <p class="mac"><app-icon [name]="barcode" /><span class="unseen">MAC</span>{{ mac }}</p>
    }
    @if (server().isOnFarmNetwork()) {
      @if (move(); as move) {
        <p class="note warn" role="status"><app-icon name="warning" />{{ move | label }}</p>
      }
      <app-save [saving]="saving" />
    }
  `,
  styleUrl: './lan-adapter.component.css',
  host: { class: 'card' },
})
export class LanAdapterComponent {
  readonly number = input.required<0 | 1>();
  readonly server = input.required<ChosenServer>();
  readonly settings = input.required<NetworkSettings>();
  readonly state = input.required<NetworkState>();

  private readonly converters = inject(Converters);
  protected readonly rows = rows;
  protected readonly barcode = faBarcode;

  private readonly address = computed(() => {
    const known = this.settings();
    return Object.fromEntries(
      fields.map((field) => [field, textOf(known[this.keyOf(field)]) ?? '']),
    ) as Address;
  });
  protected readonly draft = injectDraft(this.address, {
    id: () => `${this.server().address().velmora} ${this.number()}`,
    tell: (address) => [
      ['dhcp_active', this.converters.getLabel(address.mode === 'dhcp' ? 'on' : 'off')],
      ...rows.map(({ label, fields }) => {
        const values = fields.map((field) => address[field]).filter(Boolean);
        return [label, values.join(', ') || '-'] as const;
      }),
    ],
  });
  protected readonly isAutomatic = computed(() => this.draft.value().mode === 'dhcp');
  protected readonly isTyped = computed(
    () => this.server().isOnFarmNetwork() && !this.isAutomatic(),
  );

  private readonly newPlace = signal<LabelText | undefined>(undefined);
  protected readonly move = computed(() => (mayBeGone(this.saving) ? this.newPlace() : undefined));

  /** The server gets all of its settings, and applies those of this adapter. */
  protected readonly saving = injectSaving(
    this.draft,
    (address, ask) => {
      this.newPlace.set(this.placeOf(address));
      const entries = Object.entries(address).map(([field, value]) => [this.keyOf(field), value]);
      const settings = { ...this.settings(), ...Object.fromEntries(entries) } as NetworkSettings;
      // Where there are several, the one that the app speaks with would take the address of another.
      const { choice, address: server } = this.server();
      const isAlone = choice.entries().length < 2;
      return ask(setNetworkSettings(settings, `v_eth${this.number()}`, isAlone ? {} : server()));
    },
    {
      fault: () => this.fault(),
      isMeant: () => this.leaveUnseen(),
      isSentOnce: true,
      staysInView: true,
    },
  );

  /** Nobody means an address that is not on show: the server keeps the one that it has. */
  private leaveUnseen(): Promise<true> {
    if (!this.isTyped()) this.draft.change({ ...this.address(), mode: this.draft.value().mode });
    return Promise.resolve(true);
  }

  /** What somebody enters is judged by its field; what the server had before may lack an address. */
  private fault(): string | undefined {
    if (!this.isTyped()) return undefined;
    for (const row of rows) {
      const rules = { type: 'ip', ignore_empty_ip: 'mayBeEmpty' in row } as const;
      const isWrong = (field: Field) =>
        check(this.draft.value()[field] ?? '', rules).error_validation;
      const at = row.fields.findIndex(isWrong);
      if (at < 0) continue;
      return `${this.nameOf(row.label, at)}: ${this.converters.getLabel('enter_valid_ip')}`;
    }
    return undefined;
  }

  /** Where the server can be found once it has taken another address. */
  private placeOf({ mode, ip = '' }: Address): LabelText | undefined {
    if (mode === 'dhcp') return this.address().mode === 'dhcp' ? undefined : 'server_gets_address';
    return ip === this.present('ip') ? undefined : ['server_moves_to', ip];
  }

  private keyOf(field: string): string {
    return `v_eth${this.number()}_${field}`;
  }

  protected present(field: string): string | undefined {
    return textOf(this.state()[`eth${this.number()}_${field}`]);
  }

  /** A wrong entry is named at the other adapter, too. */
  protected nameOf(label: (typeof rows)[number]['label'], at: number): string {
    const adapter = `${this.converters.getLabel('ur_network_settings')} ${this.number() + 1}`;
    return `${adapter}, ${this.converters.getLabel(label)}${at > 0 ? ` ${at + 1}` : ''}`;
  }

  /** Half an address is an entry, too: nobody leaves it behind without a question. */
  protected enter(field: Field, { value }: InputResult): void {
    this.draft.change({ [field]: String(value) });
  }
}
