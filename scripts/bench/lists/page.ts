/** The app's own table of 10,000 calves, alone on a page. */
import { bootstrapApplication } from '@angular/platform-browser';
import english from '../../../generated/assets/label/en.json';
import { TableSectionComponent } from '../../../src/app/pages/controls/table-section.component';
import { browserPlatform } from '../../../src/app/platform/browser';
import { readBuildSettings } from '../../../src/app/platform/build-settings';
import { provideServices } from '../../../src/app/provide-services';
import { buildServices } from '../../../src/app/services';
import { TestRouter } from '../../../src/app/testing/test-router';
import type {} from './lever';
import { operators } from '../../../src/app/widgets/filters/filters';

document.body.replaceChildren(document.createElement('app-table-section'));
const services = buildServices(browserPlatform(), readBuildSettings({}), new TestRouter());
services.converters.setTranslations(english);
services.config.setWindowSize(innerWidth, innerHeight);

const app = await bootstrapApplication(TableSectionComponent, {
  providers: [provideServices(services)],
});
const { table } = app.components[0]?.instance as TableSectionComponent;
const [, over] = operators;
window.lever = {
  step() {
    const turn = new WheelEvent('wheel', { deltaY: 100, bubbles: true, cancelable: true });
    document.querySelector('.area')?.dispatchEvent(turn);
  },
  sort: () => table.tableHeaderSettings.sortBy('age'),
  filter(age) {
    const field = table.fields().find(({ key }) => key === 'age');
    if (!field || !over) throw new Error('The table cannot be filtered by age.');
    table.filterChanged([
      { selected_filter: field, selected_operator: over, filter_value: String(age) },
    ]);
  },
};
