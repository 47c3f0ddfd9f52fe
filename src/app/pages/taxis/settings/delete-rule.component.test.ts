import { Component } from '@angular/core';
import { expect, test } from 'vitest';
import { getTaxiEvents, readTaxiEvents } from '../../../areas/taxis/taxi-rules-commands';
import { openScreen } from '../../../testing/open-screen';
import { injectDeleteRule } from './delete-rule';
import { injectToldByServer } from './told-by-server';

@Component({ selector: 'app-test-events', template: '' })
class EventsComponent {
  readonly delete = injectDeleteRule(
    injectToldByServer({ event: 'EVENT_pvn4_events', get: getTaxiEvents, read: readTaxiEvents }),
  );
}

test('whoever confirms a deletion once the list is unknown reads that it was not sent', async () => {
  const { farm, fixture, services, settle } = await openScreen(
    EventsComponent,
    {},
    { user: 'farmer' },
  );
  const { config } = services;
  void fixture.componentInstance.delete({
    header: 'delete_event',
    name: 'Fever',
    command: { message: { cmd: 'DELETE_pvn4_event' } },
    refusal: 'event_not_deleted',
    place: () => undefined,
    without: (events) => events,
  });
  const [question] = config.open_modals();
  if (question) config.closeModal({ delete_dialog: true }, question);
  await settle();
  expect(config.open_modals()).toMatchObject([
    { header: 'event_not_deleted', content: 'change_unsent' },
  ]);
  expect(farm.heard().filter(({ cmd }) => cmd === 'DELETE_pvn4_event')).toEqual([]);
});
