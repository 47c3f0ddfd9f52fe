import { Component, computed, inject } from '@angular/core';
import { faFilter } from '@fortawesome/free-solid-svg-icons';
import { SopLibrary } from '../../../areas/instructions/sop-library';
import { IconComponent } from '../../../controls/icon/icon.component';
import { SelectButtonComponent } from '../../../controls/select/select-button.component';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { labelKey } from '../../../core/format/label-keys';
import { DataHandler } from '../../../core/store/data-handler';
import { answerOf } from '../../../core/window/dialogs';

/** Narrows the list to the manuals for some machines. */
@Component({
  selector: 'sop-select-products',
  imports: [IconComponent, SelectButtonComponent],
  template: `
    <app-select-button
      class="full-width"
      headline="products"
      [items]="products()"
      [allow_one_value]="true"
      [selected]="{ key: '', value: getCurrentProducts() }"
      (press)="choose()"
    >
      <app-icon [name]="icon" />
    </app-select-button>
  `,
})
export class SopSelectProductsComponent {
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly library = inject(SopLibrary);

  protected readonly icon = faFilter;
  protected readonly products = computed(() =>
    Object.keys(this.dataHandler.products).map((key) => ({ key, value: this.nameOf(key) })),
  );
  protected readonly getCurrentProducts = computed(() => {
    const names = this.library.selected_products().map((key) => this.nameOf(key));
    return names.join(', ') || this.converters.getLabel('select');
  });

  private nameOf(product: string): string {
    return this.converters.getLabel(labelKey(product));
  }

  protected async choose(): Promise<void> {
    const { selected_products } = this.library;
    const isChosen = ({ key }: { key: string }) => selected_products().includes(key);
    const multi_select_list = this.products().map((product) =>
      Object.assign({ active: isChosen(product) }, product),
    );
    const content = { multi_select_list };
    const chosen = await answerOf(this.config, {
      type: 'multi_select',
      header: 'products',
      content,
    });
    if (chosen) selected_products.set(chosen.map(({ key }) => String(key)));
  }
}
