import { expect, test } from 'vitest';
import type { Environment } from '../../platform/build-settings';
import { openScreen } from '../../testing/open-screen';
import { LoginDialogComponent } from './login-dialog.component';

async function openPage(environment: Environment) {
  const screen = await openScreen(LoginDialogComponent, {}, { environment });
  const submit = () => screen.find<HTMLButtonElement>('[type=submit]');
  await screen.settle(() => !submit().disabled);
  const logIn = async (fields: Record<string, string>) => {
    for (const [name, text] of Object.entries(fields)) {
      const field = screen.element.querySelector<HTMLInputElement>(`input[name=${name}]`);
      if (!field) continue;
      field.value = text;
      field.dispatchEvent(new Event('input', { bubbles: true }));
    }
    submit().click();
    await screen.settle();
  };
  const logins = () => screen.farm.heard().filter(({ cmd }) => cmd === 'LOGIN');
  return { ...screen, logIn, logins };
}

test('a refused login is told until something is typed', async () => {
  const { element, find, logIn, settle } = await openPage('VELMORA.LOCAL');
  await logIn({ username: 'farmer', password: 'wrong' });
  await settle(() => element.querySelector('[role=alert]') !== null);
  find('form').dispatchEvent(new Event('input'));
  await settle(() => element.querySelector('[role=alert]') === null);
});

test.each([
  ['farmer', '/app-home'],
  ['installer', '/app-production-page'],
])("on the farm server's page %s begins at %s", async (user, page) => {
  const { logIn, services, settle } = await openPage('VELMORA.LOCAL');
  await logIn({ username: user, password: user });
  await settle(() => services.login.getUserLoggedIn());
  expect(services.config.getActivePage()).toBe(page);
});

test('whoever logs in with Enter sees the button wait for the farm server', async () => {
  const { farm, find, services, settle } = await openPage('VELMORA.LOCAL');
  farm.disturbance.mishaps = [{ cmd: 'LOGIN', drop: true }];
  for (const name of ['username', 'password']) {
    find<HTMLInputElement>(`input[name=${name}]`).value = 'farmer';
  }
  const enter = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true });
  find('input[name=password]').dispatchEvent(enter);
  await settle(() => find('[type=submit]').textContent.includes('Logging in'));
  // No machine hears of a login.
  expect(services.wsHandler.getSilentServer()).toBe('LOCAL');
});

test('an empty field is named by the app itself, and takes the focus', async () => {
  const { element, find, logIn, logins, settle } = await openPage('VELMORA.NET');
  await logIn({ farm: 'Sonnenhof', username: '', password: '' });
  const complaints = () => [...element.querySelectorAll('.message')].map((one) => one.textContent);
  await settle(() => complaints().length === 2);
  expect(complaints()[0]).toContain('Please fill this in');
  expect(document.activeElement).toBe(find('input[name=username]'));
  await logIn({ username: 'farmer' });
  await settle(() => complaints().length === 1);
  expect(logins()).toEqual([]);
});

test('who does not agree to the privacy notice is told why he is logged out', async () => {
  const { logIn, services, settle, text } = await openPage('VELMORA.LOCAL');
  await logIn({ username: 'newcomer', password: 'newcomer' });
  const { config } = services;
  await settle(() => config.isModalOpen());
  const [question] = config.open_modals();
  if (question) config.closeModal(undefined, question);
  await settle(() => text().includes('did not agree to the privacy notice'));
  await logIn({ username: 'farmer', password: 'farmer' });
  await settle(() => !text().includes('did not agree to the privacy notice'));
});

test.each([
  { environment: 'VELMORA.LOCAL', farm_name: 'local' },
  { environment: 'VELMORA.NET', farm_name: 'Sonnenhof' },
] as const)('$environment: five presses log in once', async ({ environment, farm_name }) => {
  const { logIn, logins, services, settle } = await openPage(environment);
  // Phones add a blank to what they suggest.
  const typed = { farm: 'Sonnenhof ', username: 'farmer ', password: 'farmer' };
  await Promise.all(Array.from({ length: 5 }, () => logIn(typed)));
  await settle(() => services.login.getUserLoggedIn());
  expect(logins()).toEqual([
    expect.objectContaining({ farm_name, user_name: 'farmer', password: 'farmer' }),
  ]);
});

test('the demo account chooses a language and logs in nowhere', async () => {
  const { element, logIn, logins } = await openPage('VELMORA.NET');
  await logIn({ farm: 'quintafarmex', username: 'palmosin', password: 'any' });
  expect(element.querySelectorAll('app-language-flags img')).toHaveLength(21);
  expect(logins()).toEqual([]);
});

test('a demo that gets no data from the cloud blames no machine', async () => {
  const { element, farm, logIn, services, settle } = await openPage('VELMORA.NET');
  farm.disturbance.refuse = true;
  await logIn({ farm: 'quintafarmex', username: 'palmosin', password: 'any' });
  element.querySelector<HTMLElement>('app-language-flags button')?.click();
  await settle(() => services.config.loadingscreen().state === 'TIMEOUT');
  expect(services.config.loadingscreen().missing).toBe('CLOUD');
});
