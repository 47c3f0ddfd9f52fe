import {
  afterRenderEffect,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { levelOf } from '../../../areas/health/health-checks';
import { NoticeOfUse } from '../../../areas/health/notice-of-use';
import { ScoreResults } from '../../../areas/health/score-results';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { CanDeactiveService } from '../../../core/editing/can-deactive-service';
import { Config } from '../../../core/app/config';
import { registerEntries } from '../../../core/editing/section-entries';
import { LabelPipe } from '../../../core/format/label.pipe';
import { DataHandler } from '../../../core/store/data-handler';
import { PageComponent } from '../../../shell/frame/page.component';
import { HelpService } from '../../../shell/help/help-service';
import { PhotoUploadComponent } from '../photos/photo-upload.component';
import { entryOf, type CalfEntry } from './calf-entries';
import { CalfSelectionComponent } from './calf-selection.component';
import { ScoreCheck } from './score-check';
import { ScoreQuestionsComponent } from './score-questions.component';

/** A check without a calf leads nowhere: its result is only looked at. */
const resultTime = 5000;

/**
 * The health check in nine questions: a calf is chosen, judged and saved, with or without a connection,
 * and the next one follows.
 */
@Component({
  selector: 'app-health-scorer',
  imports: [
    CalfSelectionComponent,
    IconButtonComponent,
    IconComponent,
    LabelPipe,
    PageComponent,
    PhotoUploadComponent,
    ScoreQuestionsComponent,
  ],
  templateUrl: './health-scorer.component.html',
  styleUrls: ['./levels.css', './health-scorer.component.css'],
})
export class HealthScorerComponent {
  protected readonly config = inject(Config);
  private readonly dataHandler = inject(DataHandler);
  private readonly leaving = inject(CanDeactiveService);
  private readonly results = inject(ScoreResults);
  private readonly selection = viewChild.required(CalfSelectionComponent);

  protected readonly calf_selected = signal(false);
  private readonly chosen = signal<CalfEntry | undefined>(undefined);
  /** Others may renumber and move it while it is judged. */
  protected readonly selected_calf = computed(() => {
    const calf = this.chosen();
    const present = calf && this.dataHandler.getCalvesListIso()[calf.CALF_iso];
    return (present && entryOf(present)[0]) ?? calf;
  });
  protected readonly judged = signal<CalfEntry | undefined>(undefined);
  protected readonly check = new ScoreCheck();
  protected readonly level = computed(() => levelOf(this.check.percent()));

  protected readonly show_photo_upload = signal(false);
  /** Photos travel through the cloud. */
  protected readonly photos = computed(() => {
    const environment = this.config.getEnvironment();
    if (environment === 'VELMORA.NET') return 'page';
    return environment === 'VELMORA.APP' && !this.config.is_demo_version() ? 'app' : undefined;
  });

  /** The button that led to the questions. */
  private pressed: HTMLElement | null = null;
  /** How often somebody stayed with his answers. */
  private readonly stays = signal(0);
  /** Each way back serves once. */
  protected readonly wayBack = computed(() => {
    if (this.show_photo_upload()) return () => this.closePhotoUpload();
    if (!this.calf_selected()) return undefined;
    this.stays();
    this.check.activeGroupId();
    this.check.finished();
    return () => void this.stepBack();
  });

  private readonly entries = {
    hasChanges: () => this.selected_calf() !== undefined && this.check.answers().length > 0,
    drop: () => this.backToCalfSelection(),
  };

  constructor() {
    inject(NoticeOfUse);
    inject(HelpService).current_identifier = 'velmora-help-healthscore';
    registerEntries(this.entries);
    effect((onCleanup) => {
      if (!this.check.finished() || this.selected_calf()) return;
      const timer = setTimeout(() => this.backToCalfSelection(), resultTime);
      onCleanup(() => clearTimeout(timer));
    });
    // What was pressed is gone: the keyboard goes on in what has come, and at last where it began.
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterRenderEffect(() => {
      const next = this.check.finished() ? '.result' : '.answer';
      const isChecking = this.calf_selected();
      const focused = document.activeElement;
      if (focused !== document.body && !focused?.closest('[hidden]')) return;
      const target = isChecking ? element.querySelector<HTMLElement>(next) : this.pressed;
      target?.focus({ preventScroll: true });
    });
  }

  protected selectCalf(calf?: CalfEntry): void {
    this.pressed = document.activeElement as HTMLElement | null;
    this.check.reset();
    this.chosen.set(calf);
    this.calf_selected.set(true);
  }

  protected saveCalfHealthScore(): void {
    const calf = this.selected_calf();
    if (!calf) return;
    void this.results.save(calf, this.check.answers());
    this.judged.set(calf);
    this.backToCalfSelection();
  }

  protected backToCalfSelection(): void {
    const calf = untracked(this.selected_calf);
    this.check.reset();
    this.calf_selected.set(false);
    this.chosen.set(undefined);
    this.selection().comeBack(calf);
  }

  private async stepBack(): Promise<void> {
    if (!this.check.goBack()) await this.leaveCheck();
  }

  /** Answers are given up only if their user says so. */
  protected async leaveCheck(): Promise<void> {
    if (await this.leaving.mayDrop([this.entries])) this.backToCalfSelection();
    else this.stays.update((count) => count + 1);
  }

  protected openPhotoUpload(): void {
    this.show_photo_upload.set(true);
  }

  protected closePhotoUpload(): void {
    this.show_photo_upload.set(false);
  }
}
