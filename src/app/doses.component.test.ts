// What is typed into the fields that feed or treat, in each unit that a farm can choose: the machine gets
// the nearest amount that it can hold, and the field shows that amount, also after a reload. More than
// the most is never sent, nor are its first digits.
import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { units } from '../../farm/areas/settings/settings';
import { Farm } from '../../farm/farm';
import { logIn } from '../../farm/test-app';
import { recordOf, type Message } from '../../farm/wire';
import { labelKey } from './core/format/label-keys';
import { BoxEditTableComponent } from './pages/boxes/edit/box-edit-table.component';
import { RemainingAmountComponent } from './pages/boxes/remaining/remaining-amount.component';
import { CalfFormComponent } from './pages/calves/details/calf-form.component';
import { CalfEditTableComponent } from './pages/calves/edit/calf-edit-table.component';
import { CalfFeedingcurvesComponent } from './pages/curves/calf-feedingcurves.component';
import { CalfManagementComponent } from './pages/feeders/settings/calf-management.component';
import { PvnSettingsAlertsComponent } from './pages/taxis/settings/alerts/pvn-settings-alerts.component';
import { PvnSettingsCurvesComponent } from './pages/taxis/settings/curves/pvn-settings-curves.component';
import { PvnSettingsDosingsComponent } from './pages/taxis/settings/dosings/pvn-settings-dosings.component';
import { PvnSettingsTimerComponent } from './pages/taxis/settings/timers/pvn-settings-timer.component';
import { openForm, type FormPlace } from './testing/open-form';

/** In ml, grams and °C, as they are defined: the app's own factors are not asked. */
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
  unit_c: 1,
  unit_f: 5 / 9,
};
/** Where a unit does not begin at 0 °C. */
const zeros: Record<string, number> = { unit_f: -160 / 9 };
/** The farm server's factors have six digits. */
const inexact = 1e-5;

const contexts = {
  volume: 'volumen',
  smallvolume: 'smallvolume',
  weight: 'weight',
  smallweight: 'smallweight',
  temp: 'temp',
};
type Setting = keyof typeof contexts;

