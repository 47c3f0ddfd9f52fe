// A developer looks into a milk taxi and a hub: what he fetches, sends and restarts is what the page names.
import { readFileSync } from 'node:fs';
import { expect, test } from './farm.ts';

// Works through the file page of two machines with one and the same test: into a folder, download
// with deletion, upload, download again, restart. The steps build on each other, as the folder
// reached at the start is the one in which files are fetched and put. Refusals are set for single
// commands, whose names are built from the cmd of the machine.
test.use({ user: 'developer' });

// One test for each entry; only the path, the names of the commands and the label for the restart
// differ.
for (const { path, cmd, restart } of [
  { path: '/app-pvn4-download', cmd: 'pvn4', restart: 'Restart taxi' },
  { path: '/app-lumora-download', cmd: 'lumora', restart: 'Restart' },
]) {
  test(`files are fetched from and sent to the folder on show, on ${path}`, async ({
    page,
    disturb,
  }) => {
    await page.goto(path);
    const press = (name: string | RegExp) =>
      page.locator('app-file-tools').getByRole('button', { name, exact: true }).click();
    const answer = (name: string) =>
      page.getByRole('dialog').getByRole('button', { name, exact: true }).click();
    const folder = page.locator('.path');
    // Opens one folder, though the next one is there before the second press has ended.
    await page.getByRole('button', { name: 'var', exact: true }).dblclick({ delay: 200 });
    await expect(folder).toHaveText('/var');
    await press('log');
    await expect(folder).toHaveText('/var/log');
    // The keyboard goes on at the top of the new folder, on the way back up.
    await expect(page.getByRole('button', { name: '..', exact: true })).toBeFocused();
    await press('pump');
    await expect(folder).toHaveText('/var/log/pump');

    await disturb({ mishaps: [{ cmd: `GET_${cmd}_folder`, refuse: { answer: 'ERROR' } }] });
    await press('archive');
    await expect(page.getByText('has refused this')).toBeVisible();
    // The path names the folder whose files are shown, not the one that was refused.
    await expect(folder).toHaveText('/var/log/pump');
    await disturb({ calm: true });

    await page.getByLabel('Delete the file on the machine after download').check();
    await press(/^valves\.csv/);
    // Waits from before the answer, as the download starts only with it.
    const download = page.waitForEvent('download');
    await answer('Delete');
    const file = await download;
    expect(file.suggestedFilename()).toBe('valves.csv');
    expect(readFileSync(await file.path(), 'utf8')).toBe('valve;opened\n1;12\n');

    await press('Select file');
    // These bytes are not valid UTF-8, so any detour through text would change them. The name has
    // an umlaut and no ending, and the type is empty.
    const sent = { name: 'Übersicht', mimeType: '', buffer: Buffer.from([0, 195, 10, 13, 255]) };
    await page.getByRole('dialog').locator('input[type=file]').setInputFiles(sent);
    await answer('OK');
    const refuse = { answer: 'ERROR_POWERSUPPLY' };
    // Only the first upload is refused. The second press sends the same file without choosing it
    // again.
    await disturb({ mishaps: [{ cmd: `SET_${cmd}_upload`, nth: 1, refuse }] });
    await press('Data upload');
    await expect(page.getByRole('dialog')).toContainText('Taxi is not connected to power');
    await answer('OK');
    await press('Data upload');
    await expect(page.getByRole('dialog')).toContainText('Upload complete');
    await answer('OK');
    await press('Refresh');
    // Read anew from the machine: the file fetched with deletion is gone.
    await expect(page.getByRole('button', { name: /valves/ })).toBeHidden();
    // Without the tick the next download asks nothing and leaves the file there.
    await page.getByLabel('Delete the file on the machine after download').uncheck();
    const back = page.waitForEvent('download');
    // The number in brackets is the size, here the 5 bytes sent above.
    await press('Übersicht (5)');
    const same = await back;
    expect(same.suggestedFilename()).toBe('Übersicht');
    expect(readFileSync(await same.path())).toEqual(sent.buffer);

    await press(restart);
    await answer('OK');
    await expect(page.getByRole('dialog')).toContainText('The restart was carried out.');
    await answer('OK');
    await press('Start');
    await press('..');
    // The restart has kept the folder: from /var/log/pump one step up is /var/log.
    await expect(folder).toHaveText('/var/log');
  });
}
