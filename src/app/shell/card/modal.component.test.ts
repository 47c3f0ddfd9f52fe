import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { ModalDirective } from './modal.directive';
import { OpenCards } from './open-cards';

const isOpen = signal(false);
const closed: unknown[] = [];

@Component({
  selector: 'app-some-page',
  imports: [ModalDirective],
  template: `<p *modal="isOpen(); callback: close; id: 'tags'">Tags</p>`,
})
class SomePage {
  protected readonly isOpen = isOpen;
  protected readonly close = (...told: unknown[]) => closed.push(told);
}

test('a piece of a page is a card while its flag is set, and tells when it was closed', async () => {
  const page = TestBed.createComponent(SomePage);
  const { cards } = TestBed.inject(OpenCards);
  const shown = async (flag: boolean) => {
    isOpen.set(flag);
    await page.whenStable();
    return cards().length;
  };
  expect(await shown(false)).toBe(0);
  expect(await shown(true)).toBe(1);
  expect(await shown(false)).toBe(0);
  expect(closed).toEqual([[false, 'tags']]);

  // The page goes with its card, and nobody is left to be told.
  expect(await shown(true)).toBe(1);
  page.destroy();
  expect(cards()).toEqual([]);
  expect(closed).toHaveLength(1);
});
