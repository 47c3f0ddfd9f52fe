import {
  afterNextRender,
  Component,
  computed,
  inject,
  input,
  output,
  signal,
  viewChild,
  type ElementRef,
} from '@angular/core';
import { pair, setSerialNumber, type Pairable } from '../../areas/machines/machine-commands';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { IconComponent } from '../../controls/icon/icon.component';
import { InputComponent } from '../../controls/input/input.component';
import type { InputResult } from '../../controls/input/input-rules';
import { OvSelectPpComponent } from '../../controls/select/ov-select-pp.component';
import { WaitButtonComponent } from '../../controls/waiting/wait-button.component';
import { Config } from '../../core/app/config';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import { DevicesService } from '../../core/store/devices-service';
import { injectAsk, takeAnswer } from '../../core/transport/ask';
import { isSet } from '../../core/values';
import type { ModalBody, ModalRequest, SelectItem } from '../../core/window/dialogs';

/** Of a machine that its server sees already, or the number of one that is to be told to it. */
export type Pairing =
  | { type: `select_${Pairable}`; velmora?: string; taxis: readonly (string | number)[] }
  | { type: 'set_sernr'; velmora?: string };

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    'feeder-overview-modal': Dialog<{ content: Pairing }>;
  }
}

const words: Record<Pairing['type'], { header: LabelKey; title: LabelKey; add: LabelKey }> = {
  select_taxi: {
    header: 'new_taxis_in_reach',
    title: 'vl_pvn_taxi_anmelden_2',
    add: 'add_taxi',
  },
  select_lumora: { header: 'add_lumora', title: 'add_lumora_by_serial', add: 'add_lumora' },
  set_sernr: { header: 'set_sernr', title: 'set_sernr', add: 'set_sernr' },
};

interface Outcome {
  readonly kind: 'good' | 'warn' | 'bad';
  readonly text: LabelKey;
}

const nobody: SelectItem = { key: -1, value: '...' };

/** Brings a milk taxi or a hub onto a farm server. */
@Component({
  selector: 'app-pairing-modal',
  imports: [
    DialogButtonsComponent,
    IconComponent,
    InputComponent,
    LabelPipe,
    OvSelectPpComponent,
    WaitButtonComponent,
  ],
  templateUrl: './pairing-modal.component.html',
  styles: `
    form {
      display: grid;
      gap: var(--space-12);
    }
    form + form {
      margin-top: var(--space-8);
    }
  `,
  host: { class: 'dialog' },
})
export class PairingModalComponent implements ModalBody<'feeder-overview-modal'> {
  readonly settings = input.required<ModalRequest<'feeder-overview-modal'>>();
  readonly close = output<undefined>();

  private readonly ask = injectAsk();
  private readonly config = inject(Config);
  private readonly devices = inject(DevicesService);
  private readonly title = viewChild.required<ElementRef<HTMLElement>>('title');

  protected readonly pairing = computed(() => this.settings().content);
  protected readonly words = computed(() => words[this.pairing().type]);
  protected readonly isDemo = computed(() => isSet(this.config.is_demo_version()));
  protected readonly items = computed(() => {
    const pairing = this.pairing();
    if (pairing.type === 'set_sernr') return undefined;
    return [nobody, ...pairing.taxis.map((id) => ({ key: id, value: String(id) }))];
  });

  /** As typed; nothing while it is no serial number. */
  protected readonly serial = signal<string | undefined>(undefined);
  protected readonly selected = signal(nobody);
  protected readonly isSelected = computed(() => this.selected().key !== nobody.key);
  protected readonly outcome = signal<Outcome | undefined>(undefined);

  constructor() {
    // The keyboard of a phone would cover half of what there is to choose.
    afterNextRender(() => this.title().nativeElement.focus());
  }

  protected take({ value, error_length, error_validation }: InputResult): void {
    this.serial.set(error_length || error_validation ? undefined : String(value));
  }

  protected async setSerialNumber(): Promise<void> {
    const serial = this.serial();
    if (!serial) return;
    const command = setSerialNumber(serial, this.pairing().velmora);
    const answer = await this.ask(command, { loading: 'LOADING_NO_CANCEL' });
    takeAnswer(answer, this.outcome, (answer) => {
      if (answer.state === 'done') this.outcome.set({ kind: 'good', text: 'set_sernr_success' });
      if (answer.state !== 'refused') return;
      this.outcome.set(
        answer.word === 'SERIAL_NUMBER_EXISTS'
          ? { kind: 'warn', text: 'sernr_already_exists' }
          : { kind: 'bad', text: 'set_sernr_failed' },
      );
    });
  }

  protected async pair(id: string | number | undefined): Promise<void> {
    if (id === undefined) return;
    const answer = await this.ask(pair(id, this.pairing().velmora));
    takeAnswer(answer, this.outcome, ({ state }) => {
      if (state === 'aborted') return;
      // Somebody else was quicker, or the answer was lost.
      const isThere = this.devices.getDevice(String(id)) !== undefined;
      if (state === 'done' || isThere) this.outcome.set({ kind: 'good', text: 'pairing_success' });
      else if (state === 'timeout') this.outcome.set({ kind: 'warn', text: 'change_unsure' });
      else this.outcome.set({ kind: 'bad', text: 'pairing_failed' });
    });
  }
}
