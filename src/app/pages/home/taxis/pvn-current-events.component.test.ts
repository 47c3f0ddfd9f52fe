import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { PvnSettingsService } from '../../../areas/taxis/pvn-settings-service';
import { openScreen } from '../../../testing/open-screen';
import { removeTaxi } from '../../../testing/remove-taxi';
import { PvnCurrentEventsComponent } from './pvn-current-events.component';
import { PvnSelectionComponent } from './pvn-selection.component';

test('what happened at the boxes of a taxi that has left the farm keeps its name', async () => {
  const { services, settle, tap, text } = await openScreen(
    PvnCurrentEventsComponent,
    {},
    { user: 'farmer' },
  );
  await settle(() => text().includes('Show further'));
  await tap('Show further');
  const before = text();
  expect(before).toContain('Taxi 2');
  const { devicesService } = services;
  removeTaxi(devicesService, 'Taxi 2');
  await settle();
  expect(devicesService.getPvn4Devices()).toHaveLength(1);
  expect(text()).toBe(before);
});

test('the name of a taxi that has left the farm is known also where no page has shown it before', async () => {
  const { services, settle } = await openScreen(PvnSelectionComponent, {}, { user: 'farmer' });
  const taxis = TestBed.inject(PvnSettingsService);
  await settle(() => taxis.available_pvn().length === 2);
  const id = removeTaxi(services.devicesService, 'Taxi 2');
  await settle();
  expect(taxis.getTaxiNameByTaxiId(id)).toBe('Taxi 2');
});
