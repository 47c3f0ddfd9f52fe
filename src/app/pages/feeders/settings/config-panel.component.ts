import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { wordsOf, type FieldRemark } from '../../../controls/settings/setting-field';
import { SaveComponent } from '../../../controls/settings/save.component';
import { SettingFieldsComponent } from '../../../controls/settings/setting-fields.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { injectDraft } from '../../../core/editing/draft';
import { FieldFaults } from '../../../core/editing/field-faults';
import { injectSaving, type Saving } from '../../../core/editing/saving';
import { Converters } from '../../../core/format/converters';
import type { Feeder } from '../../../core/store/device-records';
import type { AskOne } from '../../../core/transport/ask';
import { injectAsked } from '../../../core/transport/asked';
import {
  getPanel,
  isConnected,
  isSwitch,
  setPanel,
  type ConfigPanel,
  type ConfigValues,
} from './config-panels';

type Remarks = Readonly<Record<string, FieldRemark>>;

/**
 * One panel of a feeder's configuration. A save writes all its values, one after the other, and then
 * reads them again: what the feeder holds is on show, and beside it whether it took the new one.
 */
@Component({
  selector: 'app-config-panel',
  imports: [NoAnswerComponent, SaveComponent, SettingFieldsComponent],
  template: `
    <app-no-answer [to]="config" />
    @if (config.data()) {
      <app-setting-fields [fields]="panel().fields" [draft]="draft" [remarks]="shownRemarks()" />
      <app-save [saving]="saving" />
    }
  `,
  providers: [FieldFaults],
})
export class ConfigPanelComponent {
  readonly selected_feeder = input.required<Feeder>();
  readonly panel = input.required<ConfigPanel>();

  private readonly converters = inject(Converters);
  private readonly mac = computed(() => this.selected_feeder().feeder_mac);
  protected readonly config = injectAsked(() => {
    const feeder = this.selected_feeder();
    return isConnected(feeder) ? getPanel(feeder, this.panel()) : undefined;
  });
  /** What was read after a save takes the place of what was entered. */
  private readonly saves = signal(0);
  protected readonly draft = injectDraft(this.config.data, {
    id: () => `${this.mac()} ${this.saves()}`,
    tell: (values) => wordsOf(this.panel().fields, values, this.converters),
  });

  private readonly remarks = linkedSignal<unknown, Remarks>({
    source: this.mac,
    computation: () => ({}),
  });
  protected readonly shownRemarks = computed(() => {
    const entries = this.draft.entries();
    return Object.fromEntries(
      Object.entries(this.remarks()).filter(([name]) => !(name in entries)),
    );
  });

  /** Feeders do not tell what others have changed since the panel was opened. */
  private hasRead = false;
  private readonly written = injectSaving(this.draft, (values, ask) => this.write(values, ask), {
    onlyChanges: true,
    of: this.mac,
    news: async (ask) => {
      const mac = this.mac();
      const held = await ask(getPanel(this.selected_feeder(), this.panel()));
      this.hasRead = held.state === 'done';
      if (held.state === 'done' && mac === this.mac()) this.config.change(() => held.data);
    },
  });
  protected readonly saving: Saving = {
    ...this.written,
    // A feeder may say yes and keep what it had, or take what it never answered.
    outcome: computed(() => {
      const outcome = this.written.outcome();
      const told = Object.values(this.remarks());
      if (!outcome || told.length === 0) return outcome;
      // All that was entered before has been compared: what is there now is new.
      if (this.draft.hasChanges()) return undefined;
      const kept = told.filter(({ kind }) => kind === 'warn').length;
      const { state, all } = outcome;
      if (state === 'done' && kept > 0) return { ...outcome, state: 'refused', done: all - kept };
      return state === 'timeout' && kept === 0 ? { ...outcome, state: 'done', done: all } : outcome;
    }),
  };

  /** The entries and the feeder are those of the moment when it began. */
  private async write(values: ConfigValues, ask: AskOne): Promise<void> {
    const [feeder, panel, entries] = [this.selected_feeder(), this.panel(), this.draft.entries()];
    this.remarks.set({});
    // What others may have changed since is left alone.
    for (const command of setPanel(
      feeder,
      panel,
      this.hasRead ? values : (entries as ConfigValues),
    )) {
      if ((await ask(command)).state === 'aborted') return;
    }
    const answer = await ask(getPanel(feeder, panel));
    if (answer.state !== 'done') return void (answer.state === 'aborted' || this.config.again());
    if (feeder.feeder_mac !== this.mac()) return;
    this.config.change(() => answer.data);
    this.saves.update((count) => count + 1);
    this.remarks.set(this.compare(entries, answer.data));
  }

  private compare(entries: Partial<ConfigValues>, held: ConfigValues): Remarks {
    const { panel, converters } = this;
    const words = (name: string, value = 0) => {
      const field = panel().fields.find((field) => field.name === name);
      if (field && isSwitch(field)) return converters.getLabel(value ? 'on' : 'off');
      const measure = field && 'measure' in field ? field.measure : undefined;
      return converters.writeDecimals(measure?.shown(value) ?? value);
    };
    return Object.fromEntries(
      Object.entries(entries).map(([name, wanted]): [string, FieldRemark] => {
        if (held[name] === wanted)
          return [name, { kind: 'good', text: converters.getLabel('saved') }];
        const values = [words(name, wanted), words(name, held[name])];
        return [name, { kind: 'warn', text: converters.getExtLabel('value_not_taken', ...values) }];
      }),
    );
  }
}
