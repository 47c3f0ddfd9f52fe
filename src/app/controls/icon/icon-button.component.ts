import { Component, computed, inject, input } from '@angular/core';
import type { IconDefinition } from '@fortawesome/free-solid-svg-icons';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { IconComponent } from './icon.component';
import type { IconName } from './icons';

/**
 * A button with an icon alone. Its name is read to those who do not see the icon, and shown to those
 * who point at it. What stands inside the button is drawn beside the icon.
 *
 *     <button type="button" class="button" appIconButton="save" label="save" (click)="save()"></button>
 */
@Component({
  selector: 'button[appIconButton]',
  imports: [IconComponent],
  template: '<app-icon [name]="appIconButton()" /><ng-content />',
  host: {
    '[title]': 'why() || name()',
    '[attr.aria-label]': 'name()',
  },
})
export class IconButtonComponent {
  readonly appIconButton = input.required<IconName | IconDefinition>();
  readonly label = input<LabelKey>();
  /** In place of the label, where it takes more to tell the button from others: "Delete: DE 12". */
  readonly text = input<string>();
  /** Why it cannot be pressed. */
  readonly why = input<string>();

  private readonly converters = inject(Converters);
  protected readonly name = computed(() => {
    const label = this.label();
    return this.text() ?? (label && this.converters.getLabel(label)) ?? '';
  });
}
