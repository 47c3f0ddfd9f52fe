import { NgTemplateOutlet } from '@angular/common';
import { afterNextRender, Component, contentChild, inject, TemplateRef } from '@angular/core';
import { HealthscorerService } from '../../areas/health/healthscorer-service';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';

/**
 * Around what a page of the health check in two levels shows, `<app-health-ready><ng-template>…`: until
 * the farm has told it, it says who does not answer.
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
    afterNextRender(() => this.health.renew());
  }
}
