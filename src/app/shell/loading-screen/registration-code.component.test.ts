import { expect, test } from 'vitest';
import { openScreen } from '../../testing/open-screen';
import { RegistrationCodeComponent } from './registration-code.component';

const advice = 'begin again with a new one';

test('after an interruption one reads what to do if a machine has got the code meanwhile', async () => {
  const inputs = { device: 'REGISTRATION_PJ', id: 'A1B2C3' };
  const surroundings = { user: 'farmer', environment: 'VELMORA.NET' } as const;
  const { farm, services, settle, text } = await openScreen(
    RegistrationCodeComponent,
    inputs,
    surroundings,
  );
  expect(text()).not.toContain(advice);
  farm.hangUp('cloud');
  await settle(() => services.login.getServerNotConnected());
  await settle(() => !services.login.getServerNotConnected());
  expect(text()).toContain(advice);
});
