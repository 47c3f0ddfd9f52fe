import { expect, test } from 'vitest';
import { openScreen } from '../../testing/open-screen';
import { HeaderComponent } from './header.component';

test('a step back closes what the page has opened, once, and only then leaves the page', async () => {
  const { services } = await openScreen(
    HeaderComponent,
    { label: 'info_kaelberdaten_head' },
    { user: 'farmer' },
  );
  const { config, dataHandler } = services;
  for (const page of ['/app-home', '/app-calf-list', '/app-boxes-list'])
    await config.navigate(page);
  const closed: string[] = [];
  dataHandler.sendMessageCallback('SET_HEADER_BACK_BUTTON_CALLBACK', () => closed.push('first'));
  dataHandler.sendMessageCallback('SET_HEADER_BACK_BUTTON_CALLBACK', () => closed.push('second'));

  // As the phone's own button does.
  config.triggerHeaderComponent();
  expect(closed).toEqual(['second']);
  expect(config.getActivePage()).toBe('/app-boxes-list');
  config.triggerHeaderComponent();
  await expect.poll(() => config.getActivePage()).toBe('/app-calf-list');

  // Closed by its own button before.
  dataHandler.sendMessageCallback('SET_HEADER_BACK_BUTTON_CALLBACK', () => closed.push('third'));
  dataHandler.sendMessageCallback('SET_HEADER_BACK_BUTTON_CALLBACK', null);
  config.triggerHeaderComponent();
  await expect.poll(() => config.getActivePage()).toBe('/app-home');
  expect(closed).toEqual(['second']);
});

test.each([
  ['service', 'Sonnenhof / service'],
  ['farmer', ''],
])('%s reads for whom he is here: "%s"', async (user, identity) => {
  const { find } = await openScreen(HeaderComponent, { label: 'config' }, { user });
  expect(find('.identity').textContent.trim()).toBe(identity);
});