interface Dose extends FormPlace {
  /** Buttons from there to the field. */
  way?: readonly string[];
  field: string;
  /** The setting that names its unit; others are the same on every farm. */
  unit?: Setting;
  /** It is counted in each litre of milk. */
  isPerLitre?: true;
  /** What the machine takes, in ml, grams or °C. The least is one `step` when not given. */
  least?: number;
  most: number;
  /** Typed besides these two. Other units cannot hold them exactly. */
  typed: readonly number[];
  /** Decimals of the field in this unit. */
  decimals: (unit: string) => number;
  save: readonly string[];
  /** A save closes the fields. */
  closes?: true;
  command: string;
  /** What the machine got, in ml, grams or °C. */
  sent: (data: Message) => unknown;
  /** The least that the machine tells apart. */
  step: number;
  /** The machine also keeps what was typed. */
  keepsTyped?: true;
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
const milk = {
  unit: 'volume',
  most: 50_000,
  typed: [0.35, 4.321],
  decimals: () => 3,
  step: 0.1,
} as const;
const concentrate = { ...milk, unit: 'weight' } as const;
const added = {
  most: 1000,
  typed: [2.3, 0.62],
  decimals: (unit: string) => (/oz/.test(unit) ? 2 : 0),
  step: 1,
} as const;
const powder = { ...added, unit: 'smallweight', isPerLitre: true } as const;
const liquid = { ...added, unit: 'smallvolume', isPerLitre: true } as const;
const share = { most: 100, typed: [25.5], decimals: () => 3, step: 0.001 } as const;

const whole = { decimals: () => 0, step: 1 } as const;
const row = { begin: '[aria-label=Edit]', save: ['Save'], closes: true } as const;
/** The head of a list has such a button, too. */
const listRow = { ...row, begin: '.actions [aria-label=Edit]' } as const;
const box = {
  ...whole,
  ...listRow,
  page: BoxEditTableComponent,
  command: 'SET_pvn4_box',
} as const;
const calf = {
  ...whole,
  save: ['Save'],
  command: 'SET_CALF_values',
  sent: ({ CALF_age }: Message) => CALF_age,
};
const limitOf = ({ error }: Message) => Number(recordOf(recordOf(error)['criteria'])['number']);
const alarm = (at: number) => ({
  ...whole,
  ...row,
  page: PvnSettingsAlertsComponent,
  begin: `tbody tr:nth-child(${at}) [aria-label=Edit]`,
  field: 'Limit',
  command: 'SET_pvn4_alarm_setting',
  sent: limitOf,
});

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
  'milk per visit': { ...feederCurve, ...milk, most: 20_000, way: ['Quantity per visit'] },
  'an added powder': { ...feederCurve, ...powder, way: ['Powder doser right'] },
  'an added liquid': { ...feederCurve, ...liquid, way: ['Liquid doser left'] },
  'the strength of the milk': {
    ...feederCurve,
    ...share,
    most: 30,
    way: ['Target concentration'],
  },
  'the share of whole milk': { ...feederCurve, ...share, least: 20, way: ['Whole milk share'] },
  concentrate: { ...feederCurve, ...concentrate, way: ['Daily quantity of concentrate'] },
  'concentrate per visit': {
    ...feederCurve,
    ...concentrate,
    most: 19_000,
    way: ['Concentrate per visit'],
  },
  'milk of a taxi': {
    ...milk,
    ...row,
    page: PvnSettingsCurvesComponent,
    begin: '.bar button',
    field: '1, Quantity',
    command: 'SET_pvn4_curves',
    sent: ({ points }) => recordOf((points as unknown[])[0])['y'],
    step: 1,
  },
  'a dosing level': {
    ...row,
    page: PvnSettingsDosingsComponent,
    field: 'Quantity',
    unit: 'volume',
    most: 99_000,
    typed: [9.7, 2],
    decimals: () => 1,
    command: 'SET_pvn4_dosing_level',
    sent: ({ level }) => level,
    step: 1,
  },
  'what a taxi heats to': {
    ...whole,
    ...row,
    page: PvnSettingsTimerComponent,
    field: 'Temperature unit',
    unit: 'temp',
    least: 15,
    most: 65,
    typed: [60, 63],
    command: 'SET_pvn4_timer',
    sent: ({ temp_c }) => temp_c,
    keepsTyped: true,
  },
  'the temperature of an alarm': {
    ...alarm(1),
    unit: 'temp',
    most: 65,
    typed: [60, 63],
    step: 0.1,
  },
  'the seconds of an alarm': { ...alarm(2), most: 6000, typed: [90] },
  'the volume of an alarm': {
    ...alarm(4),
    unit: 'volume',
    least: -250_000,
    most: 250_000,
    typed: [45],
    sent: (data) => limitOf(data) * 1000,
    step: 100,
  },
  'the quantity alarm of a feeder': {
    page: CalfManagementComponent,
    begin: 'app-fold + app-fold summary',
    field: 'Limit ad libitum',
    least: 4,
    most: 20,
    typed: [4.3],
    decimals: () => 1,
    save: ['Save'],
    command: 'SET_API_config',
    sent: ({ parameter, value }) =>
      parameter === 'alarm_amount_adlib' ? Number(value) / 1000 : undefined,
    step: 0.001,
  },
  'the calves of a box': {
    ...box,
    field: 'Number',
    most: 99,
    typed: [12],
    sent: ({ number }) => number,
  },
  'the curve of a box': { ...box, field: 'Curve', most: 6, typed: [2], sent: ({ curve }) => curve },
  'the age of a box': { ...box, field: 'Age', most: 255, typed: [30], sent: ({ age }) => age },
  'the age of a calf in the list': {
    ...calf,
    ...listRow,
    page: CalfEditTableComponent,
    field: 'Age in days',
    most: 254,
    typed: [30],
  },
  'the age of a calf in its form': {
    ...calf,
    page: CalfFormComponent,
    inputs: ({ home }) => ({ CALF_iso: [...home.calves.keys()][0] }),
    field: 'Age',
    most: 255,
    typed: [30],
  },
};

const unitsOf = (setting?: Setting) =>
  setting
    ? Object.values(units).filter(({ context }) => context === contexts[setting])
    : [undefined];

/** Each dose with each unit, and with each volume that it can be counted in. */
const cases = Object.entries(doses).flatMap(([name, dose]) =>
  unitsOf(dose.unit).flatMap((unit) =>
    (dose.isPerLitre ? unitsOf('volume') : [undefined]).map((volume) => ({
      name: [name, ...[unit, volume].flatMap((one) => one?.einheiten_label ?? [])].join(', '),
      dose,
      unit,
      volume,
    })),
  ),
);

/** Its feeders have everything that there is, and use it. Its people write a decimal comma. */
function farmWith(settings: Message): Farm {
  const farm = new Farm();
  for (const user of farm.accounts.users) {
    Object.assign(user.settings, { language: 'de', ...settings });
  }
  for (const { equipment, groups } of farm.home.feeders) {
    for (const part of Object.keys(equipment)) equipment[part] = 1;
    for (const { options } of Object.values(groups)) {
      for (const option of Object.keys(options)) options[option] = 1;
    }
  }
  return farm;
}

/** What a number in this unit is for the machine, and back. */
function scaleOf(label = '', volume = 'unit_l') {
  const size = ((sizes[label] ?? 1) / (sizes[volume] ?? NaN)) * 1000;
  const zero = zeros[label] ?? 0;
  return {
    amountOf: (typed: number) => typed * size + zero,
    readingOf: (amount: number) => (amount - zero) / size,
  };
}

async function openDose(dose: Dose, farm: Farm) {
  TestBed.resetTestingModule();
  const form = await openForm(dose, farm);
  for (const name of dose.way ?? []) {
    await form.settle(() => form.text().includes(name));
    await form.tap(name);
  }
  return form;
}

