import { Component, computed, inject, input } from '@angular/core';
import type { Saving } from '../../core/editing/saving';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import { DevicesService } from '../../core/store/devices-service';
import { IconComponent } from '../icon/icon.component';
import type { IconName } from '../icon/icons';
import { WaitButtonComponent } from '../waiting/wait-button.component';
import { failureOf } from './save-failure';

interface News {
  icon?: IconName;
  kind: 'good' | 'bad' | 'warn' | '';
  text: string;
  more?: string;
}

/**
 * The one save button of a page or a panel. Beside it stands how things are: why nothing can be saved,
 * what is not saved yet, or what came of it. `class="bar"` keeps it at the lower edge of the page,
 * and what is put into it above the button.
 */
@Component({
  selector: 'app-save',
  imports: [IconComponent, LabelPipe, WaitButtonComponent],
  template: `
    <ng-content />
    <p role="status" [class]="news().kind" [class.silent]="!news().text">
      @if (news().icon; as icon) {
        <app-icon [name]="icon" />
      }
      <span>
        {{ news().text }}
        @if (news().more; as more) {
          <span class="more">{{ more }}</span>
        }
      </span>
    </p>
    <button
      type="button"
      class="button primary"
      appWait="saving"
      [disabled]="saving().fault() !== undefined"
      (click)="saving().save()"
    >
      {{ label() | label }}
    </button>
  `,
  styleUrl: './save.component.css',
})
export class SaveComponent {
  readonly saving = input.required<Saving>();
  readonly label = input<LabelKey>('save');

  private readonly converters = inject(Converters);
  private readonly devices = inject(DevicesService);

  protected readonly news = computed((): News => {
    const { saving, converters } = this;
    const { fault, hasChanges, isSaving, outcome } = saving();
    const label = converters.getLabel.bind(converters);
    if (isSaving()) return { kind: '', text: '' };
    const known = outcome();
    const reason = fault();
    // What a machine has taken is told even when there is nothing more to save.
    if (reason && (hasChanges() || !known?.done)) {
      return hasChanges()
        ? { kind: 'bad', icon: 'error', text: reason }
        : { kind: '', text: reason };
    }
    if (known?.state === 'done') return { kind: 'good', icon: 'check', text: label('saved') };
    const failure = known && failureOf(known, this.devices, converters);
    if (failure) return { ...failure, icon: failure.kind === 'bad' ? 'error' : 'warning' };
    if (!hasChanges()) return { kind: '', text: '' };
    return { kind: 'warn', icon: 'warning', text: label('changes_open') };
  });
}
