import { Component, computed, inject, signal } from '@angular/core';
import { By } from '@angular/platform-browser';
import { expect, test } from 'vitest';
import { injectDraft } from '../../core/editing/draft';
import { FieldFaults } from '../../core/editing/field-faults';
import { openScreen } from '../../testing/open-screen';
import { testMeasures } from '../../testing/test-measures';
import { ChartComponent } from '../chart/chart.component';
import { pushOn, type Curve, type CurveRules } from './curve';
import { CurveEditorComponent } from './curve-editor.component';

const curveOf = (...points: [day: number, value: number][]): Curve =>
  points.map(([day, value]) => ({ day, value }));

/** A page with a whole-milk share that knows no values between 0 and 20. */
@Component({
  selector: 'app-test-page',
  imports: [CurveEditorComponent],
  providers: [FieldFaults],
  template: `
    <app-curve-editor
      name="Share"
      [curve]="draft.value().curve"
      [rules]="rules()"
      [id]="id()"
      (changed)="draft.change({ curve: $event })"
    />
  `,
})
class PageComponent {
  readonly faults = inject(FieldFaults);
  readonly stored = signal({ curve: curveOf([0, 33.3], [10, 50], [20, 80]) });
  readonly draft = injectDraft(this.stored);
  readonly most = signal(100);
  readonly id = signal(1);
  readonly rules = computed((): CurveRules => ({
    measure: testMeasures().percent,
    mostValue: this.most(),
    spread: pushOn,
    reach: (day, value) => [day + 10, value],
    words: { day: 'age_curve', action: 'edit_point' },
    snapTyped: (value) => (value > 0 && value < 20 ? (value < 10 ? 0 : 20) : value),
  }));
}

async function open() {
  const screen = await openScreen(PageComponent);
  const { fixture, element, services, settle, find } = screen;
  const page = fixture.componentInstance;
  const fields = () => [...element.querySelectorAll('input')];
  /** Each key by itself, as the page answers each. */
  const type = async (index: number, text: string) => {
    const field = fields()[index];
    if (!field) throw new Error(`There is no field ${index}.`);
    field.focus();
    field.value = '';
    for (const key of text) {
      field.value += key;
      field.dispatchEvent(new Event('input'));
      await fixture.whenStable();
    }
  };
  const points = () => page.draft.value().curve.map(({ day, value }) => `${day}:${value}`);
  const remove = async (index: number) => {
    const count = points().length;
    element.querySelectorAll<HTMLElement>('.delete')[index]?.click();
    await fixture.whenStable();
    const [dialog] = services.config.open_modals();
    if (dialog)
      services.config.closeModal({ delete_object: undefined, delete_dialog: true }, dialog);
    await settle(() => points().length < count);
  };
  /** With a finger, which leaves the focus where it is. */
  const drag = async (...spots: [day: number, value: number][]) => {
    const chart = fixture.debugElement.query(By.directive(ChartComponent));
    const { plot } = chart.componentInstance as ChartComponent;
    await settle(() => plot() !== undefined);
    const send = (type: string, [day, value] = [0, 0]) => {
      const { left = 0, top = 0, placeWidth = 0, valueHeight = 0 } = plot() ?? {};
      const place = { clientX: left + day * placeWidth, clientY: top - value * valueHeight };
      const event = new MouseEvent(type, { button: 0, ...place });
      find('app-chart').dispatchEvent(Object.assign(event, { isPrimary: true }));
    };
    find('app-chart').setPointerCapture = () => undefined;
    send('pointerdown', spots[0]);
    for (const spot of spots.slice(1)) {
      send('pointermove', spot);
      await fixture.whenStable();
    }
    send('pointerup', spots.at(-1));
    await fixture.whenStable();
  };
  return {
    ...screen,
    page,
    type,
    drag,
    points,
    remove,
    shown: () => fields().map(({ value }) => value),
    locked: () => fields().map(({ disabled }) => disabled),
    leave: async () => {
      (document.activeElement as HTMLElement).blur();
      await fixture.whenStable();
    },
  };
}

test('a field shows what is typed until it is left, whatever becomes of it or the farm says', async () => {
  const { page, type, shown, leave, points, fixture } = await open();
  expect(shown()).toEqual(['0', '33.3', '10', '50', '20', '80']);

  await type(3, '4');
  expect(points()).toEqual(['0:33.3', '10:0', '20:80']);
  expect(shown()[3]).toBe('4');
  page.stored.set({ curve: curveOf([0, 1], [5, 2]) });
  await fixture.whenStable();
  expect(shown()[3]).toBe('4');
  await type(3, '45');
  expect(points()).toEqual(['0:33.3', '10:45', '20:80']);

  await type(3, '12');
  await leave();
  expect(shown()[3]).toBe('20');
});

test('who types the old value again has changed nothing', async () => {
  const { page, type } = await open();
  await type(5, '8');
  expect(page.draft.hasChanges()).toBe(true);
  await type(5, '80');
  expect(page.draft.hasChanges()).toBe(false);
});

test('a day that does not fit changes nothing and locks all else until it is right', async () => {
  const { page, type, shown, locked, leave, points, text, button } = await open();
  await type(4, '5');
  await leave();
  expect(points()).toEqual(['0:33.3', '10:50', '20:80']);
  expect(shown()[4]).toBe('5');
  expect(locked()).toEqual([true, true, true, true, false, true]);
  expect(button('Add point').disabled).toBe(true);
  expect(text()).toContain('The entry for point 3 does not fit.');
  expect(page.faults.first()).toMatch(/^Curve point 3: Only .* 11 and 255/);

  await type(4, '15');
  expect(page.faults.first()).toBeUndefined();
  expect(locked()).toEqual([true, false, false, false, false, false]);
  expect(points()).toEqual(['0:33.3', '10:50', '15:80']);
});

