import { Component, computed, signal } from '@angular/core';
import type { Chart, ChartValue } from '../../controls/chart/chart';
import { ChartComponent } from '../../controls/chart/chart.component';

const days = Array.from({ length: 70 }, (_, day) => day + 1);
const target = days.map((day) => Math.min(8, 4 + day / 8, Math.max(0, (72 - day) / 3)));
const drunk = target.map((amount, at) => (at % 9 === 5 ? amount * 0.6 : amount));
const speed = days.map((day) => (day % 11 === 0 ? null : 300 + 6 * day + 40 * Math.sin(day)));
const weight = days.map((day) => (day % 7 === 1 ? 42 + 0.8 * day : null));

const write = (value: number | null | undefined, unit: string) =>
  value ? `${value.toFixed(1)}\u00a0${unit}` : '-';

const calf: Chart = {
  name: 'An invented calf',
  places: days,
  placeText: String,
  facts: (index) => [
    ['Age', String(days[index])],
    ['Drunk', write(drunk[index], 'l')],
    ['Speed', write(speed[index], 'ml/min')],
    ['Weight', write(weight[index], 'kg')],
  ],
  axes: [
    { side: 'left', title: 'Amount (l)' },
    { side: 'right', title: 'Speed (ml/min)', color: '#337ab7' },
    { side: 'right', title: 'Weight (kg)', color: '#8B4513' },
  ],
  series: [
    { name: 'Drunk', kind: 'column', axis: 0, color: '#37B430', values: drunk, width: 6 },
    {
      name: 'Left',
      kind: 'column',
      axis: 0,
      color: '#DE3B3B',
      width: 6,
      values: target.map((amount, at) => amount - (drunk[at] ?? 0)),
      colors: days.map((day) => (day === 70 ? '#ffc107' : undefined)),
    },
    { name: 'Speed', kind: 'line', axis: 1, color: '#337ab7', values: speed },
    { name: 'Weight', kind: 'line', axis: 2, color: '#8B4513', values: weight },
  ],
};

const ages = [0, 14, 30, 56, 90];
const share = [20, 30, 30, 60, 60];

/** Two parts that make a whole: the second one is read from the top. */
const mixture: Chart = {
  name: 'An invented mixture',
  places: ages,
  placeText: (day) => `Day ${day}`,
  facts: (index) => [
    ['First part', `${share[index]}\u00a0%`],
    ['Second part', `${100 - (share[index] ?? 0)}\u00a0%`],
  ],
  below: { from: 0, to: 90, marks: ages },
  axes: [
    { side: 'left', title: '%', to: 100, bands: [{ from: 0, to: 100, color: '#CECECE' }] },
    { side: 'right', title: '%', to: 100, isReversed: true },
  ],
  series: [{ name: 'First part', kind: 'area', axis: 0, color: '#ff007f', values: share }],
  hasStrip: false,
};

const minute = 60_000;
const began = Date.UTC(2027, 2, 14, 5);
const heat = (at: number) => Math.round(10 * (12 + 3 * Math.sin(at / 9) + 2 * Math.cos(at))) / 10;

/** Charts with all that charts can do: columns on each other, gaps, three axes; bands, ranges, marks. */
@Component({
  selector: 'app-chart-section',
  imports: [ChartComponent],
  template: `
    <h2>Chart</h2>
    <app-chart [chart]="calf" />
    <h3>Moments</h3>
    <button type="button" class="button" (click)="count.set(count() + 5)">Go on</button>
    <app-chart [chart]="barn()" [height]="320" />
    <h3>Shares</h3>
    <app-chart [chart]="mixture" [height]="280" />
  `,
  styleUrl: './section.css',
  styles: 'app-chart { grid-column: 1 / -1 }',
})
export class ChartSectionComponent {
  protected readonly calf = calf;
  protected readonly mixture = mixture;
  protected readonly count = signal(60);

  /** A barn's temperature, of which more and more becomes known. */
  protected readonly barn = computed((): Chart => {
    const places = Array.from({ length: this.count() }, (_, at) => began + 10 * at * minute);
    const values = (valueOf: (at: number) => ChartValue) => places.map((_, at) => valueOf(at));
    const timeOf = (place: number) => new Date(place).toISOString().slice(11, 16);
    const common = { axis: 0, isJoined: true } as const;
    return {
      name: 'An invented barn',
      places,
      placeText: timeOf,
      facts: (index) => [
        ['Time', timeOf(places[index] ?? 0)],
        ['Temperature', write(heat(index), '°C')],
      ],
      below: { title: 'Time', isTime: true },
      axes: [
        {
          side: 'left',
          from: 'least',
          title: 'Temperature (°C)',
          bands: [
            { from: -10, to: 12, color: '#D4EDDA' },
            { from: 12, to: 15, color: '#FFF3CD' },
            { from: 15, to: 60, color: '#F8D7DA' },
          ],
        },
      ],
      series: [
        { ...common, name: 'Inside', kind: 'line', color: '#13263a', values: values(heat) },
        {
          ...common,
          name: 'By hand',
          kind: 'line',
          color: '#8B4513',
          hasPoints: true,
          values: values((at) => (at % 17 ? null : heat(at) - 1)),
        },
        {
          ...common,
          name: 'Usual',
          kind: 'range',
          color: '#7FC9FD',
          values: values((at) => [heat(at) - 2, heat(at) + 1]),
        },
        {
          ...common,
          name: 'Notes',
          kind: 'marker',
          color: '#5a6e82',
          values: values((at) => (at % 25 === 10 ? 16 : null)),
        },
      ],
    };
  });
}
