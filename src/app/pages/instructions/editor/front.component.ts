import { Component, computed, inject, input, signal } from '@angular/core';
import { SopLibrary } from '../../../areas/instructions/sop-library';
import type { Sop, SopMedia } from '../../../areas/instructions/sop-records';
import { SopPartType } from '../../../areas/instructions/sop-words';
import { OvSelectPpComponent } from '../../../controls/select/ov-select-pp.component';
import { Converters } from '../../../core/format/converters';
import { labelKey } from '../../../core/format/label-keys';
import { LabelPipe } from '../../../core/format/label.pipe';
import { DataHandler } from '../../../core/store/data-handler';
import { ModalDirective } from '../../../shell/card/modal.directive';
import { Manuscript } from './manuscript';
import { SopEditMediaComponent } from './picture/sop-edit-media.component';
import { SopTagsComponent } from './tags.component';
import { LengthLimiterPipe } from './text/length-limiter.pipe';
import { SopInputComponent } from './text/sop-input.component';

/** What the list of manuals tells of this one: description, picture, product, tags. */
@Component({
  selector: 'app-sop-front',
  imports: [
    LabelPipe,
    LengthLimiterPipe,
    ModalDirective,
    OvSelectPpComponent,
    SopEditMediaComponent,
    SopInputComponent,
    SopTagsComponent,
  ],
  template: `
    <div class="description">
      <strong aria-hidden="true">{{ 'description' | label }}</strong>
      <sop-input
        [label]="'description' | label"
        [textarea]="true"
        [input]="sop().description"
        (inputChange)="change({ description: $event })"
      />
    </div>
    <div>
      <strong aria-hidden="true">{{ 'sop_cover' | label }}</strong>
      <sop-edit-media [media]="cover()" (changed)="change({ media: $event })" />
    </div>
    <app-ov-select-pp
      headline="product"
      [label]="'product' | label"
      [obj_array]="products()"
      [selected_object]="product()"
      [allow_one_value]="true"
      (selected_item_output)="change({ product: $event.key })"
    />
    <div>
      <strong aria-hidden="true">{{ 'tags' | label }}</strong>
      <button type="button" class="button" (click)="isChoosing.set(true)">
        {{ getTagsString() || ('tags' | label) | lengthLimiter }}
      </button>
    </div>
    <app-sop-tags
      *modal="isChoosing()"
      [selected]="sop().tags ?? []"
      (selectedChange)="change({ tags: $event })"
      (close)="isChoosing.set(false)"
    />
  `,
  styleUrl: './front.component.css',
})
export class SopFrontComponent {
  readonly sop = input.required<Sop>();

  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly library = inject(SopLibrary);
  private readonly manuscript = inject(Manuscript);

  protected readonly isChoosing = signal(false);
  protected readonly cover = computed((): SopMedia => {
    const { id, media } = this.sop();
    return { ...media, type: SopPartType.Media, owner_id: id, sop_id: id };
  });
  protected readonly products = computed(() =>
    Object.keys(this.dataHandler.products).map((key) => ({
      key,
      value: this.converters.getLabel(labelKey(key)),
    })),
  );
  protected readonly product = computed(() =>
    this.products().find(({ key }) => key === this.sop().product),
  );
  protected readonly getTagsString = computed(() =>
    (this.sop().tags ?? []).map((tag) => `#${this.library.textOf(tag)}`).join(', '),
  );

  protected change(part: Partial<Sop>): void {
    this.manuscript.change((sop) => ({ ...sop, ...part }));
  }
}