test('points come and go by keyboard, which stays near them', async () => {
  const { element, button, points, remove, fixture, settle } = await open();
  const focused = () => {
    const row = document.activeElement?.closest('.point');
    return [...element.querySelectorAll('.point')].findIndex((each) => each === row) + 1;
  };
  // The press of a key has no click of its own.
  button('Add point').click();
  await fixture.whenStable();
  expect(points()).toEqual(['0:33.3', '1:33.3', '10:50', '20:80']);
  expect([focused(), document.activeElement]).toEqual([2, element.querySelectorAll('input')[2]]);

  await remove(3);
  expect(points()).toEqual(['0:33.3', '1:33.3', '10:50']);
  await settle(() => focused() === 3);
});

test('what others save while an entry does not fit yet is not undone by it', async () => {
  const { page, type, points, fixture } = await open();
  await type(4, '5');
  page.stored.set({ curve: curveOf([0, 33.3], [10, 60], [20, 80]) });
  await fixture.whenStable();
  await type(4, '15');
  expect(points()).toEqual(['0:33.3', '10:60', '15:80']);
});

test('a number that was cut keeps its text and the save waiting, while other points are changed', async () => {
  const { page, type, leave, shown, locked, points, button, remove, fixture } = await open();
  page.most.set(50);
  page.stored.set({ curve: curveOf([0, 0], [10, 5], [20, 30], [30, 40]) });
  await fixture.whenStable();
  // The field makes a 5 of the one, which stood there before, and a 3 of the other.
  await type(3, '51');
  await leave();
  await type(5, '350');
  await leave();
  expect(page.faults.first()).toMatch(/^Curve point 2: Only .* 0 and 50/);
  expect(locked()).toEqual([true, ...Array.from({ length: 7 }, () => false)]);

  // It keeps its place on its own point, whatever comes and goes before it.
  await type(7, '20');
  await leave();
  button('Add point').click();
  await fixture.whenStable();
  expect(points()).toEqual(['0:0', '1:0', '10:5', '20:30', '30:20']);
  expect(shown()).toEqual(['0', '0', '1', '0', '10', '5', '20', '35', '30', '20']);
  await remove(1);
  await remove(1);
  expect(points()).toEqual(['0:0', '20:30', '30:20']);
  expect(page.faults.first()).toMatch(/^Curve point 2: /);

  await type(3, '35');
  expect(page.faults.first()).toBeUndefined();
  expect(points()).toEqual(['0:0', '20:35', '30:20']);
});

test('a point that is dragged is where the hand has left it, whatever was typed for it before', async () => {
  const { page, type, shown, points, drag } = await open();
  page.most.set(50);
  // On touch screens the field keeps the focus.
  await type(3, '45');
  await drag([10, 45], [12, 30]);
  expect([points()[1], shown()[3]]).toEqual(['12:30', '30']);
  await type(5, '8');
  expect(points()).toEqual(['0:33.3', '12:30', '20:0']);

  await type(3, '51');
  expect(page.faults.first()).toBeDefined();
  await drag([12, 30], [14, 30]);
  expect([page.faults.first(), shown()[3]]).toEqual([undefined, '30']);
});

test('a point that is added while another one is typed stays', async () => {
  const { type, points, button, find, fixture } = await open();
  // On touch screens the field keeps the focus.
  await type(3, '4');
  const press = (target: Element) => target.dispatchEvent(new MouseEvent('click', { detail: 1 }));
  press(button('Add point'));
  await fixture.whenStable();
  await type(5, '45');
  expect(points()).toEqual(['0:33.3', '1:33.3', '10:45', '20:80']);

  // A button that was pressed keeps the focus.
  const last = find('.point:last-child button');
  last.focus();
  press(last);
  expect(document.activeElement === last).toBe(true);
});

test('the days of another curve have their own bounds, also when the field before was never left', async () => {
  const { page, type, points, fixture } = await open();
  await type(5, '45');
  page.draft.drop();
  page.id.set(2);
  page.stored.set({ curve: curveOf([0, 20], [3, 30], [5, 40]) });
  await fixture.whenStable();
  await type(2, '8');
  expect(points()).toEqual(['0:20', '3:30', '5:40']);
});

test.each(['8', '80'])(
  '%s typed again as it stands is no entry, whatever others do',
  async (text) => {
    const { page, type, leave, shown, fixture } = await open();
    page.stored.set({ curve: curveOf([0, 33.3], [10, 50], [20, Number(text)]) });
    await fixture.whenStable();
    await type(5, text);
    page.stored.set({ curve: curveOf([0, 33.3], [10, 60], [20, 90]) });
    await fixture.whenStable();
    expect(page.draft.hasChanges()).toBe(false);
    await leave();
    expect(shown()).toEqual(['0', '33.3', '10', '60', '20', '90']);
  },
);

test('whoever types the old value and then another one changes the curve as others left it', async () => {
  const { page, type, points, fixture } = await open();
  await type(5, '80');
  page.stored.set({ curve: curveOf([0, 33.3], [10, 60], [20, 90]) });
  await fixture.whenStable();
  await type(5, '70');
  expect(points()).toEqual(['0:33.3', '10:60', '20:70']);
});
