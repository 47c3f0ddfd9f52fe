/*
 * Runs the farm's settings against real label files, whose reading is replaced by a small table of
 * paths, and against fake services that take notes. Logins, settings messages, time zones and
 * picked languages go in; the tests then look at the current settings, the last save, the posts on
 * the bus and the opened dialogs. Several tests hold back one file with a promise of their own, to
 * fix the order in which texts arrive.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { fakeSurroundings } from './fake-surroundings';
import { FarmSettings } from './farm-settings';
import { LabelFiles } from './label-files';

/**
 * French is listed as a language but has no file, so reading it resolves to undefined. The last
 * entry would be found if "../secret" went into the path as it is.
 */
const files: Record<string, unknown> = {
  './assets/label/languages.json': ['de', 'en', 'fr'],
  './assets/label/de.json': { ok: 'Gut' },
  './assets/label/en.json': { ok: 'Ok' },
  './assets/label/../secret.json': { ok: 'read' },
};

function setUp() {
  const around = fakeSurroundings();
  const readShipped = vi.fn((path: string) => Promise.resolve(files[path]));
  const labels = new LabelFiles({ readShipped });
  return { ...around, readShipped, farm: new FarmSettings(around.bus, labels, around.services) };
}

let app: ReturnType<typeof setUp>;
// Label files keep what they have read, so the tests that count reads need new ones each time.
beforeEach(() => {
  app = setUp();
});

/**
 * The arguments of the latest save; earlier saves are not seen here.
 */
const saved = () => app.fakes.storage.saveData.mock.lastCall as unknown[];

describe('The settings of a login', () => {
  it('are joined with the texts of their language', async () => {
    const settings = { weight: 2, message_categories: [{ type: 1 }] };
    await app.farm.takeLogin({ language: 'de', settings, summary_settings: 'columns' });
    const expected = {
      ...settings,
      summary_settings: 'columns',
      translations: { ok: 'Gut' },
      languages: ['de', 'en', 'fr'],
    };
    expect(app.farm.current()).toMatchObject(expected);
    // The texts come with the app.
    expect(saved()).toEqual(['GET_SETTINGS', { ...expected, translations: undefined }]);
    expect(app.posted()).toEqual(['GET_SETTINGS']);
    const { setNotificationsCategories } = app.fakes.notifications;
    expect(setNotificationsCategories).toHaveBeenCalledWith([{ type: 1 }]);
  });

  // A login without settings gets the time zone "UTC", and one without texts gets the languages
  // "de" and "en". No translations were on screen before, so they stay undefined.
  it.each(['fr', 'xx', '../secret', undefined])('have no texts in %s', async (language) => {
    await app.farm.takeLogin({ language });
    const { timezone, translations, languages } = app.farm.current();
    // Those on screen stay.
    expect([timezone, translations, languages]).toEqual(['UTC', undefined, ['de', 'en']]);
  });

  // The second login finds the dialog of the first still open and adds none, hence one dialog for
  // two logins.
  it.each([
    [1, 1],
    [0, 0],
  ])('with clock_need_sync %i open %i dialogs', async (clock_need_sync, dialogs) => {
    await app.farm.takeLogin({ language: 'de', settings: { clock_need_sync } });
    await app.farm.takeLogin({ language: 'de', settings: { clock_need_sync } });
    expect(app.fakes.config.openModal).toHaveBeenCalledTimes(dialogs);
  });
});

describe('A settings message', () => {
  // The promise is returned so that the login is complete, with German texts on screen, before
  // each test starts.
  beforeEach(() => app.farm.takeLogin({ language: 'de', summary_settings: 'columns' }));

  // The login's "UTC" must be gone afterwards, as the message names no time zone. The weight "2"
  // turns into a number because it is a unit field, while the speed stays text.
  it('replaces all but what only the login tells, and the texts, which are never the server’s', async () => {
    const data = { language: 'xx', weight: '2', speed: '5', translations: { ok: 'from outside' } };
    await app.farm.receive({ data });
    expect(app.farm.current()).toEqual({
      summary_settings: 'columns',
      ...data,
      weight: 2,
      translations: { ok: 'Gut' },
      languages: ['de', 'en', 'fr'],
    });
  });

  it('without data changes nothing', async () => {
    // Drops the post of the login, so that the empty list below speaks for the message alone.
    app.posted();
    await app.farm.receive({});
    expect(app.farm.current().summary_settings).toBe('columns');
    expect(app.posted()).toEqual([]);
  });
});

