import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { logIn } from '../../../../../farm/test-app';
import { HealthscorerService } from '../../../areas/health/healthscorer-service';
import { recordOf } from '../../../core/values';
import { openScreen } from '../../../testing/open-screen';
import { ActionChooserComponent } from './action-chooser.component';
import { HealthscorerConfiguratorComponent } from './configurator.component';

const condition = 'general_condition = 3';
const vet = 'Treat as agreed with the veterinarian';

async function openPage() {
  const farm = new Farm();
  const other = await logIn(farm);
  const screen = await openScreen(HealthscorerConfiguratorComponent, {}, { user: 'farmer', farm });
  await screen.settle(() => screen.text().includes(vet));
  const stored = async () => {
    const reply = await other.ask({ cmd: 'GET_HEALTHSCORER_SETTINGS' });
    return recordOf(recordOf(reply?.['data'])[condition])['do'];
  };
  const edit = () => screen.tap('Edit actions: Bad general condition');
  /** As the dialog gives it. */
  const choose = async (...actions: string[]) => {
    if (screen.services.config.open_modals().length === 0) await edit();
    const [dialog] = screen.services.config.open_modals();
    if (!dialog) throw new Error('No dialog');
    screen.services.config.closeModal(actions, dialog);
    await screen.fixture.whenStable();
  };
  return { screen, other, stored, edit, choose };
}

test('what somebody else has done with the same list meanwhile stays', async () => {
  const { screen, other, stored, choose } = await openPage();
  expect(await stored()).toEqual(['inform_manager', 'vet_plan']);
  const theirs = { [condition]: { do: ['inform_manager', 'vet_plan', 'Warm the calf'] } };
  await other.ask({ cmd: 'SET_HEALTHSCORER_SETTINGS', data: theirs });
  await choose('vet_plan', 'NSAID');
  await screen.settle(() => screen.text().includes('Saved'));
  expect(await stored()).toEqual(['vet_plan', 'NSAID', 'Warm the calf']);
  expect(screen.text()).toContain('Warm the calf');
  const sent = screen.farm.heard().findLast(({ cmd }) => cmd === 'SET_HEALTHSCORER_SETTINGS');
  expect(Object.keys(recordOf(sent?.['data']))).toHaveLength(13);
});

test('what somebody else adds while the dialog is open, and the page shows, stays too', async () => {
  const { screen, other, stored, edit, choose } = await openPage();
  await edit();
  const theirs = { [condition]: { do: ['inform_manager', 'vet_plan', 'Warm the calf'] } };
  await other.ask({ cmd: 'SET_HEALTHSCORER_SETTINGS', data: theirs });
  TestBed.inject(HealthscorerService).renew();
  await screen.settle(() => screen.text().includes('Warm the calf'));
  await choose('vet_plan', 'NSAID');
  await screen.settle(() => screen.text().includes('Saved'));
  expect(await stored()).toEqual(['vet_plan', 'NSAID', 'Warm the calf']);
});

test('a refused choice stays on show and says so, until the farm takes it', async () => {
  const { screen, stored, choose } = await openPage();
  const { disturbance } = screen.farm;
  disturbance.mishaps = [{ cmd: 'SET_HEALTHSCORER_SETTINGS', refuse: { message: 'BUSY' } }];
  await choose('NSAID');
  await screen.settle(() => screen.text().includes('Not saved'));
  expect(screen.text()).toContain('Analgesic (NSAID)');
  expect(await stored()).toEqual(['inform_manager', 'vet_plan']);
  disturbance.mishaps = [];
  await screen.tap('Save');
  await screen.settle(() => screen.text().includes('Saved'));
  expect(await stored()).toEqual(['NSAID']);
});

test('a finding that nobody can change says in words what it needs', async () => {
  const { screen } = await openPage();
  const words = 'Temperature: > 39.5 °C; Navel: Slightly thick or moist / Thick, hot and painful';
  expect(screen.text()).toContain(`measure_temperature = 2, navel = 2|3${words}`);
});

test('in the demo a choice is only shown', async () => {
  const { screen, stored, choose } = await openPage();
  screen.services.config.is_demo_version.set(true);
  await choose('NSAID');
  await screen.settle(() => !screen.text().includes(vet));
  expect(await stored()).toEqual(['inform_manager', 'vet_plan']);
});

test('whoever cannot tell the rules is named, and asked again on request', async () => {
  const farm = new Farm();
  const refuse = { answer: 'ERROR', http_status_code: 503 };
  farm.disturbance.mishaps = [{ cmd: 'GET_LIFE_ID_OVERVIEW', refuse: { ...refuse } }];
  const screen = await openScreen(HealthscorerConfiguratorComponent, {}, { user: 'farmer', farm });
  await screen.settle(() => screen.text().includes('Farm server has refused'));
  expect(screen.text()).toContain('The server that keeps this is not available');
  farm.disturbance.mishaps = [];
  await screen.tap('Try again');
  await screen.settle(() => screen.text().includes(vet));
});

test('an action is chosen, typed once, and found by a search that leaves out what everybody has', async () => {
  const request = {
    type: 'app-health-scorer-configurator-modal',
    data: { do: ['NSAID'] },
  } as const;
  const screen = await openScreen(
    ActionChooserComponent,
    { settings: request },
    { user: 'farmer' },
  );
  const type = async (field: HTMLInputElement | undefined, text: string) => {
    if (!field) throw new Error('No field');
    field.value = text;
    field.dispatchEvent(new Event('input'));
    await screen.fixture.whenStable();
  };
  const fields = () => [...screen.element.querySelectorAll('input')];
  const rows = () =>
    [...screen.element.querySelectorAll('.row')].map((row) => row.textContent.trim());
  await screen.settle(() => rows().includes('Offer water'));

  await type(fields()[1], 'NSAID');
  await screen.tap('Remove action');
  await type(fields()[1], 'Warm the calf');
  await screen.tap('Add action');
  expect(rows().filter((text) => text === 'Warm the calf')).toHaveLength(1);
  await type(fields()[0], 'a');
  expect(rows()).toEqual(['Offer water', 'Warm the calf']);
  await screen.tap('Offer water', 'Save');
  expect(screen.told.close).toEqual([['NSAID', 'Warm the calf', 'Offer water']]);
});
