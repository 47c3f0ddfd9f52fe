import { Component } from '@angular/core';
import { expect, test } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { logIn } from '../../../../../farm/test-app';
import { openScreen } from '../../../testing/open-screen';
import { ColumnPagesEditorComponent } from '../../../widgets/column-pages/column-pages-editor.component';
import { injectListPages } from './edited-pages';

@Component({
  imports: [ColumnPagesEditorComponent],
  template: '<app-column-pages-editor [source]="pages" />',
})
class CalfListPages {
  protected readonly pages = injectListPages();
}

const page = (...columns: string[]) => ({ columns, active: true });

test('pages that two people arrange are overwritten by neither without a question', async () => {
  const farm = new Farm();
  const screen = await openScreen(CalfListPages, {}, { user: 'farmer', farm });
  const { services, settle, tap, text } = screen;
  const stored = () => services.dataHandler.getSettings().calves_list_settings;
  const other = await logIn(farm);
  const arrange = async (...calves_list_settings: object[]) => {
    await other.ask({ cmd: 'SET_SETTINGS', data: { calves_list_settings } });
    await settle(() => JSON.stringify(stored()) === JSON.stringify(calves_list_settings));
  };
  const questions = services.config.open_modals;
  const answer = async (result?: object) => {
    const [question] = questions();
    if (question) services.config.closeModal(result, question);
    await settle();
  };
  const last = page('CALF_number', 'history');
  await arrange(page('CALF_number', 'CALF_age'), last);
  await settle(() => text().includes('Age'));

  await tap('Add page');
  await arrange(page('CALF_number', 'CALF_lom'), last);
  expect(text()).toContain('Page 2');
  await tap('Save the pages of the calf list');
  await settle(() => questions().length > 0);
  expect(questions()).toMatchObject([{ header: 'changed_by_others' }]);
  expect(JSON.stringify(questions()[0])).toContain('Ear tag');
  await answer();
  expect(text()).toContain('Page 2');

  await tap('Save the pages of the calf list');
  await settle(() => questions().length > 0);
  await answer({ delete_dialog: true });
  await expect
    .poll(stored)
    .toMatchObject([
      { columns: ['CALF_number', 'CALF_age'] },
      { columns: ['CALF_number', 'KRV_number'] },
      { columns: last.columns },
    ]);
  expect(await services.canDeactive.canDeactivate()).toBe(true);
});

test('whoever has overwritten pages that were saved at the same moment reads which', async () => {
  const farm = new Farm();
  const { services, settle, tap } = await openScreen(CalfListPages, {}, { user: 'farmer', farm });
  await tap('Add page');
  const cmd = 'SET_SETTINGS';
  farm.disturbance.mishaps = [{ cmd, nth: 1, after: cmd }];
  await tap('Save the pages of the calf list');
  await settle(() => farm.heard().some((command) => command['cmd'] === cmd));
  const calves_list_settings = [page('CALF_number', 'CALF_lom'), page('CALF_number', 'history')];
  await (await logIn(farm)).ask({ cmd, data: { calves_list_settings } });
  const news = services.config.open_modals;
  await settle(() => news().length > 0);
  expect(news()).toMatchObject([{ content: 'overwritten_at_once' }]);
  expect(JSON.stringify(news())).toContain('Ear tag');
  expect(farm.heard().filter((command) => command['cmd'] === cmd)).toHaveLength(2);
});
