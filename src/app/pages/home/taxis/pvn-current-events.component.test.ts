import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { PvnSettingsService } from '../../../areas/taxis/pvn-settings-service';
import { openScreen } from '../../../testing/open-screen';
import { removeTaxi } from '../../../testing/remove-taxi';
import { PvnCurrentEventsComponent } from './pvn-current-events.component';
import { PvnSelectionComponent } from './pvn-selection.component';

test('what happened at the boxes of a taxi that has left the farm goes with it', async () => {
  const { services, settle, tap, text } = await openScreen(
    PvnCurrentEventsComponent,
    {},
    { user: 'farmer' },
  );
  await settle(() => text().includes('Show further'));
  await tap('Show further');
  expect(text()).toContain('Taxi 2');
  const id = removeTaxi(services.devicesService, 'Taxi 2');
  await settle();
  expect(text()).toContain('Taxi 1');
  expect(text()).not.toContain('Taxi 2');
  expect(text()).not.toContain(id);
});

test('the name of a taxi that has left the farm is known also where no page has shown it before', async () => {
  const { services, settle } = await openScreen(PvnSelectionComponent, {}, { user: 'farmer' });
  const taxis = TestBed.inject(PvnSettingsService);
  await settle(() => taxis.available_pvn().length === 2);
  const id = removeTaxi(services.devicesService, 'Taxi 2');
  await settle();
  expect(taxis.getTaxiNameByTaxiId(id)).toBe('Taxi 2');
});
