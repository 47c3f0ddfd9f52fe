import { TestBed } from '@angular/core/testing';
import { expect, onTestFinished, test, vi } from 'vitest';
import { Farm } from '../../../../farm/farm';
import type { Mishap } from '../../../../farm/mishaps';
import type { Environment } from '../../platform/build-settings';
import { OpenedDetail } from '../../shell/frame/opened-detail';
import { openScreen } from '../../testing/open-screen';
import { RegistrationComponent } from './registration.component';

async function openRegistration(environment: Environment = 'VELMORA.NET', farm = new Farm()) {
  const screen = await openScreen(RegistrationComponent, {}, { environment, farm });
  return {
    ...screen,
    code: () => screen.element.querySelector('.code')?.textContent ?? '',
    heard: (cmd: string) => farm.heard().filter((message) => message['cmd'] === cmd),
  };
}

/** The page with the code that it has shown. */
async function showCode(environment?: Environment, mishaps: Mishap[] = []) {
  const screen = await openRegistration(environment);
  const { code, element, farm, find, settle } = screen;
  await settle(() => element.querySelector('app-language-flags button') !== null);
  farm.disturbance.mishaps = mishaps;
  find('app-language-flags button').click();
  await settle(() => code() !== '');
  const entered = (registration_id?: string | number) => {
    const data = { initial_device: 'A1', registration_id };
    farm.say(JSON.stringify({ cmd: 'SET_REGISTRATION_TOKEN', message: 'SUCCESS', data }));
  };
  const type = async (name: string, text: string) => {
    const field = find<HTMLInputElement>(`input[name=${name}]`);
    field.value = text;
    field.dispatchEvent(new Event('input'));
    await settle();
  };
  /** Somebody has entered the code, and now all of the account. */
  const fillIn = async (username: string) => {
    entered();
    await settle(() => element.querySelector('app-account-form') !== null);
    const entry = { farm: 'Talhof', username, password: 'secret', mail: 'a@b.de' };
    for (const [name, value] of Object.entries(entry)) await type(name, value);
    await type('password_validate', 'secret');
    await type('mail_validate', 'a@b.de');
    await settle(() => !screen.button('Register farm').disabled);
  };
  return { ...screen, entered, fillIn, type };
}

test("only the code's own entry leads to the account, which is sent to the cloud alone", async () => {
  const { button, code, element, entered, farm, heard, settle, text, type } =
    await showCode('VELMORA.APP');
  const hasForm = () => element.querySelector('app-account-form') !== null;
  entered('ANOTHER');
  await settle();
  expect(hasForm()).toBe(false);
  entered(code());
  await settle(hasForm);

  // Quick typing asks once. Phones add a blank to what they suggest.
  for (const name of ['Tal', 'Talh', 'Talhof ']) await type('farm', name);
  await type('username', 'anna ');
  await type('password', 'secret');
  await type('password_validate', 'secret');
  await type('mail', 'a@b.de');
  expect(button('Register farm').disabled).toBe(true);
  await type('mail_validate', 'a@b.de');
  await settle(() => !button('Register farm').disabled);
  expect(heard('CHECK_FARM').map(({ data }) => data)).toEqual(['Talhof ']);

  farm.advance(20);
  button('Register farm').click();
  await settle(() => text().includes('successful'));
  // The farm server is connected, too, and would have heard a second one.
  expect(heard('REGISTER_FARM').map(({ data }) => data)).toEqual([
    expect.objectContaining({ farm: 'Talhof', username: 'anna', language: 'de' }),
  ]);
});

test('a code of digits alone is known again when somebody has entered it', async () => {
  const data = { registration_id: 481516, session_id: 'S' };
  const mishaps = [{ cmd: 'GET_REGISTRATION_ID', refuse: { data } }];
  const { code, element, entered, settle } = await showCode('VELMORA.NET', mishaps);
  expect(code()).toContain('481516');
  entered(data.registration_id);
  await settle(() => element.querySelector('app-account-form') !== null);
});

test.each(['GET_LANGUAGES', 'GET_REGISTRATION_ID'])(
  'a cloud that refuses %s says so, and can be asked again',
  async (cmd) => {
    const farm = new Farm();
    farm.disturbance.mishaps = [{ cmd, nth: 1, refuse: true }];
    const { code, find, settle, tap, text } = await openRegistration('VELMORA.NET', farm);
    const isRefused = () => text().includes('Cloud has refused this');
    await settle(() => isRefused() || text().includes('English'));
    if (!isRefused()) find('app-language-flags button').click();
    await settle(isRefused);
    await tap('Try again');
    await settle(() => !isRefused());
    if (cmd === 'GET_REGISTRATION_ID') await settle(() => code() !== '');
  },
);

test('a cloud that does not answer is named, and asked until it gives a code', async () => {
  const { code, farm, find, heard, settle, text } = await openRegistration();
  await settle(() => text().includes('English'));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  farm.disturbance.drop = ['GET_REGISTRATION_ID'];
  find('app-language-flags button').click();
  await settle(() => heard('GET_REGISTRATION_ID').length === 1);
  vi.advanceTimersByTime(4000);
  await settle(() => text().includes('Cloud does not answer'));
  farm.disturbance.drop = [];
  vi.advanceTimersByTime(17_000);
  await settle(() => code() !== '');
  expect(text()).not.toContain('does not answer');
});

test('the code runs out by the clock, and leads back to the login', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const { services, settle, text } = await showCode();
  vi.advanceTimersByTime(1000);
  await settle(() => text().includes('00:59:59'));
  // A window in the background sleeps.
  vi.setSystemTime(Date.now() + 3_598_000);
  vi.advanceTimersByTime(1000);
  await settle(() => services.config.getCurrentPage() === 'app-login-dialog');
});

test('whoever stays with his entries when the code runs out hears from the cloud what they are worth', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const { fillIn, services, settle, tap, text } = await showCode();
  await fillIn('anna');
  const navigate = vi.spyOn(services.config, 'navigate').mockResolvedValue(false);
  vi.setSystemTime(Date.now() + 3_600_000);
  vi.advanceTimersByTime(1000);
  expect(navigate).toHaveBeenCalledOnce();
  await tap('Register farm');
  await settle(() => text().includes('Registration failed'));
});

test('a user name that is too short without its last blank is told, and nothing is sent', async () => {
  const { fillIn, heard, settle, tap, text } = await showCode();
  await fillIn('an ');
  await tap('Register farm');
  await settle(() => text().includes('between 3 and 60'));
  expect(heard('REGISTER_FARM')).toEqual([]);
});

test('an account that the cloud opens late is open', async () => {
  const { farm, fillIn, settle, tap, text } = await showCode();
  await fillIn('anna');
  farm.advance(20);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  farm.disturbance.mishaps = [{ cmd: 'REGISTER_FARM', delay: 30_000 }];
  await tap('Register farm');
  vi.advanceTimersByTime(21_000);
  await settle(() => text().includes('It may be done all the same.'));
  vi.advanceTimersByTime(10_000);
  await settle(() => text().includes('successful'));
});

test('whoever corrects his entries is not sent away by a refusal that comes late', async () => {
  const { farm, fillIn, settle, tap, text } = await showCode();
  await fillIn('anna');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  farm.disturbance.mishaps = [{ cmd: 'REGISTER_FARM', delay: 30_000, refuse: true }];
  await tap('Register farm');
  vi.advanceTimersByTime(21_000);
  await settle(() => text().includes('It may be done all the same.'));
  TestBed.inject(OpenedDetail).close();
  vi.advanceTimersByTime(10_000);
  await settle();
  expect(text()).not.toContain('Registration failed');
});
