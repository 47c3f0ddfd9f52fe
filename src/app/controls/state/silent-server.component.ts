import { Component, computed, inject, input } from '@angular/core';
import { Converters } from '../../core/format/converters';
import { missingServers, type Missing } from '../../core/transport/missing-server';
import { IconComponent } from '../icon/icon.component';

/** Says which server does not answer, and what to try. */
@Component({
  selector: 'app-silent-server',
  imports: [IconComponent],
  template: `
    <app-icon name="warning" />
    <span>
      <strong>{{ converters.getLabel(words().what) }}</strong>
      {{ converters.getLabel(words().advice) }}
    </span>
  `,
  host: { class: 'note warn', role: 'status' },
})
export class SilentServerComponent {
  readonly server = input.required<Missing>();

  protected readonly converters = inject(Converters);
  protected readonly words = computed(() => missingServers[this.server()]);
}
