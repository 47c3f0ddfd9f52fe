import { expect, test } from 'vitest';
import { placeHint, sectionAt, stateAfter, type Shown } from './walk';

function walk({ isQuestion = false, has }: Partial<Shown>): string[] {
  const hints: string[] = [];
  for (let state = 0; state < 5;) {
    const section = sectionAt(state, { isQuestion, has: has ?? {} });
    if (!section) break;
    hints.push(section);
    state = stateAfter(section);
  }
  return hints;
}

test('the walk tells of what a step has, in the order in which it is read', () => {
  const has = { text: true, viewed: true, scrollable: true };
  expect(walk({ has })).toEqual(['text', 'viewed', 'scrollable']);
  expect(walk({ has: { ...has, img: true, warning: true } })).toHaveLength(5);
  expect(walk({ has, isQuestion: true })).toEqual([]);
  expect(sectionAt(4, { has, isQuestion: true })).toBe('scrollable');
  // Before the walk, and behind it.
  expect([
    sectionAt(-10, { has, isQuestion: false }),
    sectionAt(5, { has, isQuestion: false }),
  ]).toEqual([undefined, undefined]);
});

const room = { width: 360, height: 700 };
const hint = { width: 200, height: 100 };

test.each([
  [
    { left: 0, top: 100, width: 100, height: 40 },
    { side: 'RIGHT', left: 100, top: 70, arrow: 50 },
  ],
  [
    { left: 0, top: 100, width: 360, height: 40 },
    { side: 'BOTTOM', left: 80, top: 140, arrow: 100 },
  ],
  [
    { left: 280, top: 640, width: 80, height: 40 },
    { side: 'TOP', left: 160, top: 540, arrow: 160 },
  ],
  [
    { left: 260, top: 0, width: 100, height: 700 },
    { side: 'LEFT', left: 60, top: 300, arrow: 50 },
  ],
])('a hint stands beside %j and in the window', (spot, place) => {
  expect(placeHint(spot, hint, room)).toEqual(place);
});
