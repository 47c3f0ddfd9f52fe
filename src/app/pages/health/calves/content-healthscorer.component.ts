import { afterNextRender, Component, computed, inject, signal, viewChild } from '@angular/core';
import { HealthscorerService } from '../../../areas/health/healthscorer-service';
import { InputTwoWayDatabindingComponent } from '../../../controls/input/input-two-way-databinding.component';
import type { InputResult } from '../../../controls/input/input-rules';
import { LabelPipe } from '../../../core/format/label.pipe';
import { PageComponent } from '../../../shell/frame/page.component';
import { HealthReadyComponent } from '../../../widgets/health/health-ready.component';
import { HealthscorerValuationComponent } from '../valuation/healthscorer-valuation.component';
import { loadPictures } from '../valuation/pictures';
import { HealthScorerCalfListComponent } from './health-scorer-calf-list.component';

/** The health check in two levels: its calves, and in their place the one that is judged. */
@Component({
  selector: 'app-content-healthscorer',
  imports: [
    HealthReadyComponent,
    HealthScorerCalfListComponent,
    HealthscorerValuationComponent,
    InputTwoWayDatabindingComponent,
    LabelPipe,
    PageComponent,
  ],
  templateUrl: './content-healthscorer.component.html',
  styleUrl: './content-healthscorer.component.css',
})
export class ContentHealthscorerComponent {
  protected readonly service = inject(HealthscorerService);
  private readonly valuation = viewChild(HealthscorerValuationComponent);

  protected readonly searchValue = signal('');
  protected readonly judged = signal<string | undefined>(undefined);
  /** How often somebody stayed with his answers. */
  private readonly stays = signal(0);
  protected readonly isJudging = computed(() => this.service.current_page() === 'valuation');
  /** The step back leads from the calf to the list. Each one serves once. */
  protected readonly wayBack = computed(() => {
    this.stays();
    return this.isJudging() ? () => void this.goBack() : undefined;
  });

  constructor() {
    afterNextRender(loadPictures);
  }

  protected search({ value, error_length }: InputResult): void {
    if (!error_length) this.searchValue.set(String(value));
  }

  private async goBack(): Promise<void> {
    if (!(await this.valuation()?.close())) this.stays.update((count) => count + 1);
  }
}
