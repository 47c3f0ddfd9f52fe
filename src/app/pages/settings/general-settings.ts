/**
 * What the pages of general settings edit, in the order in which the server gets it, with what holds
 * where it names nothing. A field without a value is left out.
 */
import type { Settings } from '../../core/store/records';

function displayOf(settings: Settings) {
  const { weight, smallweight, volume, smallvolume, temp, speed, dateformat } = settings;
  const units = { weight, smallweight, volume, smallvolume, temp, speed };
  return { language: settings.language ?? 'en', ...units, dateformat };
}

export const generalSettingsOf = (settings: Settings) => ({
  ...displayOf(settings),
  fix_notch: settings.fix_notch,
  helppopup: settings.helppopup,
  lom: settings.lom ?? {},
  rest_feeding_state: settings.rest_feeding_state || 'PER_DAY',
  life_id: { ...settings.life_id, country: settings.life_id?.country || 'DE' },
});

/** The short page always sends its switches. */
export const appSettingsOf = (settings: Settings) => ({
  ...displayOf(settings),
  fix_notch: settings.fix_notch ?? true,
  mobile_usage: settings.mobile_usage ?? true,
  helppopup: settings.helppopup ?? false,
});
