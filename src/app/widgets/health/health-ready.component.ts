import { NgTemplateOutlet } from '@angular/common';
import { Component, contentChild, effect, inject, TemplateRef, untracked } from '@angular/core';
import { HealthscorerService } from '../../areas/health/healthscorer-service';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { Config } from '../../core/app/config';

/**
 * Around what a page of the health check in two levels shows, `<app-health-ready><ng-template>…`: until
 * the farm has told it, it says who does not answer. While the page is open it is asked every minute.
 */
@Component({
  selector: 'app-health-ready',
  imports: [NgTemplateOutlet, NoAnswerComponent],
  template: `
    <app-no-answer [to]="health.question" />
    @if (health.ready()) {
      <ng-container [ngTemplateOutlet]="content()" />
    }
  `,
  host: { '[style.display]': "'contents'" },
})
export class HealthReadyComponent {
  protected readonly health = inject(HealthscorerService);
  protected readonly content = contentChild.required(TemplateRef);

  constructor() {
    const { minute } = inject(Config);
    effect(() => {
      minute();
      untracked(() => this.health.renew());
    });
  }
}
