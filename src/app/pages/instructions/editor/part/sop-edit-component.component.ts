import { Component, computed, inject, input, output } from '@angular/core';
import { newComponent, newSign } from '../../../../areas/instructions/sop-births';
import type { SopComponent } from '../../../../areas/instructions/sop-records';
import { IconButtonComponent } from '../../../../controls/icon/icon-button.component';
import { OvSelectPpComponent } from '../../../../controls/select/ov-select-pp.component';
import { Converters } from '../../../../core/format/converters';
import { LabelPipe } from '../../../../core/format/label.pipe';
import { SopEditMediaComponent } from '../picture/sop-edit-media.component';
import { SopInputComponent } from '../text/sop-input.component';
import { partLabels } from './part-types';
import { SopEditIconComponent } from './sop-edit-icon.component';

/**
 * One part of a step: a text, an icon, a picture or a warning.
 *
 *     <sop-edit-component [component]="part" [allowedTypes]="['TEXT', 'ICON']" (changed)="…" (delete)="…" />
 */
@Component({
  selector: 'sop-edit-component',
  imports: [
    IconButtonComponent,
    LabelPipe,
    OvSelectPpComponent,
    SopEditIconComponent,
    SopEditMediaComponent,
    SopInputComponent,
  ],
  templateUrl: './sop-edit-component.component.html',
  styleUrl: './sop-edit-component.component.css',
})
export class SopEditComponentComponent {
  readonly component = input.required<SopComponent>();
  /** What it may become, in the order in which it is offered. */
  readonly allowedTypes = input.required<readonly SopComponent['type'][]>();
  /** The sign of a warning goes only with it. */
  readonly deletable = input(true);

  readonly changed = output<SopComponent>();
  readonly delete = output();

  private readonly converters = inject(Converters);

  protected readonly signTypes = ['MEDIA', 'ICON'] as const;
  protected readonly sign = computed(() => {
    const part = this.component();
    return part.type === 'WARNING' ? (part.media ?? newSign(part)) : undefined;
  });
  protected readonly types = computed(() =>
    this.allowedTypes().map((key) => ({ key, value: this.converters.getLabel(partLabels[key]) })),
  );
  protected readonly type = computed(() => {
    const { type } = this.component();
    return { key: type, value: this.converters.getLabel(partLabels[type]) };
  });

  protected change(change: object): void {
    this.changed.emit({ ...this.component(), ...change });
  }

  protected setComponentType(type: SopComponent['type']): void {
    this.changed.emit(newComponent(type, this.component()));
  }
}
