import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { expect, test } from 'vitest';
import { CanDeactiveService } from '../../core/editing/can-deactive-service';
import { Config } from '../../core/app/config';
import { LoginService } from '../../core/session/login-service';
import { PermissionsService } from '../../core/session/permissions-service';
import { DataHandler } from '../../core/store/data-handler';
import type { Page } from './pages';
import { routesOf } from './routes';

@Component({ selector: 'app-some-page', template: '' })
class SomePage {}

const load = () => Promise.resolve(SomePage);
const pages: Page[] = [
  { path: 'app-login-dialog', load, audience: 'everybody' },
  { path: 'app-home', load },
  { path: 'app-boxes-list', load },
  { path: 'app-production-page', load },
  { path: 'app-controls', load, audience: 'developer' },
  { path: 'app-lumora-download', load, audience: 'developer', environment: 'VELMORA.LOCAL' },
  { path: 'vnc-dvx-demo-page', load, audience: 'feeder-demo' },
  { path: 'app-calf-feedingcurves', load, right: ['manage', 'feeder', 'feeder_curves'] },
];

type User = 'nobody' | 'helper' | 'farmer' | 'developer' | 'installer';

/** Opens the app at an address, and gives a way to go on from there. */
async function startAt(address: string, user: User) {
  const isLoggedIn = () => user !== 'nobody';
  const fakes = [
    [
      LoginService,
      { restored: () => Promise.resolve(), canActivate: isLoggedIn, getUserLoggedIn: isLoggedIn },
    ],
    [
      PermissionsService,
      {
        isDeveloper: () => user === 'developer',
        getUserAccess: (...right: string[]) =>
          user === 'farmer' && right.join() === 'manage,feeder,feeder_curves',
      },
    ],
    [Config, { getEnvironment: () => 'VELMORA.NET', isCommissioning: () => user === 'installer' }],
    [DataHandler, { loadTranslations: () => Promise.resolve(true) }],
    [CanDeactiveService, new CanDeactiveService()],
  ] as const;
  TestBed.configureTestingModule({
    providers: [
      provideRouter(routesOf(pages)),
      fakes.map(([provide, useValue]) => ({ provide, useValue })),
    ],
  });
  await RouterTestingHarness.create(address);
  return TestBed.inject(Router);
}

test.each<[User, string, string]>([
  ['nobody', '/', '/app-login-dialog'],
  ['nobody', '/app-home', '/app-login-dialog'],
  ['nobody', '/no-such-page', '/app-login-dialog'],
  ['farmer', '/', '/app-home'],
  ['farmer', '/no-such-page', '/app-home'],
  ['farmer', '/app-calf-feedingcurves', '/app-calf-feedingcurves'],
  ['helper', '/app-calf-feedingcurves', '/app-home'],
  ['farmer', '/app-controls', '/app-home'],
  ['developer', '/app-controls', '/app-controls'],
  ['developer', '/app-lumora-download', '/app-home'],
  ['nobody', '/vnc-dvx-demo-page', '/app-login-dialog'],
  ['installer', '/', '/app-production-page'],
])('%s who starts at %s sees %s', async (user, address, shown) => {
  expect((await startAt(address, user)).url).toBe(shown);
});

test('whoever is refused later stays on the page shown', async () => {
  const router = await startAt('/app-login-dialog', 'nobody');
  expect(await router.navigateByUrl('/app-home')).toBe(false);
  expect(router.url).toBe('/app-login-dialog');
});

test('a page with unsaved changes is left only with its consent', async () => {
  const router = await startAt('/app-boxes-list', 'farmer');
  const agrees = [false, true];
  TestBed.inject(CanDeactiveService).setChange(true, () =>
    Promise.resolve(Boolean(agrees.shift())),
  );
  expect(await router.navigateByUrl('/app-home')).toBe(false);
  expect(await router.navigateByUrl('/app-home')).toBe(true);
});
