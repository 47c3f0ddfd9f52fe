// Starts the app: settings, device and services first, then the root screen, then the services' own
// start, which finds out who is logged in.
import {
  ErrorHandler,
  inject,
  isDevMode,
  provideAppInitializer,
  provideCheckNoChangesConfig,
} from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import {
  provideRouter,
  Router,
  withNavigationErrorHandler,
  withRouterConfig,
} from '@angular/router';
import { MissingCode } from './app/core/app/missing-code';
import { currentPlatform } from './app/platform';
import { deviceLanguages } from './app/core/format/languages';
import { loadBuildSettings } from './app/platform/build-settings';
import { provideServices } from './app/provide-services';
import { buildServices } from './app/services';
import { provideAdoptedStyles } from './app/shell/adopted-styles';
import { dialogTypes } from './app/shell/dialogs/dialog-types';
import { Failures } from './app/shell/failures';
import { RootComponent } from './app/shell/root.component';
import { AngularPageRouter } from './app/shell/routes/angular-page-router';
import { fetchAhead } from './app/shell/routes/fetch-ahead';
import { pages } from './app/shell/routes/pages';
import { routesOf } from './app/shell/routes/routes';
import { StepBack } from './app/shell/step-back';
import { provideWordBreaks } from './app/shell/word-breaks';

/** The text that index.html shows until there is a page. */
const startText = () => document.getElementById('start');
const tellFailure = () => startText()?.classList.add('failed');

/**
 * Some browsers keep a page that was left as it was, and show it again when its user steps back.
 * Meanwhile its connection has ended, and perhaps the login.
 */
addEventListener('pageshow', ({ persisted }) => {
  if (!persisted) return;
  document.body.hidden = true;
  location.reload();
});

async function start(): Promise<void> {
  const [platform, settings] = await Promise.all([currentPlatform(), loadBuildSettings()]);
  const pageRouter = new AngularPageRouter();
  const services = buildServices(platform, settings, pageRouter);
  const { config, dataHandler } = services;
  // On their way while the root screen is built.
  dataHandler.expectTranslations(deviceLanguages()[0] ?? 'en');

  await bootstrapApplication(RootComponent, {
    providers: [
      provideServices(services),
      provideAdoptedStyles(),
      provideWordBreaks(),
      { provide: ErrorHandler, useClass: Failures },
      provideRouter(
        routesOf(pages),
        // Who is kept on his page when he steps back can step back again.
        withRouterConfig({ canceledNavigationResolution: 'computed' }),
        // The code of a page could not be fetched.
        withNavigationErrorHandler(({ url }) => {
          const missing = inject(MissingCode);
          const wanted = new URL(url.slice(1), document.baseURI).href;
          if (!startText()) void missing.tell(wanted);
          else void missing.reload(wanted).then((isOver) => isOver || tellFailure());
        }),
      ),
      provideAppInitializer(() => {
        pageRouter.connect(inject(Router), inject(StepBack));
        if (settings.fetch_ahead) void fetchAhead(pages, Object.values(dialogTypes));
      }),
      // Reports fields that changed without a signal. Does nothing in production builds.
      provideCheckNoChangesConfig({ exhaustive: true, interval: 1000 }),
    ],
  });
  pageRouter.onNavigated(() => startText()?.remove());
  config.start();
}

start().then(
  () => {
    if (isDevMode()) return;
    const silent = () => undefined;
    Object.assign(console, { log: silent, error: silent, warn: silent, info: silent });
  },
  (error: unknown) => {
    console.error(error);
    tellFailure();
  },
);
