/**
 * A technician turns from one farm to another. The server follows at once, but its answer may come
 * when the user has given up, and what the old farm had already sent arrives after it: neither may
 * put the machines and calves of one farm under the name of another.
 */
import type { Services } from '../../services';
import { recordOf, textOf } from '../values';
import { saysDone, type CommandMessage, type ServerMessage, type Token } from './protocol';

type Needs = Pick<Services, 'config' | 'dataHandler' | 'devicesService' | 'login'>;

interface Wire {
  /** What was asked under the token, while somebody waits for the reply. */
  asked: (token: Token) => CommandMessage | undefined;
  tokensOf: (cmd: string) => Token[];
  send: (message: CommandMessage) => void;
  newToken: () => Token;
  requestFarmData: () => void;
}

/** Their answers are about the user, or about the choice itself. */
const ofUser = new Set(['SELECT_FARM', 'GET_SETTINGS', 'SET_REGISTRATION_TOKEN']);

export class FarmChoice {
  /** Before the first choice everything comes from the one farm, and everything counts. */
  private hasBegun = false;
  /** The server has turned to a farm for which nobody waits any more. */
  private isElsewhere = false;
  /** The farm on screen when something was asked, by the token of the question. */
  private readonly askedOn = new Map<Token, unknown>();

  constructor(
    private readonly services: Needs,
    private readonly wire: Wire,
  ) {}

  /**
   * Hears of all that is sent. Where nothing in the answer would say which farm it is about, the
   * question gets a token that does.
   */
  sending(message: CommandMessage): CommandMessage {
    const { cmd, pj } = message;
    if (cmd === 'SELECT_FARM') this.hasBegun = true;
    const farm = this.services.config.getTechnicianFarmId();
    if (farm === undefined || ofUser.has(cmd)) return message;
    const isOfAnyFarm = pj === 'CLOUD' || cmd === 'GET_NOTIFICATIONS';
    const token = message.token ?? (isOfAnyFarm ? this.wire.newToken() : undefined);
    if (!token) return message;
    this.askedOn.set(token, farm);
    return { ...message, token };
  }

  end(): void {
    this.hasBegun = false;
    this.isElsewhere = false;
    this.askedOn.clear();
  }

  /** Whether a message is about the farm on screen. Its feeders count once the farm has listed them. */
  counts(message: ServerMessage): boolean {
    if (!this.hasBegun) return true;
    const { cmd, api, vorda_api, data, token = '' } = message;
    if (this.askedOn.has(token) && !this.isOnScreen(this.askedOn.get(token))) return false;
    if (cmd === 'GET_DEVICES') {
      const { devices, farm_id } = recordOf(data);
      if (farm_id === undefined || this.isOnScreen(farm_id)) return true;
      // Before a farm is chosen the server names one without machines.
      const hasChosen = this.services.config.getTechnicianFarmId() !== undefined;
      return !hasChosen && Object.keys(recordOf(devices)).length === 0;
    }
    const controller = api ?? vorda_api;
    return !controller || this.services.devicesService.getDevice(controller) !== undefined;
  }

  /** The server's answer to a choice. */
  answered(reply: ServerMessage): void {
    const { token = '' } = reply;
    const request = this.wire.asked(token);
    const isDone = saysDone(reply);
    // After a refusal all is as it was.
    if (request ? isDone : !token) {
      if (request) this.turnTo(request.data);
      this.services.dataHandler.receiveFarm(reply);
      this.wire.requestFarmData();
    } else if (isDone) {
      this.isElsewhere = true;
    }
    const isChoosing = this.wire.tokensOf('SELECT_FARM').some((other) => other !== token);
    if (this.isElsewhere && !isChoosing) this.comeBack();
  }

  /** Ids come as numbers and as texts. */
  private isOnScreen(farm_id: unknown): boolean {
    return String(farm_id) === String(this.services.config.getTechnicianFarmId());
  }

  private turnTo(farm_id: unknown): void {
    this.isElsewhere = false;
    if (this.isOnScreen(farm_id)) return;
    if (typeof farm_id !== 'number' && typeof farm_id !== 'string') return;
    const { config, dataHandler, login } = this.services;
    const { farm_name } = recordOf(recordOf(dataHandler.getTechnicianFarms())[farm_id]);
    dataHandler.updateTechnicianFarmLastUsage(farm_id);
    login.clearFarm();
    void config.setTechnicianFarm({ farm_id, farm_name: textOf(farm_name) });
  }

  private comeBack(): void {
    const farm = this.services.config.getTechnicianFarmId();
    if (farm !== undefined) this.wire.send({ cmd: 'SELECT_FARM', data: farm });
  }
}
