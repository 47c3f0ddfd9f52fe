import { expect, test } from 'vitest';
import { Farm } from '../../../../farm/farm';
import { openScreen } from '../../testing/open-screen';
import { CalfFeedingcurvesComponent } from './calf-feedingcurves.component';

test('a feeder that has not told its equipment yet is not said to have no curves', async () => {
  const farm = new Farm();
  farm.disturbance.drop = ['GET_SETTINGS_EQUIPMENT'];
  const { element, settle, text } = await openScreen(
    CalfFeedingcurvesComponent,
    {},
    { user: 'farmer', farm },
  );
  await settle(() => element.querySelector('app-no-answer, .note') !== null);
  expect(text()).not.toContain('not available');
  farm.disturbance.drop = [];
  await settle(() => element.querySelector('app-feeding-groups') !== null);
});
