import { Component, signal } from '@angular/core';
import { expect, test } from 'vitest';
import type { SelectItem } from '../../core/window/dialogs';
import { openScreen } from '../../testing/open-screen';
import { SelectListComponent } from './select-list.component';

@Component({
  selector: 'app-boxes',
  imports: [SelectListComponent],
  template: '<app-select-list [items]="items()" [isMarked]="isMarked" />',
})
class BoxesComponent {
  readonly items = signal<readonly SelectItem[]>([]);
  protected readonly isMarked = () => false;
}

test('the keyboard stays with its entry when others come, go or change places', async () => {
  const { element, fixture, settle } = await openScreen(BoxesComponent);
  const list = async (...numbers: number[]) => {
    fixture.componentInstance.items.set(
      numbers.map((number) => ({ key: number, value: `Box ${number}` })),
    );
    await settle();
  };
  const focused = () => document.activeElement?.textContent.trim();
  const tabStops = () =>
    [...element.querySelectorAll('[tabindex="0"]')].map(({ textContent }) => textContent.trim());
  await list(3, 5, 7, 9);
  element.querySelectorAll<HTMLElement>('.row')[2]?.focus();
  expect(focused()).toBe('Box 7');

  await list(5, 7, 9);
  expect([focused(), tabStops()]).toEqual(['Box 7', ['Box 7']]);
  await list(1, 2, 5, 7, 9);
  expect([focused(), tabStops()]).toEqual(['Box 7', ['Box 7']]);
  await list(9, 7, 5, 1);
  expect([focused(), tabStops()]).toEqual(['Box 7', ['Box 7']]);
  // Without it the next one takes its place.
  await list(9, 5, 1);
  expect([focused(), tabStops()]).toEqual(['Box 5', ['Box 5']]);
});