const heardBy = (farm: Farm, dose: Dose) =>
  farm
    .heard()
    .filter(({ cmd }) => cmd === dose.command)
    .flatMap(({ data }) => dose.sent(recordOf(data)) ?? []);

test.each(cases)('$name', async ({ dose, unit, volume }) => {
  const farm = farmWith({
    ...(dose.unit && { [dose.unit]: unit?.id }),
    ...(volume && { volume: volume.id }),
  });
  const label = unit?.einheiten_label ?? '';
  const { amountOf, readingOf } = scaleOf(label, volume?.einheiten_label);
  const decimals = dose.decimals(label);
  // Computers may make a whole number a little more or less.
  const steps = 10 ** decimals;
  const least = Math.ceil(readingOf(dose.least ?? dose.step) * steps - 1e-6) / steps;
  const most = Math.floor(readingOf(dose.most) * steps + 1e-6) / steps;

  const heard = () => heardBy(farm, dose);
  const form = await openDose(dose, farm);
  const enter = (amount: number) => form.enter(dose.field, String(amount).replace('.', ','));
  const shownIn = async ({ fieldOf }: typeof form) =>
    Number((await fieldOf(dose.field)).value.replace(',', '.'));
  const isLocked = () => {
    const { disabled, ariaDisabled } = form.button(dose.save[0] ?? '');
    return disabled || ariaDisabled === 'true';
  };
  // Only its first digits would fit.
  await enter(Math.floor(most) + 1);
  expect(isLocked()).toBe(true);

  let held = NaN;
  for (const typed of [least, most, ...dose.typed]) {
    await enter(typed);
    held = await shownIn(form);
    const before = heard().length;
    for (const name of dose.save) await form.press(name);
    await form.settle(() => heard().length > before);

    const sent = Number(heard()[before]);
    const wanted = amountOf(typed);
    expect(Math.abs(sent - wanted)).toBeLessThanOrEqual(dose.step / 2 + inexact * Math.abs(wanted));
    expect(sent / dose.step).toBeCloseTo(Math.round(sent / dose.step), 6);
    expect(held).toBeCloseTo(dose.keepsTyped ? typed : readingOf(sent), decimals);
    if (dose.closes) await form.beginAgain(dose.field);
    else await form.settle(() => !form.element.querySelector('[data-wait][aria-disabled]'));
    expect(await shownIn(form)).toBe(held);
  }
  expect(await shownIn(await openDose(dose, farm))).toBe(held);
});

const measured = Object.entries(doses).flatMap(([name, dose]) =>
  dose.unit ? [{ name, dose, setting: dose.unit }] : [],
);

test.each(measured)(
  '$name stays what was typed when other units are chosen before it is saved',
  async ({ dose, setting }) => {
    const [base, other] = [true, false].map((isBase) =>
      unitsOf(setting).find((unit) => (unit?.calc === 1) === isBase),
    );
    const [from = '', to = ''] = [base?.einheiten_label, other?.einheiten_label];
    const farm = farmWith({});
    const form = await openDose(dose, farm);
    const field = await form.fieldOf(dose.field);
    const typed = Number(dose.typed[0]?.toFixed(dose.decimals(from)));
    field.focus();
    field.value = String(typed).replace('.', ',');
    field.dispatchEvent(new Event('input'));
    await form.settle();

    const otherWindow = await logIn(farm);
    await otherWindow.ask({ cmd: 'SET_SETTINGS', data: { [setting]: other?.id } });
    await form.settle(() => form.services.dataHandler.getSettings()[setting] === other?.id);
    const amount = scaleOf(from).amountOf(typed);
    const shown = Number((await form.fieldOf(dose.field)).value.replace(',', '.'));
    expect(shown).toBeCloseTo(scaleOf(to).readingOf(amount), dose.decimals(to));

    for (const name of dose.save) await form.press(name);
    await form.settle(() => heardBy(farm, dose).length > 0);
    expect(Math.abs(Number(heardBy(farm, dose)[0]) - amount)).toBeLessThanOrEqual(dose.step / 2);
  },
);

test.each(unitsOf('volume'))('what was left in a box, in $einheiten_label', async (unit) => {
  const { id, einheiten_label = '', nachkomma } = unit ?? {};
  const place = { page: RemainingAmountComponent, begin: '[role=listitem] button' };
  const { farm, press, services, settle, text } = await openForm(
    place,
    farmWith({ volume: id, language: 'en' }),
  );
  const written = (ml: number) => {
    const amount = Number((ml / (sizes[einheiten_label] ?? NaN)).toFixed(nachkomma));
    return `${amount} ${services.converters.getLabel(labelKey(einheiten_label))}`;
  };
  await settle(() => text().includes(written(30_000)));
  for (const ml of [500, 3000]) await press(written(ml));
  expect(text()).toContain(written(3500));
  await press('OK');
  const sent = () => farm.heard().filter(({ cmd }) => cmd === 'SET_pvn4_remaining_amount');
  await settle(() => sent().length > 0);
  expect(sent()).toMatchObject([{ data: { remaining_amount: 3500 } }]);
});
