import { expect, test } from 'vitest';
import { DataHandler } from '../../core/store/data-handler';
import { testPlatform } from '../../testing/test-platform';
import { GestureService } from './gesture-service';

test('a panel hears of swipes, one for each touch, until it ends', () => {
  const touches = new DataHandler(testPlatform());
  const told: string[] = [];
  const gesture = new GestureService(
    touches,
    390,
    () => told.push('right'),
    () => told.push('left'),
  );
  const touch = (phase: 'start' | 'move' | 'end', ...places: number[]) =>
    touches.touched(phase, {
      touches: places.map((clientX) => ({ clientX, clientY: 0 })),
    } as unknown as TouchEvent);
  const swipe = (to: number) => {
    touch('start', 300);
    touch('move', to);
    touch('move', to);
    touch('end');
  };
  touch('move', 0);
  swipe(100);
  swipe(500);
  touch('move', 0);
  gesture.deleteGestureService();
  swipe(100);
  expect(told).toEqual(['right', 'left']);
});
