import { provideCheckNoChangesConfig } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { RootComponent } from './app/shell/root.component';

bootstrapApplication(RootComponent, {
  providers: [
    // Reports fields that changed without a signal. Does nothing in production builds.
    provideCheckNoChangesConfig({ exhaustive: true, interval: 1000 }),
  ],
}).catch((error: unknown) => console.error(error));
