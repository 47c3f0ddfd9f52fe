// A farmer looks at what his feeders did: each one has the panels that its versions ask for.
import { expect, test } from './farm.ts';

test.use({ user: 'farmer' });

test('each generation of feeders shows amounts and behaviour, and stays open as calves drink', async ({
  page,
  disturb,
}) => {
  await page.goto('/app-feeder-overview');
  const choose = (name: string) =>
    page.locator('app-machine-choice').getByRole('button', { name, exact: true }).click();
  const section = (name: string) => page.locator('summary').filter({ hasText: name });
  const share = page.getByRole('row', { name: 'Percentage consumption rate' });

  await choose('Online 1 - Barn');
  await expect(page.locator('app-status-amount-116')).toBeVisible();
  await page.getByRole('button', { name: 'Calf pen' }).click();
  await section('Calf pen 2').click();
  await expect(share).toBeVisible();
  const before = await share.innerText();
  // The next statistics come with the next ten minutes, and leave the pen open.
  await disturb({ advance: 4 * 3600 });
  await expect(share).not.toHaveText(before, { useInnerText: true });

  for (const [feeder, amount, behaviour] of [
    ['Online 3', 'app-status-amount-110', 'app-status-behaviour-110'],
    ['Online 5 - Hutches', 'app-status-amount-110', 'app-status-behaviour-110'],
    ['Online 8', 'app-status-amount', 'app-status-behaviour'],
  ] as const) {
    await choose(feeder);
    await expect(page.locator(amount).getByRole('row').nth(3)).toBeVisible();
    await section('Behaviour overview').click();
    await expect(page.locator(behaviour).getByRole('img')).toHaveCount(4);
    await expect(page.locator(`${behaviour} path.bars`).first()).toBeVisible();
    await section('Quantity overview').click();
  }

  await choose('Online 1 - Barn');
  await section('Vapriel').click();
  await expect(page.getByRole('img', { name: 'Ammonia concentration' })).toContainText('ppm');
});

test('the sums of all feeders name whose they are when one is silent', async ({
  page,
  disturb,
}) => {
  const { feeders = {} } = await disturb({ names: true });
  // Feeders tell their sums every ten minutes by themselves, also this one.
  await disturb({
    still: true,
    mishaps: [{ cmd: 'GET_FEEDER_STATISTICS', only: feeders[3], drop: true }],
  });
  await page.goto('/app-feeder-overview');
  await expect(page.getByText('Loading data ...')).toBeVisible();
  const names = page.locator('app-all-feeders .feeder');
  await expect(names).toHaveText([/^1 - /, /^2 - /, '4', /^5 - /, /^6 - /, '7', '8']);
  await expect(page.getByRole('row', { name: 'Percentage consumption rate' })).toBeVisible();
  await expect(page.getByText('Loading data ...')).toHaveCount(0);
});
