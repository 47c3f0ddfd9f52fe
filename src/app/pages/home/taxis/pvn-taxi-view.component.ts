import { Component, computed, inject, input } from '@angular/core';
import { PvnProcessService } from '../../../areas/taxis/process-service';
import { getReports, injectToldByTaxis } from '../../../areas/taxis/taxi-commands';
import { ChartComponent } from '../../../controls/chart/chart.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { StateComponent } from '../../../controls/state/state.component';
import { Config } from '../../../core/app/config';
import { lasting } from '../../../core/app/lasting';
import { LabelPipe } from '../../../core/format/label.pipe';
import { PermissionsService } from '../../../core/session/permissions-service';
import { Converters } from '../../../core/format/converters';
import type { LabelKey } from '../../../core/format/label-keys';
import { DevicesService } from '../../../core/store/devices-service';
import { isSet, numberOf, timeOf } from '../../../core/values';
import { processChart } from '../../../widgets/taxi-work/process-chart';
import { PvnSelectionComponent } from './pvn-selection.component';
import { injectShownTaxi } from './shown-taxi';
import { WifiStateComponent, wifiLevel } from './wifi-state.component';
import { workNames } from './work-names';

/** How much of the picture's height a full tank fills, in percent. */
const fullTank = 45.9;

/** A picture of the taxi as it is now: what is switched on, its milk, and how that fares at work. */
@Component({
  selector: 'app-pvn-taxi-view',
  imports: [
    ChartComponent,
    IconComponent,
    LabelPipe,
    NoAnswerComponent,
    PvnSelectionComponent,
    StateComponent,
    WifiStateComponent,
  ],
  templateUrl: './pvn-taxi-view.component.html',
  styleUrls: ['./tile.css', './pvn-taxi-view.component.css'],
})
export class PvnTaxiViewComponent {
  readonly taxi_selection_type = input('');

  private readonly converters = inject(Converters);
  protected readonly permissions = inject(PermissionsService);
  private readonly config = inject(Config);
  private readonly devices = inject(DevicesService);
  private readonly processes = inject(PvnProcessService);
  protected readonly shown = injectShownTaxi(this.taxi_selection_type);

  private readonly id = computed(() => this.shown.taxi()?.taxi_id);
  private readonly settings = computed(() => this.shown.taxi()?.settings ?? {});
  private readonly process = computed(() => this.processes.getCurrentProcess(this.id()));
  protected readonly report = computed(() => this.processes.getSwGet(this.id()));
  protected readonly told = injectToldByTaxis(
    () => this.report() !== undefined || !this.shown.isOnline(),
    getReports,
    () => this.shown.taxi()?.velmora,
  );

  /** Most interruptions end before anybody needs to know. */
  private readonly isOld = lasting(() => this.devices.getStatesAsOf() !== undefined, 3000);
  protected readonly asOf = computed(() =>
    this.isOld() ? this.devices.getStatesAsOf() : undefined,
  );
  /** Before its first report nobody knows. */
  protected readonly wifi = computed(() => {
    if (!this.shown.isOnline()) return 0;
    const report = this.report();
    return report && wifiLevel(report.rssi);
  });
  protected readonly lastSeen = computed(() => {
    const time = timeOf(this.settings()['last_seen_timestamp']);
    return time && this.converters.calcDateTime(time, 'datetime');
  });

  /** In percent of the picture's height; nothing for an empty tank. */
  protected readonly milk = computed(() => {
    const [level, size] = [this.report()?.pressure, numberOf(this.settings()['tank_size'])];
    return level && size ? Math.max(0, Math.min(1, level / size)) * fullTank : 0;
  });
  protected readonly values = computed(() => {
    const { weight, temperature } = this.converters.measures;
    const { pressure, pot_c } = this.report() ?? {};
    // A litre of milk counts as a kilogram.
    const level = isSet(this.settings()['pressure_sensor']) ? weight.shown(pressure) : undefined;
    return [
      level === undefined ? '' : `${Math.floor(level)}\u00a0${weight.unit}`,
      temperature.to(1).text(pot_c),
    ].filter(Boolean);
  });

  /** What is switched on, each with a sign of its own. */
  protected readonly layers = computed(() => {
    const [report, type] = [this.report(), this.process()?.type];
    if (!report) return [];
    const heats = type === 'Heizen' || type === 'Pasteurisieren';
    const cools = type === 'Kuehlen' || type === 'Pasteurisieren';
    const layers: readonly [picture: string, name: LabelKey, isOn: unknown][] = [
      ['heat_bottom', 'heizen', heats && report.out_heater],
      ['cool_side', 'kuehlen', cools && report.out_water_valve],
      ['heat_side', 'warm_water', heats && report.out_warm_water],
      ['cable', 'power_connected', report.got_powersupply],
    ];
    return layers.flatMap(([picture, name, isOn]) => (isOn ? { picture, name } : []));
  });

  protected readonly work = computed(() => {
    const process = this.process();
    if (!process?.type || process.type === 'Fuettern') return undefined;
    const { config, converters } = this;
    const key = workNames[process.type];
    const name = converters.getLabel(key);
    const tankSize = numberOf(this.settings()['tank_size']);
    const hasTitles = !config.isMobileSize();
    return { key, name, chart: processChart(process, { converters, name, tankSize, hasTitles }) };
  });
}
