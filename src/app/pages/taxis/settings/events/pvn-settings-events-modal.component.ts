import { Component, computed, inject, input, output, type Signal } from '@angular/core';
import type { ServerAddress } from '../../../../areas/server/addressing';
import {
  setTaxiEvent,
  type TaxiEventDefinition,
} from '../../../../areas/taxis/taxi-rules-commands';
import { DialogButtonsComponent } from '../../../../controls/dialog/dialog-buttons.component';
import { IconComponent } from '../../../../controls/icon/icon.component';
import { SaveFailureComponent } from '../../../../controls/settings/save-failure.component';
import { OvCheckboxComponent } from '../../../../controls/toggle/ov-checkbox.component';
import { LabelPipe } from '../../../../core/format/label.pipe';
import type { ModalBody, ModalRequest } from '../../../../core/window/dialogs';
import { injectDraft } from '../../../../core/editing/draft';
import { injectSaving } from '../../../../core/editing/saving';
import { Converters } from '../../../../core/format/converters';
import { KeptTextComponent } from '../kept-text.component';

declare module '../../../../core/window/dialogs' {
  interface DialogTypes {
    /** Edits one of the events, or a new one when none is named. Closes once the server has it. */
    'settings-events-modal': Dialog<
      {
        server: ServerAddress;
        events: Signal<readonly TaxiEventDefinition[] | undefined>;
        event_id?: TaxiEventDefinition['event_id'];
      },
      true
    >;
  }
}

const newEvent: TaxiEventDefinition = { label: '', velmora_label: '', active: 0, attention: 0 };

/** So many have room on the display of a taxi. */
const mostActive = 6;

/** The dialog "settings-events-modal". What the server refuses stays in it. */
@Component({
  selector: 'app-pvn-settings-events-modal',
  imports: [
    DialogButtonsComponent,
    IconComponent,
    KeptTextComponent,
    LabelPipe,
    OvCheckboxComponent,
    SaveFailureComponent,
  ],
  template: `
    <h2>{{ 'event' | label }}</h2>
    <div class="fields">
      @if (draft.value(); as event) {
        <app-kept-text
          label="Bezeichnung"
          [text]="event.label"
          [max]="250"
          (changed)="draft.change({ label: $event })"
          (keydown.enter)="saveModal()"
        />
        <div>
          <app-ov-checkbox
            label="active_in_taxi"
            [state]="event.active"
            [active]="checkBoxIsActive()"
            (output)="draft.change({ active: $event.state ? 1 : 0 })"
          />
          @if (!checkBoxIsActive()) {
            <p class="full"><app-icon name="warning" />{{ 'warning_too_many_events' | label }}</p>
          }
        </div>
        @if (event.active) {
          <app-kept-text
            label="bezeichnung_taxi"
            type="ascii_text"
            [text]="event.velmora_label"
            [max]="19"
            (changed)="draft.change({ velmora_label: $event })"
            (keydown.enter)="saveModal()"
          />
          <app-ov-checkbox
            label="Attention"
            [state]="event.attention"
            (output)="draft.change({ attention: $event.state ? 1 : 0 })"
          />
        }
      }
      <app-save-failure [saving]="saving" />
    </div>
    <app-dialog-buttons
      ok="save"
      wait="saving"
      [blocked]="saving.fault() ?? false"
      (cancelled)="close.emit(undefined)"
      (confirmed)="saveModal()"
    />
  `,
  styles: `
    .full {
      display: flex;
      gap: var(--space-8);
      color: var(--warn-strong);
    }
  `,
  host: { class: 'dialog' },
})
export class PvnSettingsEventsModalComponent implements ModalBody<'settings-events-modal'> {
  readonly settings = input.required<ModalRequest<'settings-events-modal'>>();
  readonly close = output<true | undefined>();

  private readonly converters = inject(Converters);
  protected readonly draft = injectDraft(
    () => {
      const { events, event_id } = this.settings();
      if (event_id === undefined) return newEvent;
      return events()?.find((event) => event.event_id === event_id && !event.deleted);
    },
    {
      tell: ({ label, velmora_label }) => [
        ['Bezeichnung', label],
        ['bezeichnung_taxi', velmora_label],
      ],
    },
  );
  protected readonly saving = injectSaving(
    this.draft,
    (event, ask) => ask(setTaxiEvent(this.settings().server, event)),
    {
      fault: () =>
        this.draft.isThere() ? undefined : this.converters.getLabel('event_deleted_elsewhere'),
    },
  );

  /** Whoever has switched one off here can switch it on again. */
  protected readonly checkBoxIsActive = computed(() => {
    const { events, event_id } = this.settings();
    const others = (events() ?? []).filter((event) => event.event_id !== event_id && event.active);
    return Boolean(this.draft.value()?.active) || others.length < mostActive;
  });

  protected async saveModal(): Promise<void> {
    await this.saving.save();
    if (this.saving.outcome()?.state === 'done') this.close.emit(true);
  }
}
