import { expect, test } from 'vitest';
import { openScreen } from '../../testing/open-screen';
import { CloudRegistrationComponent } from './cloud-registration.component';

async function open() {
  const screen = await openScreen(CloudRegistrationComponent, {}, { user: 'farmer' });
  const { farm, settle, text } = screen;
  await settle(() => text().includes('Sonnenhof'));
  const tellState = (data: object) => farm.say(JSON.stringify({ cmd: 'VELNET_STATE', data }));
  return { ...screen, tellState };
}

test('the farm server leaves its farm when it says so, and a refused code is told at its field', async () => {
  const { farm, services, settle, tap, text, type } = await open();
  const { config } = services;
  await tap('Take it off the farm');
  const [question] = config.open_modals();
  // The reply comes, and the server has not told anything new.
  farm.disturbance.mishaps = [{ cmd: 'UNREGISTER_DEVICE', refuse: { message: 'SUCCESS' } }];
  if (question) config.closeModal({ delete_dialog: true }, question);
  await settle(() => config.loadingscreen().state === 'SUCCESS');
  expect(text()).toContain('Sonnenhof');

  farm.disturbance.mishaps = [];
  await tap('Take it off the farm');
  const [again] = config.open_modals();
  if (again) config.closeModal({ delete_dialog: true }, again);
  await settle(() => text().includes('Registration code'));

  await type('Registration code', 'K7M4QX');
  await tap('OK');
  await settle(() => text().includes('Registration failed'));
  expect(config.loadingscreen().state).toBe('SUCCESS');
  await type('Registration code', 'K7M4Q');
  expect(text()).not.toContain('Registration failed');
  farm.disturbance.mishaps = [{ cmd: 'SET_REGISTRATION_TOKEN', refuse: { message: 'DENIED' } }];
  await tap('OK');
  await settle(() => text().includes('Registration failed'));
});

test('it is online only while both the server and the app are', async () => {
  const { farm, settle, tellState, text } = await open();
  expect(text()).toContain('Online');
  tellState({ state: false, farm_name: 'Sonnenhof' });
  await settle(() => text().includes('Offline'));
  tellState({ state: true });
  await settle(() => text().includes('Online') && text().includes('Registration code'));
  farm.disturbance.refuse = true;
  farm.hangUp();
  await settle(() => text().includes('Offline'));
});

test('whoever comes through the cloud reads that it is connected', async () => {
  const surroundings = { user: 'farmer', environment: 'VELMORA.NET' } as const;
  const { settle, text } = await openScreen(CloudRegistrationComponent, {}, surroundings);
  await settle(() => text().includes('Connections Online'));
});

test('a description that others give does not take away what is typed', async () => {
  const { button, farm, field, settle, type } = await open();
  const label = 'Description of the farm server';
  const tell = (velmora_description: string) =>
    farm.say(JSON.stringify({ cmd: 'EVENT_VELMORA_DESCRIPTION', data: { velmora_description } }));
  tell('Behind the tank');
  await settle(() => field(label).value === 'Behind the tank');
  tell('');
  await settle();
  expect(field(label).value).toBe('Behind the tank');
  // Others may have emptied it: without an entry nothing brings it back.
  expect(button('Save').disabled).toBe(true);
  await type(label, 'Mine');
  tell('In the hall');
  await settle();
  expect(field(label).value).toBe('Mine');
});
