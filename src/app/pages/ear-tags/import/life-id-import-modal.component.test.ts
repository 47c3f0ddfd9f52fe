import { expect, test } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { openScreen } from '../../../testing/open-screen';
import { LifeIdImportModalComponent } from './life-id-import-modal.component';

async function open(lines: readonly string[], farm = new Farm()) {
  const file = { name: 'tags.csv', file_url: new Blob([lines.join('\r\n')]) };
  const settings = { type: 'life_id_import_modal', file } as const;
  const screen = await openScreen(
    LifeIdImportModalComponent,
    { settings },
    { user: 'farmer', farm },
  );
  const { services, element, find, settle } = screen;
  await settle(() => element.querySelector('app-dialog-buttons, .note') !== null);
  /** What each line says, by its ear tag or whatever stands in its place. */
  const rows = () =>
    [...element.querySelectorAll('.area .line')].map((row) =>
      [...row.querySelectorAll('.tag, app-state, .why')].map(({ textContent }) =>
        textContent.trim(),
      ),
    );
  return {
    ...screen,
    rows,
    choose: async (device: string) => {
      find('[aria-haspopup=dialog]').click();
      const [request] = services.config.open_modals();
      const { obj_array } = request?.content as { obj_array: { value: string }[] };
      if (request) {
        services.config.closeModal(
          obj_array.find(({ value }) => value === device),
          request,
        );
      }
      await settle();
    },
  };
}

test('each mistake stands at its line, and the import waits until all are gone', async () => {
  const { button, settle, text, rows, choose } = await open([
    'Ear tag;Calf',
    'DE 000123450001;1',
    '276000123450002;12abc',
    'DE000123450001;3',
    'DE 123450004;1000000',
    // Without its country it would be an Algerian one.
    '0123450005;8',
    ';7',
    '',
  ]);
  const wrong = () => rows().filter(([, why]) => why);
  // Without a device only the ear tags count.
  await settle(() => wrong().length === 3);

  await choose('Barn');
  await settle(() => wrong().length === 5);
  expect(wrong()).toEqual([
    ['Ear tag', 'Line 1: This is no valid ear tag.'],
    ['DE 0123450002', 'Line 3: Calf numbers go from 1 to 999999.'],
    ['DE 0123450001', 'Line 4: This ear tag stands in the file already.'],
    ['DE 0123450004', 'Line 5: Calf numbers go from 1 to 999999.'],
    ['0123450005', 'Line 6: This is no valid ear tag.'],
  ]);
  expect(text()).toContain('Line 1: This is no valid ear tag.');
  expect(button('Import').disabled).toBe(true);
});

test('an ear tag in the box of that number on another taxi is in use', async () => {
  const { choose, rows } = await open(['276000140000000;1']);
  await choose('Taxi 1');
  expect(rows()).toEqual([['DE 0140000000']]);
  await choose('Taxi 2');
  expect(rows()).toEqual([
    ['DE 0140000000', 'Line 1: This ear tag is already in use: Box 1 (Taxi 1).'],
  ]);
});

test.each([
  [[''], 'The file is empty or cannot be read.'],
  [['', '  ', ''], 'This file has blank lines only.'],
  [[';7'], 'There is no line left with an ear tag.'],
])('a file of %j has nothing to import: "%s"', async (lines, why) => {
  const { text, button } = await open(lines);
  await expect.poll(text).toContain(why);
  expect(button('Import').disabled).toBe(true);
});

test('ear tags reach calves one by one; each line that failed comes first and says why', async () => {
  const farm = new Farm();
  const calves = [...farm.home.calves.values()];
  const [one, two, three] = calves.filter(({ feeder }) => feeder.KRV_number === 1);
  const twin = calves.find(({ feeder }) => feeder.KRV_number === 2);
  if (!one || !two || !three || !twin) throw new Error('Too few calves.');
  for (const calf of [one, two, three]) calf.CALF_lom = undefined;
  // Their feeders stand behind one controller.
  twin.CALF_number = three.CALF_number;
  const { tap, find, told, button, settle, choose, rows, text } = await open(
    [
      `DE 123450001;${one.CALF_number}`,
      `DE 123450002;${one.CALF_number}`,
      `DE 123450003;${two.CALF_number}`,
      'DE 123450004',
      'Ear tag;Calf',
      `DE 123450005;${three.CALF_number}`,
      'DE 123450006;999998',
    ],
    farm,
  );
  await choose('Barn');
  find<HTMLButtonElement>('.area button').click();
  await settle(() => !button('Import').disabled);

  farm.disturbance.mishaps = [{ cmd: 'SET_CALF_lom', nth: 2, refuse: { answer: 'BUSY' } }];
  await tap('Import');
  await settle(() => text().includes('2 of 6 lines saved.'));
  expect(rows()).toEqual([
    [
      'DE 0123450003',
      'Registered',
      `Line 3: Calf ${two.CALF_number} did not get it. The machine answers “BUSY”.`,
    ],
    [
      'DE 0123450002',
      'Registered',
      `Line 2: Calf ${one.CALF_number} already has the ear tag DE 0123450001.`,
    ],
    [
      'DE 0123450005',
      'Registered',
      `Line 6: Several calves there have the number ${three.CALF_number}. Please give the ear tag in the calf list.`,
    ],
    ['DE 0123450006', 'Registered', 'Line 7: No calf there has the number 999998.'],
    ['DE 0123450001', 'Saved'],
    ['DE 0123450004'],
  ]);
  const tags = [one, two, three].map(({ CALF_iso }) => farm.home.calves.get(CALF_iso)?.CALF_lom);
  expect(tags).toEqual(['276000123450001', undefined, undefined]);
  await tap('OK');
  expect(told.close).toHaveLength(1);
});

test('whoever leaves while an import runs is asked, and what was not sent yet stays unsent', async () => {
  const lines = Array.from({ length: 50 }, (_, at) => `DE 12345${100 + at}`);
  const { services, farm, tap, button, settle } = await open(lines);
  const { canDeactive, config } = services;
  const sent = () => farm.heard().filter(({ cmd }) => cmd === 'SET_ASSIGNABLE_LIFE_ID').length;
  await settle(() => !button('Import').disabled);
  expect(canDeactive.hasChange()).toBe(false);
  farm.disturbance.mishaps = [{ cmd: 'SET_ASSIGNABLE_LIFE_ID', nth: 3, drop: true }];
  await tap('Import');
  await expect.poll(sent).toBe(3);

  const leaving = canDeactive.canDeactivate();
  const [question] = config.open_modals();
  expect(question).toMatchObject({ content: 'unsaved_changes' });
  if (question) config.closeModal({ text_dialog: true }, question);
  expect(await leaving).toBe(true);
  await settle();
  expect(sent()).toBe(3);
});
