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
