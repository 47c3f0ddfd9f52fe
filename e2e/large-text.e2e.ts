// Whoever has set large text on his phone reads every ear tag and every date to its last digit.
import { expect, test } from './farm.ts';

test.use({
  user: 'farmer',
  viewport: { width: 360, height: 740 },
  hasTouch: true,
  isMobile: true,
});

test('numbers are whole in text half as large again', async ({ page }) => {
  // In place of the browser's own setting, which only its start takes.
  await page.addInitScript(() =>
    addEventListener('DOMContentLoaded', () => (document.documentElement.style.fontSize = '24px')),
  );
  for (const [path, name] of [
    ['/scalora-list', /^DE 0121/],
    ['/scalora-calf-list', /^DE 0121/],
    ['/app-health-scorer-bad-list', /^DE 0121/],
    ['/app-health-scorer-v2', /^DE 0121/],
    ['/app-health-scorer', /09:00/],
    ['/app-remaining-amount', /^\d\d\.\d\d\.\d\d \d\d:/],
    ['/export', /^from$/],
    ['/app-sensor-data-page', /^Sensor5$/],
  ] as const) {
    await page.goto(path);
    await expect(page.getByRole('main').getByText(name).first()).toBeVisible();
    await expect.poll(() => page.evaluate(damaged), path).toEqual([]);
  }
});

/** Words with digits of which something else covers or cuts the end, or that go on in the next line. */
function damaged(): string[] {
  const main = document.querySelector('main') ?? document.body;
  const fields = Array.from(main.querySelectorAll('input'))
    .filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)
    .map(({ value }) => value);
  const words: string[] = [];
  const texts = document.createTreeWalker(main, NodeFilter.SHOW_TEXT);
  for (let text = texts.nextNode(); text; text = texts.nextNode()) {
    // Only the number of an old ear tag is longer than a line.
    for (const { 0: word, index } of (text.nodeValue ?? '').matchAll(
      /(?<!\S)[\w.]{0,11}\d(?![^,\s])/g,
    )) {
      const lowerEnd = (at: number) => {
        const range = new Range();
        range.setStart(text, index + at);
        range.setEnd(text, index + at + 1);
        const { x, width, bottom } = range.getBoundingClientRect();
        const there = document.elementsFromPoint(x + width / 2, bottom - 2);
        // A thumb takes hold of the scroll bar also beside it.
        const [upper] = there.filter((element) => !element.closest('.scroll-track'));
        return { bottom, upper, isSeen: there.includes(text.parentElement ?? main) };
      };
      const [first, last] = [lowerEnd(0), lowerEnd(word.length - 1)];
      const isWhole = last.isSeen && last.upper === first.upper && last.bottom === first.bottom;
      if (first.isSeen && !isWhole) words.push(word);
    }
  }
  return [...fields, ...words];
}
