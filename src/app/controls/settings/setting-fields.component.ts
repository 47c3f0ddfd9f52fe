import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, input } from '@angular/core';
import { LabelPipe } from '../../core/format/label.pipe';
import type { SelectItem } from '../../core/window/dialogs';
import type { Draft } from '../../core/editing/draft';
import { numberOf, textOf } from '../../core/values';
import { IconComponent } from '../icon/icon.component';
import type { InputResult } from '../input/input-rules';
import { InputTwoWayDatabindingComponent } from '../input/input-two-way-databinding.component';
import { OvSelectPpComponent } from '../select/ov-select-pp.component';
import { OvCheckboxComponent } from '../toggle/ov-checkbox.component';
import { SwitchComponent } from '../toggle/switch.component';
import { isOn, isShown, stateOf, type FieldRemark, type SettingField } from './setting-field';

type Settings = Record<string, unknown>;
type Field = SettingField<Settings>;

/**
 * The rows of a panel of settings. What somebody enters goes into the draft, and nothing else does.
 * The page has `FieldFaults` among its providers, so that its save button hears of wrong entries.
 */
@Component({
  selector: 'app-setting-fields',
  imports: [
    IconComponent,
    InputTwoWayDatabindingComponent,
    LabelPipe,
    NgTemplateOutlet,
    OvCheckboxComponent,
    OvSelectPpComponent,
    SwitchComponent,
  ],
  templateUrl: './setting-fields.component.html',
  styleUrl: './setting-fields.component.css',
})
export class SettingFieldsComponent<Source extends object | undefined> {
  readonly fields = input.required<readonly SettingField<NonNullable<Source>>[]>();
  readonly draft = input.required<Draft<Source>>();
  readonly remarks = input<{ readonly [Name in keyof NonNullable<Source>]?: FieldRemark }>({});

  protected readonly settings = computed(() => this.draft().value() as Settings | undefined);
  protected readonly rows = computed(() => {
    const settings = this.settings();
    const fields = this.fields() as readonly unknown[] as readonly Field[];
    if (!settings) return [];
    return fields
      .filter((field) => isShown(field, settings))
      .map((field) => {
        const others = (field.beside ?? []).filter((other) => isShown(other, settings));
        const fields = [field, ...others];
        const remarks = this.remarks() as Record<string, FieldRemark | undefined>;
        return { field, fields, remarks: fields.flatMap(({ name }) => remarks[name] ?? []) };
      });
  });

  protected readonly isOn = isOn<Settings>;

  /** Machines write many numbers as texts. */
  protected valueOf(field: Field, settings: Settings): string | number | undefined {
    const value = settings[field.name];
    if (field.kind === 'integer' || field.kind === 'float') {
      return field.measure ? field.measure.shown(value) : numberOf(value);
    }
    return textOf(value);
  }

  protected chosenOf(items: readonly SelectItem[], value: unknown): SelectItem | undefined {
    return items.find(({ key }) => String(key) === String(value));
  }

  protected turn(field: Field, isOn: boolean): void {
    if (field.kind === 'tick' || field.kind === 'switch') this.enter(field, stateOf(field, isOn));
  }

  /** A field also reports the value that it was given, which nobody has entered. */
  protected type(field: Field, settings: Settings, result: InputResult): void {
    const { value, error_length, error_validation } = result;
    const isKnown = String(value) === String(this.valueOf(field, settings) ?? '');
    if (isKnown || error_length || error_validation) return;
    const measure = 'measure' in field ? field.measure : undefined;
    const before = numberOf(settings[field.name]);
    this.enter(field, measure ? measure.stored(Number(value), before) : value);
  }

  protected enter({ name }: Field, value: unknown): void {
    this.draft().change({ [name]: value } as Partial<NonNullable<Source>>);
  }
}
