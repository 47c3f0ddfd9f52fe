import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  Component,
  contentChild,
  DestroyRef,
  ElementRef,
  inject,
  Injectable,
  Injector,
  input,
  model,
  TemplateRef,
} from '@angular/core';
import type { IconDefinition } from '@fortawesome/free-solid-svg-icons';
import { CanDeactiveService } from '../../core/editing/can-deactive-service';
import { SectionEntries } from '../../core/editing/section-entries';
import { IconComponent } from '../icon/icon.component';
import type { IconName } from '../icon/icons';

/** All sections on show, so that those of one group know each other. */
@Injectable({ providedIn: 'root' })
class Folds {
  readonly all = new Set<FoldComponent>();
}

/**
 * A section under its title, whose content exists only while it is open:
 * `<app-fold [heading]="…" icon="chart" group="calf"><ng-template>…</ng-template></app-fold>`.
 * Of a group one is open at once. Entries that are not saved keep their section open until the user
 * gives them up.
 */
@Component({
  selector: 'app-fold',
  imports: [IconComponent, NgTemplateOutlet],
  template: `
    <details class="card" [open]="open()">
      <!-- The browser would close it before anybody is asked. -->
      <summary (click)="$event.preventDefault(); toggle()">
        @if (icon(); as icon) {
          <app-icon [name]="icon" />
        }
        {{ heading() }}
        <ng-content />
      </summary>
      @if (open()) {
        <div><ng-container [ngTemplateOutlet]="content()" /></div>
      }
    </details>
  `,
  styleUrl: './fold.component.css',
  providers: [SectionEntries],
})
export class FoldComponent {
  readonly heading = input.required<string>();
  readonly icon = input<IconName | Pick<IconDefinition, 'icon'>>();
  readonly group = input<string>();
  readonly open = model(false);

  protected readonly content = contentChild.required(TemplateRef);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly entries = inject(SectionEntries);
  private readonly folds = inject(Folds).all;
  private readonly injector = inject(Injector);
  private readonly leaving = inject(CanDeactiveService);

  constructor() {
    this.folds.add(this);
    inject(DestroyRef).onDestroy(() => this.folds.delete(this));
  }

  protected async toggle(): Promise<void> {
    if (this.open()) return void (await this.close());
    const group = this.group();
    for (const fold of this.folds) {
      const isOther = group !== undefined && fold.group() === group && fold.open();
      if (isOther && !(await fold.close())) return;
    }
    this.open.set(true);
    afterNextRender({ write: () => this.show() }, { injector: this.injector });
  }

  /** False when the user stays with what he has entered. */
  private async close(): Promise<boolean> {
    if (!(await this.leaving.mayDrop(this.entries.drafts))) return false;
    this.open.set(false);
    return true;
  }

  /** What opens in the lower half of the window, or has lost its place to a section above, moves up. */
  private show(): void {
    const { top } = this.element.getBoundingClientRect();
    if (top < 0 || top > innerHeight / 2) this.element.scrollIntoView({ behavior: 'smooth' });
  }
}
