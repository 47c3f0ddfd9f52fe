import { Component, inject, input } from '@angular/core';
import type { IconDefinition } from '@fortawesome/free-solid-svg-icons';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { IconComponent } from './icon.component';
import type { IconName } from './icons';

/**
 * A button with an icon alone. Its name is read to those who do not see the icon, and shown to those
 * who point at it.
 *
 *     <button type="button" class="button" appIconButton="save" label="save" (click)="save()"></button>
 */
@Component({
  selector: 'button[appIconButton]',
  imports: [IconComponent],
  template: '<app-icon [name]="appIconButton()" />',
  host: {
    '[title]': 'converters.getLabel(label())',
    '[attr.aria-label]': 'converters.getLabel(label())',
  },
})
export class IconButtonComponent {
  readonly appIconButton = input.required<IconName | IconDefinition>();
  readonly label = input.required<LabelKey>();

  protected readonly converters = inject(Converters);
}
