/** The door to everything that turns the farm's data into what people read: texts, dates, units. */
import type { Services } from '../../services';
import type { ElementRef } from '@angular/core';
import type { Platform } from '../../platform/platform';
import type { BusMessage } from '../store/message-bus';
import type { Calf, LabelTable } from '../store/records';
import { isRecord } from '../values';
import { ContainerWidths } from './container-widths';
import {
  daysBefore,
  daysBetween,
  firstDayOfMonth,
  utcOffset,
  writeDuration,
  writeIsoDate,
  writeTime,
} from './dates';
import { dayColumns, type DayColumn } from './day-columns';
import * as earTags from './ear-tags';
import { FarmClock } from './farm-clock';
import * as files from './files';
import type { LabelKey, LabelText } from './label-keys';
import { Labels } from './labels';
import { checkedLink } from './links';
import { measuresOf } from './measures';
import * as numbers from './numbers';
import { copyFields, copyOf, search, type SearchPairs } from './records';
import { sortByRules } from './sorting';
import { randomLetters, withoutTrailingBlanks } from './texts';
import { convertUnit, unitName } from './units';
import { decorateVisit, sumVisits, type CalfDay, type DecoratedVisit } from './visits';

export type { DayColumn } from './day-columns';
export type { VersionComparison } from './numbers';
export type { SortRule } from './sorting';
export type { CalfDay, DecoratedVisit } from './visits';

type UnitId = number | string;

const layoutChanges = ['VIEWPORT_CHANGED', 'SIDE_MENU_SWITCH', 'FILTER_CHANGED', 'INFO_CHANGED'];

const unixNow = () => Math.floor(Date.now() / 1000);

type Needs = Pick<Services, 'config' | 'dataHandler' | 'enums' | 'electronService'>;

export class Converters {
  readonly seconds_per_day = 86400;
  now = 0;

  /** Labels and dates are asked for before these are there. */
  private services?: Needs;

  private readonly labels = new Labels();
  private readonly widths = new ContainerWidths();
  private isScrolling = false;

  constructor(private readonly platform: Platform) {}

  initClasses(services: Needs): void {
    this.services = services;
    services.dataHandler.getMessage().subscribe((message) => this.converterCallback(message));
  }

  private converterCallback({ state, data }: BusMessage): void {
    if (layoutChanges.includes(state)) this.identifierChangedInterval();
    if (state === 'GET_SETTINGS' && isRecord(data?.translations)) {
      this.setTranslations(data.translations);
    }
  }

  // Labels

  setTranslations(table: LabelTable): void {
    this.labels.use(table);
  }

  getLabel(key: LabelKey): string {
    return this.labels.get(key);
  }

  /** Empty for a key that the language lacks. */
  getSpecialLabel(key: LabelKey): string {
    return this.labels.getIfPresent(key);
  }

  /** The label with a value in place of each "%VALUE%". */
  getExtLabel(key: LabelKey, ...values: unknown[]): string {
    return this.labels.getFilled(key, values);
  }

  getText(text: LabelText): string {
    return typeof text === 'string' ? this.getLabel(text) : this.getExtLabelByList(text);
  }

  getExtLabelByList([key, ...values]: readonly [LabelKey, ...unknown[]]): string {
    return this.labels.getFilled(key, values);
  }

  /** The text as it is drawn: its long words may break between syllables. */
  breakable(text: string): string {
    return this.labels.breakable(text);
  }

  /** A longer text with its references to labels replaced. */
  getBrevantLabel(text?: string): string | undefined {
    return text ? this.labels.expand(text) : undefined;
  }

  getExtLabelByLabelList([key, ...values]: readonly [string, ...string[]]): string {
    return this.labels.getReferenced(key, values);
  }

  // Dates and times

  readonly calcIsoDate = writeIsoDate;
  readonly secondsToTime = writeDuration;

  /** False for a time that cannot be written, and before the services are wired. */
  calcDateTime(timestamp: number, name: string, reference?: number): string | number | false {
    if (!this.services) return false;
    const { dateformat } = this.services.dataHandler.getSettings();
    return writeTime(timestamp, name, dateformat, this.zone(), reference);
  }

  getLocalUTCOffset(timestamp: number): number {
    return this.services ? utcOffset(timestamp, this.zone()) : 0;
  }

  /** By the same clock as `calcDateTime`. Who asks on a page hears of midnight. */
  isToday(timestamp: number): boolean {
    this.services?.config.minute();
    return this.calcDateTime(timestamp, 'date') === this.calcDateTime(unixNow(), 'date');
  }

