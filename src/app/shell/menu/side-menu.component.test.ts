import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { openScreen } from '../../testing/open-screen';
import { SideMenuComponent } from './side-menu.component';

test('whoever chooses the page that is open sees it, and not what it has opened', async () => {
  const { services, tap } = await openScreen(SideMenuComponent, {}, { user: 'farmer' });
  const { config, dataHandler } = services;
  await config.navigate('/app-calf-list');
  const closed: string[] = [];
  dataHandler.sendMessageCallback('SET_HEADER_BACK_BUTTON_CALLBACK', () => closed.push('calf'));
  await tap('Calf feeders', 'Calf list');
  expect(closed).toEqual(['calf']);
});

test.each([
  ['a phone on its side', 844, 390, 'reduced'],
  ['an upright one', 390, 844, 'reduced'],
  ['an upright tablet', 820, 1180, undefined],
])('on %s (%i × %i) each page begins with a menu that is %s', async (_, width, height, state) => {
  const { config } = (await openScreen(SideMenuComponent, {}, { user: 'farmer' })).services;
  config.setWindowSize(width, height);
  TestBed.createComponent(SideMenuComponent);
  expect(config.getSideMenuState()).toBe(state);
});
