import { expect, test } from 'vitest';
import { openScreen } from '../../../testing/open-screen';
import { ScaloraAnalysisComponent } from './scalora-analysis.component';

test('whoever looks at control days by gain stays there as calves are weighed; another scale begins anew', async () => {
  const screen = await openScreen(ScaloraAnalysisComponent, {}, { user: 'farmer' });
  const { element, farm, services } = screen;
  const ticked = () =>
    [...element.querySelectorAll<HTMLInputElement>('input:checked')].map(({ parentElement }) =>
      parentElement?.textContent?.trim(),
    );
  const tick = (name: string) =>
    [...element.querySelectorAll('label')]
      .find((label) => label.textContent.trim() === name)
      ?.click();
  const scales = () =>
    element.querySelectorAll<HTMLButtonElement>('app-machine-choice .tabs button');
  await screen.settle(() => scales().length === 2 && element.textContent.includes('Control days'));
  tick('Control days');
  await screen.settle();
  tick('Daily gain');
  await screen.settle(() => ticked().join() === 'Control days,Daily gain');

  const known = () => services.scaloraService.getWeighingAnalyse('CLOUD');
  const before = known();
  farm.advance(3 * 86400);
  await screen.settle(() => known() !== before);
  expect(ticked()).toEqual(['Control days', 'Daily gain']);

  [...scales()].find((scale) => scale.ariaPressed !== 'true')?.click();
  await screen.settle(() => ticked().join() === 'Gain by month');
});
