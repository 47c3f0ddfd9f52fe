import { Component, computed, input } from '@angular/core';
import type { SopComponent } from '../../../../areas/instructions/sop-records';
import { IconComponent } from '../../../../controls/icon/icon.component';
import { LabelPipe } from '../../../../core/format/label.pipe';
import { partIcons, partLabels } from './part-types';

/** Tells of a listed part what it is. */
@Component({
  selector: 'sop-type-icon',
  imports: [IconComponent, LabelPipe],
  template: '<app-icon [name]="icon()" [label]="label() | label" />',
})
export class SopTypeIconComponent {
  readonly type = input.required<SopComponent['type']>();
  protected readonly icon = computed(() => partIcons[this.type()]);
  protected readonly label = computed(() => partLabels[this.type()]);
}
