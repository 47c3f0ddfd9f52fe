// What a milk taxi is set to is changed on screen. The taxi has exactly that, or the page says what it lacks.
import { readFileSync } from 'node:fs';
import { expect, test } from './farm.ts';
import { dragWithThumb, findSpots } from './curve.ts';

// Both options hold for each test of this file until a describe block sets one of them again, as
// the demo does with the user. Browser contexts have no touch input unless it is switched on.
test.use({ user: 'farmer', hasTouch: true });

// Saves the same entries twice: the first attempt is refused and must leave them in their fields,
// the second goes through. Afterwards taxi 2 is opened to see that it still has its own curve.
test('a curve that the taxi refuses stays in edit, and reaches this taxi alone once it is saved', async ({
  page,
  disturb,
}) => {
  await page.goto('/app-pvn-settings-curves');
  const curve = page.locator('app-taxi-curve').first();
  const amount = curve.getByLabel('1, Quantity');
  // Without "exact" a name also matches as part of a longer one and in any case.
  const press = (name: string) => curve.getByRole('button', { name, exact: true }).click();
  await press('Edit');
  await expect(page.getByText('Curve 1 is being edited.').first()).toBeVisible();
  await amount.fill('4.5');
  // Looked up only after the quantity was typed, so the spots fit the drawing as it is when the
  // drag begins. The drag takes the point at day 52 and 8 litres to day 40 and 7 litres; its
  // "Days" field has to follow.
  const spots = await findSpots(curve.locator('app-curve-drawing'));
  await dragWithThumb(page, spots(52, 8), spots(40, 7));
  await expect(curve.getByLabel('4, Days')).toHaveValue('40');

  // Meant for one command only: the first curve saved from here on is refused, the next one is
  // not.
  await disturb({ mishaps: [{ cmd: 'SET_pvn4_curves', nth: 1, refuse: true }] });
  await press('Save');
  await expect(curve.getByRole('alert')).toContainText('Taxi 1 has refused it.');
  await expect(amount).toHaveValue('4.5');
  // Another taxi cannot be chosen silently while something is unsaved. "Abort" in the question
  // stays with taxi 1 and its edit, or there would be no "Save" to press next.
  await page.getByRole('button', { name: 'Taxi 2' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Abort' }).click();
  await press('Save');
  await expect(curve.getByText('Saved', { exact: true })).toBeVisible();

  // Drops what the page held in memory, so the rows below show what was really kept.
  await page.reload();
  // The row at 0 is no point, so the index of a row equals the number of its point: 1 has the
  // typed quantity, 4 the dragged day.
  await expect(curve.getByRole('row').nth(1)).toContainText('4.5');
  await expect(curve.getByRole('row').nth(4)).toContainText('40');
  await page.getByRole('button', { name: 'Taxi 2' }).click();
  await expect(curve.getByRole('row').nth(3)).toContainText('8.5');
  // "4 l" is not part of "4.5 l", so this fails if the change has reached taxi 2 as well.
  await expect(curve.getByRole('row').nth(1)).toContainText('4 l');
});

// The mouse button stays down while a shorter curve arrives from elsewhere. Letting go must not
// write the held point, or the points that are gone, back over it.
test('what others save of a curve while somebody holds one of its points is not undone', async ({
  page,
  disturb,
}) => {
  await page.goto('/app-pvn-settings-curves');
  const curve = page.locator('app-taxi-curve').first();
  const amount = (point: number) => curve.getByLabel(`${point}, Quantity`);
  await curve.getByRole('button', { name: 'Edit', exact: true }).click();
  const spots = await findSpots(curve.locator('app-curve-drawing'));
  // Same day, less milk: only the quantity of point 4 changes, from 8 to 5.
  const [from, to] = [spots(52, 8), spots(52, 5)];
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  // Several moves in between, as a hand makes them, instead of a single jump to the end.
  await page.mouse.move(to.x, to.y, { steps: 5 });
  await expect(amount(4)).toHaveValue('5');

  const { heard = [] } = await disturb({ heard: true });
  // The id comes from the page's own request, so the event below speaks of the very taxi that is
  // on screen.
  const { pvn4_taxi_id } = heard.find(({ cmd }) => cmd === 'GET_pvn4_curves') ?? {};
  // Gives two points: day 0 with 4000 and day 52 with 7000. Quantities travel in thousandths of
  // what the page shows, so 7000 is read as 7.
  const points = [4000, 7000].map((y, at) => ({ x: at * 52, y }));
  const data = [{ curve_number: 1, point_count: 2, points }];
  await disturb({ say: JSON.stringify({ cmd: 'EVENT_pvn4_curves', pvn4_taxi_id, data }) });
  // The other curves are gone as soon as the page has heard of it.
  await expect(page.locator('app-taxi-curve')).toHaveCount(1);
  // The drag ends only now, when the point that was held is no longer part of the curve.
  await page.mouse.up();
  await expect(curve.locator('.point')).toHaveCount(2);
  // 7 is from the event. A 5 here would be the drag written over what others saved.
  await expect(amount(2)).toHaveValue('7');
});

// Keeps two rows in edit at once, so that saving or refusing one is seen to leave the other alone.
// Then a level is added through the dialog, and in the end all of them are deleted.
test('dosing levels are added, changed and deleted, and what is refused stays to be saved again', async ({
  page,
  disturb,
}) => {
  await page.goto('/app-pvn-settings-dosings');
  // A locator looks for its rows anew at each use, so an index means the row that stands there at
  // that moment.
  const rows = page.locator('tbody tr');
  const press = (row: number, name: string) =>
    rows.nth(row).getByRole('button', { name, exact: true }).click();
  await press(0, 'Edit');
  await press(2, 'Edit');
  await rows.nth(0).getByLabel('Quantity').fill('1.2');
  await rows.nth(2).getByLabel('Quantity').fill('2.2');
  await disturb({ mishaps: [{ cmd: 'SET_pvn4_dosing_level', nth: 1, refuse: true }] });
  await press(2, 'Save');
  await expect(rows.nth(2).getByRole('alert')).toContainText('Taxi 1 has refused it.');
  await press(2, 'Save');
  await expect(rows.nth(2)).toContainText('2.2');
  // Row 0 is still in edit with its unsaved 1.2, though row 2 was refused and then saved.
  await expect(rows.nth(0).getByLabel('Quantity')).toHaveValue('1.2');

  await page.getByRole('button', { name: 'Add dose' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('Dosing quantity').fill('32.3');
  // The count starts again with each call: this command was already sent twice above, and yet the
  // next one is the first.
  await disturb({ mishaps: [{ cmd: 'SET_pvn4_dosing_level', nth: 1, refuse: true }] });
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(dialog.getByRole('alert')).toContainText('Taxi 1 has refused it.');
  await dialog.getByRole('button', { name: 'Save' }).click();
  // There were five levels; the new one is the sixth, at index 5.
  await expect(rows.nth(5)).toContainText('32.3');
  const { heard = [] } = await disturb({ heard: true });
  // The refused attempt sent the same command, hence the last one. 32.3 on screen is sent as the
  // whole number 32,300.
  expect(heard.findLast(({ cmd }) => cmd === 'SET_pvn4_dosing_level')).toMatchObject({
    data: { level: 32_300 },
  });

  await press(0, 'Save');
  await expect(rows.nth(0)).toContainText('1.2');
  // The count is awaited before each deletion. Otherwise the next click could still hit the row
  // that is about to go. After the round with one row left, the text for an empty list takes its
  // place.
  for (let left = 6; left > 0; left--) {
    await expect(rows).toHaveCount(left);
    await press(0, 'Delete');
    await dialog.getByRole('button', { name: 'Delete' }).click();
  }
  await expect(page.getByText('No dosing levels yet')).toBeVisible();
});

// Follows the forecast through each entry, then has the first save refused and looks at the
// command that the second one sends.
test('a timer shows what it will do to the milk, and the taxi has it once it is saved', async ({
  page,
  disturb,
}) => {
  await page.goto('/app-pvn-settings-timer');
  const timer = page.locator('tbody').first();
  // Buttons that open a choice are found by a pattern for how their name begins.
  const press = (name: string | RegExp) => timer.getByRole('button', { name }).click();
  const choose = async (what: RegExp, value: string) => {
    await press(what);
    await page.getByRole('dialog').getByText(value, { exact: true }).click();
  };
  await press('Edit');
  const forecast = timer.locator('app-chart');
  // Before anything is changed the forecast belongs to the timer as it was saved, with the time as
  // its end.
  await expect(forecast).toContainText('End: 05:30');
  await press(/^Time/);
  const clock = page.getByRole('dialog').getByRole('spinbutton');
  // The clock has one box for hours and one for minutes, and both are typed key by key.
  await clock.first().pressSequentially('06');
  await clock.last().pressSequentially('00');
  await page.getByRole('dialog').getByRole('button').last().click();
  // From here on 06:00 is when the work starts and no longer when it is done, so the forecast runs
  // on from it.
  await choose(/^Status/, 'Start');
  await expect(forecast).toContainText('06:00');
  // All of it takes 35 minutes and the way up; twice the milk takes twice as long to heat.
  await expect(forecast).toContainText('06:26');
  await timer.getByLabel('Estimated level').fill('200');
  // The 26 minutes after 06:00 have become 52, as the level was doubled to 200.
  await expect(forecast).toContainText('06:52');
  await timer.getByLabel('Temperature unit').fill('45');

  await disturb({ mishaps: [{ cmd: 'SET_pvn4_timer', nth: 1, refuse: true }] });
  await press('Save');
  await expect(timer.getByRole('alert')).toContainText('Taxi 1 has refused it.');
  // Enter in a field saves just as the button does. It is the second attempt, which nothing
  // refuses.
  await timer.getByLabel('Temperature unit').press('Enter');
  await expect(timer).toContainText('45 °C');
  // The field that had the focus is gone after saving. The focus moves to "Edit", so the keyboard
  // does not have to start again at the top of the page.
  await expect(timer.getByRole('button', { name: 'Edit' })).toBeFocused();
  const { heard = [] } = await disturb({ heard: true });
  // Compares only the fields named here. 45 °C goes out in both units, as 45 × 9 / 5 + 32 = 113,
  // and the level of 200 in thousandths.
  expect(heard.findLast(({ cmd }) => cmd === 'SET_pvn4_timer')).toMatchObject({
    data: {
      timer_number: 1,
      time: '06:00',
      state: 1,
      temp_c: 45,
      temp_f: 113,
      simulate_level: 200_000,
      utc_timestamp: 5.5 * 3600,
    },
  });
  await page.reload();
  await expect(timer).toContainText('06:00');
  await expect(timer).toContainText('Start');
});

// Fills the list from three events to six, at which point no further one can be made active until
// another gives up its place.
test('events are added, changed and deleted, and six of them have room on the taxis', async ({
  page,
  disturb,
}) => {
  await page.goto('/app-pvn-settings-events-page');
  const rows = page.locator('tbody tr');
  const dialog = page.getByRole('dialog');
  const press = (name: string) => dialog.getByRole('button', { name, exact: true }).click();
  await expect(rows).toHaveCount(3);
  const add = async (name: string, onTaxi: string) => {
    // The second click of the double click must not open a second dialog: the fields below would
    // then be found twice, and Playwright refuses to fill an ambiguous one.
    await page.getByRole('button', { name: 'Add event' }).dblclick();
    // "Taxi designation" contains this name too, so it has to match exactly.
    await dialog.getByLabel('Designation', { exact: true }).fill(name);
    await dialog.getByLabel('Active in taxi').check();
    await dialog.getByLabel('Taxi designation').fill(onTaxi);
  };
  await add('Vet comes', 'Tierärztin kommt um neun');
  // The ä is left out and the end is cut off: of the 20 characters up to the blank after "um", 19
  // remain.
  await expect(dialog.getByLabel('Taxi designation')).toHaveValue('Tierrztin kommt um ');
  await dialog.getByLabel('Attention').check();
  await disturb({ mishaps: [{ cmd: 'SET_pvn4_event', nth: 1, refuse: true }] });
  await press('Save');
  await expect(dialog.locator('app-save-failure')).toContainText('has refused it.');
  await press('Save');
  await expect(rows.nth(3)).toContainText('Tierrztin kommt um');
  await expect(rows.nth(3).getByLabel('Attention')).toBeChecked();

  for (const name of ['Fifth', 'Sixth']) {
    await add(name, name);
    // The focus is still in the field filled last, so Enter saves from there.
    await page.keyboard.press('Enter');
    // Waits for the new row before the dialog is opened for the next event.
    await expect(rows.filter({ hasText: name })).toHaveCount(1);
  }
  // One of the six is deleted, and still has its place on the taxis.
  await rows.nth(2).getByRole('button', { name: 'Edit' }).click();
  await expect(dialog.getByLabel('Active in taxi')).toBeDisabled();
  await expect(dialog).toContainText('A maximum of 6 active events allowed');
  await press('Abort');
  // This one is active itself, so its box can be cleared even though all six places are taken.
  await rows.nth(3).getByRole('button', { name: 'Edit' }).click();
  // An emptied designation does not replace the old one: the command further down still says "Vet
  // comes".
  await dialog.getByLabel('Designation', { exact: true }).fill('');
  await dialog.getByLabel('Active in taxi').uncheck();
  // "Attention" was ticked above. It disappears with the active state and is sent as 0.
  await expect(dialog.getByLabel('Attention')).toBeHidden();
  // Clearing the box frees a place at once, so it can be ticked again before anything is saved.
  await expect(dialog.getByLabel('Active in taxi')).toBeEnabled();
  await press('Save');
  await expect(rows.nth(3).getByLabel('Active in taxi')).not.toBeChecked();
  const { heard = [] } = await disturb({ heard: true });
  expect(heard.findLast(({ cmd }) => cmd === 'SET_pvn4_event')).toMatchObject({
    data: { label: 'Vet comes', active: 0, attention: 0 },
  });

  for (let left = 6; left > 0; left--) {
    await expect(rows).toHaveCount(left);
    await rows.nth(0).getByRole('button', { name: 'Delete' }).click();
    await press('Delete');
  }
  await expect(page.getByText('No events yet')).toBeVisible();
});

// The rule at index 4 has a limit of 400, which its own dialog would no longer accept as an entry.
// Changing only the name must be possible and must send that limit as it was.
test('an alarm rule keeps a limit that nobody could set now, and a refused one stays in its dialog', async ({
  page,
  disturb,
}) => {
  await page.goto('/app-pvn-settings-alerts');
  const rows = page.locator('tbody tr');
  // A choice opens a dialog above the first one. As the locator is looked up each time, it means
  // the upper one while that is open and the lower one afterwards.
  const dialog = page.getByRole('dialog').last();
  const press = (name: string) => dialog.getByRole('button', { name, exact: true }).click();
  const save = dialog.getByRole('button', { name: 'Save' });
  const choose = async (what: RegExp, value: string) => {
    await dialog.getByRole('button', { name: what }).click();
    await dialog.getByText(value, { exact: true }).click();
  };
  const sent = async () => {
    const { heard = [] } = await disturb({ heard: true });
    return heard.findLast(({ cmd }) => cmd === 'SET_pvn4_alarm_setting');
  };
  await expect(rows.nth(2)).toContainText('90 min');
  await rows.nth(4).getByRole('button', { name: 'Edit' }).click();
  await expect(dialog.getByLabel('Limit')).toHaveValue('400');
  await expect(dialog).toContainText('Only enter integers between');
  await expect(save).toBeDisabled();
  // With a new name "Save" can be pressed, although the limit is outside the range that the dialog
  // asks for.
  await dialog.getByLabel('Name').fill('Large tank');
  await press('Save');
  await expect(rows.nth(4)).toContainText('Large tank');
  expect(await sent()).toMatchObject({
    data: {
      name: 'Large tank',
      error: { type: 'Kuehlen', subtype: 'Minimum volume', criteria: { number: 400 } },
    },
  });

  await page.getByRole('button', { name: 'Add alarm' }).click();
  await dialog.getByLabel('Name').fill('Heating');
  await choose(/^Type/, 'Heating');
  // The second choice is labelled with the type chosen just before.
  await choose(/^Heating/, 'Maximum duration');
  // A phone with its keyboard open.
  await page.setViewportSize({ width: 360, height: 440 });
  await dialog.getByLabel('Limit').fill('5');
  await expect(save).toBeEnabled();
  await dialog.getByLabel('Limit').fill('');
  await expect(save).toBeDisabled();
  // The whole field has to be visible, not only its edge, also with the message for a missing
  // limit.
  await expect(dialog.getByLabel('Limit')).toBeInViewport({ ratio: 1 });
  await dialog.getByLabel('Limit').fill('100');
  // The limit is entered in seconds: 100 / 60 is 1.67 after rounding.
  await expect(dialog).toContainText('= 1.67 min');
  await disturb({ mishaps: [{ cmd: 'SET_pvn4_alarm_setting', nth: 1, refuse: true }] });
  await press('Save');
  await expect(dialog.locator('app-save-failure')).toContainText('has refused it.');
  await expect(dialog.locator('app-save-failure')).toBeInViewport({ ratio: 1 });
  await press('Save');
  await expect(rows.nth(5)).toContainText('1.67 min');
  // The command has its own word for the type and keeps the 100 seconds, whatever the page shows
  // for them.
  expect(await sent()).toMatchObject({
    data: { error: { type: 'Heizen', subtype: 'Maximum duration', criteria: { number: 100 } } },
  });

  await rows.nth(5).getByRole('button', { name: 'Delete' }).click();
  await press('Delete');
  await expect(rows).toHaveCount(5);
  // The row with the pressed button is gone; the focus goes to the row that is now the last.
  await expect(rows.nth(4).getByRole('button', { name: 'Edit' })).toBeFocused();
});

test.describe('in the demo', () => {
  // No user here: the test gets in through the button for the demo.
  test.use({ environment: 'VELMORA.NET', user: undefined });

  test('events and alarm rules are named in words, can be opened and are not saved', async ({
    page,
  }) => {
    await page.goto('/');
    await page.getByRole('button', { name: 'Velmora Demo' }).click();
    await page.getByRole('button', { name: 'English' }).click();
    const menu = page.locator('app-side-menu');
    const [rows, dialog] = [page.locator('tbody tr'), page.getByRole('dialog')];
    await menu.getByText('Pelvano', { exact: true }).click();
    // In both lists the dialog can be opened to read a rule, while "Delete" and "Save" stay
    // disabled.
    for (const [name, first] of [
      ['Events', 'Refuses more than 50% of the feed'],
      ['Alarms', 'Minimum dosing temperature'],
    ] as const) {
      await menu.getByText(name, { exact: true }).click();
      await expect(rows.first()).toContainText(first);
      await expect(rows.first().getByRole('button', { name: 'Delete' })).toBeDisabled();
      await rows.first().getByRole('button', { name: 'Edit' }).click();
      await expect(dialog.locator('input').first()).toHaveValue(first);
      await expect(dialog.getByRole('button', { name: 'Save' })).toBeDisabled();
      // An open dialog would cover the menu that the next round needs.
      await dialog.getByRole('button', { name: 'Abort' }).click();
    }
  });
});

// Exports with settings that have not been saved yet: the file must follow what is chosen on the
// page. Only then are they saved, and a refused export has to be reported.
test('what taxis did ends as a file, written as the page says now, or the page tells that it failed', async ({
  page,
  disturb,
}) => {
  await page.goto('/app-pvn4-export');
  const press = (name: string | RegExp) => page.getByRole('button', { name }).click();
  await page.locator('summary').filter({ hasText: 'Settings' }).click();
  await press('File format');
  await page.getByRole('dialog').getByRole('button', { name: 'CSV' }).click();
  await press(/^Process/);
  await page.getByRole('dialog').getByText('Pasteurisation').click();

  // Has to listen before the button is pressed, or a quick download would be missed. It is awaited
  // further down, as waiting here would never end.
  const download = page.waitForEvent('download');
  await press('Export the details');
  await expect(page.getByRole('progressbar')).toBeVisible();
  // Ten seconds pass at the farm; until then the export is shown as running.
  await disturb({ advance: 10 });
  const file = await download;
  expect(file.suggestedFilename()).toBe('processes.csv');
  // Looks for a line after the first one that holds a word, a date and a number, such as
  // "7;15.01.2027;3".
  expect(readFileSync(await file.path(), 'utf8')).toMatch(/\n\w+;\d\d\.\d\d\.\d{4};\d+/);
  await press('Save');
  await expect(page.getByText('Saved', { exact: true })).toBeVisible();
  const { heard = [] } = await disturb({ heard: true });
  const last = (name: string) => heard.findLast(({ cmd }) => cmd === name);
  expect(last('GET_process_export')).toMatchObject({
    data: {
      process_type: 'PVN_PASTEURIZATION_PROCESS',
      export_type: 'DETAILS',
      export_settings: { export_type: 'CSV' },
    },
  });
  // The settings must be saved under the same "velmora" value with which the export was asked for.
  expect(last('SET_SETTINGS')).toMatchObject({
    velmora: last('GET_process_export')?.['velmora'] as string,
    data: { drovik_export_settings: { export_type: 'CSV' } },
  });

  await disturb({ mishaps: [{ cmd: 'GET_boxes_export', nth: 1, refuse: true }] });
  await press('Export the boxes');
  await expect(page.getByRole('dialog')).toContainText('The export has failed.');
});
