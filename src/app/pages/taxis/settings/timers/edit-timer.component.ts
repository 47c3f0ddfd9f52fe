import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import type { Tank } from '../../../../areas/taxis/heating-forecast';
import { setTaxiTimer, type TimerSettings } from '../../../../areas/taxis/taxi-settings-commands';
import { IconButtonComponent } from '../../../../controls/icon/icon-button.component';
import { IconComponent } from '../../../../controls/icon/icon.component';
import type { InputResult } from '../../../../controls/input/input-rules';
import { InputTwoWayDatabindingComponent } from '../../../../controls/input/input-two-way-databinding.component';
import { OvSelectPpComponent } from '../../../../controls/select/ov-select-pp.component';
import { SaveFailureComponent } from '../../../../controls/settings/save-failure.component';
import { Config } from '../../../../core/app/config';
import { LabelPipe } from '../../../../core/format/label.pipe';
import { answerOf, type SelectItem } from '../../../../core/window/dialogs';
import { injectDraft, type Words } from '../../../../core/editing/draft';
import { FieldFaults } from '../../../../core/editing/field-faults';
import { once } from '../../../../core/editing/once';
import { injectSaving } from '../../../../core/editing/saving';
import { Converters } from '../../../../core/format/converters';
import { isFahrenheit } from '../../../../core/format/units';
import { DataHandler } from '../../../../core/store/data-handler';
import type { Device } from '../../../../core/store/device-records';
import { numberOf } from '../../../../core/values';
import { HeatingForecastComponent, type Assumed } from './heating-forecast.component';
import { stateText, statesOf, targetLimits, worksOf, workText } from './timer-texts';

/** A taxi shows its target in either unit: both are one entry, which is edited whole. */
type TimerForm = Omit<TimerSettings, 'temp_c' | 'temp_f'> & {
  target: readonly [celsius: number, fahrenheit: number];
};

const formOf = ({ temp_c, temp_f, ...timer }: TimerSettings): TimerForm => ({
  ...timer,
  target: [temp_c, temp_f],
});

const timerOf = ({ target: [temp_c, temp_f], ...timer }: TimerForm): TimerSettings => ({
  ...timer,
  temp_c,
  temp_f,
});

/** One that is as the taxi has told it keeps both as they came. */
function targetOf(field: 'temp_c' | 'temp_f', typed: number, told: TimerSettings) {
  if (typed === told[field]) return formOf(told).target;
  return field === 'temp_c'
    ? ([typed, Math.round(typed * 1.8 + 32)] as const)
    : ([Math.round((typed - 32) / 1.8), typed] as const);
}

/** A timer in edit, with what it will do to the milk. */
@Component({
  selector: 'tbody[appEditTimer]',
  imports: [
    HeatingForecastComponent,
    IconButtonComponent,
    IconComponent,
    InputTwoWayDatabindingComponent,
    LabelPipe,
    OvSelectPpComponent,
    SaveFailureComponent,
  ],
  templateUrl: './edit-timer.component.html',
  styleUrls: ['./timer-cells.css', './edit-timer.component.css'],
  providers: [FieldFaults],
})
export class EditTimerComponent {
  readonly taxi = input.required<Device>();
  readonly timer = input.required<TimerSettings>();
  readonly tanks = input.required<Readonly<Record<string, Tank>>>();

  /** With what the taxi has taken, if it has. */
  readonly ended = output<TimerSettings | undefined>();

  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly dataHandler = inject(DataHandler);

  private readonly settings = computed(() => this.taxi().settings ?? {});
  protected readonly tankSize = computed(() => numberOf(this.settings()['tank_size']));
  protected readonly tank = computed(() => this.tanks()[this.tankSize() ?? '']);

  protected readonly draft = injectDraft(() => formOf(this.timer()), {
    tell: (form) => this.wordsOf(timerOf(form)),
  });
  /** Guesses go along with a save, and nobody is asked about them. */
  private readonly assumed = signal<Partial<Assumed>>({});
  protected readonly value = computed(() => ({
    ...timerOf(this.draft.value()),
    ...this.assumed(),
  }));
  protected readonly changes = computed(() => Object.keys(this.draft.entries()).length);

  protected readonly saving = injectSaving(this.draft, (form, ask) =>
    ask(setTaxiTimer(this.taxi(), { ...timerOf(form), ...this.assumed() })),
  );

  protected readonly works = computed(() =>
    worksOf(this.settings(), this.dataHandler.getSettings(), this.converters),
  );
  protected readonly work = computed((): SelectItem => ({
    key: this.value().process ?? '',
    value: workText(this.value(), this.dataHandler.getSettings(), this.converters),
  }));
  protected readonly states = computed(() => statesOf(this.settings(), this.converters));
  protected readonly state = computed((): SelectItem => ({
    key: this.value().state,
    value: stateText(this.value().state, this.converters),
  }));
  protected readonly temperature = computed(() => {
    const settings = this.dataHandler.getSettings();
    const field = isFahrenheit(settings) ? ('temp_f' as const) : ('temp_c' as const);
    const [min, max] = targetLimits(this.settings(), settings);
    const unit = this.converters.getLabel(field === 'temp_f' ? 'unit_f' : 'unit_c');
    return { field, min, max, unit, value: this.value()[field] };
  });

  constructor() {
    // Its fields and its forecast are to be seen together.
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender({
      read: () => {
        element.scrollIntoView({ block: 'start', behavior: 'smooth' });
        element.querySelector<HTMLElement>('.time')?.focus({ preventScroll: true });
      },
    });
  }

  private wordsOf(timer: TimerSettings): Words {
    const { field, unit } = this.temperature();
    return [
      ['local_time', timer.time],
      ['task', workText(timer, this.dataHandler.getSettings(), this.converters)],
      ['tempmessurement', `${timer[field]}\u00a0${unit}`],
      ['NAV_Status', stateText(timer.state, this.converters)],
    ];
  }

  protected readonly openTimePicker = once(async (): Promise<void> => {
    const [time_hour = '00', time_minute = '00'] = this.value().time.split(':');
    const request = { type: 'ov_timepicker_mobile', time_hour, time_minute } as const;
    const time = await answerOf(this.config, request);
    if (time) this.draft.change({ time: `${time.time_hour}:${time.time_minute}` });
  });

  protected choose(field: 'process' | 'state', { key }: SelectItem): void {
    this.draft.change({ [field]: Number(key) });
  }

  /** The field also tells the value that it was given. */
  protected typeTarget({ value, error_length, error_validation }: InputResult): void {
    const { field, value: given } = this.temperature();
    if (error_length || error_validation || value === given) return;
    this.draft.change({ target: targetOf(field, Number(value), this.timer()) });
  }

  protected assume(change: Partial<Assumed>): void {
    this.assumed.update((assumed) => ({ ...assumed, ...change }));
  }

  protected async save(): Promise<void> {
    const timer = this.value();
    await this.saving.save();
    if (this.saving.outcome()?.state === 'done') this.ended.emit(timer);
  }

  protected cancel(): void {
    this.draft.drop();
    this.ended.emit(undefined);
  }
}
