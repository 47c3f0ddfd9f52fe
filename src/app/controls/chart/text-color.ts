/** The colours of a chart are chosen for its lines. Figures are thinner, and need a darker shade. */

/** What WCAG asks of text on white: white has a luminance of 1. */
const brightest = 1.05 / 4.5 - 0.05;

const linear = (channel: number) =>
  channel <= 0.04045 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4;

const luminance = ([red = 0, green = 0, blue = 0]: readonly number[]) =>
  0.2126 * linear(red) + 0.7152 * linear(green) + 0.0722 * linear(blue);

/** The colour itself where it can be read, else its first darker shade that can. */
export function textColor(color: string): string {
  const digits = /^#(..)(..)(..)$/.exec(color)?.slice(1);
  if (!digits) return color;
  let channels = digits.map((two) => parseInt(two, 16) / 255);
  while (luminance(channels) > brightest) channels = channels.map((channel) => channel * 0.97);
  const hex = (channel: number) =>
    Math.floor(channel * 255)
      .toString(16)
      .padStart(2, '0');
  return `#${channels.map(hex).join('')}`;
}
