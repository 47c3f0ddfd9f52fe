import { afterRenderEffect, Component, computed, ElementRef, inject, input } from '@angular/core';
import type { Saving } from '../../core/editing/saving';
import { Converters } from '../../core/format/converters';
import { DevicesService } from '../../core/store/devices-service';
import { IconComponent } from '../icon/icon.component';
import { failureOf } from './save-failure';

/** For forms whose save button has no room for words: says below them what a machine has not taken. */
@Component({
  selector: 'app-save-failure',
  imports: [IconComponent],
  template: `
    @if (failure(); as failure) {
      <p [class]="['note', failure.kind]" role="alert">
        <app-icon [name]="failure.kind === 'bad' ? 'error' : 'warning'" />
        <span>
          <strong>{{ failure.text }}</strong>
          {{ failure.more }}
        </span>
      </p>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    :host(:empty) {
      display: none;
    }
  `,
})
export class SaveFailureComponent {
  readonly saving = input.required<Saving>();

  private readonly converters = inject(Converters);
  private readonly devices = inject(DevicesService);
  protected readonly failure = computed(() => {
    const outcome = this.saving().outcome();
    return outcome && failureOf(outcome, this.devices, this.converters);
  });

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // On a phone it would come below the edge, and a save that failed look like one that did nothing.
    afterRenderEffect({
      read: () => {
        if (this.failure()) element.scrollIntoView({ block: 'nearest' });
      },
    });
  }
}
