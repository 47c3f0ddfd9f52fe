/**
 * The charting library, of which only what our charts use is fetched, with the first chart. It draws
 * SVG: sharp at every size, and its texts can be read where there is no canvas, as in tests.
 */
import { BarChart, LineChart } from 'echarts/charts';
import {
  DataZoomSliderComponent,
  GridComponent,
  LegendComponent,
  MarkAreaComponent,
  TooltipComponent,
} from 'echarts/components';
import { init, use } from 'echarts/core';
import { LabelLayout } from 'echarts/features';
import { SVGRenderer } from 'echarts/renderers';

use([
  BarChart,
  DataZoomSliderComponent,
  GridComponent,
  LabelLayout,
  LegendComponent,
  LineChart,
  MarkAreaComponent,
  TooltipComponent,
  (library) =>
    SVGRenderer({
      ...library,
      registerPainter: (name, Painter) =>
        library.registerPainter(name, withDefinitionsFirst(Painter)),
    }),
]);

type PainterClass = Parameters<Parameters<typeof SVGRenderer>[0]['registerPainter']>[1];

/**
 * The library defines at the end what clips its lines. Safari lays out one after the other: where the
 * new clip comes after the new line, it takes the line for clipped away, and does not paint it.
 */
function withDefinitionsFirst(Painter: PainterClass): PainterClass {
  return class extends Painter {
    override refresh(): void {
      super.refresh();
      const definitions = this.getViewportRoot().querySelector('defs');
      if (definitions?.previousSibling) definitions.parentNode?.prepend(definitions);
    }
  };
}

export { init };
