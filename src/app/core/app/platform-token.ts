import { InjectionToken } from '@angular/core';
import type { Platform } from '../../platform/platform';

/** The device under the app, for the services and screens that Angular builds. */
export const PLATFORM = new InjectionToken<Platform>('platform');
