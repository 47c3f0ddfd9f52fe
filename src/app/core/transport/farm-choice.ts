/**
 * A technician turns from one farm to another. The server may follow at once and answer when the user
 * has given up, and what the old farm had already sent arrives after that: neither may put the machines
 * and calves of one farm under the name of another, or a change into the wrong one.
 */
import type { Services } from '../../services';
import { recordOf, textOf } from '../values';
import { saysDone, type CommandMessage, type ServerMessage, type Token } from './protocol';

type Needs = Pick<Services, 'config' | 'dataHandler' | 'devicesService' | 'login'>;

interface Wire {
  /** Asks the server to turn to the farm. */
  choose: (farm_id: unknown) => void;
  newToken: () => Token;
  /** Whoever waits to send something hears that it was not sent. */
  giveUpParked: () => void;
  requestFarmData: () => void;
}

/** About the user or the connection, whichever farm the server is at. */
const ofUser = new Set([
  'SELECT_FARM',
  'GET_SETTINGS',
  'SET_REGISTRATION_TOKEN',
  'AGREE_PRIVACY',
  'LOGIN',
  'LOGIN_TECHNICIAN',
  'RECONNECT',
  'LOGOUT',
  'REMOVE_OLD_LOGIN_TOKEN',
  'PING',
  'PONG',
  'CONFIRM',
]);

export class FarmChoice {
  /** Before the first choice everything comes from the one farm, and everything counts. */
  private hasBegun = false;
  /** Sent and not answered yet: the server may be at this farm, or at the one before. */
  private open?: { token: Token; farm_id: unknown };
  /** The server did not come back, and the user has not chosen anew. What he had open may still be. */
  isLost = false;
  /** The farm on screen when something was asked, by the token of the question. */
  private readonly askedOn = new Map<Token, unknown>();

  constructor(
    private readonly services: Needs,
    private readonly wire: Wire,
  ) {}

  /** Nobody knows which farm the server is at: what is sent now could reach the wrong one. */
  isOpen(): boolean {
    return this.isLost || (this.open !== undefined && this.farmOnScreen() !== undefined);
  }

  /** While the server may still come back, another choice waits too: there is one at a time. */
  holds({ cmd }: CommandMessage): boolean {
    const isFree = cmd === 'SELECT_FARM' ? this.isLost : ofUser.has(cmd);
    return this.isOpen() && !isFree;
  }

  /**
   * Hears of all that is sent. Where nothing in the answer would say which farm it is about, the
   * question gets a token that does.
   */
  sending(message: CommandMessage): CommandMessage {
    const { cmd, data, pj } = message;
    if (cmd === 'SELECT_FARM') {
      this.hasBegun = true;
      this.open = { token: message.token ?? '', farm_id: data };
    }
    const farm = this.farmOnScreen();
    if (farm === undefined || ofUser.has(cmd)) return message;
    const isOfAnyFarm = pj === 'CLOUD' || cmd === 'GET_NOTIFICATIONS';
    const token = message.token ?? (isOfAnyFarm ? this.wire.newToken() : undefined);
    if (!token) return message;
    this.askedOn.set(token, farm);
    return { ...message, token };
  }

  end(): void {
    this.hasBegun = false;
    this.open = undefined;
    this.isLost = false;
    this.askedOn.clear();
  }

  /** The next login names the farm on screen. Where there is none any more, the user still has to choose. */
  disconnected(): void {
    this.open = undefined;
  }

  /** Whether a message is about the farm on screen. Its feeders count once the farm has listed them. */
  counts(message: ServerMessage): boolean {
    if (!this.hasBegun) return true;
    const { cmd = '', api, vorda_api, data, token = '' } = message;
    // Until the server is back it may tell of the other farm.
    if (this.isComingBack() && !ofUser.has(cmd)) return false;
    if (this.askedOn.has(token) && !this.isOnScreen(this.askedOn.get(token))) return false;
    if (cmd === 'GET_DEVICES') {
      const { devices, farm_id } = recordOf(data);
      if (farm_id === undefined || this.isOnScreen(farm_id)) return true;
      // Before a farm is chosen the server names one without machines.
      const hasChosen = this.farmOnScreen() !== undefined;
      return !hasChosen && Object.keys(recordOf(devices)).length === 0;
    }
    const controller = api ?? vorda_api;
    return !controller || this.services.devicesService.getDevice(controller) !== undefined;
  }

  /** The server's answer to a choice. */
  answered(reply: ServerMessage): void {
    const { token } = reply;
    if (!token) return this.arrived(reply);
    const { open } = this;
    const isDone = saysDone(reply);
    if (token !== open?.token) {
      // The user gave it up long ago, and the server has turned all the same.
      if (isDone && !open) this.comeBack();
    } else if (isDone) {
      this.turnTo(open.farm_id);
      this.arrived(reply);
    } else if (this.isComingBack()) {
      this.lose();
    } else {
      // All is as it was, but for what was not asked meanwhile.
      this.open = undefined;
      this.wire.requestFarmData();
    }
  }

  /** Nobody waits for the answer any more, which may come all the same. */
  givenUp(token: Token): void {
    if (token !== this.open?.token) return;
    if (this.isComingBack()) this.lose();
    else this.comeBack();
  }

  private farmOnScreen(): number | string | undefined {
    return this.services.config.getTechnicianFarmId();
  }

  /** Ids come as numbers and as texts. */
  private isOnScreen(farm_id: unknown): boolean {
    return String(farm_id) === String(this.farmOnScreen());
  }

  private isComingBack(): boolean {
    return this.open !== undefined && this.isOnScreen(this.open.farm_id);
  }

  private arrived(reply: ServerMessage): void {
    this.services.dataHandler.receiveFarm(reply);
    this.wire.requestFarmData();
  }

  private turnTo(farm_id: unknown): void {
    const isOther = !this.isOnScreen(farm_id);
    // What was to go to the old farm must not reach this one.
    if (isOther) this.wire.giveUpParked();
    this.open = undefined;
    this.isLost = false;
    if (!isOther || (typeof farm_id !== 'number' && typeof farm_id !== 'string')) return;
    const { config, dataHandler, login } = this.services;
    const { farm_name } = recordOf(recordOf(dataHandler.getTechnicianFarms())[farm_id]);
    dataHandler.updateTechnicianFarmLastUsage(farm_id);
    login.clearFarm();
    void config.setTechnicianFarm({ farm_id, farm_name: textOf(farm_name) });
  }

  private comeBack(): void {
    this.open = undefined;
    const farm = this.farmOnScreen();
    if (farm !== undefined) this.wire.choose(farm);
  }

  /** The server does not come back: nothing may be sent before the user has chosen anew. */
  private lose(): void {
    const { config, dataHandler, login } = this.services;
    this.wire.giveUpParked();
    this.open = undefined;
    this.isLost = true;
    login.clearFarm();
    void config.setTechnicianFarm({});
    dataHandler.sendMessageCallback('SELECT_FARM', null);
    config.openModal({ type: 'info_dialog', header: 'caution', content: 'farm_lost' });
  }
}
