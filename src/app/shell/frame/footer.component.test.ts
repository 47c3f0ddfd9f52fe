import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import type { OnlineState } from '../../core/session/login-service';
import { openScreen } from '../../testing/open-screen';
import { ConnectionsComponent } from './connections.component';
import { FooterComponent } from './footer.component';

const openFooter = (user: string) => openScreen(FooterComponent, {}, { user });

test('a lost connection is told once it lasts, with its beginning', async () => {
  const { services, settle, text, find } = await openFooter('farmer');
  expect(find('.link').ariaLabel).toBe('Connections: Online');

  services.login.setOnlineState('LOGGED_IN_OFFLINE_TRY_TO_RECONNECT');
  await settle();
  expect(find('.link').ariaLabel).toBe('Connections: Error');
  expect(text()).toBe('1.5.17');
  await settle(() => text().includes('Connecting to the farm'));
  expect(text()).toMatch(/Since \d\d:\d\d/);

  services.login.setOnlineState('LOGGED_IN_ONLINE');
  await settle(() => text() === '1.5.17');
});

test('whoever has not told anew since an interruption what he had told before is named', async () => {
  const { services, settle, text } = await openFooter('farmer');
  const [feeder] = services.devicesService.getFeedersAsArray();
  const message = { ...feeder, cmd: 'GET_LIST' };
  const old = { message, since: Date.now() / 1000, isLate: true };
  vi.spyOn(services.wsHandler, 'getOldAnswer').mockReturnValue(old);
  services.login.setOnlineState('LOGGED_IN_OFFLINE_TRY_TO_RECONNECT');
  services.login.setOnlineState('LOGGED_IN_ONLINE');
  await settle(() => text().includes('Drovik 1 does not answer'));
  expect(text()).toMatch(/Since \d\d:\d\d/);
});

test.each<[OnlineState, string]>([
  ['LOGGED_IN_ONLINE', 'Velmora Online'],
  ['LOGGED_IN_OFFLINE', 'Velmora Error'],
  // Nobody is logged in: that is no fault.
  ['LOGGED_OUT_ONLINE', 'Velmora Offline'],
])('in the state %s the card says "%s"', async (state, row) => {
  const { services } = await openFooter('farmer');
  services.login.setOnlineState(state);
  const card = TestBed.createComponent(ConnectionsComponent);
  await card.whenStable();
  expect(readable(card.nativeElement)).toContain(row);
  expect(readable(card.nativeElement)).not.toContain('Details');
});

test('developers see each machine, by kind, also while the farm is away', async () => {
  const { services } = await openFooter('developer');
  services.login.setOnlineState('LOGGED_IN_OFFLINE');
  const card = TestBed.createComponent(ConnectionsComponent);
  await card.whenStable();
  expect(readable(card.nativeElement)).toMatch(
    /Details Vorda Hutches Online Farm servers Farm office Online .* Feeders 1 - Barn Online/,
  );
});

function readable(element: unknown): string {
  return (element as HTMLElement).textContent.trim().replace(/\s+/g, ' ');
}
