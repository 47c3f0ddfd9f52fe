import { TestBed, type ComponentFixture } from '@angular/core/testing';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { Farm } from '../../../../farm/farm';
import { readBuildSettings } from '../../platform/build-settings';
import { provideServices } from '../../provide-services';
import { buildServices, type Services } from '../../services';
import { testPlatform } from '../../testing/test-platform';
import { TestRouter } from '../../testing/test-router';
import { LoginDialogComponent } from './login-dialog.component';

let farm: Farm;
let services: Services;
let fixture: ComponentFixture<LoginDialogComponent>;
let page: HTMLElement;

beforeEach(() => {
  farm = new Farm();
});
afterEach(() => {
  fixture.destroy();
  farm.stop();
});

async function openPage(environment: string): Promise<void> {
  const router = new TestRouter();
  services = buildServices(testPlatform({ farm }), readBuildSettings({ environment }), router);
  services.config.start();
  await services.login.restored();
  TestBed.configureTestingModule({ providers: [provideServices(services)] });
  fixture = TestBed.createComponent(LoginDialogComponent);
  page = fixture.nativeElement as HTMLElement;
  await until(() => submit().disabled === false);
}

const submit = () =>
  page.querySelector<HTMLButtonElement>('[type=submit]') ?? new HTMLButtonElement();

/** Waits for something that the farm's answers bring about. */
async function until(isReached: () => boolean): Promise<void> {
  await expect.poll(async () => (await fixture.whenStable(), isReached())).toBe(true);
}

async function logIn(fields: Record<string, string>): Promise<void> {
  for (const [name, text] of Object.entries(fields)) {
    const field = page.querySelector<HTMLInputElement>(`input[name=${name}]`);
    if (!field) continue;
    field.value = text;
    field.dispatchEvent(new Event('input', { bubbles: true }));
  }
  submit().click();
  await fixture.whenStable();
}

const logins = () => farm.heard().filter(({ cmd }) => cmd === 'LOGIN');

test('a refused login is told until something is typed', async () => {
  await openPage('VELMORA.LOCAL');
  await logIn({ username: 'farmer', password: 'wrong' });
  await until(() => page.querySelector('[role=alert]') !== null);
  page.querySelector('form')?.dispatchEvent(new Event('input'));
  await until(() => page.querySelector('[role=alert]') === null);
});

test.each([
  { environment: 'VELMORA.LOCAL', farm_name: 'local' },
  { environment: 'VELMORA.NET', farm_name: 'Sonnenhof' },
])('$environment: five presses log in once', async ({ environment, farm_name }) => {
  await openPage(environment);
  // Phones add a blank to what they suggest.
  const typed = { farm: 'Sonnenhof ', username: 'farmer ', password: 'farmer' };
  await Promise.all(Array.from({ length: 5 }, () => logIn(typed)));
  await until(() => services.login.getUserLoggedIn());
  expect(logins()).toEqual([
    expect.objectContaining({ farm_name, user_name: 'farmer', password: 'farmer' }),
  ]);
});

test('the demo account chooses a language and logs in nowhere', async () => {
  await openPage('VELMORA.NET');
  await logIn({ farm: 'quintafarmex', username: 'palmosin', password: 'any' });
  expect(page.querySelectorAll('app-demo-languages img')).toHaveLength(21);
  expect(logins()).toEqual([]);
});
