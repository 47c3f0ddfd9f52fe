import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { openScreen } from '../../../testing/open-screen';
import { LomDialogComponent } from './lom-dialog.component';

type Request = ReturnType<LomDialogComponent['settings']>;

async function open(request: Partial<Request> = {}, farm = new Farm()) {
  const settings = { type: 'app-lom-dialog', life_id_array: [], ...request } as Request;
  const screen = await openScreen(LomDialogComponent, { settings }, { user: 'farmer', farm });
  const { lifeIdService } = screen.services;
  await screen.settle(() => lifeIdService.getAssignableLifeIdsObject().length > 0);
  const field = screen.find<HTMLInputElement>('.entry input');
  const type = async (digits: string) => {
    field.value = digits;
    field.dispatchEvent(new Event('input'));
    await screen.settle();
  };
  return { ...screen, field, type };
}

/** Two calves that bear an ear tag. */
function bearers(farm: Farm) {
  const [one, other] = [...farm.home.calves.values()].filter(({ CALF_lom }) => CALF_lom);
  if (!one?.CALF_lom || !other?.CALF_lom) throw new Error('Nobody bears an ear tag.');
  return { one: { ...one, CALF_lom: one.CALF_lom }, other: { ...other, CALF_lom: other.CALF_lom } };
}

test('most of an ear tag is taken over from an earlier one, and the new one is registered', async () => {
  const { field, type, tap, told, text, farm, services } = await open({
    life_id_array: ['276000912345678', '040000511112222'],
  });
  expect(text()).toContain('AT 0511112222');
  expect(field.value).toBe('051111');
  // What is typed follows these digits.
  expect([field.selectionStart, document.activeElement]).toEqual([6, field]);

  await tap('Previous ear tag', 'DE 0912345678');
  expect(field.value).toBe('091234');
  expect(services.canDeactive.hasChange()).toBe(false);
  // Two of the four digits are missing: zeros come in front.
  await type('09123456');
  expect(text()).toContain('New ear tag: DE 0009123456');
  await type('0912345699');
  expect(services.canDeactive.hasChange()).toBe(true);
  await type('09123456991');
  expect(field.value).toBe('0912345699');

  farm.disturbance.mishaps = [{ cmd: 'SET_ASSIGNABLE_LIFE_ID', nth: 1, refuse: true }];
  await tap('Save');
  await expect.poll(text).toContain('An unexpected error has occurred.');
  expect(told.close).toEqual([]);
  await tap('Save');
  await expect.poll(() => told.close).toEqual(['276000912345699']);
});

test('where no digit is left to be typed, the whole ear tag is taken over', async () => {
  const farm = new Farm();
  for (const { settings } of farm.accounts.users) settings['life_id'] = { life_id_placeholder: 0 };
  const { field } = await open({ life_id_array: ['276000912345678'] }, farm);
  expect(field.value).toBe('0912345678');
});

test('an ear tag of another calf cannot be given, whichever way it is entered', async () => {
  const farm = new Farm();
  const { one, other } = bearers(farm);
  const { type, tap, told, text, button, services } = await open({
    selection_type: 'CALVES',
    selection_calf_iso: one.CALF_iso,
    selection_calf_number: one.CALF_number,
    selectable_life_ids: [other.CALF_lom],
  });
  const isTaken = () => text().includes(`already assigned to calf ${other.CALF_number}`);

  await type(one.CALF_lom.slice(-10));
  expect(isTaken()).toBe(false);
  await type(other.CALF_lom.slice(-10));
  expect(isTaken()).toBe(true);
  expect(button('Save').disabled).toBe(true);

  await type('5');
  expect(isTaken()).toBe(false);
  await tap(services.lifeIdService.displayLifeId(other.CALF_lom));
  expect(isTaken()).toBe(true);
  expect(told.close).toEqual([]);
});

test('a calf and a box are not taken for those that have their number elsewhere', async () => {
  const farm = new Farm();
  const { one } = bearers(farm);
  const other = [...farm.home.calves.values()].find(
    ({ CALF_lom, feeder }) => CALF_lom && feeder.controller !== one.feeder.controller,
  );
  if (!other?.CALF_lom) throw new Error('Nobody else bears an ear tag.');
  other.CALF_number = one.CALF_number;
  const calf = await open(
    {
      selection_type: 'CALVES',
      selection_calf_iso: one.CALF_iso,
      selection_calf_number: one.CALF_number,
    },
    farm,
  );
  expect(calf.text()).toContain(`Ear tag for calf ${one.CALF_number}`);
  await calf.type(other.CALF_lom.slice(-10));
  const feeder = `Drovik ${other.feeder.KRV_number}`;
  expect(calf.text()).toContain(`already assigned to calf ${one.CALF_number} (${feeder})`);
  calf.fixture.destroy();
  TestBed.resetTestingModule();

  const box = await open({
    selection_type: 'BOXES',
    selection_taxi_id: 'another taxi',
    selection_box_number: 1,
  });
  await box.type('0140000000');
  expect(box.text()).toContain('already assigned to Box 1 (Taxi 1)');
});

const otherKind = [
  {
    bearer: { selection_type: 'BOXES', selection_taxi_id: 'Nord', selection_box_number: 1 },
    tagOf: (farm: Farm) => bearers(farm).one.CALF_lom,
    named: /Calf \d+ \(Drovik \d+\)/,
  },
  {
    bearer: { selection_type: 'CALVES', selection_calf_iso: '1', selection_calf_number: 1 },
    tagOf: () => '276000140000000',
    named: /Box 1 \(Taxi 1\)/,
  },
] as const;

test.each(otherKind)(
  'for $bearer.selection_type those come first that nobody bears, and others are named',
  async ({ bearer, tagOf, named }) => {
    const farm = new Farm();
    const tag = tagOf(farm);
    const { element, settle, tap, told } = await open(
      { ...bearer, selectable_life_ids: [tag, '276000130000007'] },
      farm,
    );
    const rows = () =>
      [...element.querySelectorAll('app-select-list .row')].map(({ textContent }) =>
        textContent.trim().replace(/\s+/g, ' '),
      );
    await settle(() => rows().length === 2);
    expect(rows()).toEqual(['DE 0130000007', expect.stringMatching(named)]);
    await tap(`DE ${tag.slice(-10)}`);
    expect(told.close).toEqual([tag]);
  },
);

test('the demo says beforehand that it registers none, and lets one pick those that are there', async () => {
  const { button, services, settle, tap, told, text } = await open({
    selectable_life_ids: ['276000912345678'],
  });
  services.config.is_demo_version.set(true);
  await settle(() => text().includes('The demo saves nothing.'));
  expect(button('Save').disabled).toBe(true);
  await tap('DE 0912345678');
  expect(told.close).toEqual(['276000912345678']);
});
