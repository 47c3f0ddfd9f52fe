/**
 * Tells whether a page keeps still while the farm, whose clock stands, says again what is known:
 * nothing that somebody has chosen, typed, turned, scrolled or opened may move, and nothing may be
 * drawn anew without need.
 */
import type { Page } from '@playwright/test';
import { expect, type Disturb } from './farm.ts';

/** The farm says everything again within 2 seconds. */
const restlessFor = 2500;

export async function expectStill(page: Page, disturb: Disturb): Promise<void> {
  await page.evaluate(stopTime);
  await page.evaluate(untilCalm);
  const before = await page.evaluate(takePicture);
  await page.evaluate(watch);
  await disturb({ restless: true });
  await page.waitForTimeout(restlessFor);
  const after = await page.evaluate(takePicture);
  const changes = await page.evaluate(() => window.changesSeen?.());
  await disturb({ restless: false, still: false });
  expect(after).toBe(before);
  expect(changes).toEqual([]);
}

// What follows runs in the page.

declare global {
  interface Window {
    changesSeen?: () => string[];
  }
}

/** No time passes from now on, while all timers go on. */
function stopTime(): void {
  const present = Date.now();
  let now = present + 60_000;
  window.Date = new Proxy(Date, {
    construct: (clock, time) => Reflect.construct(clock, time.length > 0 ? time : [now]) as Date,
    get: (clock, name) => (name === 'now' ? () => now : Reflect.get(clock, name)) as unknown,
  });
  // Another minute and back: all ages on the page are now those of this moment.
  document.dispatchEvent(new Event('visibilitychange'));
  now = present;
  document.dispatchEvent(new Event('visibilitychange'));
}

/** What was begun before has come to its end when half a second has brought no change. */
function untilCalm(): Promise<void> {
  return new Promise((resolve) => {
    const finish = () => {
      observer.disconnect();
      resolve();
    };
    let timer = setTimeout(finish, 500);
    const observer = new MutationObserver(() => {
      clearTimeout(timer);
      timer = setTimeout(finish, 500);
    });
    observer.observe(document, { subtree: true, childList: true, attributes: true });
  });
}

/** One line for each element that is shown: its text, its state and its place. */
function takePicture(): string {
  const lines: string[] = [];
  const stateOf = (element: Element): unknown[] => {
    if (!(element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement)) return [];
    const { value, selectionStart, selectionEnd } = element;
    const isTicked = element instanceof HTMLInputElement && element.checked;
    return [`"${value}"`, isTicked && 'ticked', `caret ${selectionStart}-${selectionEnd}`];
  };
  const visit = (element: Element, depth: number) => {
    if (getComputedStyle(element).display === 'none') return;
    const { scrollLeft, scrollTop } = element;
    const { x, y, width, height } = element.getBoundingClientRect();
    const texts = [...element.childNodes].filter((node) => node instanceof Text);
    const attributes = [...element.attributes].filter(({ name }) =>
      /^(aria-.*|open|disabled|class)$/.test(name),
    );
    const parts = [
      `${' '.repeat(depth)}${element.localName}`,
      texts.map(({ data }) => data.trim()).join(''),
      ...attributes.map(({ name, value }) => `${name}=${value}`),
      ...stateOf(element),
      element === document.activeElement && 'focused',
      (scrollLeft || scrollTop) && `scrolled to ${[scrollLeft, scrollTop].map(Math.round).join()}`,
      `at ${[x, y, width, height].map(Math.round).join()}`,
    ];
    lines.push(parts.filter(Boolean).join(' '));
    // What an icon consists of tells nothing more.
    if (element.localName === 'svg') return;
    for (const child of element.children) visit(child, depth + 1);
  };
  visit(document.body, 0);
  return lines.join('\n');
}

/** Notes from now on what changes in the document, and how often each canvas is drawn. */
function watch(): void {
  const changes = new Set<string>();
  const nameOf = (element: Element | null): string =>
    element ? `${nameOf(element.parentElement)} ${element.localName}`.trim() : '';
  new MutationObserver((mutations) => {
    for (const { target, type, attributeName } of mutations) {
      const element = target instanceof Element ? target : target.parentElement;
      changes.add(`${nameOf(element)}: ${attributeName ?? type}`);
    }
  }).observe(document, { subtree: true, childList: true, attributes: true, characterData: true });

  const canvases = [...document.querySelectorAll('canvas')].map((canvas) => ({
    canvas,
    frames: new Set<unknown>(),
  }));
  const brush = CanvasRenderingContext2D.prototype;
  const begin: unknown = Reflect.get(brush, 'beginPath');
  brush.beginPath = function () {
    const drawing = canvases.find(({ canvas }) => canvas === this.canvas);
    drawing?.frames.add(document.timeline.currentTime);
    Reflect.apply(begin as () => void, this, []);
  };

  window.changesSeen = () => {
    for (const { canvas, frames } of canvases) {
      const stretched = Math.abs(canvas.width / devicePixelRatio - canvas.clientWidth);
      if (stretched > 1) changes.add(`${nameOf(canvas)}: drawn for another width`);
      // Once the mark of the last 24 hours may have moved on.
      if (frames.size > 1) changes.add(`${nameOf(canvas)}: drawn ${frames.size} times`);
    }
    return [...changes];
  };
}
