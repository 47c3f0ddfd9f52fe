import { expect, test } from 'vitest';
import { taxisOf } from '../../../../../farm/areas/taxis/taxis';
import { Farm } from '../../../../../farm/farm';
import { openScreen } from '../../../testing/open-screen';
import { PvnNextTasksComponent } from './pvn-next-tasks.component';

test('nobody is told that a taxi will do nothing while it is out of reach', async () => {
  const farm = new Farm();
  const [taxi] = taxisOf(farm.home);
  farm.disturbance.off = [taxi?.mac ?? ''];
  farm.advance(1);
  const inputs = { taxi_selection_type: taxi?.mac };
  const surroundings = { user: 'farmer', farm };
  const { settle, text } = await openScreen(PvnNextTasksComponent, inputs, surroundings);
  await settle(() => text().includes('Taxi 1 is not connected'));
  expect(text()).not.toContain('No work processes');
  farm.disturbance.off = [];
  farm.advance(1);
  await settle(() => text().includes('Pasteurisation'));
});