  /** How many days have begun since, by the same clock. */
  getDaysSince(timestamp: number): number {
    return daysBetween(timestamp, unixNow(), this.zone());
  }

  getFirstDayOfMonth(timestamp: number): number {
    return firstDayOfMonth(timestamp, this.zone());
  }

  /** The age in minutes while it is below an hour or so, else the time itself. */
  timestampToMinutesAndSeconds(
    timestamp: number,
    now: number,
  ): { date_str: string | number | false; is_minutes: boolean } {
    const age = timestamp > 0 ? Math.max(0, now - timestamp) : 0;
    if (age < 3200) return { date_str: String(Math.floor(age / 60)), is_minutes: true };
    return {
      date_str: this.calcDateTime(timestamp, 'shortdateshorttime_comma'),
      is_minutes: false,
    };
  }

  getDayObjects(): DayColumn[] {
    this.setNow();
    return dayColumns(this.getLabel('today'), this.getLabel('yesterday'), (days) =>
      daysBefore(this.now, days, this.zone()),
    );
  }

  setNow(): void {
    this.now = unixNow();
  }

  private zone(): string {
    return this.services?.config.automatic_timezone || 'UTC';
  }

  readonly farmClock = new FarmClock(
    () => this.zone(),
    () => this.services?.dataHandler.getSettings().timezone,
  );

  // Units and numbers

  /** What machines measure, in the farm's units and back: `measures.milk.text(1250)`. */
  readonly measures = measuresOf({
    getSettings: () => this.services?.dataHandler.getSettings() ?? {},
    getUnits: () => this.services?.dataHandler.getUnits() ?? {},
  });

  readonly convertNumber = numbers.divide;
  readonly numberToFloatStr = numbers.writeFloat;
  /** With the decimal sign of the farm's language. */
  writeDecimals(value: number | string): string {
    return numbers.writeDecimals(value, this.services?.dataHandler.getSettings().language);
  }

  readonly parseToInt = numbers.integerOf;
  readonly getAsInt = Number;
  readonly isInt = Number.isInteger;
  readonly checkIsNaN = numbers.isNoNumber;
  readonly compareNumbers = numbers.ascending;
  readonly versionIsNewerOrEqual = numbers.compareVersions;
  readonly stabw = numbers.standardDeviation;

  /** From the server's base unit to a chosen one, or from a chosen one back. */
  calcunits(
    from: UnitId | undefined,
    to: UnitId | undefined,
    value: unknown,
    asNumber: true,
    decimals?: number,
  ): number | undefined;
  calcunits(
    from: UnitId | undefined,
    to: UnitId | undefined,
    value: unknown,
    asNumber?: false,
    decimals?: number,
  ): string | undefined;
  calcunits(
    from: UnitId | undefined,
    to: UnitId | undefined,
    value: unknown,
    asNumber = false,
    decimals?: number,
  ): string | number | undefined {
    const units = this.services?.dataHandler.getUnits() ?? {};
    const text = convertUnit(units, from, to, value, decimals);
    return asNumber && text !== undefined ? Number(text) : text;
  }

  getUnits(id: UnitId | undefined): string {
    return unitName(
      id,
      this.services?.dataHandler.getUnits() ?? {},
      this.services?.dataHandler.getSettings() ?? {},
    );
  }

  // Ear tags

  readonly getLOM_Alpha2ToNummerisch15 = earTags.toNumeric;
  readonly lom_error_correction = earTags.withoutLeadingZeros;
  readonly LOMToPrettyPrint = earTags.spaced;
  readonly LOMToNormalPrint = earTags.unspaced;

  convertLOM(
    lom: string | undefined,
    target: 'alpha2' | 'nummerisch15',
    length?: number,
  ): string | undefined {
    return earTags.convertEarTag(lom, target, this.lomLength(), length);
  }

  getLOM_Nummerisch15ToAlpha2(lom = '', length = this.lomLength()): string {
    return earTags.toLetters(lom, length);
  }

  isValidLOM(lom = '', correct = false): boolean {
    return earTags.isEarTag(correct ? earTags.withoutLeadingZeros(lom) : lom, this.lomLength());
  }

  private lomLength(): number | undefined {
    return this.services?.dataHandler.getSettings().lom?.lom_length;
  }

  // Records and lists

