import { Component, computed, inject } from '@angular/core';
import { HealthscorerService } from '../../../areas/health/healthscorer-service';
import { findings } from '../../../areas/health/findings';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { SaveComponent } from '../../../controls/settings/save.component';
import { Config } from '../../../core/app/config';
import { LabelPipe } from '../../../core/format/label.pipe';
import { answerOf } from '../../../core/window/dialogs';
import { injectDraft } from '../../../core/editing/draft';
import { merge } from '../../../core/editing/merge';
import { injectSaving } from '../../../core/editing/saving';
import { Converters } from '../../../core/format/converters';
import { isSet } from '../../../core/values';
import { PageComponent } from '../../../shell/frame/page.component';
import { HealthReadyComponent } from '../../../widgets/health/health-ready.component';
import { actionText } from './action-text';
import { conditionText } from './condition-text';

/** What the farm does about each finding of the health check. */
@Component({
  selector: 'app-healthscorer-configurator',
  imports: [HealthReadyComponent, IconButtonComponent, LabelPipe, PageComponent, SaveComponent],
  templateUrl: './configurator.component.html',
  styleUrl: './configurator.component.css',
})
export class HealthscorerConfiguratorComponent {
  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly health = inject(HealthscorerService);

  /** By condition. What others do with the same list meanwhile comes into it. */
  protected readonly draft = injectDraft(this.health.farmActions, {
    keys: Object.fromEntries(findings.map(({ condition }) => [condition, String])),
  });
  protected readonly saving = injectSaving(
    this.draft,
    (actions, ask) => this.health.saveActions(ask, actions),
    { news: (ask) => this.health.readActions(ask), onlyChanges: true },
  );

  protected readonly rules = computed(() =>
    findings.map(({ condition, ext_label, simple_label }) => {
      const actions = this.draft.value()?.[condition];
      return {
        condition,
        words: conditionText(this.converters, condition),
        actions,
        name: this.converters.getLabel(ext_label),
        category: this.converters.getLabel(simple_label),
        texts: actions?.map((action) => actionText(this.converters, action)) ?? [],
      };
    }),
  );

  /**
   * What was changed in the dialog is saved at once; it stays on show when the farm does not take it.
   * Others may have changed the same list while it was open.
   */
  protected async openOptionsModal({ condition, name, actions }: ReturnType<typeof this.rules>[0]) {
    const picked = await answerOf(this.config, {
      type: 'app-health-scorer-configurator-modal',
      header_no_label: name,
      data: { do: actions },
    });
    if (!picked) return;
    const present = this.draft.value()?.[condition];
    const entry = { value: picked, base: actions };
    const chosen = merge(entry, present, { keyOf: String }).value as string[];
    if (isSet(this.config.is_demo_version())) {
      const others = Object.entries(this.health.farmActions() ?? {});
      return this.health.takeActions(new Map([...others, [condition, chosen]]));
    }
    this.draft.change({ [condition]: chosen });
    if (this.draft.hasChanges()) await this.saving.save();
  }
}
