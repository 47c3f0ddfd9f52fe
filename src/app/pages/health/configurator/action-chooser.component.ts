import { Component, computed, inject, input, linkedSignal, output, signal } from '@angular/core';
import { HealthscorerService } from '../../../areas/health/healthscorer-service';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { InputComponent } from '../../../controls/input/input.component';
import { SelectListComponent } from '../../../controls/select/select-list.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import type { ModalBody, ModalRequest, SelectItem } from '../../../core/window/dialogs';
import { registerEntries } from '../../../core/editing/section-entries';
import { Converters } from '../../../core/format/converters';
import { sameJson } from '../../../core/store/tables';
import { actionText } from './action-text';

declare module '../../../core/window/dialogs' {
  interface DialogTypes {
    'app-health-scorer-configurator-modal': Dialog<
      Omit<FreeWords, 'content' | 'content_no_label'> & { data: { do?: readonly string[] } },
      string[]
    >;
  }
}

/** What is to be done about one finding: chosen from what the farm does already, or typed anew. */
@Component({
  selector: 'app-health-scorer-configurator-modal',
  imports: [
    DialogButtonsComponent,
    IconButtonComponent,
    InputComponent,
    LabelPipe,
    SelectListComponent,
  ],
  template: `
    <h2>{{ settings().header_no_label }}</h2>
    <app-select-list
      [items]="offered()"
      [isMarked]="isChosen"
      [isSearched]="isOwn"
      [boxes]="true"
      [search]="true"
      (pick)="toggle(String($event.key))"
    />
    <div class="new">
      <app-input
        [label]="'healthscorer_action' | label"
        [input]="typed()"
        [trigger_validation]="typed()"
        (output)="typed.set(String($event.value))"
        (keydown.enter)="add()"
      />
      <button
        type="button"
        class="button"
        [appIconButton]="isTaken() ? 'minus' : 'plus'"
        [label]="isTaken() ? 'remove_action' : 'add_action'"
        (click)="add()"
      ></button>
    </div>
    <app-dialog-buttons ok="save" (cancelled)="close.emit(undefined)" (confirmed)="save()" />
  `,
  styles: `
    .new {
      display: flex;
      align-items: end;
      gap: var(--space-8);
      padding: var(--space-12) var(--space-16);
      border-top: 1px solid var(--line);
    }
    app-input {
      flex: 1;
    }
    /* A phone on its side: the actions have the whole height. */
    @media (width >= 560px) and (height < 480px) {
      :host {
        display: grid;
        grid-template: auto auto 1fr / minmax(0, 1fr) 288px;
      }
      h2 {
        grid-column: 1 / -1;
      }
      app-select-list {
        grid-row: 2 / 4;
      }
      .new {
        border-top: 0;
        padding-top: 0;
      }
      app-dialog-buttons {
        grid-column: 2;
        align-self: end;
      }
    }
  `,
  host: { class: 'dialog' },
})
export class ActionChooserComponent implements ModalBody<'app-health-scorer-configurator-modal'> {
  readonly settings = input.required<ModalRequest<'app-health-scorer-configurator-modal'>>();
  readonly close = output<string[] | undefined>();

  protected readonly String = String;
  private readonly converters = inject(Converters);
  private readonly health = inject(HealthscorerService);

  private readonly before = computed(() => this.settings().data.do ?? []);
  /** In the order in which they were chosen. */
  private readonly dos = linkedSignal(() => this.before());
  protected readonly typed = signal('');
  protected readonly isTaken = computed(() => this.dos().includes(this.typed().trim()));

  protected readonly offered = computed((): SelectItem[] =>
    [...this.health.dos(), ...this.health.ov_dos].map((action) => ({
      key: action,
      value: actionText(this.converters, action),
    })),
  );
  protected readonly isChosen = ({ key }: SelectItem) => this.dos().includes(String(key));
  /** Only the farm's own are searched: there are few others. */
  protected readonly isOwn = ({ key }: SelectItem) => !this.health.isOriginalDo(String(key));

  constructor() {
    registerEntries({
      hasChanges: () => this.typed().trim() !== '' || !sameJson(this.dos(), this.before()),
      drop: () => {
        this.typed.set('');
        this.dos.set(this.before());
      },
    });
  }

  protected toggle(action: string): void {
    this.dos.update((dos) =>
      dos.includes(action) ? dos.filter((chosen) => chosen !== action) : [...dos, action],
    );
  }

  protected add(): void {
    const action = this.typed().trim();
    if (!action || this.health.isOriginalDo(action)) return;
    this.health.addDo(action);
    this.toggle(action);
    this.typed.set('');
  }

  /** What stands in the field is meant too. */
  protected save(): void {
    if (!this.isTaken()) this.add();
    this.close.emit([...this.dos()]);
  }
}
