/** The farm server's settings, joined with the texts of their language. */
import { signal } from '@angular/core';
import type { ServerMessage } from '../transport/protocol';
import { inTime } from '../in-time';
import { intOf, isRecord, isSet, recordOf, textOf } from '../values';
import type { LabelFiles } from './label-files';
import type { MessageBus } from './message-bus';
import type { StoreNeeds } from './store-needs';
import type { Settings } from './records';

/** Unit ids that the server also writes as text. */
const unitFields = ['weight', 'smallweight', 'temp', 'volume'] as const;

/** Milliseconds that the start waits for texts. */
const patience = 2000;

export class FarmSettings {
  /** Other services hold the same object, so a change inside it must tell its readers too. */
  private readonly settings = signal<Settings>({}, { equal: () => false });
  readonly current = this.settings.asReadonly();
  /** Settings that wait for their texts. They are dropped when newer ones come or the user leaves. */
  private awaited?: Settings;
  /** The language picked last on a page that nobody needs a login for. */
  private picked?: string;

  constructor(
    private readonly bus: MessageBus,
    private readonly labelFiles: LabelFiles,
    private readonly services: StoreNeeds,
  ) {}

  set(settings: Settings): void {
    this.settings.set(settings);
    this.bus.post('GET_SETTINGS', settings);
  }

  async takeLogin(record: unknown): Promise<void> {
    const login = recordOf(record);
    const settings: Settings = {
      message_categories_parsed: this.settings().message_categories_parsed,
      ...(isRecord(login['settings']) ? login['settings'] : { timezone: 'UTC' }),
      summary_settings: login['summary_settings'],
      timestamp_healthscore_agreement: intOf(login['timestamp_healthscore_agreement']),
      velnet_registration: login['velnet_registration'],
    };
    this.awaited = settings;
    const labels = await this.labelFiles.load(login['language']);
    if (this.awaited !== settings) return;
    this.take({ ...settings, ...(labels ?? this.knownTexts(['de', 'en'])) });
    if (!labels) this.fetchTextsLater(login['language']);
    this.checkClock();
  }

  /** What the device has kept of the farm. The texts come with the app, which may be a newer one. */
  async restore(settings: Settings): Promise<void> {
    this.awaited = settings;
    // Whoever waits in vain sees the few texts that come with the code.
    const labels = await inTime(this.labelFiles.load(settings.language), patience);
    if (this.awaited !== settings) return;
    this.awaited = undefined;
    this.set({ ...settings, ...labels });
    if (!labels) this.fetchTextsLater(settings.language);
  }

  async receive(message: ServerMessage): Promise<void> {
    if (!isRecord(message.data)) return;
    // Not every server repeats what came with the login.
    const {
      message_categories_parsed,
      summary_settings,
      timestamp_healthscore_agreement,
      velnet_registration,
    } = this.awaited ?? this.settings();
    const settings: Settings = {
      message_categories_parsed,
      summary_settings,
      timestamp_healthscore_agreement,
      velnet_registration,
      ...message.data,
    };
    for (const field of unitFields) {
      if (field in settings) settings[field] = intOf(settings[field]);
    }
    // A save that is answered next must know what others have saved.
    const known = this.labelFiles.known(settings.language);
    if (known) return this.take({ ...settings, ...known });
    this.awaited = settings;
    const labels = await this.labelFiles.load(settings.language);
    if (this.awaited !== settings) return;
    this.take({ ...settings, ...(labels ?? this.knownTexts(settings.languages)) });
    if (!labels) this.fetchTextsLater(settings.language);
  }

  receiveTimezone(message: ServerMessage): void {
    const timezone = textOf(recordOf(message.data)['timezone']);
    if (!timezone) return;
    const current = this.settings();
    for (const settings of [current, this.awaited]) {
      if (settings?.timezone) settings.timezone = timezone;
    }
    this.settings.set(current);
    this.bus.post('GET_TIMEZONE');
    this.save();
  }

  /** Shows the app in another language without touching the farm's settings. */
  async pickLanguage(code: string): Promise<boolean> {
    this.picked = code;
    const labels = await this.labelFiles.load(code);
    if (labels && this.picked === code) {
      this.services.converters.setTranslations(labels.translations);
    }
    return labels !== undefined;
  }

  checkClock(): void {
    if (!isSet(this.settings().clock_need_sync)) return;
    const { config } = this.services;
    const content = 'caution_date_time';
    // The app logs in again by itself after each interruption: nobody is told twice at once.
    if (config.open_modals().some((dialog) => dialog.content === content)) return;
    config.openModal({ type: 'info_dialog', header: 'caution', content, ok_button: 'ok' });
  }

  shareCategories(): void {
    const { message_categories } = this.settings();
    if (message_categories) {
      this.services.notifications.setNotificationsCategories(message_categories);
    }
  }

  clear(): void {
    this.awaited = undefined;
    this.settings.set({});
  }

  /** Without texts of its own the app goes on with those on screen. */
  private knownTexts(languages?: string[]): Settings {
    const known = this.settings();
    return { translations: known.translations, languages: languages ?? known.languages };
  }

  /** A file that could not be fetched must not leave half a page in another language for long. */
  private fetchTextsLater(language: unknown, pause = 5000): void {
    const settings = this.settings();
    setTimeout(() => {
      void this.labelFiles.load(language).then(async (labels) => {
        if (this.settings() !== settings) return;
        if (labels) this.take({ ...settings, ...labels });
        else if (!(await this.labelFiles.lacks(language)))
          this.fetchTextsLater(language, Math.min(2 * pause, 60_000));
      });
    }, pause);
  }

  private take(settings: Settings): void {
    this.awaited = undefined;
    this.picked = undefined;
    this.set(settings);
    this.save();
    this.shareCategories();
  }

  private save(): void {
    const settings = { ...this.settings(), translations: undefined };
    this.services.storage.saveData('GET_SETTINGS', settings);
  }
}
