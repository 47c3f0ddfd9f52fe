// What is typed into the fields that feed or treat, in each unit that a farm can choose: the machine gets
// the nearest amount that it can hold, and the field shows that amount, also after a reload.
import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { units } from '../../farm/areas/settings/settings';
import { Farm } from '../../farm/farm';
import { recordOf, type Message } from '../../farm/wire';
import { CalfFeedingcurvesComponent } from './pages/curves/calf-feedingcurves.component';
import { PvnSettingsCurvesComponent } from './pages/taxis/settings/curves/pvn-settings-curves.component';
import { openForm, type FormPlace } from './testing/open-form';

/** In ml and grams, as they are defined: the app's own factors are not asked. */
const sizes: Record<string, number> = {
  unit_ml: 1,
  unit_l: 1000,
  unit_floz: 29.5735295625,
  unit_qt: 946.352946,
  unit_gal: 3785.411784,
  unit_g: 1,
  unit_kg: 1000,
  unit_oz: 28.349523125,
  unit_lb: 453.59237,
};
/** The farm server's factors have six digits. */
const inexact = 1e-5;

const contexts = {
  volume: 'volumen',
  smallvolume: 'smallvolume',
  weight: 'weight',
  smallweight: 'smallweight',
};
type Setting = keyof typeof contexts;

interface Dose extends FormPlace {
  /** Buttons from there to the field. */
  way?: readonly string[];
  field: string;
  /** The setting that names its unit. */
  unit: Setting;
  /** It is counted in each litre of milk. */
  isPerLitre?: true;
  typed: readonly number[];
  /** Decimals of the field in this unit. */
  decimals: (unit: string) => number;
  save: readonly string[];
  command: string;
  /** What the machine got, in ml or grams. */
  sent: (data: Message) => unknown;
  /** The least that the machine tells apart. */
  step: number;
}

/** Older feeders fill their sixteen places from the last one, newer ones name each day. */
function startOf(curve: Message): unknown {
  const place = Array.from({ length: 16 }, (_, place) => place).findLast(
    (place) => curve[`X${place}`] === 0,
  );
  return place === undefined ? curve[0] : curve[`Y${place}`];
}

const feederCurve = {
  page: CalfFeedingcurvesComponent,
  field: '1, Quantity',
  save: ['Saving feeding curve', 'Saving feeding curve'],
  command: 'SET_GROUP_graph',
  sent: ({ curve }: Message) => startOf(recordOf(curve)),
} as const;
const milk = { unit: 'volume', typed: [0.35, 4.321], decimals: () => 3, step: 0.1 } as const;
const concentrate = { ...milk, unit: 'weight' } as const;
const added = {
  typed: [2.3, 0.62],
  decimals: (unit: string) => (/oz/.test(unit) ? 2 : 0),
  step: 1,
} as const;
const powder = { ...added, unit: 'smallweight', isPerLitre: true } as const;
const liquid = { ...added, unit: 'smallvolume', isPerLitre: true } as const;

const older = 'Old barn';
const doses: Record<string, Dose> = {
  'milk of an older feeder': { ...feederCurve, ...milk, way: [older] },
  'powder of an older feeder': { ...feederCurve, ...powder, way: [older, 'CMR concentration'] },
  'a second powder of an older feeder': {
    ...feederCurve,
    ...added,
    unit: 'smallweight',
    way: [older, 'Supplement CMR 2'],
  },
  'milk of a feeder': { ...feederCurve, ...milk },
  'milk per visit': { ...feederCurve, ...milk, way: ['Quantity per visit'] },
  'an added powder': { ...feederCurve, ...powder, way: ['Powder doser right'] },
  'an added liquid': { ...feederCurve, ...liquid, way: ['Liquid doser left'] },
  concentrate: { ...feederCurve, ...concentrate, way: ['Daily quantity of concentrate'] },
  'concentrate per visit': { ...feederCurve, ...concentrate, way: ['Concentrate per visit'] },
  'milk of a taxi': {
    ...milk,
    page: PvnSettingsCurvesComponent,
    way: ['Edit'],
    field: '1, Quantity',
    save: ['Save'],
    command: 'SET_pvn4_curves',
    sent: ({ points }) => recordOf((points as unknown[])[0])['y'],
    step: 1,
  },
};

const unitsOf = (setting: Setting) =>
  Object.values(units).filter(({ context }) => context === contexts[setting]);

/** Each dose with each unit, and with each volume that it can be counted in. */
const cases = Object.entries(doses).flatMap(([name, dose]) =>
  unitsOf(dose.unit).flatMap((unit) =>
    (dose.isPerLitre ? unitsOf('volume') : [undefined]).map((volume) => ({
      name,
      dose,
      unit,
      volume,
      counted: [unit, volume].flatMap((one) => one?.einheiten_label.slice(5) ?? []).join('/'),
    })),
  ),
);

/** Its feeders have everything that there is, and use it. */
function farmWith(settings: Message): Farm {
  const farm = new Farm();
  for (const user of farm.accounts.users) Object.assign(user.settings, settings);
  for (const { equipment, groups } of farm.home.feeders) {
    for (const part of Object.keys(equipment)) equipment[part] = 1;
    for (const { options } of Object.values(groups)) {
      for (const option of Object.keys(options)) options[option] = 1;
    }
  }
  return farm;
}

test.each(cases)('$name in $counted', async ({ dose, unit, volume }) => {
  const farm = farmWith({ [dose.unit]: unit.id, ...(volume && { volume: volume.id }) });
  const size =
    ((sizes[unit.einheiten_label] ?? NaN) / (sizes[volume?.einheiten_label ?? 'unit_l'] ?? NaN)) *
    1000;
  const open = async () => {
    TestBed.resetTestingModule();
    const form = await openForm(dose, farm);
    for (const name of dose.way ?? []) {
      await form.settle(() => form.text().includes(name));
      await form.tap(name);
    }
    return form;
  };
  const heard = () => farm.heard().filter(({ cmd }) => cmd === dose.command);
  const decimals = dose.decimals(unit.einheiten_label);

  let form = await open();
  const shown = async () => Number((await form.fieldOf(dose.field)).value);
  for (const typed of dose.typed) {
    await form.enter(dose.field, String(typed));
    const held = await shown();
    const before = heard().length;
    for (const name of dose.save) await form.press(name);
    await form.settle(() => heard().length > before);

    const sent = Number(dose.sent(recordOf(heard()[before]?.['data'])));
    const wanted = typed * size;
    expect(Math.abs(sent - wanted)).toBeLessThanOrEqual(dose.step / 2 + inexact * wanted);
    expect(sent / dose.step).toBeCloseTo(Math.round(sent / dose.step), 6);
    expect(held).toBeCloseTo(sent / size, decimals);
    form = await open();
    expect(await shown()).toBe(held);
  }
});
