import { Component, inject, input, linkedSignal, output, signal } from '@angular/core';
import { LabelPipe } from '../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../core/window/dialogs';
import { Converters } from '../../core/format/converters';
import { isServerAddress } from '../../core/transport/server-address';
import { DialogButtonsComponent } from '../dialog/dialog-buttons.component';
import type { CustomPopover } from '../input/input-field';
import { InputTwoWayDatabindingComponent } from '../input/input-two-way-databinding.component';

declare module '../../core/window/dialogs' {
  interface DialogTypes {
    edit_ip_dialog: Dialog<{ local_url?: string }, string>;
  }
}

/**
 * The dialog "edit_ip_dialog": the address of the farm's server. An empty one means that the old one
 * stays.
 */
@Component({
  selector: 'app-ip-address',
  imports: [DialogButtonsComponent, InputTwoWayDatabindingComponent, LabelPipe],
  template: `
    <h2>{{ 'ipadresse' | label }}</h2>
    <app-input-two-way-databinding
      icon="server"
      [placeholder]="'ipadresse' | label"
      [(input)]="local_url"
      [popover_as_text]="true"
      [custom_popover]="complaint()"
      (keydown.enter)="saveModal()"
    />
    <app-dialog-buttons ok="ok" (cancelled)="close.emit(undefined)" (confirmed)="saveModal()" />
  `,
  styles: `
    app-input-two-way-databinding {
      padding: 0 var(--space-16) var(--space-16);
    }
  `,
  host: { class: 'dialog' },
})
export class IpAddressComponent implements ModalBody<'edit_ip_dialog'> {
  readonly settings = input.required<ModalRequest<'edit_ip_dialog'>>();
  readonly close = output<string | undefined>();

  private readonly converters = inject(Converters);
  protected readonly local_url = linkedSignal<string | number>(
    () => this.settings().local_url ?? '',
  );
  /** The field takes it back with the next change of its text. */
  protected readonly complaint = signal<CustomPopover | undefined>(undefined);

  protected saveModal(): void {
    // Keyboards of phones put a blank behind a word.
    const address = String(this.local_url()).trim();
    if (!address || isServerAddress(address)) this.close.emit(address);
    else {
      this.complaint.set({
        style: 'error',
        text: this.converters.getLabel('server_address_wrong'),
      });
    }
  }
}
