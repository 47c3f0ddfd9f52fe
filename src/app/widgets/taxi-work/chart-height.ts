import type { Config } from '../../core/app/config';

const heights = { xl: 600, lg: 600, md: 500, sm: 500, xs: 400 };

/** What stands above the chart and closely below it. */
const beside = 200;

/** Never higher than what one sees at once, but for phones: there the legend alone takes four lines. */
export function chartHeight(config: Config): number {
  const room = config.inner_height() - config.header_height() - config.footer_height();
  const size = config.window_size();
  return Math.min(heights[size], Math.max(size === 'xs' ? 360 : 300, room - beside));
}
