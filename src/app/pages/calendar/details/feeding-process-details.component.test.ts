import { expect, test } from 'vitest';
import { readProcessDetail } from '../../../areas/taxis/process-detail';
import { openScreen } from '../../../testing/open-screen';
import { FeedingProcessDetailsComponent } from './feeding-process-details.component';

test('a pause of more than an hour is told with its hour', async () => {
  const figures = { pause_min: 65, pause_max: 3725 };
  const process = readProcessDetail({ start: 1_800_000_000, figures });
  const screen = await openScreen(FeedingProcessDetailsComponent, { process }, { user: 'farmer' });
  screen.find('summary').click();
  await screen.settle(() => screen.text().includes('01:05 min:s'));
  expect(screen.text()).toContain('01:02:05');
});
