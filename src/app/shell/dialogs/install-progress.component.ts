import {
  Component,
  computed,
  DestroyRef,
  inject,
  input,
  linkedSignal,
  signal,
} from '@angular/core';
import type { UpdateInstallState } from '../../areas/server/update-commands';
import { IconComponent } from '../../controls/icon/icon.component';
import type { IconName } from '../../controls/icon/icons';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';

interface View {
  heading: LabelKey;
  icon?: IconName;
  /** The stage has an expected end. */
  hasBar?: true;
  /** The installation is over, or none is known. */
  isOver?: 'well' | 'badly';
}

const installing: View = { heading: 'INSTALLING_UPDATE' };
const failed: View = { heading: 'INSTALLING_UPDATE_ERROR', icon: 'error', isOver: 'badly' };
const views = new Map<string | undefined, View>([
  [undefined, { ...installing, isOver: 'well' }],
  ['UNZIP_START', { ...installing, icon: 'unpack', hasBar: true }],
  ['CKSUM CHECK', { ...installing, icon: 'checks', hasBar: true }],
  ['INSTALL', { ...installing, icon: 'copy', hasBar: true }],
  ['DONE', { heading: 'UPDATE_READY', icon: 'check', isOver: 'well' }],
  ['ERROR', failed],
  ['ERROR CKSUM WRONG', failed],
]);

export const viewOf = ({ stage }: Partial<UpdateInstallState> = {}): View =>
  views.get(stage) ?? installing;

/**
 * How far the new firmware of a farm server is installed; its content says of which one. Each report
 * begins the bar anew; full, it waits for the next one.
 */
@Component({
  selector: 'app-install-progress',
  imports: [IconComponent, LabelPipe],
  template: `
    <h2>{{ view().heading | label }}</h2>
    <p><ng-content /></p>
    <div class="stage">
      @if (view().icon; as icon) {
        <app-icon [name]="icon" [class]="view().isOver" />
      }
      @if (view().hasBar) {
        <progress
          max="100"
          [value]="current_progress()"
          [attr.aria-label]="view().heading | label"
        ></progress>
      }
    </div>
  `,
  styles: `
    :host(.card) {
      padding: 0;
    }
    h2,
    p:not(:empty) {
      padding: var(--space-16);
    }
    h2 + p:not(:empty) {
      padding-top: 0;
    }
    .stage {
      display: grid;
      justify-items: center;
      align-content: start;
      gap: var(--space-16);
      /* Steps without a picture take a second: nothing jumps. */
      min-height: 130px;
      padding: 0 var(--space-16) var(--space-24);
      font-size: 48px;
    }
    /* On a phone that lies, what the dialog says besides stays in view. */
    @media (height < 480px) {
      .stage {
        gap: var(--space-8);
        min-height: 0;
        padding-bottom: var(--space-8);
        font-size: 24px;
      }
    }
    progress {
      width: 100%;
      max-width: 440px;
      accent-color: var(--accent-strong);
    }
    .well {
      color: var(--good-strong);
    }
    .badly {
      color: var(--bad-strong);
    }
  `,
})
export class InstallProgressComponent {
  /** A new record with each report, also with one that says the same again. */
  readonly install = input<UpdateInstallState>();

  protected readonly view = computed(() => viewOf(this.install()));
  private readonly now = signal(Date.now());
  private readonly stage = linkedSignal<
    UpdateInstallState | undefined,
    { begun: number; duration: number }
  >({
    source: this.install,
    computation: (install, before) =>
      install?.stage_duration
        ? { begun: Date.now(), duration: install.stage_duration }
        : (before?.value ?? { begun: 0, duration: 0 }),
  });
  protected readonly current_progress = computed(() => {
    const { begun, duration } = this.stage();
    const seconds = Math.floor((Math.max(this.now(), begun) - begun) / 1000);
    return duration > 0 ? Math.round((100 / duration) * Math.min(seconds, duration)) : 0;
  });

  constructor() {
    const clock = setInterval(() => this.now.set(Date.now()), 1000);
    inject(DestroyRef).onDestroy(() => clearInterval(clock));
  }
}
