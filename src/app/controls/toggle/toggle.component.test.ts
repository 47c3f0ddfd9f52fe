import { inputBinding, outputBinding, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { ToggleComponent } from './toggle.component';

test('a click asks for the other state, and only the owner changes it', async () => {
  const checked = signal(false);
  const asked: boolean[] = [];
  const fixture = TestBed.createComponent(ToggleComponent, {
    bindings: [
      inputBinding('checked', checked),
      inputBinding('text', () => 'Feeding'),
      outputBinding<boolean>('changed', (value) => asked.push(value)),
    ],
  });
  await fixture.whenStable();
  const button = (fixture.nativeElement as HTMLElement).querySelector('button');
  expect(button?.textContent.trim()).toBe('Feeding');

  button?.click();
  await fixture.whenStable();
  expect(asked).toEqual([true]);
  expect(button?.getAttribute('aria-checked')).toBe('false');

  checked.set(true);
  await fixture.whenStable();
  expect(button?.getAttribute('aria-checked')).toBe('true');
});