describe('While texts are read', () => {
  it('newer settings win, whichever texts come first', async () => {
    const slow = Promise.withResolvers<unknown>();
    app.readShipped.mockImplementation((path) =>
      path.endsWith('/de.json') ? slow.promise : Promise.resolve(files[path]),
    );
    // Not awaited: it stops at the German file, and the English settings take its place as the
    // awaited ones. When German arrives at last, it finds itself replaced and stores nothing.
    const old = app.farm.receive({ data: { language: 'de' } });
    await app.farm.receive({ data: { language: 'en' } });
    slow.resolve({ ok: 'Gut' });
    await old;
    expect(app.farm.current()).toMatchObject({ language: 'en', translations: { ok: 'Ok' } });
  });

  it('a logout drops the settings', async () => {
    const login = app.farm.takeLogin({ language: 'de' });
    // The login has run up to its wait for texts by now, so clearing takes away the settings it
    // would go on with.
    app.farm.clear();
    await login;
    expect(app.farm.current()).toEqual({});
    expect(app.fakes.storage.saveData).not.toHaveBeenCalled();
  });

  it('a new time zone is not lost', async () => {
    const settings = app.farm.receive({ data: { language: 'de', timezone: 'UTC' } });
    // The current settings are still empty here, so the new zone has to be written into the
    // waiting ones, which already name a zone.
    app.farm.receiveTimezone({ data: { timezone: 'Europe/Berlin' } });
    await settings;
    expect(app.farm.current().timezone).toBe('Europe/Berlin');
  });
});

// The zone is replaced where there is one and not added where there is none. Both cases save and
// post all the same.
it.each([
  [{ timezone: 'UTC' }, { timezone: 'Europe/Berlin' }],
  [{}, {}],
])('A new time zone turns %o into %o', (settings, expected) => {
  app.farm.set(settings);
  app.posted();
  app.farm.receiveTimezone({ data: { timezone: 'Europe/Berlin' } });
  expect(app.farm.current()).toEqual(expected);
  expect(saved()).toEqual(['GET_SETTINGS', expected]);
  expect(app.posted()).toEqual(['GET_TIMEZONE']);
});

describe('A language picked before a login', () => {
  it('is shown, and its file read once', async () => {
    await expect(app.farm.pickLanguage('de')).resolves.toBe(true);
    await app.farm.pickLanguage('de');
    expect(app.fakes.converters.setTranslations).toHaveBeenCalledWith({ ok: 'Gut' });
    // One read for the list of languages and one for the German file; the second pick needs
    // neither again.
    expect(app.readShipped).toHaveBeenCalledTimes(2);
  });

  it('is the last one picked, whichever texts come first', async () => {
    const slow = Promise.withResolvers<unknown>();
    app.readShipped.mockImplementation((path) =>
      path.endsWith('/de.json') ? slow.promise : Promise.resolve(files[path]),
    );
    // Picking German waits for its file while English becomes the last pick, so the late German
    // texts are not shown.
    const first = app.farm.pickLanguage('de');
    await app.farm.pickLanguage('en');
    slow.resolve({ ok: 'Gut' });
    await first;
    expect(app.fakes.converters.setTranslations).toHaveBeenCalledExactlyOnceWith({ ok: 'Ok' });
  });

  it('that has no texts changes nothing, and is tried again', async () => {
    await expect(app.farm.pickLanguage('fr')).resolves.toBe(false);
    await app.farm.pickLanguage('fr');
    expect(app.fakes.converters.setTranslations).not.toHaveBeenCalled();
    // The list of languages is read once, the missing French file at each of the two picks.
    expect(app.readShipped).toHaveBeenCalledTimes(3);
  });
});
