import { expect, test } from 'vitest';
import { AccordionService } from './accordion-service';

test.each([
  [
    { a: false, b: true },
    { a: true, b: false },
  ],
  [
    { a: true, b: false },
    { a: false, b: false },
  ],
  [{ b: true }, { a: true, b: false }],
])('panel a of %j leaves %j', (panels: Record<string, boolean>, left) => {
  expect(new AccordionService().openPanel('a', panels)).toEqual(left);
  expect(panels).toEqual(left);
});
