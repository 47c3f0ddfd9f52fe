import { Component, computed, input } from '@angular/core';
import { LabelPipe } from '../../core/format/label.pipe';
import { missingServers, type Missing } from '../../core/transport/missing-server';
import { IconComponent } from '../icon/icon.component';

/** Says which server does not answer, and what to try. */
@Component({
  selector: 'app-silent-server',
  imports: [IconComponent, LabelPipe],
  template: `
    <app-icon name="warning" />
    <span>
      <strong>{{ words().what | label }}</strong>
      {{ words().advice | label }}
    </span>
  `,
  host: { class: 'note warn', role: 'status' },
})
export class SilentServerComponent {
  readonly server = input.required<Missing>();

  protected readonly words = computed(() => missingServers[this.server()]);
}
