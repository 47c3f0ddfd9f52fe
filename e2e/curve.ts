// A hand in the drawing of a curve.
import type { Locator, Page } from '@playwright/test';

/** Where a day and an amount lie on the page, by what stands at the axes. */
export async function findSpots(curve: Locator) {
  // What has just come up takes no finger yet.
  await curve.click({ trial: true });
  const marks = await curve.locator('svg text').evaluateAll((texts) =>
    texts.flatMap((text) => {
      const { x, y, width, height } = text.getBoundingClientRect();
      const number = Number(text.textContent || 'none');
      return Number.isNaN(number) ? [] : [{ number, x: x + width / 2, y: y + height / 2 }];
    }),
  );
  const lowest = Math.max(...marks.map(({ y }) => y));
  const days = marks.filter(({ y }) => y === lowest);
  const amounts = marks.filter(({ y }) => y < lowest);
  const along = (axis: 'x' | 'y', [first, ...others]: typeof marks, number: number) => {
    const last = others.at(-1);
    if (!first || !last) throw new Error('The axes have no numbers.');
    const step = (last[axis] - first[axis]) / (last.number - first.number);
    return first[axis] + (number - first.number) * step;
  };
  return (day: number, amount: number) => ({
    x: along('x', days, day),
    y: along('y', amounts, amount),
  });
}

export async function dragWithThumb(page: Page, from: { x: number; y: number }, to: typeof from) {
  const browser = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: (typeof from)[]) =>
    browser.send('Input.dispatchTouchEvent', { type, touchPoints });
  await touch('touchStart', from);
  for (let step = 1; step <= 5; step++) {
    const at = (axis: 'x' | 'y') => from[axis] + ((to[axis] - from[axis]) * step) / 5;
    await touch('touchMove', { x: at('x'), y: at('y') });
  }
  await touch('touchEnd');
}
