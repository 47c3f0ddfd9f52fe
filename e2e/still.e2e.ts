// Events come all day and mostly repeat what is known: whatever somebody has arranged stays as he left it.
import type { Page } from '@playwright/test';
import { expect, test, untilMorning, type Disturb } from './farm.ts';
import { expectStill } from './still.ts';

interface Case {
  path: string;
  /** When not given, a farmer looks at it on his laptop. */
  use?: Parameters<typeof test.use>[0];
  arrange: (page: Page, disturb: Disturb) => Promise<void>;
}

const phone = { viewport: { width: 360, height: 740 }, hasTouch: true, isMobile: true };

const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).first().click();

const calf = (page: Page, number: number) =>
  page.getByRole('row', { name: `${number}`, exact: true });

async function scroll(page: Page, turns: number): Promise<void> {
  for (let turn = 0; turn < turns; turn++) await page.mouse.wheel(0, 100);
}

/** Every page with something to choose or to arrange. */
const cases: Record<string, Case> = {
  'the login': {
    path: '/',
    use: { user: undefined, environment: 'VELMORA.APP' },
    async arrange(page) {
      await press(page, /^Cloud login/);
      await page.getByLabel('Farm').fill('Sonn');
    },
  },
  'the registration': {
    path: '/app-registration',
    use: { user: undefined, environment: 'VELMORA.NET' },
    async arrange(page, disturb) {
      await press(page, /English/);
      await expect(page.getByText(/00:59:5\d/)).toBeVisible();
      await disturb({ advance: 10 });
      await page.getByLabel('Farm', { exact: true }).fill('Sonnenhof');
      await expect(page.getByText('This farm name has already been allocated.')).toBeVisible();
    },
  },
  'the start page': {
    path: '/app-home',
    async arrange(page) {
      await page.getByRole('button', { name: /^Drovik 1/ }).click();
      await press(page, 'Note');
      await press(page, /^Show further/);
      await scroll(page, 2);
    },
  },
  'the temperatures outside': {
    path: '/app-sensor-data-page',
    async arrange(page) {
      await press(page, /^2 Sensor2/);
      await expect(page.locator('app-chart svg').getByText('Temperature')).toBeVisible();
    },
  },
  'a milk taxi at work': {
    path: '/app-home',
    use: phone,
    async arrange(page, disturb) {
      await untilMorning(disturb);
      await disturb({ advance: 600 });
      await page.locator('app-pvn-selection').getByRole('button').click();
      await page.getByRole('dialog').getByRole('button', { name: 'Taxi 2' }).click();
      await expect(page.locator('app-pvn-taxi-view app-chart svg')).toBeVisible();
      await page.locator('app-pvn-current-events').getByRole('button').click();
      await page.locator('app-pvn-sync-states li').nth(7).scrollIntoViewIfNeeded();
    },
  },
  'the dosings of a box': {
    path: '/app-boxes-list',
    async arrange(page) {
      await page.getByRole('row', { name: '4, Taxi 1', exact: true }).click();
      await press(page, 'All dosing processes');
      await expect(page.locator('app-chart svg').first()).toBeVisible();
      await scroll(page, 2);
    },
  },
  'boxes to be merged': {
    path: '/app-boxes-list',
    use: phone,
    async arrange(page) {
      await press(page, 'Action');
      await press(page, 'Merge boxes');
      const tick = (number: number) =>
        page.getByRole('checkbox', { name: `Box ${number} (Taxi 1)`, exact: true }).click();
      await tick(1);
      await press(page, 'Choose the box into which they go');
      await tick(2);
      const curve = page.getByRole('dialog').getByRole('textbox', { name: 'Curve' });
      await curve.fill('4');
      await press(page, /^Remove the ear tag/);
      await curve.focus();
    },
  },
  'the calendar': {
    path: '/app-calendar-page',
    use: phone,
    async arrange(page) {
      await press(page, 'Previous month');
      await expect(page.locator('.entry:visible').first()).toBeVisible();
      await press(page, 'Alarms only');
      await scroll(page, 3);
    },
  },
  'what is left in the boxes': {
    path: '/app-remaining-amount',
    use: phone,
    async arrange(page) {
      await page.getByPlaceholder('Box number').fill('1');
      await expect(page.locator('.next')).toHaveCount(0);
      await scroll(page, 2);
      await press(page, /^Rest for box 12/);
      await page
        .getByRole('dialog')
        .getByRole('button', { name: /^2\s?l$/ })
        .click();
    },
  },
  'the list of calves': {
    path: '/app-calf-list',
    async arrange(page) {
      await press(page, 'Next column');
      await press(page, 'Feeder number');
      await page.locator('app-list-search').getByRole('textbox').fill('1');
      await calf(page, 1).hover();
      await scroll(page, 10);
    },
  },
  'the visits of the last days': {
    path: '/app-calf-list',
    async arrange(page) {
      await press(page, 'Previous page of columns');
      await expect(page.locator('canvas').nth(20)).toBeAttached();
      await expect(page.locator('.ring')).toHaveCount(0);
      await press(page, 'Menu');
    },
  },
  'the form of a calf': {
    path: '/app-calf-list',
    async arrange(page) {
      // A list that is shorter than its room stands behind it.
      await page.locator('app-list-search').getByRole('textbox').fill('121300026');
      await expect(calf(page, 3)).toHaveCount(0);
      await calf(page, 2).click();
      await page.locator('summary').filter({ hasText: 'Edit' }).click();
      await page.getByRole('textbox', { name: 'Calf number' }).fill('9002');
    },
  },
  'a calf in edit': {
    path: '/app-calf-list',
    async arrange(page) {
      await press(page, 'Action');
      await press(page, 'Edit');
      await press(page, 'Next column');
      await calf(page, 4).getByRole('button', { name: 'Edit' }).click();
      await page.keyboard.type('5');
    },
  },
  'several calves in edit': {
    path: '/app-calf-list',
    async arrange(page) {
      await press(page, 'Action');
      await press(page, 'Edit several');
      for (const number of [1, 2]) {
        await page.getByRole('checkbox', { name: `Calf number ${number}`, exact: true }).click();
      }
      await press(page, 'Change group');
      await page.getByRole('dialog').getByRole('button', { name: /group/i }).click();
      await press(page, '3');
    },
  },
  'the archive': {
    path: '/app-calf-list',
    use: phone,
    async arrange(page) {
      await press(page, 'Archive');
      await press(page, 'Next column');
      await page.getByRole('row').nth(3).click();
      await expect(page.getByRole('heading', { name: /^Calf \d/ })).toBeFocused();
      await expect(page.locator('app-chart svg').first()).toBeVisible();
    },
  },
  'the actions of a finding': {
    path: '/app-health-scorer-configurator',
    async arrange(page) {
      await press(page, 'Edit actions: Light diarrhoea');
      const dialog = page.getByRole('dialog');
      await dialog.getByRole('checkbox', { name: 'Fresh bedding' }).click();
      await dialog.getByLabel('New action').fill('Warm the');
      await scroll(page, 2);
    },
  },
  'pages of columns': {
    path: '/app-calf-list',
    async arrange(page) {
      await press(page, 'Configuration');
      await press(page, 'Pages of the calf list');
      await press(page, 'Add page');
      await press(page, 'Add columns');
      await press(page, 'Pen: Add column to page');
    },
  },
  'the list of boxes': {
    path: '/app-boxes-list',
    async arrange(page) {
      await press(page, 'Next page of columns');
      await press(page, 'Milk yesterday');
      await page.locator('app-list-search').getByRole('textbox').fill('Taxi');
      await page.getByRole('row', { name: '1, Taxi 1', exact: true }).hover();
      await scroll(page, 5);
    },
  },
  'a box in edit': {
    path: '/app-boxes-list',
    async arrange(page) {
      await press(page, 'Action');
      await press(page, 'Edit');
      await page
        .getByRole('row', { name: '3, Taxi 2' })
        .getByRole('button', { name: 'Edit' })
        .click();
      await page.keyboard.type('5');
    },
  },
  'boxes that get a note': {
    path: '/app-boxes-list',
    use: phone,
    async arrange(page) {
      await press(page, 'Event');
      await press(page, 'New note');
      await page.getByRole('dialog').getByRole('textbox').fill('Electrolytes');
      await press(page, 'OK');
      for (const number of [1, 3]) {
        await page.getByRole('checkbox', { name: `Box ${number} (Taxi 1)`, exact: true }).click();
      }
    },
  },
  'the calves of the health check': {
    path: '/app-health-scorer-v2',
    use: phone,
    async arrange(page) {
      await page.getByRole('textbox', { name: 'Search' }).fill('de 01');
      await page.getByRole('listitem').nth(2).hover();
      await scroll(page, 3);
    },
  },
  'the calves at risk': {
    path: '/app-health-scorer-bad-list',
    use: phone,
    async arrange(page) {
      await page.getByRole('textbox', { name: 'Search' }).fill('de 01');
      await press(page, /Finding$/);
      await press(page, / 9 . 47$/);
      await expect(page.getByText('Temperature too high')).toBeVisible();
      await page.getByRole('listitem').nth(2).hover();
      await scroll(page, 2);
    },
  },
  'a calf that is judged': {
    path: '/app-health-scorer-v2',
    use: phone,
    async arrange(page) {
      await press(page, /^Judge calf/);
      await press(page, /^Dull/);
      await press(page, /^General condition/);
      await page.getByRole('textbox', { name: 'Ear tag' }).fill('de 12');
    },
  },
  'the work instructions': {
    path: '/sop',
    use: phone,
    async arrange(page) {
      await page.getByRole('button', { name: /^Products/ }).tap();
      await page.getByRole('dialog').getByText('Pelvano', { exact: true }).tap();
      await press(page, 'OK');
      await page.getByPlaceholder('Search').fill('clean');
      await expect(page.locator('app-sop-card')).toHaveCount(1);
      await press(page, /^QR code/);
    },
  },
  'a work instruction that somebody follows': {
    path: '/sop',
    use: phone,
    async arrange(page) {
      await page.clock.install();
      await press(page, 'Open: A calf has diarrhoea');
      await page.getByRole('slider', { name: 'Steps' }).press('End');
      const answer = page.getByRole('button', { name: 'No', exact: true }).first();
      await expect(answer).toBeInViewport();
      // A tap counts only once somebody can have read what is under it.
      await page.clock.fastForward(1000);
      await answer.tap();
      await expect(page.getByRole('heading', { name: 'Call the vet' })).toBeInViewport();
    },
  },
  'a work instruction that somebody writes': {
    path: '/sop',
    async arrange(page) {
      await press(page, 'Edit: Mix the milk');
      await press(page, 'Description, picture, product and tags');
      await press(page, 'As on a laptop');
      await page.getByLabel('Title of the step').nth(4).fill('Stir');
      await expect(
        page.locator('sop-view').getByRole('heading', { name: 'Stir' }),
      ).toBeInViewport();
    },
  },
  'ear tags': {
    path: '/app-manage-life-ids-page',
    async arrange(page) {
      await page.getByPlaceholder('Ear tag').fill('DE 0');
      await press(page, 'Put into a box');
      await press(page, 'Pelvano Taxi 1');
      await page.getByRole('dialog').last().getByRole('button', { name: 'Taxi 2' }).click();
      await page.getByRole('dialog').getByPlaceholder('No.').fill('1');
    },
  },
  'an import of ear tags': {
    path: '/app-manage-life-ids-page',
    use: phone,
    async arrange(page) {
      const dialog = page.getByRole('dialog').last();
      await press(page, 'Import');
      await dialog.locator('input[type=file]').setInputFiles({
        name: 'tags.csv',
        mimeType: 'text/csv',
        buffer: Buffer.from('Ear tag,Box\nDE 21,1000\nDE 22,5\n0121300026,6'),
      });
      await press(page, 'OK');
      await page.getByLabel('Separator').fill(',');
      await press(page, 'Add machine ...');
      await dialog.getByRole('button', { name: 'Taxi 2' }).click();
      await press(page, 'Delete: Ear tag');
    },
  },
  'the address of a farm server': {
    path: '/network-settings-page',
    async arrange(page) {
      await page.getByRole('checkbox', { name: 'Active DHCP' }).first().click();
      await page.getByLabel('IP address').filter({ visible: true }).first().fill('192.168.10.');
    },
  },
  'a Wi-Fi that a farm server is to join': {
    path: '/wifi-settings-page',
    use: phone,
    async arrange(page) {
      await press(page, /^Milking parlour/);
      await page.getByLabel('Wi-Fi password').fill('milk');
    },
  },
  'the clock of a farm server': {
    path: '/settings_date_time',
    async arrange(page) {
      await page.getByRole('checkbox', { name: 'Use NTP' }).click();
    },
  },
  'the backups of a farm server': {
    path: '/backup-page',
    use: phone,
    async arrange(page) {
      await page.getByRole('radio').nth(2).click();
      await scroll(page, 2);
    },
  },
  'general settings': {
    path: '/general-settings-page',
    async arrange(page) {
      await page.getByText('lb', { exact: true }).click();
      await page.locator('summary').filter({ hasText: 'Ear tags' }).last().click();
      await page.getByText('12', { exact: true }).click();
    },
  },
  'settings of messages': {
    path: '/notification-settings-page',
    use: phone,
    async arrange(page) {
      await page.getByRole('checkbox', { name: 'Note', exact: true }).click();
      await press(page, 'Note Off Colour');
      await page.getByRole('radio').first().click();
    },
  },
  'the limits of a feeder': {
    path: '/app-calf-management',
    async arrange(page) {
      await page.locator('summary').filter({ hasText: 'Behaviour alarms' }).click();
      await page.getByRole('switch').nth(1).click();
      await page.getByRole('textbox', { name: 'Last visit' }).fill('20');
    },
  },
  'the pens of a feeder': {
    path: '/app-calf-management',
    use: phone,
    async arrange(page) {
      await page.locator('summary').filter({ hasText: 'Assigning pens' }).click();
      await press(page, 'Stall 2, in pen 2');
      await press(page, 'Calf pen 4');
      await expect(page.getByRole('button', { name: 'Stall 2, in pen 4' })).toBeVisible();
    },
  },
  'the status of a feeder': {
    path: '/app-feeder-overview',
    async arrange(page) {
      await press(page, 'Online 1 - Barn');
      await press(page, 'Calf pen');
      await page.locator('summary').filter({ hasText: 'Calf pen 2' }).click();
      await expect(page.getByRole('row', { name: 'Percentage consumption rate' })).toBeVisible();
    },
  },
  'the settings of an export': {
    path: '/export',
    use: phone,
    async arrange(page) {
      await page.locator('summary').filter({ hasText: 'Settings' }).click();
      await press(page, /^File format/);
      await page.getByRole('dialog').getByRole('button', { name: 'CSV' }).click();
      await page.getByLabel('Separator', { exact: true }).fill('|');
      await page.getByText('lb', { exact: true }).click();
    },
  },
  'the calves to check': {
    path: '/app-health-scorer',
    async arrange(page) {
      await page.getByPlaceholder('Calf number').fill('1');
      await expect(page.getByText('100%').first()).toBeVisible();
      await scroll(page, 3);
    },
  },
  'a health check': {
    path: '/app-health-scorer',
    async arrange(page) {
      await press(page, 'Health check: Calf 3');
      await press(page, 'Weak, reacts to stimulation');
      await press(page, '39.3–39.9 °C');
      await press(page, 'Change to text view');
    },
  },
  'a weighing in edit': {
    path: '/scalora-list',
    async arrange(page) {
      await press(page, 'Online 4711');
      await press(page, 'Time');
      await scroll(page, 5);
      await page.getByRole('rowgroup').getByRole('row').nth(7).click();
      await page.getByRole('dialog').getByLabel('Weight (kg)').fill('55');
    },
  },
  'the weighed calves': {
    path: '/scalora-calf-list',
    async arrange(page) {
      await press(page, 'Daily gain');
      await press(page, 'Next page of columns');
      await page.locator('app-list-search').getByRole('textbox').fill('1');
      await page.getByRole('row').nth(3).hover();
      await scroll(page, 10);
    },
  },
  'the growth of weight groups': {
    path: '/scalora-analysis',
    async arrange(page) {
      await page.getByRole('radio', { name: 'Weight groups' }).click();
      await page.getByRole('radio', { name: 'Daily gain' }).click();
      await expect(page.locator('app-chart').getByText('Daily gain (g)')).toBeVisible();
    },
  },
  'a feeding curve': {
    path: '/app-calf-feedingcurves',
    async arrange(page) {
      await press(page, 'Group 2');
      await press(page, 'Quantity per visit');
      const compared = page.locator('.compare');
      await compared.getByRole('button', { name: 'Daily quantity', exact: true }).click();
      await page.getByLabel('1, Quantity').fill('1.');
    },
  },
  'a curve of a milk taxi': {
    path: '/app-pvn-settings-curves',
    async arrange(page) {
      await press(page, /Taxi 2$/);
      await page.getByRole('button', { name: 'Edit', exact: true }).nth(1).click();
      await page.getByLabel('1, Quantity').fill('1.');
    },
  },
  'a timer and its forecast': {
    path: '/app-pvn-settings-timer',
    async arrange(page) {
      await page.getByRole('button', { name: 'Edit', exact: true }).nth(1).click();
      await page.getByLabel('Estimated level').fill('120');
      await page.getByLabel('Temperature unit').fill('4');
      await expect(page.locator('app-heating-forecast svg')).toBeVisible();
    },
  },
  'dosing levels': {
    path: '/app-pvn-settings-dosings',
    async arrange(page) {
      await press(page, /Taxi 2$/);
      await page.getByRole('button', { name: 'Edit', exact: true }).nth(1).click();
      await page.getByLabel('Quantity').fill('1.');
    },
  },
  'an alarm rule for milk taxis': {
    path: '/app-pvn-settings-alerts',
    async arrange(page) {
      await page.getByRole('button', { name: 'Edit', exact: true }).nth(3).click();
      await page.getByLabel('Limit').fill('-');
      await page.getByLabel('Name').fill('');
    },
  },
  'an event that users note at boxes': {
    path: '/app-pvn-settings-events-page',
    async arrange(page) {
      await page.getByRole('button', { name: 'Edit', exact: true }).nth(2).click();
      await page.getByRole('dialog').getByLabel('Active in taxi').check();
      await page.getByLabel('Taxi designation').fill('Straw');
    },
  },
  'an export of what milk taxis did': {
    path: '/app-pvn4-export',
    async arrange(page) {
      await press(page, /Old barn$/);
      await press(page, /^Process/);
      await page.getByRole('dialog').getByText('Cooling', { exact: true }).click();
      await page.locator('summary').filter({ hasText: 'Settings' }).click();
      await press(page, /^File format/);
      await page.getByRole('dialog').getByRole('button', { name: 'CSV' }).click();
      await page.getByLabel('Separator', { exact: true }).fill('|');
    },
  },
  'the files of a milk taxi': {
    path: '/app-pvn4-download',
    use: { user: 'developer' },
    async arrange(page) {
      await press(page, /Taxi 2$/);
      await page.getByLabel('Delete the file on the machine after download').check();
      await press(page, 'var');
      await expect(page.getByText('/var', { exact: true })).toBeVisible();
    },
  },
  'the machines of a farm': {
    path: '/devices-settings-page',
    use: phone,
    async arrange(page) {
      await page.locator('summary').filter({ hasText: 'Pelvano' }).click();
      await page.locator('summary').filter({ hasText: 'Drovik' }).click();
      await page.getByRole('button', { name: 'Edit: Old barn' }).scrollIntoViewIfNeeded();
    },
  },
  'a milk taxi that is to be paired': {
    path: '/devices-settings-page',
    async arrange(page) {
      await press(page, /^Add machine/);
      await press(page, /^Select/);
      await press(page, '250042');
      await page.getByLabel('Serial number').fill('25');
    },
  },
  'the farm server in the cloud': {
    path: '/velnet-registration-settings-page',
    async arrange(page) {
      await page.getByLabel('Description of the farm server').fill('Behind the');
    },
  },
  'the links of other programs': {
    path: '/velmora-link-settings-page',
    async arrange(page) {
      await page.locator('summary').click();
      await page.getByText('lb', { exact: true }).click();
    },
  },
  'the rights of a user': {
    path: '/user-settings-page',
    use: phone,
    async arrange(page) {
      await press(page, 'Access rights: helper');
      await press(page, 'Pelvano');
      await page.getByRole('checkbox', { name: 'Alarms: Manage', exact: true }).check();
    },
  },
  'the account of a user': {
    path: '/user-settings-page',
    async arrange(page) {
      await press(page, 'Edit: helper');
      await page.getByLabel('Password', { exact: true }).fill('secret');
      await page.getByLabel('Username', { exact: true }).fill('anna');
    },
  },
  'all controls': {
    path: '/app-controls',
    use: { user: 'developer' },
    async arrange(page) {
      await page.getByLabel('20 to 60, message as text').fill('61');
      await press(page, 'Tick up to two');
    },
  },
};

for (const [name, { path, use, arrange }] of Object.entries(cases)) {
  test.describe(name, () => {
    test.use({ user: 'farmer', ...use });
    test('keeps still', async ({ page, disturb }) => {
      // A calf that drinks right now would be news, and so would a share of the day.
      await disturb({ still: true });
      await page.goto(path);
      await arrange(page, disturb);
      await expectStill(page, disturb);
    });
  });
}
