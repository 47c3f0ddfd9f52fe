import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  output,
  signal,
  type OnInit,
} from '@angular/core';
import { injectHolderName, injectOtherCalf } from '../../../areas/ear-tags/holders';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
import { IconButtonComponent } from '../../../controls/icon/icon-button.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { InputTwoWayDatabindingComponent } from '../../../controls/input/input-two-way-databinding.component';
import { OvSelectPpComponent } from '../../../controls/select/ov-select-pp.component';
import { SelectListComponent } from '../../../controls/select/select-list.component';
import { LabelPipe } from '../../../core/format/label.pipe';
import { Config } from '../../../core/app/config';
import type { ModalBody, ModalRequest, SelectItem } from '../../../core/window/dialogs';
import { registerEntries } from '../../../core/editing/section-entries';
import { registerLifeId } from '../../../core/format/assignable-life-ids';
import { Converters } from '../../../core/format/converters';
import { LifeIdService } from '../../../core/format/life-id-service';
import { DataHandler } from '../../../core/store/data-handler';
import { injectAsk } from '../../../core/transport/ask';
import { intOf, isSet } from '../../../core/values';
import { outcomes, reasonOf } from '../save-outcomes';

/** For whom an ear tag is; nobody else may bear it. Other feeders and taxis have the same numbers. */
type EarTagBearer =
  | { selection_type?: undefined }
  | { selection_type: 'CALVES'; selection_calf_iso: string; selection_calf_number?: number }
  | { selection_type: 'BOXES'; selection_taxi_id: string; selection_box_number: number };

declare module '../../../core/window/dialogs' {
  interface DialogTypes {
    /** Gives the 15 digits of an ear tag: one that was typed is registered first, a picked one is already. */
    'app-lom-dialog': Dialog<
      {
        /** Ear tags to begin a new one from; the last is offered first. */
        life_id_array: readonly string[];
        /** Those to pick from: no other calf has them, or no other box. */
        selectable_life_ids?: readonly string[];
        save_button_type?: 'SAVE' | 'OK';
      } & EarTagBearer,
      string
    >;
  }
}

/**
 * The dialog "app-lom-dialog": an ear tag is typed, most of it taken over from an earlier one, or
 * picked from those that are free.
 */
@Component({
  selector: 'app-lom-dialog',
  imports: [
    DialogButtonsComponent,
    IconButtonComponent,
    IconComponent,
    InputTwoWayDatabindingComponent,
    LabelPipe,
    OvSelectPpComponent,
    SelectListComponent,
  ],
  templateUrl: './lom-dialog.component.html',
  styleUrl: './lom-dialog.component.css',
  host: { class: 'dialog' },
})
export class LomDialogComponent implements ModalBody<'app-lom-dialog'>, OnInit {
  readonly settings = input.required<ModalRequest<'app-lom-dialog'>>();
  readonly close = output<string | undefined>();

  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly lifeIds = inject(LifeIdService);
  private readonly dataHandler = inject(DataHandler);
  private readonly holderName = injectHolderName();
  private readonly otherCalf = injectOtherCalf();
  private readonly ask = injectAsk();
  private readonly own = this.dataHandler.getSettings().life_id ?? {};

  protected readonly life_id_length = intOf(this.own.life_id_length) ?? 10;
  private readonly life_id_placeholder = intOf(this.own.life_id_placeholder) ?? 2;
  protected readonly life_id_countrys = Object.keys(this.lifeIds.getCountrys())
    .sort()
    .map((value, key): SelectItem => ({ key, value }));

  protected readonly selected_country = signal(this.countryOf(this.own.country ?? 'DE'));
  protected readonly life_id = signal('');
  /** The digits taken over: what makes them an ear tag is still to be typed. */
  private readonly beginning = signal('');
  protected readonly earmark_index = signal(-1);
  /** A free ear tag that was chosen, but turned out to be in use. */
  private readonly picked = signal<string | undefined>(undefined);
  /** Why a new ear tag is not registered. */
  protected readonly error_assignment = signal<string | undefined>(undefined);

  protected readonly title = computed(() => {
    const { converters } = this;
    const bearer = this.settings();
    if (bearer.selection_type === 'BOXES') {
      return converters.getExtLabel('eartag_for_box', bearer.selection_box_number);
    }
    const number = bearer.selection_type && bearer.selection_calf_number;
    return number
      ? converters.getExtLabel('eartag_for_calf', number)
      : converters.getLabel('eartag');
  });

