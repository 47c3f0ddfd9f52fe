import {
  afterRenderEffect,
  Component,
  computed,
  inject,
  input,
  linkedSignal,
  output,
} from '@angular/core';
import { faPlay } from '@fortawesome/free-solid-svg-icons';
import {
  HealthscorerService,
  type HealthScoreCalf,
} from '../../../areas/health/healthscorer-service';
import type { HealthScoreOverview } from '../../../areas/health/valuation-records';
import { EmptyComponent } from '../../../controls/state/empty.component';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { LabelPipe } from '../../../core/format/label.pipe';
import { EndlessScrollDirective } from '../../../widgets/endless-scroll/endless-scroll.directive';
import { ScrollBarDirective } from '../../../widgets/endless-scroll/scroll-bar.directive';
import { ScrollSettings } from '../../../widgets/endless-scroll/scroll-settings';
import { MedicalBagComponent } from '../../../widgets/health/medical-bag.component';
import { searchPattern } from './search';

/** So many checks of a calf are shown. */
const shownChecks = 20;

/** The calves with their last health checks. Each can be judged again, or one that is not listed. */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- the page writes it so
  selector: 'health_scorer_calf_list',
  imports: [
    EmptyComponent,
    EndlessScrollDirective,
    IconButtonComponent,
    IconComponent,
    LabelPipe,
    MedicalBagComponent,
    ScrollBarDirective,
  ],
  templateUrl: './health-scorer-calf-list.component.html',
  styleUrl: './health-scorer-calf-list.component.css',
})
export class HealthScorerCalfListComponent {
  readonly items = input.required<readonly HealthScoreCalf[]>();
  readonly searchString = input('');
  /** The ear tag of the calf that was judged last. */
  readonly judged = input<string>();
  readonly cleared = output();

  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly service = inject(HealthscorerService);
  protected readonly playIcon = faPlay;
  protected readonly scrollSettings = new ScrollSettings<HealthScoreCalf>({
    itemMinimumHeight: 50,
    positionIdentifierKey: 'lifeId',
    order: () => this.searchReg(),
  });

  /** The button that led to the questions gets the focus back. */
  private pressed: Element | null = null;

  /** What is no pattern yet, such as a half typed one, leaves the list as it is. */
  private readonly searchReg = linkedSignal<string, RegExp>({
    source: this.searchString,
    computation: (text, previous) => searchPattern(text) ?? previous?.value ?? /./,
  });
  protected readonly filtered_list = computed(() => {
    const pattern = this.searchReg();
    const { converters } = this;
    const [ill, healthy] = [converters.getLabel('ill'), converters.getLabel('healthy')];
    return this.items().filter(({ lom, healthScoreOverviews }) => {
      const isIll = (healthScoreOverviews.at(-1)?.diseases.length ?? 0) > 0;
      const texts = [lom, isIll ? ill : healthy, converters.convertLOM(lom, 'alpha2') ?? ''];
      return texts.some((text) => pattern.test(text));
    });
  });

  constructor() {
    afterRenderEffect(() => {
      if (this.service.current_page() === 'valuation') return;
      const { pressed } = this;
      this.pressed = null;
      const isLost = document.activeElement === document.body;
      if (isLost && pressed instanceof HTMLElement) pressed.focus({ preventScroll: true });
    });
  }

  protected tagOf({ lom }: HealthScoreCalf): string {
    const tag = String(this.converters.LOMToPrettyPrint(this.converters.convertLOM(lom, 'alpha2')));
    return /^[A-Z]{2} /.test(tag) ? tag : '---';
  }

  protected checksOf({ lifeId }: HealthScoreCalf) {
    return this.service.getCalfScores(lifeId, shownChecks);
  }

  /** The farm has not got it. */
  protected isWaiting({ lifeId }: HealthScoreCalf, { timestamp }: HealthScoreOverview): boolean {
    return this.service.isWaiting(lifeId, timestamp);
  }

  /** What the bags show, for readers of the screen. */
  protected describe({ healthScoreOverviews, savedStatus }: HealthScoreCalf): string {
    const { converters } = this;
    const newest = healthScoreOverviews.at(-1);
    if (!newest) return '';
    const { length } = healthScoreOverviews;
    const { points, max_points, state } = newest;
    const parts = [converters.getExtLabel('checks_of_calf', length, points, max_points)];
    if (state === 'lvl1') parts.push(converters.getLabel('level_2_open'));
    if (!savedStatus) parts.push(converters.getLabel('check_waits'));
    return parts.join(' ');
  }

  protected healthCheck(calf?: HealthScoreCalf): void {
    this.pressed = document.activeElement;
    this.service.current_selected_calf.set(calf);
    this.service.current_page.set('valuation');
  }

  protected openDetails(calf: HealthScoreCalf): void {
    this.service.openInDetail.set(calf);
    void this.config.navigate('app-health-scorer-bad-list');
  }
}