  readonly copy = copyOf;
  readonly copyKeys = copyFields;
  readonly multiSortArray = sortByRules;
  readonly createRandomString = randomLetters;
  readonly checkForWhiteSpace = withoutTrailingBlanks;

  /** Keys and texts in turn, or one list of them. */
  filterArray<T extends object>(list: T[], ...pairs: SearchPairs | [SearchPairs]): T[] {
    return search(list, pairs.flat());
  }

  orderArray<T extends object>(list: T[], key: string, ascending: unknown, type = 'number'): T[] {
    const datatype = type === 'boolean' ? 'number' : type;
    return sortByRules(list, [{ key, datatype, order: ascending ? 'ASC' : 'DESC' }]);
  }

  handleVisits<Day extends CalfDay>(
    calf: Calf,
    day: Day,
    dayLength: number,
    dayStart: number,
  ): Day {
    return sumVisits(day, this.onFeedersClock(dayStart), dayLength);
  }

  calcFeedingsByBoff(
    visit: unknown,
    birth: unknown,
    dayLength: number,
    dayStart: number,
    halfHour = 0,
  ): DecoratedVisit {
    if (!isRecord(visit)) return {};
    return decorateVisit(visit, this.onFeedersClock(dayStart), dayLength, halfHour);
  }

  /** Visits carry the seconds of the feeder's own clock. */
  private onFeedersClock(time: number): number {
    return time + this.getLocalUTCOffset(time);
  }

  isObject(value: unknown): boolean {
    return (typeof value === 'object' && value !== null) || typeof value === 'function';
  }

  // Files and links

  readonly dataURItoBlob = files.blobOf;
  readonly readFile = files.readAsBase64;
  readonly getFileReader = () => new FileReader();
  readonly isJpgOrPngFile = files.pictureMark;
  readonly base64ToMegaBytes = files.megabytes;

  getMimeByFileName(name: string): string {
    return files.mimeType(name, this.services?.enums.mime_types ?? {});
  }

  /** False when the content is broken or the device could not take the file. */
  async openFile(document: Document, base64: string, name: string): Promise<boolean> {
    if (!base64 || !name) return false;
    try {
      await this.platform.files.offer(name, files.blobOf(base64, this.getMimeByFileName(name)));
      return true;
    } catch {
      return false;
    }
  }

  /** In the desktop shell, links open in a window of the shell unless they are external. */
  openLink(url: string, external = false): void {
    const link = checkedLink(url);
    if (!link) return;
    if (this.platform.kind !== 'desktop') this.platform.links.open(link, external);
    else if (external) this.services?.electronService.openExternalLink(link);
    else this.services?.electronService.openInternalLink(link);
  }

  copyToClipboard(text: string): Promise<boolean> {
    return this.platform.clipboard.write(text);
  }

  registerContainerWidthListener(
    callback: (width: number) => void,
    document: Document,
    container_id: string,
  ): string {
    return this.widths.register({ callback, document, container_id });
  }

  unregisterContainerWidthListener(id: string): void {
    this.widths.unregister(id);
  }

  calcWidthForSingleIdentifier(id: string): void {
    this.widths.measure(id);
  }

  calcWidthForAllIdentifier(): void {
    this.widths.measureAll();
  }

  identifierChangedInterval(): void {
    this.widths.follow();
  }

  /** Notes, at most four times a second, whether the page is scrolled to its top. */
  onScroll({ target }: Event): void {
    if (this.isScrolling) return;
    this.isScrolling = true;
    setTimeout(() => {
      this.isScrolling = false;
      const { scrollTop, scrollHeight, clientHeight } = target as Element;
      this.services?.config.page_scrollbar_top.set(scrollTop === 0);
      // A zoomed page stops at a fraction of a pixel.
      this.services?.config.page_scrollbar_bottom.set(scrollTop + clientHeight > scrollHeight - 2);
      this.services?.dataHandler.sendMessageCallback('TRIGGER_CHANGE_DETECTION', 'footer');
    }, 250);
  }

  getNativeElement(
    reference: ElementRef<HTMLElement> | undefined,
    element?: HTMLElement,
  ): HTMLElement | undefined {
    return element ?? reference?.nativeElement;
  }

  drawStrokeLine(
    context: CanvasRenderingContext2D,
    x1: number,
    y1: number,
    x2: number,
    y2: number,
    width: number,
    color: string,
  ): void {
    context.beginPath();
    context.lineWidth = width;
    context.strokeStyle = color;
    context.moveTo(x1, y1);
    context.lineTo(x2, y2);
    context.stroke();
  }
}
