import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  computed,
  contentChild,
  input,
  signal,
  TemplateRef,
  type OnInit,
} from '@angular/core';
import { EmptyComponent } from '../controls/state/empty.component';
import { LabelPipe } from '../core/format/label.pipe';

/** Milliseconds after which an outside server counts as out of reach. */
const patience = 10_000;

/**
 * Around a frame with a page of an outside server, given as a template. Nobody is told when a frame
 * does not load, and the browser draws a broken picture in it: so the server is asked beside it.
 */
@Component({
  selector: 'app-online-only',
  imports: [EmptyComponent, LabelPipe, NgTemplateOutlet],
  template: `
    @if (isMissing()) {
      <app-empty role="status" icon="unlinked" missing="needs_internet" [why]="why()">
        <button type="button" class="button" (click)="open()">{{ 'try_again' | label }}</button>
      </app-empty>
    } @else {
      <ng-container [ngTemplateOutlet]="frame()" />
    }
  `,
  styles: ':host { display: contents; }',
})
export class OnlineOnlyComponent implements OnInit {
  readonly host = input.required<string>();

  protected readonly frame = contentChild.required(TemplateRef);
  protected readonly isMissing = signal(false);
  protected readonly why = computed(() => ['needs_internet_why', this.host()] as const);

  ngOnInit(): void {
    this.open();
  }

  protected open(): void {
    this.isMissing.set(false);
    // Any answer will do, also one that the page may not read.
    const request = { method: 'HEAD', mode: 'no-cors', referrerPolicy: 'no-referrer' } as const;
    const signal = AbortSignal.timeout(patience);
    fetch(`https://${this.host()}/`, { ...request, cache: 'no-store', signal }).catch(() =>
      this.isMissing.set(true),
    );
  }
}
