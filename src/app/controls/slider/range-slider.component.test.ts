import { expect, test } from 'vitest';
import { openScreen } from '../../testing/open-screen';
import { RangeSliderComponent } from './range-slider.component';

// In tests every element is 1000 px wide: its line has 980.
const size = { left: 0, width: 1000 } as DOMRect;

async function open(inputs: Record<string, unknown>) {
  const screen = await openScreen(RangeSliderComponent, inputs);
  Object.assign(screen.element, { setPointerCapture: () => undefined });
  Object.assign(screen.find('.bar'), { getBoundingClientRect: () => size });
  const point = (type: string, clientX: number) =>
    screen.element.dispatchEvent(
      Object.assign(new Event(type, { cancelable: true }), { clientX, button: 0 }),
    );
  return Object.assign(screen, { point });
}

test('the point follows a finger that touches the line anywhere, until it lets go', async () => {
  const { point, told } = await open({ max: 10, value: 2 });
  point('pointermove', 990);
  expect(told.valueChange).toEqual([]);
  point('pointerdown', 500);
  point('pointermove', 990);
  point('pointerup', 990);
  point('pointermove', 10);
  expect(told.valueChange).toEqual([5, 10]);
  expect([told.dragStart, told.dragEnd]).toMatchObject([{ length: 1 }, { length: 1 }]);
});

test('of a range the nearer end moves, and stays a step away from the other', async () => {
  const { point, told, text, element } = await open({ max: 10, start: 2, end: 6, unit: 'l' });
  expect(text()).toBe('2 l6 l0 l10 l');
  point('pointerdown', 108);
  point('pointermove', 900);
  point('pointerup', 900);
  expect(told.startChange).toEqual([1, 5]);
  point('pointerdown', 800);
  expect(told.endChange).toEqual([8]);
  const [start] = element.querySelectorAll('input');
  if (start) Object.assign(start, { value: '4' }).dispatchEvent(new Event('input'));
  expect(told.startChange).toEqual([1, 5, 4]);
});

test('dots tell what was seen, what was passed too quickly, and what cannot be reached yet', async () => {
  const names = [
    { text: 'Wash', visited: true },
    { text: 'Mix', visited: false },
    { text: 'Ask', visited: false },
    { text: 'Feed' },
  ];
  const { element } = await open({ max: 3, value: 2, value_array: names, marker: [2, 0, 2] });
  await expect.poll(() => element.querySelectorAll('.dot').length).toBe(4);
  const dots = [...element.querySelectorAll('.dot')].map(({ className }) => className);
  expect(dots).toEqual(['dot filled read', 'dot filled unread', 'dot unread', 'dot']);
  expect(element.querySelectorAll('.mark')).toHaveLength(1);
  expect(element.querySelector('input')?.getAttribute('aria-valuetext')).toBe('Ask');
});
