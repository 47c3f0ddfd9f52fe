import { expect, test } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { openScreen } from '../../../testing/open-screen';
import { LifeIdImportModalComponent } from './life-id-import-modal.component';

const open = (content: string, farm = new Farm()) =>
  openScreen(
    LifeIdImportModalComponent,
    {
      settings: {
        type: 'life_id_import_modal',
        file: { name: 'tags.csv', file_url: new Blob([content]) },
      },
    },
    { user: 'farmer', farm },
  );

const choose = async ({ services, tap }: Awaited<ReturnType<typeof open>>, device: RegExp) => {
  await tap('...');
  const [request] = services.config.open_modals();
  const { obj_array } = request?.content as { obj_array: { value: string }[] };
  request?.callback?.(obj_array.find(({ value }) => device.test(value)));
};

test('each mistake stands at its line, and the import waits until all are gone', async () => {
  const screen = await open(
    [
      'Ear tag;Calf',
      'DE 000123450001;1',
      '276000123450002;12abc',
      'DE000123450001;3',
      'DE 123450004;1000000',
      ';7',
      '',
    ].join('\r\n'),
  );
  const { element, button, settle, text } = screen;
  await settle(() => element.querySelector('tbody') !== null);
  // Without a device only the ear tags count.
  expect(element.querySelectorAll('.wrong')).toHaveLength(2);

  await choose(screen, /Barn/);
  await settle(() => element.querySelectorAll('.wrong').length === 4);
  expect(text()).toContain('Line 1: This is no valid ear tag.');
  expect(button('Import').disabled).toBe(true);
});

test('ear tags reach calves one by one; what a feeder refuses has a cross at its line', async () => {
  const farm = new Farm();
  const calves = [...farm.home.calves.values()].filter(({ feeder }) => feeder.KRV_number === 1);
  const [one, two, borne] = calves;
  if (!one || !two || !borne) throw new Error('Too few calves.');
  one.CALF_lom = two.CALF_lom = undefined;
  borne.CALF_lom = '276000123450009';
  const file = [
    `DE 123450001;${one.CALF_number}`,
    `DE 123450002;${one.CALF_number}`,
    `DE 123450003;${two.CALF_number}`,
    'DE 123450004',
    'Ear tag;Calf',
  ];
  const screen = await open(file.join('\n'), farm);
  const { element, button, settle, tap, find, told } = screen;
  await settle(() => element.querySelector('tbody') !== null);
  await choose(screen, /Barn/);
  await settle(() => element.querySelectorAll('.wrong').length === 1);
  find<HTMLButtonElement>('tbody button').click();
  await settle(() => !button('Import').disabled);

  farm.disturbance.mishaps = [{ cmd: 'SET_CALF_lom', nth: 2, refuse: true }];
  await tap('Import');
  await settle(() => element.querySelectorAll('tbody app-icon').length === 3);
  const marks = [...element.querySelectorAll('tbody tr')].map(
    (row) => row.querySelector('[aria-label]')?.getAttribute('aria-label') ?? '',
  );
  expect(marks).toEqual(['Saved', 'The change was not saved.', 'The change was not saved.', '']);
  const tags = [one, two].map(({ CALF_iso }) => farm.home.calves.get(CALF_iso)?.CALF_lom);
  expect(tags).toEqual(['276000123450001', undefined]);
  await tap('OK');
  expect(told.close).toHaveLength(1);
});
