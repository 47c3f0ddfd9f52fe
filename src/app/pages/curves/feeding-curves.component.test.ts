// What the screen lets one do with the curves of a group, for feeders of both generations.
import { Component, inject, input, linkedSignal } from '@angular/core';
import { expect, test } from 'vitest';
import { Farm } from '../../../../farm/farm';
import { DevicesService } from '../../core/store/devices-service';
import { openScreen } from '../../testing/open-screen';
import { FeedingGroupsComponent } from './feeding-groups.component';

@Component({
  selector: 'app-test-page',
  imports: [FeedingGroupsComponent],
  template: `
    @if (feeder(); as feeder) {
      <app-feeding-groups [feeder]="feeder" />
    }
  `,
})
class PageComponent {
  readonly number = input(1);
  readonly shown = linkedSignal(this.number);
  private readonly devices = inject(DevicesService);
  protected readonly feeder = () =>
    this.devices.getFeedersAsArray().find(({ KRV_number }) => Number(KRV_number) === this.shown());
}

/** The first feeder of a generation, or a later one. */
async function open(isNewer: boolean, farm = new Farm(), at = 0) {
  const fits = farm.home.feeders.filter(
    ({ packet }) => packet >= 1_005_000 && packet >= 1_006_000 === isNewer,
  )[at];
  const screen = await openScreen(
    PageComponent,
    { number: fits?.KRV_number },
    { user: 'farmer', farm },
  );
  const { element, settle, text } = screen;
  await settle(() => element.querySelector('app-curve-editor') !== null);
  const row = (list: string, name: string) => {
    const rows = [...element.querySelectorAll<HTMLElement>(`.${list} li`)];
    const found = rows.find(({ textContent }) => textContent.trim() === name);
    if (!found) throw new Error(`No curve "${name}" in: ${text()}`);
    return found;
  };
  const press = async (list: string, name: string, part: '.name' | '.switch' = '.name') => {
    row(list, name).querySelector<HTMLElement>(part)?.click();
    await settle();
  };
  const isEditing = () => element.querySelector('app-curve-editor') !== null;
  return { ...screen, farm, row, press, isEditing };
}

test('newer feeders: a curve is chosen first, then switched, and its entry stays framed', async () => {
  const { press, isEditing, row, text } = await open(true);
  await press('edit', 'Powder doser right', '.switch');
  expect([isEditing(), text().includes('No changes')]).toEqual([false, true]);
  await press('edit', 'Powder doser right', '.switch');
  expect([isEditing(), text().includes('1 not saved')]).toEqual([true, true]);
  expect(row('edit', 'Powder doser right').className).toContain('chosen');

  await press('edit', 'Supplement');
  await press('edit', 'Supplement', '.switch');
  expect(isEditing()).toBe(false);
  expect(text()).toContain('“Supplement” is one powder alone, so there are no shares to edit.');
});

test('what is typed in the moment in which another curve is chosen belongs to the one on show', async () => {
  const { press, row, find, element, settle } = await open(true);
  const amount = () => element.querySelectorAll<HTMLInputElement>('app-curve-table input')[1];
  const field = amount();
  if (!field) throw new Error('No field');
  row('edit', 'Quantity per visit').querySelector<HTMLElement>('.name')?.click();
  Object.assign(field, { value: '7' }).dispatchEvent(new Event('input'));
  await settle();
  expect([find('.edit .chosen').textContent.trim(), amount()?.value]).toEqual([
    'Quantity per visit',
    '2',
  ]);
  await press('edit', 'Daily quantity');
  expect(amount()?.value).toBe('7');
});

test('older feeders: a curve is switched at once, and the edited one stays', async () => {
  const { press, isEditing, row, text } = await open(false);
  await press('edit', 'CMR concentration', '.switch');
  expect(text()).toContain('1 not saved');
  expect(isEditing()).toBe(true);
  expect(row('edit', 'Daily quantity').className).toContain('chosen');
});

test('whoever opens another group is asked about his changes, and one that he stays in keeps them', async () => {
  const { press, services, settle, tap, text } = await open(true);
  await press('edit', 'Whole milk share');
  await press('edit', 'Whole milk share', '.switch');
  const answer = async (result?: { delete_object: unknown; delete_dialog: true }) => {
    await tap('Group 2');
    const [request] = services.config.open_modals();
    expect(request?.header).toBe('edited_group');
    if (request) services.config.closeModal(result, request);
    await settle();
  };
  await answer();
  expect(text()).toContain('1 not saved');
  await answer({ delete_object: undefined, delete_dialog: true });
  await settle(() => text().includes('No changes'));
});

