import { expect, test } from 'vitest';
import type { LoadingWord } from '../../core/window/dialogs';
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

test('pressed again while it waits, or by a thumb that presses twice, it asks nothing twice', async () => {
  const { element, services, settle } = await openScreen(WaitButtonComponent, {
    appWait: 'loading',
  });
  let asked = 0;
  element.addEventListener('click', () => (asked += 1));
  const say = (state: LoadingWord) => services.config.setLoadingScreen({ state });
  element.click();
  say('LOADING');
  await settle();
  element.click();
  // The answer may be quicker than the thumb.
  say('SUCCESS');
  await settle();
  element.click();
  expect(asked).toBe(1);
  await settle(() => element.ariaDisabled !== 'true');
  element.click();
  expect(asked).toBe(2);
});
