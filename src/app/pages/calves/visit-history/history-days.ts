import type { SizeClass } from '../../../core/window/window-size';

/** How many days there is room for, today first: an open menu may leave the table that of a phone. */
export const historyDays = (window: SizeClass, table: SizeClass) =>
  table === 'xs' ? 2 : { xl: 4, lg: 4, md: 3, sm: 2, xs: 2 }[window];
