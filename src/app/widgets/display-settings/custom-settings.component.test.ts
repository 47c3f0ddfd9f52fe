import { expect, test } from 'vitest';
import { openScreen } from '../../testing/open-screen';
import { CustomSettingsComponent } from './custom-settings.component';

test('each choice gives the whole record, with what is hidden as it was', async () => {
  const initial_settings = { speed: 21, hide_speed: true, hide_dateformat: true };
  const screen = await openScreen(
    CustomSettingsComponent,
    { initial_settings },
    { user: 'farmer' },
  );
  const { element, services, settle, tap, text, told } = screen;
  expect(text()).not.toMatch(/Drinking speed|Date format/);
  const tags = [...element.querySelectorAll('label')];
  tags.find(({ textContent }) => textContent.trim() === 'lb')?.click();
  expect(told.settings_changed).toEqual([{ language: 'en', weight: 3, speed: 21, lom: {} }]);

  services.dataHandler.setSettings({
    ...services.dataHandler.getSettings(),
    languages: ['en', 'hr', 'fr', 'xx'],
  });
  await settle();
  await tap('English');
  const [list] = services.config.open_modals();
  expect(list?.content).toMatchObject({ obj_array: [{ value: 'English' }, { value: 'Français' }] });
  if (list) services.config.closeModal({ key: 'fr', value: 'Français' }, list);
  await settle(() => text().includes('French'));
  expect(told.settings_changed.at(-1)).toMatchObject({ language: 'fr', weight: 3 });
});
