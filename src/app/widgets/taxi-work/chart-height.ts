import type { Config } from '../../core/app/config';

const heights = { xl: 600, lg: 600, md: 500, sm: 500, xs: 400 };

/** What stands above the chart and closely below it. */
const beside = 200;

/** Never higher than what one sees at once. */
export function chartHeight(config: Config): number {
  const room = config.inner_height() - config.header_height() - config.footer_height();
  return Math.min(heights[config.window_size()], Math.max(300, room - beside));
}