test('whoever edits a group hears it when somebody else resets it', async () => {
  const { farm, press, services, settle, tap, text } = await open(true);
  await tap('Group 2');
  await settle(() => text().includes('Whole milk share'));
  await press('edit', 'Whole milk share');
  await press('edit', 'Whole milk share', '.switch');
  const [feeder] = farm.home.feeders;
  const event = {
    event_type: 'EVENT_GROUP_option',
    ...feeder?.address,
    KRV_number: 1,
    GROUP_nr: 1,
  };
  farm.home.tell({ ...event, data: { GROUP_CURVE_enabled: 0 } });
  await settle(() => text().includes('Create new'));
  expect(services.config.open_modals().map(({ content }) => content)).toEqual(['group_was_reset']);
});

test('a feeder that mixes whole milk gets no group of powder before it has told how it works', async () => {
  const farm = new Farm();
  farm.disturbance.mishaps = ['GET_MILK_USAGE', 'GET_LIST'].map((cmd) => ({ cmd, drop: true }));
  const { field, tap, text, settle } = await open(true, farm);
  await tap('Group 4');
  for (const answer of ['Create new', 'Metabolic']) {
    field(answer).click();
    await settle();
  }
  await settle(() => text().includes('Select recipe:'));
  expect(farm.heard().some(({ cmd }) => cmd === 'CURVE_std')).toBe(false);
});

test('a reset names its feeder and group, and empties no group of the feeder that is on show by then', async () => {
  const farm = new Farm();
  const [first, second] = farm.home.feeders;
  for (const [iso, { group }] of farm.home.calves) if (group === 2) farm.home.calves.delete(iso);
  const { fixture, services, settle, tap, button } = await open(true, farm);
  const canReset = () => !button('Resetting feeding group').disabled;
  await tap('Group 3');
  await settle(canReset);
  await tap('Resetting feeding group');
  const [question] = services.config.open_modals();
  expect(question?.content_no_label).toBe('Drovik 1: Feeding group 3');
  fixture.componentInstance.shown.set(second?.KRV_number ?? NaN);
  await settle(canReset);
  const isSure = { delete_object: undefined, delete_dialog: true };
  if (question) services.config.closeModal(isSure, question);
  await settle();
  const isInUse = [first, second].map(
    (feeder) => feeder?.groups[2]?.options['GROUP_CURVE_enabled'],
  );
  expect(isInUse).toEqual([1, 1]);
});

test('a full curve that gets a value on day 0 has to lose a point, and the page says so', async () => {
  const farm = new Farm();
  const [group] = Object.values(farm.home.feeders[0]?.groups ?? {});
  const full = Object.fromEntries(Array.from({ length: 16 }, (_, at) => [at + 5, 1000]));
  if (group) group.graphs = { 0: full };
  const { element, services, settle, text, button } = await open(true, farm);
  const amount = element.querySelectorAll<HTMLInputElement>('app-curve-table input')[1];
  if (amount) amount.value = '2';
  amount?.dispatchEvent(new Event('input'));
  amount?.blur();
  await settle(() => text().includes('“Daily quantity” has one point more than'));
  expect(button('Saving feeding curve').disabled).toBe(true);

  element.querySelector<HTMLElement>('.delete:enabled')?.click();
  await settle(() => services.config.isModalOpen());
  const [dialog] = services.config.open_modals();
  if (dialog) services.config.closeModal({ delete_object: undefined, delete_dialog: true }, dialog);
  await settle(() => !text().includes('has one point more than'));
  expect(button('Saving feeding curve').disabled).toBe(false);
});

test('above the shares of a mix stands whose they are', async () => {
  const { press, text } = await open(true, new Farm(), 1);
  await press('edit', 'CMR 2');
  await press('edit', 'CMR 2', '.switch');
  expect(text()).toContain('Shares of “CMR concentration”. “CMR 2” gets the rest.');
});

test('only curves that the feeder has are offered', async () => {
  const farm = new Farm();
  const { groups } = farm.home.feeders[0] ?? {};
  if (groups?.[0]) groups[0].graphs = { 0: { 0: 6000 }, 2: { 0: 50 } };
  const { element } = await open(true, farm);
  const names = [...element.querySelectorAll('.edit li')].map((row) => row.textContent.trim());
  expect(names).toEqual(['Daily quantity', 'Whole milk share']);
});
