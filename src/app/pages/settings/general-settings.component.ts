import { faSliders, faTag } from '@fortawesome/free-solid-svg-icons';
import { Component, computed, inject } from '@angular/core';
import { FoldComponent } from '../../controls/fold/fold.component';
import { OvSelectPpComponent } from '../../controls/select/ov-select-pp.component';
import { SaveComponent } from '../../controls/settings/save.component';
import { RadioGroupComponent } from '../../controls/toggle/radio-group.component';
import { LabelPipe } from '../../core/format/label.pipe';
import { PermissionsService } from '../../core/session/permissions-service';
import { Converters } from '../../core/format/converters';
import { LifeIdService } from '../../core/format/life-id-service';
import { DevicesService } from '../../core/store/devices-service';
import type { Settings } from '../../core/store/records';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import { machinePictures } from '../../widgets/machines/machine-pictures';
import { injectDisplayWords } from '../../widgets/display-settings/display-words';
import { DisplayPanelComponent } from './display-panel.component';
import { generalSettingsOf } from './general-settings';
import { injectSettingsForm } from './settings-draft';

const numbers = (...keys: number[]) => keys.map((key) => ({ key, value: `${key}` }));

/** How the app presents the farm to this user: language, units, dates, ear tags, residual amounts. */
@Component({
  selector: 'app-general-settings',
  imports: [
    DisplayPanelComponent,
    FoldComponent,
    LabelPipe,
    OvSelectPpComponent,
    PageComponent,
    RadioGroupComponent,
    SaveComponent,
  ],
  templateUrl: './general-settings.component.html',
  styleUrl: './general-settings.component.css',
})
export class GeneralSettingsComponent {
  private readonly converters = inject(Converters);
  private readonly devices = inject(DevicesService);
  private readonly permissions = inject(PermissionsService);

  private readonly displayWords = injectDisplayWords();
  private readonly form = injectSettingsForm(generalSettingsOf, {
    tell: (settings) => [
      ...this.displayWords(settings),
      ['life_id_country', settings.life_id.country],
      ['lom_length', String(settings.life_id.life_id_length)],
      ['placeholder_earmark_id', String(settings.life_id.life_id_placeholder)],
      ['rest', this.rests().find(({ key }) => key === settings.rest_feeding_state)?.value ?? ''],
    ],
  });
  protected readonly draft = this.form.draft;
  protected readonly saving = this.form.saving;

  protected readonly pictures = { sliders: faSliders, tag: faTag, taxi: machinePictures.taxi };
  protected readonly shownDigits = numbers(8, 9, 10, 11, 12);
  protected readonly openDigits = numbers(1, 2, 3, 4);
  protected readonly countries = Object.keys(inject(LifeIdService).getCountrys())
    .sort()
    .map((value, key) => ({ key, value }));
  protected readonly country = computed(() => {
    const code = this.draft.value()?.life_id.country;
    return this.countries.find(({ value }) => value === code);
  });

  /** Taxis that weigh what is left in a box. */
  protected readonly hasRests = computed(
    () =>
      this.permissions.getUserAccess('access', 'pvn') &&
      this.devices.pvn4HasSetting('ident', 'pump'),
  );
  protected readonly rests = computed(() => [
    { key: 'PER_DAY', value: this.converters.getLabel('display_rest_from_last_day') },
    { key: 'PER_PROCESS', value: this.converters.getLabel('display_rest_from_last_feeding') },
  ]);

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-settings-general';
  }

  protected changeLifeId(part: NonNullable<Settings['life_id']>): void {
    const { life_id } = this.draft.value() ?? {};
    if (life_id) this.draft.change({ life_id: { ...life_id, ...part } });
  }
}
