import { expect, test } from 'vitest';
import { openScreen } from '../../../testing/open-screen';
import { withTwoTaxiServers } from '../../../testing/two-taxi-servers';
import { PvnCurrentTasksComponent } from './pvn-current-tasks.component';

test('nobody is told that a taxi rests while only the server of another one has spoken', async () => {
  const { farm, taxi, velmora } = withTwoTaxiServers();
  farm.disturbance.mishaps = [{ cmd: 'GET_pvn4_processes', only: { velmora }, refuse: true }];
  const inputs = { taxi_selection_type: taxi.mac };
  const surroundings = { user: 'farmer', environment: 'VELMORA.NET', farm } as const;
  const { settle, text } = await openScreen(PvnCurrentTasksComponent, inputs, surroundings);
  await settle();
  expect(text()).not.toContain('No work processes');
  await expect.poll(text, { timeout: 4000 }).toContain('Old barn has refused this');
  expect(text()).not.toContain('No work processes');
});
