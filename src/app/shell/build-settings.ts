import { InjectionToken } from '@angular/core';
import type { BuildSettings } from '../platform/build-settings';

/** The settings of the build, for the screens that show or use them. */
export const BUILD_SETTINGS = new InjectionToken<BuildSettings>('build settings');
