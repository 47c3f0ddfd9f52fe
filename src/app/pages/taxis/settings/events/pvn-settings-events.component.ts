import { Component, computed, inject } from '@angular/core';
import {
  deleteTaxiEvent,
  getTaxiEvents,
  readTaxiEvents,
  type TaxiEventDefinition,
} from '../../../../areas/taxis/taxi-rules-commands';
import { EmptyComponent } from '../../../../controls/state/empty.component';
import { OvCheckboxComponent } from '../../../../controls/toggle/ov-checkbox.component';
import { Config } from '../../../../core/app/config';
import { LabelPipe } from '../../../../core/format/label.pipe';
import { answerOf } from '../../../../core/window/dialogs';
import { injectGivenName } from '../../../../core/format/given-name';
import { once } from '../../../../core/editing/once';
import { HelpService } from '../../../../shell/help/help-service';
import { injectDeleteRow } from '../delete-row';
import { RulesPageComponent } from '../rules-page.component';
import { injectToldByServer } from '../told-by-server';
import { RowActionsComponent } from '../row-actions.component';

/** The events that users can note at boxes, and which of them the taxis show. */
@Component({
  selector: 'app-pvn-settings-events',
  imports: [
    EmptyComponent,
    LabelPipe,
    OvCheckboxComponent,
    RowActionsComponent,
    RulesPageComponent,
  ],
  templateUrl: './pvn-settings-events.component.html',
  styleUrl: '../rules.css',
})
export class PvnSettingsEventsComponent {
  private readonly config = inject(Config);
  private readonly givenName = injectGivenName();

  protected readonly list = injectToldByServer({
    event: 'EVENT_pvn4_events',
    get: getTaxiEvents,
    read: readTaxiEvents,
  });
  private readonly events = computed(() =>
    this.list.entries()?.map((event) => ({
      ...event,
      label: this.givenName(event.label),
      velmora_label: this.givenName(event.velmora_label),
    })),
  );
  protected readonly rows = computed(() => this.events()?.filter(({ deleted }) => !deleted));

  private readonly delete = injectDeleteRow(this.list.asked, () =>
    (this.rows() ?? []).map(({ event_id: id, label: name }) => ({ id, name })),
  );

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

  /** It stays in the list, as boxes may have it. */
  protected deleteEvent(event: TaxiEventDefinition): Promise<void> {
    const { event_id: id } = event;
    return this.delete(id, {
      header: 'delete_event',
      command: deleteTaxiEvent(this.list.address(), event),
      refusal: 'event_not_deleted',
      without: (events) =>
        events.map((one) => (one.event_id === id ? { ...one, deleted: true } : one)),
    });
  }
}
