/** The door to the ear tags of dialogs and pages: their forms, and those registered in advance. */
import type { Services } from '../../services';
import { Changes } from '../store/changes';
import type { BusMessage } from '../store/message-bus';
import { askWith, type Ask } from '../transport/ask';
import type { Failure } from '../transport/asked';
import { intOf } from '../values';
import {
  assignableLifeIds,
  listHolders,
  readLifeId,
  readLifeIds,
  registerLifeId,
  type AssignableLifeId,
  type LifeIdRegistration,
} from './assignable-life-ids';
import { digitsByLetters, lettersByDigits } from './countries';
import { display, fillZeros, hasDigits, hasLetters, isLifeId, toNumeric15 } from './life-ids';

export type { AssignableLifeId, LifeIdAssignment } from './assignable-life-ids';

const countries: Readonly<Record<string, string>> = Object.fromEntries(digitsByLetters);

type Needs = Pick<Services, 'config' | 'converters' | 'dataHandler' | 'wsHandler'>;

export class LifeIdService {
  private services!: Needs;
  private ask!: Ask;
  /** By their digits, in the order received. An import adds thousands, one by one. */
  private readonly assignable_life_ids = new Map<string, AssignableLifeId>();
  private readonly changes = new Changes();
  private isLoading = false;
  /** The latest wish for the list: answers to earlier ones may be about another farm. */
  private load = 0;
  private failure?: Failure;

  initClasses(services: Needs): void {
    this.services = services;
    this.ask = askWith(services);
    services.dataHandler.getMessage().subscribe((message) => this.messageHandler(message));
  }

  // The forms of an ear tag

  lifeIdToNumeric15(lifeId: unknown): string | false {
    return toNumeric15(lifeId);
  }

  displayLifeId(lifeId: string | undefined): string {
    return display(lifeId ?? '', this.displayLength());
  }

  /** Stands for an ear tag that a calf has not got yet. */
  displayLifeIdDummy(): string {
    return 'XX-XXXXXXXXXXXX'.slice(0, this.displayLength() + 3);
  }

  isValidLom(lifeId: string | undefined): boolean {
    return isLifeId(lifeId ?? '');
  }

  isAlpha(lifeId: string): boolean {
    return hasLetters(lifeId);
  }

  isNumeric(lifeId: string): boolean {
    return hasDigits(lifeId);
  }

  isOnlyNumbers(text: string): boolean {
    return /^\d+$/.test(text);
  }

  fillZeros(digits: string): string {
    return fillZeros(digits);
  }

  getCountryFromNumericLifeId(lifeId = ''): string | undefined | false {
    return lifeId.length >= 3 && lettersByDigits.get(lifeId.slice(0, 3));
  }

  getCountrys(): Readonly<Record<string, string>> {
    return countries;
  }

  // Ear tags registered in advance

  /** Nothing when the server gave no list; the failure then says why. */
  async getAssignableLifeIds(showState = false): Promise<AssignableLifeId[] | undefined> {
    const command = assignableLifeIds();
    const answer = await this.ask(command, { loading: showState ? 'LOADING' : '' });
    const { state } = answer;
    this.failure = undefined;
    if (state === 'done') return answer.data;
    const word = state === 'refused' ? answer.word : undefined;
    if (state !== 'aborted') this.failure = { state, word, message: command.message };
    return undefined;
  }

  /** The list follows when the server tells of the change. */
  async setAssignableLifeId(data: LifeIdRegistration, showState = false): Promise<boolean> {
    const answer = await this.ask(registerLifeId(data), { loading: showState ? 'LOADING' : '' });
    return answer.state === 'done';
  }

  getLifeIdUsage(lifeId: string, kind: 'CALVES'): AssignableLifeId['calves'];
  getLifeIdUsage(lifeId: string, kind: 'BOXES'): AssignableLifeId['boxes'];
  getLifeIdUsage(
    lifeId: string,
    kind: 'CALVES' | 'BOXES',
  ): AssignableLifeId['calves'] | AssignableLifeId['boxes'] {
    this.changes.watch();
    const record = this.assignable_life_ids.get(lifeId);
    return kind === 'CALVES' ? record?.calves : record?.boxes;
  }

  getAssignableLifeIdsObject(): AssignableLifeId[] {
    this.changes.watch();
    return Array.from(this.assignable_life_ids.values());
  }

  /** An empty list says nothing yet. */
  isLoadingLifeIds(): boolean {
    this.changes.watch();
    return this.isLoading;
  }

  /** Why there is no list, or no newer one. */
  getLifeIdsFailure(): Failure | undefined {
    this.changes.watch();
    return this.failure;
  }

  async loadLifeIds(): Promise<void> {
    const load = ++this.load;
    this.isLoading = true;
    this.changes.tell();
    const list = await this.getAssignableLifeIds();
    if (load !== this.load) return;
    this.isLoading = false;
    this.changes.tell();
    this.replace(list);
  }

  private displayLength(): number {
    return intOf(this.services.dataHandler.getSettings().life_id?.life_id_length) ?? 10;
  }

  private messageHandler({ state, data }: BusMessage): void {
    switch (state) {
      case 'SELECT_FARM':
        // Until the new farm's list is there, nobody must be offered an ear tag of the old farm.
        this.replace([]);
        void this.loadLifeIds();
        break;
      case 'EVENT_ONLINE':
        void this.loadLifeIds();
        break;
      case 'EVENT_LOGOUT':
        this.replace([]);
        break;
      case 'EVENT_ASSIGNABLE_LIFE_IDS':
        this.replace(Array.isArray(data) ? readLifeIds(data) : undefined);
        break;
      case 'EVENT_ASSIGNABLE_LIFE_ID':
        this.update(readLifeId(data));
        break;
    }
  }

  private replace(list: AssignableLifeId[] | undefined): void {
    if (!list) return;
    this.assignable_life_ids.clear();
    for (const record of list) this.keep(record);
    this.changes.tell();
    this.services.dataHandler.sendMessageCallback('EVENT_ASSIGNABLE_LIFE_IDS_LOADED');
  }

  private update(record: AssignableLifeId | undefined): void {
    if (!record) return;
    const { LifeId } = record;
    const known = this.assignable_life_ids.get(LifeId);
    if (!record.AvailableForAssignment) this.assignable_life_ids.delete(LifeId);
    else if (known) {
      this.services.converters.copyKeys(known, record);
      listHolders(known);
    } else this.keep({ ...record, visible: true, display_life_id: this.displayLifeId(LifeId) });
    this.changes.tellSometimes();
    this.services.dataHandler.sendMessageCallback('EVENT_ASSIGNABLE_LIFE_IDS_UPDATE');
  }

  private keep(record: AssignableLifeId): void {
    listHolders(record);
    this.assignable_life_ids.set(record.LifeId, record);
  }
}
