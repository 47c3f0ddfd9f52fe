import { Component, computed, inject } from '@angular/core';
import {
  deleteTaxiEvent,
  getTaxiEvents,
  readTaxiEvents,
  type TaxiEventDefinition,
} from '../../../areas/taxis/taxi-rules-commands';
import { IconComponent } from '../../../controls/icon/icon.component';
import { EmptyComponent } from '../../../controls/state/empty.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { OvCheckboxComponent } from '../../../controls/toggle/ov-checkbox.component';
import { Config } from '../../../core/app/config';
import { answerOf } from '../../../core/app/dialogs';
import { once } from '../../../core/app/once';
import { Converters } from '../../../core/format/converters';
import { labelKey } from '../../../core/format/label-keys';
import { injectAsk } from '../../../core/transport/ask';
import { isSet } from '../../../core/values';
import { PageComponent } from '../../../shell/frame/page.component';
import { HelpService } from '../../../shell/help/help-service';
import { MachineChoiceComponent } from '../../../widgets/machines/machine-choice.component';
import { injectRowFocus } from '../focus-row';
import { injectToldByServer } from '../told-by-server';
import { RowActionsComponent } from '../row-actions.component';

/** The events that users can note at boxes, and which of them the taxis show. */
@Component({
  selector: 'app-pvn-settings-events',
  imports: [
    EmptyComponent,
    IconComponent,
    MachineChoiceComponent,
    NoAnswerComponent,
    OvCheckboxComponent,
    PageComponent,
    RowActionsComponent,
  ],
  templateUrl: './pvn-settings-events.component.html',
  styleUrl: '../rules.css',
})
export class PvnSettingsEventsComponent {
  protected readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly ask = injectAsk();
  private readonly focusRow = injectRowFocus();

  protected readonly isDemo = computed(() => isSet(this.config.is_demo_version()));
  protected readonly list = injectToldByServer({
    event: 'EVENT_pvn4_events',
    get: getTaxiEvents,
    read: readTaxiEvents,
  });
  /** Those of the demo are named by labels. */
  private readonly events = computed(() => {
    const events = this.list.entries();
    if (!this.isDemo()) return events;
    const name = (key: string) => key && this.converters.getLabel(labelKey(key));
    return events?.map((event) => ({
      ...event,
      label: name(event.label),
      velmora_label: name(event.velmora_label),
    }));
  });
  protected readonly rows = computed(() => this.events()?.filter(({ deleted }) => !deleted));

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-taxi-events';
  }

  /** Without an event it adds one. */
  protected readonly edit = once(async (event?: TaxiEventDefinition): Promise<void> => {
    const isSaved = await answerOf(this.config, {
      type: 'settings-events-modal',
      server: this.list.address(),
      events: this.events,
      event_id: event?.event_id,
    });
    if (isSaved) this.list.asked.again();
  });

  protected readonly deleteEvent = once(async (event: TaxiEventDefinition): Promise<void> => {
    const server = this.list.address();
    const isSure = await answerOf(this.config, {
      type: 'delete_dialog',
      header: 'delete_event',
      content_no_label: this.converters.getExtLabel('delete_entry', event.label),
      ok_button: 'delete',
      cancel_button: 'cancel',
    });
    if (!isSure) return;
    const place = this.rows()?.findIndex(({ event_id }) => event_id === event.event_id);
    const command = deleteTaxiEvent(server, event);
    const { state } = await this.ask(command, { tellRefusal: 'event_not_deleted' });
    if (state === 'done') {
      this.list.asked.change((events) =>
        events.map((one) => (one.event_id === event.event_id ? { ...one, deleted: true } : one)),
      );
      this.focusRow(place ?? 0);
    }
    this.list.asked.again();
  });
}
