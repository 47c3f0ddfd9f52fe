import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import { EmptyComponent } from '../../controls/state/empty.component';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { Config } from '../../core/app/config';
import { LabelPipe } from '../../core/format/label.pipe';
import { answerOf } from '../../core/window/dialogs';
import { SectionEntries } from '../../core/editing/section-entries';
import type { Feeder } from '../../core/store/device-records';
import { injectFeederGroups, type FeedingGroup } from './feeder-groups';
import { GroupCurvesComponent } from './group-curves.component';
import { NewGroupComponent } from './new-group.component';

/** The groups of a feeder, of which one is open: with its curves, or with the way to get some. */
@Component({
  selector: 'app-feeding-groups',
  imports: [
    EmptyComponent,
    GroupCurvesComponent,
    IconComponent,
    LabelPipe,
    NewGroupComponent,
    NoAnswerComponent,
  ],
  providers: [SectionEntries],
  template: `
    <app-no-answer [to]="groups.asked" />
    @if (groups.groups(); as list) {
      @if (list.length > 0) {
        <div class="all">
          <div class="groups" role="group" [attr.aria-label]="'feeding_groups' | label">
            @for (group of list; track group.group_nr) {
              @let isOpen = group === open();
              <button type="button" [attr.aria-expanded]="isOpen" (click)="openGroup(group)">
                {{ 'CALF_grp' | label }} {{ group.group_nr + 1 }}
                <app-icon [name]="isOpen ? 'down' : 'next'" />
              </button>
            }
          </div>
          @for (group of shown(); track feeder().feeder_mac + ' ' + group.group_nr) {
            <div class="card">
              @if (group.enabled) {
                <app-group-curves [groups]="groups" [group]="group" />
              } @else {
                <app-new-group [groups]="groups" [group]="group" />
              }
            </div>
          }
        </div>
      } @else {
        <app-empty icon="chart" missing="no_data_available" />
      }
    }
  `,
  styleUrl: './feeding-groups.component.css',
})
export class FeedingGroupsComponent {
  readonly feeder = input.required<Feeder>();

  private readonly config = inject(Config);
  private readonly entries = inject(SectionEntries).drafts;

  protected readonly groups = injectFeederGroups(() => this.feeder());
  /** Number of the group; -1 once the user has closed them all. */
  private readonly chosen = signal<number | undefined>(undefined);
  protected readonly open = computed(() => {
    const [groups = [], chosen] = [this.groups.groups(), this.chosen()];
    if (chosen === -1) return undefined;
    return groups.find(({ group_nr }) => group_nr === chosen) ?? groups[0];
  });
  protected readonly shown = computed(() => [this.open() ?? []].flat());

  constructor() {
    // The curves leave the page when somebody resets their group elsewhere.
    effect(() => {
      if (this.open()?.enabled === false) untracked(() => this.tellLoss());
    });
  }

  protected async openGroup(group: FeedingGroup): Promise<void> {
    if (!(await this.mayLeave())) return;
    this.chosen.set(this.open()?.group_nr === group.group_nr ? -1 : group.group_nr);
  }

  private changed() {
    return [...this.entries].filter((entries) => entries.hasChanges());
  }

  private tellLoss(): void {
    const changed = this.changed();
    if (changed.length === 0) return;
    for (const entries of changed) entries.drop();
    this.config.openModal({ type: 'info_dialog', header: 'caution', content: 'group_was_reset' });
  }

  private async mayLeave(): Promise<boolean> {
    const changed = this.changed();
    if (changed.length === 0) return true;
    const isSure = await answerOf(this.config, {
      type: 'delete_dialog',
      header: 'edited_group',
      ok_button: 'cancel_edit_group',
      cancel_button: 'continue_edit_group',
    });
    if (isSure) for (const entries of changed) entries.drop();
    return isSure !== undefined;
  }
}
