import type { SizeClass } from '../../../core/app/window-size';

/** How many days a window has room for, today first. */
export const historyDays = (size: SizeClass) => ({ xl: 4, lg: 4, md: 3, sm: 2, xs: 2 })[size];
