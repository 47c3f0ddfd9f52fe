import { expect, test } from 'vitest';
import type { LoadingWord } from '../../core/app/dialogs';
import { openScreen } from '../../testing/open-screen';
import { WaitButtonComponent } from './wait-button.component';

test('a button waits for what its own press began, and for nothing else', async () => {
  const { element, services, settle } = await openScreen(WaitButtonComponent, {
    appWait: 'loading',
  });
  const waitsIn = async (state: LoadingWord) => {
    services.config.setLoadingScreen({ state });
    await settle();
    return element.textContent.includes('Loading');
  };
  expect(await waitsIn('LOADING')).toBe(false);
  expect(await waitsIn('')).toBe(false);
  element.click();
  expect(await waitsIn('LOADING')).toBe(true);
  expect(await waitsIn('TIMEOUT')).toBe(false);
});
