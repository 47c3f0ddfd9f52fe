import { Component } from '@angular/core';
import type { Chart } from '../../controls/chart/chart';
import { ChartComponent } from '../../controls/chart/chart.component';

const days = Array.from({ length: 70 }, (_, day) => day + 1);
const target = days.map((day) => Math.min(8, 4 + day / 8, Math.max(0, (72 - day) / 3)));
const drunk = target.map((amount, at) => (at % 9 === 5 ? amount * 0.6 : amount));
const speed = days.map((day) => (day % 11 === 0 ? null : 300 + 6 * day + 40 * Math.sin(day)));
const weight = days.map((day) => (day % 7 === 1 ? 42 + 0.8 * day : null));

const write = (value: number | null | undefined, unit: string) =>
  value ? `${value.toFixed(1)}\u00a0${unit}` : '-';

/** A chart with all that charts can do: columns on each other, gaps, three axes. */
@Component({
  selector: 'app-chart-section',
  imports: [ChartComponent],
  template: `
    <h2>Chart</h2>
    <app-chart [chart]="chart" />
  `,
  styleUrl: './section.css',
})
export class ChartSectionComponent {
  protected readonly chart: Chart = {
    name: 'An invented calf',
    places: days,
    placeText: (index) => String(days[index]),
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
        ...{ name: 'Left', kind: 'column', axis: 0, color: '#DE3B3B', width: 6 },
        values: target.map((amount, at) => amount - (drunk[at] ?? 0)),
        colors: days.map((day) => (day === 70 ? '#ffc107' : undefined)),
      },
      { name: 'Speed', kind: 'line', axis: 1, color: '#337ab7', values: speed },
      { name: 'Weight', kind: 'line', axis: 2, color: '#8B4513', values: weight },
    ],
  };
}