  protected readonly template = computed(() => this.settings().life_id_array[this.earmark_index()]);
  /**
   * For a box also those of calves on feeders, and for these those of calves in boxes, as they may be
   * about to move: after all others.
   */
  protected readonly selectable = computed(() => {
    const { converters, lifeIds } = this;
    const { selectable_life_ids = [], selection_type } = this.settings();
    const isForBox = selection_type === 'BOXES';
    return selectable_life_ids
      .map((key): SelectItem => {
        const holders = isForBox
          ? lifeIds.getLifeIdUsage(key, 'CALVES')
          : lifeIds.getLifeIdUsage(key, 'BOXES');
        const kind = converters.getLabel(isForBox ? 'calf' : 'box');
        const name = holders?.[0] && `${kind} ${this.holderName(key, holders[0])}`;
        return { key, value: this.display(key), detail: name };
      })
      .sort((a, b) => Number(Boolean(a.detail)) - Number(Boolean(b.detail)));
  });
  private readonly typed = computed(() => {
    const country = this.selected_country()?.value ?? '';
    return this.lifeIds.lifeIdToNumeric15(country + this.life_id());
  });
  /** What comes of the digits; nothing while some of them are still to be typed. */
  protected readonly entered = computed(() =>
    ['', this.beginning()].includes(this.life_id()) ? false : this.typed(),
  );
  /** Another calf or box that bears the ear tag. */
  protected readonly error_exists = computed(() => this.holderOf(this.picked() ?? this.typed()));
  protected readonly isBlocked = computed((): string | boolean => {
    // A new one must be registered with the cloud; one that is there can be picked.
    if (isSet(this.config.is_demo_version())) return this.converters.getLabel('demo_saves_nothing');
    return !this.entered() || !!this.error_exists();
  });

  protected readonly isMarked = ({ key }: SelectItem) => key === this.picked();

  constructor() {
    registerEntries({
      hasChanges: () => this.entered() !== false,
      drop: () => this.changeLifeId(this.beginning()),
    });
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // After the list below, which takes the focus when it opens. He types on behind the first digits.
    afterNextRender({ read: () => element.querySelector<HTMLElement>('.entry input')?.focus() });
  }

  ngOnInit(): void {
    this.earmark_index.set(this.settings().life_id_array.length - 1);
    this.setPreselectedLifeId();
  }

  /** Takes over the country, and all digits but the last ones. */
  protected setPreselectedLifeId(): void {
    const template = this.template();
    if (!template) return;
    const country = this.lifeIds.getCountryFromNumericLifeId(template) || this.own.country;
    this.selected_country.set(this.countryOf(country ?? 'DE'));
    const digits = template.slice(-this.life_id_length);
    const known = Math.max(0, digits.length - this.life_id_placeholder) || digits.length;
    this.beginning.set(known < digits.length ? digits.slice(0, known) : '');
    this.changeLifeId(digits.slice(0, known));
  }

  protected changeLifeId(digits: string | number): void {
    if (digits === this.life_id()) return;
    this.life_id.set(String(digits));
    this.forgetFaults();
  }

  protected setCountry(country: SelectItem): void {
    this.selected_country.set(country);
    this.forgetFaults();
  }

  protected selectLifeid(lifeId: string): void {
    this.picked.set(lifeId);
    if (this.lifeIds.isValidLom(lifeId) && this.error_exists() === undefined) {
      this.close.emit(lifeId);
    }
  }

  protected async saveModal(): Promise<void> {
    const LifeId = this.entered();
    if (this.isBlocked() || !LifeId) return;
    const answer = await this.ask(registerLifeId({ LifeId, AvailableForAssignment: true }));
    if (answer.state === 'done') this.close.emit(LifeId);
    else if (answer.state !== 'aborted') {
      const word = this.converters.getLabel(outcomes[answer.state].word);
      this.error_assignment.set(reasonOf({ answer }, this.converters) ?? word);
    }
  }

  protected display(lifeId: string): string {
    return this.lifeIds.displayLifeId(lifeId);
  }

  private forgetFaults(): void {
    this.picked.set(undefined);
    this.error_assignment.set(undefined);
  }

  private countryOf(letters: string): SelectItem | undefined {
    return this.life_id_countrys.find(({ value }) => value === letters);
  }

  private holderOf(lifeId: string | false): string | undefined {
    const bearer = this.settings();
    if (!lifeId || !bearer.selection_type) return undefined;
    if (bearer.selection_type === 'CALVES') {
      return this.otherCalf(lifeId, bearer.selection_calf_iso);
    }
    const other = this.lifeIds
      .getLifeIdUsage(lifeId, 'BOXES')
      ?.find(
        ({ box_number, taxi_id }) =>
          box_number !== bearer.selection_box_number || taxi_id !== bearer.selection_taxi_id,
      );
    return other && this.holderName(lifeId, other);
  }
}
