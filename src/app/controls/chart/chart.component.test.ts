import { Component, signal } from '@angular/core';
import { afterEach, expect, test, vi } from 'vitest';
import { openScreen } from '../../testing/open-screen';
import type { Chart } from './chart';
import { ChartComponent } from './chart.component';

afterEach(() => vi.restoreAllMocks());

const chartOf = (values: number[], unit = 'l'): Chart => ({
  name: 'Calf 7',
  places: values.map((_, day) => day),
  placeText: (day) => `day ${day}`,
  facts: (index) => [['Drunk', `${values[index]} ${unit}`]],
  axes: [{ side: 'left' }],
  series: [{ name: 'Drunk', kind: 'line', axis: 0, color: 'green', values }],
  isStill: true,
});

/** A page makes its chart wholly anew whenever the farm says something. */
@Component({
  selector: 'app-test-page',
  imports: [ChartComponent],
  template: '<app-chart [chart]="chart()" />',
})
class PageComponent {
  readonly chart = signal(chartOf([4, 5]));
}

test('a chart is drawn anew only when it shows something else', async () => {
  const screen = await openScreen(PageComponent);
  const { chart } = screen.fixture.componentInstance;
  await screen.settle(() => screen.text().includes('day 1'));

  const changes: MutationRecord[] = [];
  const observer = new MutationObserver((records) => void changes.push(...records));
  observer.observe(screen.find('svg'), { subtree: true, childList: true, attributes: true });
  chart.set(chartOf([4, 5]));
  await screen.fixture.whenStable();
  expect(changes).toEqual([]);

  chart.set(chartOf([4, 5, 9]));
  await screen.settle(() => screen.text().includes('day 2'));
  expect(changes).not.toEqual([]);

  for (const time of ['06:00', '07:00']) {
    const placeText = (day: number) => (day === 2 ? time : '');
    chart.set({ ...chartOf([4, 5, 9]), below: { marks: [0, 2] }, placeText });
    await screen.settle(() => screen.text().includes(time));
  }
});

test('what clips a line is laid out before it: else Safari leaves out the line once it changes', async () => {
  const screen = await openScreen(PageComponent);
  for (const values of [
    [4, 5],
    [4, 5, 9],
  ]) {
    screen.fixture.componentInstance.chart.set(chartOf(values));
    await screen.settle(() => screen.text().includes(`day ${values.length - 1}`));
    const [clip] = screen.find('svg').querySelectorAll('[clip-path], clipPath');
    expect(clip?.tagName).toBe('clipPath');
  }
});

test('a tip that a finger has left open goes when a line is hidden', async () => {
  const screen = await openScreen(PageComponent);
  const { chart } = screen.fixture.componentInstance;
  const one = chartOf([4, 5]);
  chart.set({ ...one, series: [...one.series, ...one.series] });
  await screen.settle(() => screen.text().includes('day 1'));
  const move = new MouseEvent('mousemove', { bubbles: true, clientX: 200, clientY: 100 });
  screen.find('svg').dispatchEvent(move);
  await screen.settle(() => screen.text().includes('Drunk: '));
  chart.set(one);
  await screen.settle(() => getComputedStyle(screen.find('strong')).visibility === 'hidden');
});

test('of a month of readings the table draws only the rows in view', async () => {
  const screen = await openScreen(PageComponent);
  const values = Array.from({ length: 4000 }, (_, reading) => reading);
  screen.fixture.componentInstance.chart.set(chartOf(values));
  vi.spyOn(HTMLTableRowElement.prototype, 'getBoundingClientRect').mockReturnValue({
    height: 30,
  } as DOMRect);
  const details = screen.find<HTMLDetailsElement>('details');
  details.open = true;
  details.dispatchEvent(new Event('toggle'));
  const readings = () => [...screen.element.querySelectorAll('td')].map((cell) => cell.textContent);
  await screen.settle(() => readings().includes('0 l'));

  const room = screen.find('.scroll');
  for (const reading of [2000, 3999, 0]) {
    room.scrollTop = reading * 30;
    room.dispatchEvent(new Event('scroll'));
    await screen.settle(() => readings().includes(`${reading} l`));
    expect(readings().length).toBeLessThan(200);
  }
});
