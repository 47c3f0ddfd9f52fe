import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
  output,
  signal,
} from '@angular/core';
import { newComponent } from '../../../../areas/instructions/sop-births';
import type {
  Sop,
  SopComponent,
  SopInteraction,
  SopStep,
} from '../../../../areas/instructions/sop-records';
import { SopTextPipe } from '../../../../areas/instructions/sop-texts';
import { componentsOf } from '../../../../areas/instructions/sop-tree';
import { IconComponent } from '../../../../controls/icon/icon.component';
import { OvCheckboxComponent } from '../../../../controls/toggle/ov-checkbox.component';
import { Config } from '../../../../core/app/config';
import type { LabelKey } from '../../../../core/format/label-keys';
import { LabelPipe } from '../../../../core/format/label.pipe';
import { answerOf } from '../../../../core/window/dialogs';
import { SopIconComponent } from '../../sop-icon.component';
import { partLabels, partTypes } from '../part/part-types';
import { SopEditComponentComponent } from '../part/sop-edit-component.component';
import { SopTypeIconComponent } from '../part/sop-type-icon.component';
import { SopEditInteractionComponent } from '../question/sop-edit-interaction.component';
import { LengthLimiterPipe } from '../text/length-limiter.pipe';
import { withComponent } from '../writing';

/**
 * What is in a step, without its title: its parts, or the answers of a question. Which of them stand
 * open it knows itself, as long as it stands in a `@for` that tracks the steps by their ids.
 *
 *     <sop-edit-step [step]="step" [sop]="sop()" (changed)="replace(step, $event)" (delete)="remove(step)" />
 *
 * `delete` comes after the author was asked. The opening and the closing step have `[deletable]="false"`.
 */
@Component({
  selector: 'sop-edit-step',
  imports: [
    IconComponent,
    LabelPipe,
    LengthLimiterPipe,
    OvCheckboxComponent,
    SopEditComponentComponent,
    SopEditInteractionComponent,
    SopIconComponent,
    SopTextPipe,
    SopTypeIconComponent,
  ],
  templateUrl: './sop-edit-step.component.html',
  styleUrl: './sop-edit-step.component.css',
})
export class SopEditStepComponent {
  readonly step = input.required<SopStep>();
  /** To which it belongs: the answers of a question lead to other steps. */
  readonly sop = input.required<Sop>();
  readonly deletable = input(true);

  readonly changed = output<SopStep>();
  readonly delete = output();

  private readonly config = inject(Config);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);

  protected readonly partLabels = partLabels;
  protected readonly partTypes = partTypes;
  protected readonly components = computed(() => componentsOf(this.step()));
  protected readonly question = computed(() => {
    const step = this.step();
    return step.type === 'USER_INTERACTION' ? step : undefined;
  });
  /** Ids of the parts that are being edited. */
  protected readonly open = signal<ReadonlySet<string | undefined>>(new Set());

  private change(change: object): void {
    this.changed.emit({ ...this.step(), ...change });
  }

  // --- Parts -----------------------------------------------------------------------------------

  protected toggle({ id }: SopComponent): void {
    this.open.update(
      (open) => new Set([...open, id].filter((other) => other !== id || !open.has(id))),
    );
  }

  protected addComponent(): void {
    const { id: owner_id, sop_id } = this.step();
    const part = newComponent('TEXT', { owner_id, sop_id });
    this.change({ components: [...this.components(), part] });
    this.toggle(part);
    this.begin();
  }

  protected setComponent(changed: SopComponent): void {
    this.change({ components: withComponent(this.step(), changed) });
  }

  protected async deleteComponent({ id }: SopComponent): Promise<void> {
    if (!(await this.mayDelete('delete_component'))) return;
    this.change({ components: this.components().filter((part) => part.id !== id) });
  }

  // --- Answers ---------------------------------------------------------------------------------

  protected require(required: boolean): void {
    this.change({ required });
  }

  protected addInteraction(interactions: readonly SopInteraction[] = []): void {
    const answer = { type: 'INTERACTION_PART', text: '', class: 'btn btn-primary' };
    this.change({ interactions: [...interactions, answer] });
    this.begin();
  }

  protected setInteraction(interaction: SopInteraction, next?: SopInteraction): void {
    const { interactions = [] } = this.question() ?? {};
    const replaced = interactions.flatMap((other) =>
      other === interaction ? (next ?? []) : other,
    );
    this.change({ interactions: replaced });
  }

  protected async deleteInteraction(interaction: SopInteraction): Promise<void> {
    if (await this.mayDelete('delete_component')) this.setInteraction(interaction);
  }

  // --- The step --------------------------------------------------------------------------------

  protected async deleteStep(): Promise<void> {
    if (await this.mayDelete('delete_step')) this.delete.emit();
  }

  private async mayDelete(content: LabelKey): Promise<boolean> {
    const question = { type: 'delete_dialog', content, ok_button: 'delete' } as const;
    return (await answerOf(this.config, question)) !== undefined;
  }

  /** Whoever adds something writes at once. */
  private begin(): void {
    const write = () => [...this.element.querySelectorAll('textarea')].at(-1)?.focus();
    afterNextRender({ write }, { injector: this.injector });
  }
}
