import {
  afterNextRender,
  Component,
  computed,
  type ElementRef,
  inject,
  Injector,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { generationOf, type FeedingMode } from '../../areas/curves/generations';
import {
  goBack,
  standardOf,
  stepOf,
  type GroupSetupState,
  type SetupStep,
} from '../../areas/curves/group-setup';
import { IconComponent } from '../../controls/icon/icon.component';
import { OvCheckboxComponent } from '../../controls/toggle/ov-checkbox.component';
import { OvRadiobuttonComponent } from '../../controls/toggle/ov-radiobutton.component';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import { numberOf } from '../../core/values';
import type { FeederGroups, FeedingGroup } from './feeder-groups';

interface Option {
  label: LabelKey;
  choice: GroupSetupState;
}

const headings: Partial<Record<SetupStep, LabelKey>> = {
  way: 'copy_or_new',
  source: 'select_group',
  amount: 'Traenkemenge',
  receipt: 'Komposition',
  milk_mat: 'Vollmilch_add',
};

const options: Partial<Record<SetupStep, readonly Option[]>> = {
  way: [
    { label: 'copy', choice: { way: 'copy' } },
    { label: 'new', choice: { way: 'new' } },
  ],
  receipt: [
    { label: 'TIMING_mat', choice: { receipt: 'mat' } },
    { label: 'NAV_Vollmilch', choice: { receipt: 'vm' } },
    { label: 'Vollmilch_MAT', choice: { receipt: 'vm_mat' } },
  ],
  milk_mat: [
    { label: 'yes', choice: { milk_mat: 'true' } },
    { label: 'no', choice: { milk_mat: 'false' } },
  ],
};

const modes: Record<FeedingMode, LabelKey> = {
  metabolic: 'Metabolisch',
  restrictiv: 'Restriktiv',
  adlib: 'Adlib',
};

/** Asks one question at a time, until the feeder knows which curves a free group is to have. */
@Component({
  selector: 'app-new-group',
  imports: [IconComponent, LabelPipe, OvCheckboxComponent, OvRadiobuttonComponent],
  template: `
    @if (isSent()) {
      <p class="sent" role="status"><span class="ring"></span>{{ waitText() }}</p>
    } @else {
      <h3 #title id="setup-question" tabindex="-1">{{ heading() }}</h3>
      <div role="group" aria-labelledby="setup-question">
        @if (step() === 'source') {
          @for (source of sources(); track source.group_nr) {
            <app-ov-radiobutton
              [special_label]="('feeding_group' | label) + ' ' + (source.group_nr + 1)"
              (output)="copyGroup(source)"
            />
          }
        } @else {
          @for (option of offered(); track option.label) {
            <app-ov-checkbox
              [label]="option.label"
              [state]="isChosen(option)"
              (output)="choose(option)"
            />
          }
        }
      </div>
      @if (step() !== 'way') {
        <button type="button" class="button" (click)="initGoBack()">
          <app-icon name="caret-left" />{{ 'back' | label }}
        </button>
      }
    }
  `,
  styles: `
    :host {
      display: grid;
      justify-items: start;
      gap: var(--space-16);
      max-width: var(--form-width);
      padding: var(--space-16);
    }
    [role='group'] {
      width: 100%;
    }
    [role='group'] > * {
      display: block;
      padding: var(--space-4) 0;
      border-bottom: 1px solid var(--line);
    }
    .sent {
      display: flex;
      align-items: center;
      gap: var(--space-12);
      padding: var(--space-24) 0;
      font-weight: 600;
    }
  `,
})
export class NewGroupComponent {
  readonly groups = input.required<FeederGroups>();
  readonly group = input.required<FeedingGroup>();

  private readonly converters = inject(Converters);
  private readonly injector = inject(Injector);
  private readonly title = viewChild<ElementRef<HTMLElement>>('title');

  private readonly setup = signal<GroupSetupState>({});
  /** The feeder knows all, and its event brings the curves. */
  protected readonly isSent = signal(false);

  /** Until the feeder tells it, what it is fitted for counts. One that tells neither has its recipe chosen. */
  private readonly usesMilk = computed(() => {
    const { milk_usage, equipment } = this.groups().feeder() ?? {};
    return (milk_usage ?? numberOf(equipment?.['EQUIPMENT_Milk'])) !== 0;
  });
  protected readonly step = computed(() => stepOf(this.setup(), this.usesMilk()));
  protected readonly waitText = computed(() => {
    const number = this.groups().feeder()?.KRV_number;
    return this.converters.getExtLabel('group_set_up', number, this.group().group_nr + 1);
  });
  protected readonly heading = computed(() => {
    const key = headings[this.step()];
    return key && this.converters.getLabel(key);
  });
  protected readonly offered = computed((): readonly Option[] => {
    if (this.step() !== 'amount') return options[this.step()] ?? [];
    const known = generationOf(this.groups().feeder() ?? {})?.modes ?? [];
    return known.map((amount) => ({ label: modes[amount], choice: { amount } }));
  });
  protected readonly sources = computed(() =>
    (this.groups().groups() ?? []).filter(({ enabled }) => enabled),
  );

  protected isChosen({ choice }: Option): boolean {
    const setup = new Map<string, unknown>(Object.entries(this.setup()));
    return Object.entries(choice).every(([name, value]) => setup.get(name) === value);
  }

  protected async choose({ choice }: Option): Promise<void> {
    const before = this.setup();
    this.setup.set({ ...before, ...choice });
    const curves = standardOf(this.setup(), this.usesMilk());
    if (curves) {
      const { group_nr } = this.group();
      await this.send(this.groups().setStandardCurves(group_nr, curves));
      // The question is open again.
      if (!this.isSent()) this.setup.set(before);
    }
    this.showStep();
  }

  protected async copyGroup(source: FeedingGroup): Promise<void> {
    await this.send(this.groups().copyGroup(this.group().group_nr, source.group_nr));
  }

  protected initGoBack(): void {
    this.setup.update(goBack);
    this.showStep();
  }

  private async send(isDone: Promise<boolean>): Promise<void> {
    this.isSent.set(true);
    this.isSent.set(await isDone);
  }

  /** Keys and readers go on at the next question. */
  private showStep(): void {
    afterNextRender(
      { read: () => this.title()?.nativeElement.focus() },
      { injector: this.injector },
    );
  }
}
