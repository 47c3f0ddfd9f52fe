import { By } from '@angular/platform-browser';
import { afterEach, expect, test, vi } from 'vitest';
import { ChartComponent } from '../../../controls/chart/chart.component';
import { openScreen } from '../../../testing/open-screen';
import { CalfChartComponent } from './calf-chart.component';
import { daysOf } from './calf-days';

afterEach(() => vi.unstubAllEnvs());

test('west of Greenwich the curve names the days of the feeder', async () => {
  vi.stubEnv('TZ', 'America/Chicago');
  const days = daysOf({ 3: { amount: 2000, time_start: Date.UTC(2026, 4, 12) / 1000 } });
  const { fixture, services } = await openScreen(CalfChartComponent, { days }, { user: 'farmer' });
  services.config.automatic_timezone = 'America/Chicago';
  const drawn = fixture.debugElement.query(By.directive(ChartComponent));
  const { facts } = (drawn.componentInstance as ChartComponent).chart();
  expect(facts?.(0)).toContainEqual(['Date', '12.05.2026']);
});
