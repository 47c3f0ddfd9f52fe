/**
 * The door to the farm server and the cloud: sends commands, matches replies to them, and hands
 * every received message to the stores and the message bus.
 */
import type { Services } from '../../services';
import type { BuildSettings } from '../../platform/build-settings';
import type { NetworkType } from '../../platform/platform';
import { canHear } from '../store/addressee';
import { isSet, textOf } from '../values';
import type { Named } from '../session/author';
import { attemptWith } from './attempt';
import { DemoRecording } from './demo-recording';
import { dispatch, type Receivers } from './dispatch';
import { FarmChoice } from './farm-choice';
import { farmRequests } from './farm-requests';
import { LateRefusals } from './late-refusals';
import { OfflineCommands } from './offline-commands';
import type { MissingServer } from './missing-server';
import { PacketUpload } from './packet-upload';
import { ParkedRequests } from './parked-requests';
import { PendingRequests } from './pending-requests';
import {
  readServerMessage,
  saysNoError,
  type CommandMessage,
  type ConnectionType,
  type ResponseCallback,
  type ServerMessage,
  type ServerState,
  type Token,
} from './protocol';
import { StoreQuestions, type OldAnswer } from './store-questions';
import { Supervision } from './supervision';
import { unpack } from './unpack';
import { checkIfUpdateRunning } from './update-dialog';
import type { WebsocketService } from './websocket-service';

type Needs = Pick<
  Services,
  | 'config'
  | 'converters'
  | 'dataHandler'
  | 'devicesService'
  | 'login'
  | 'notifications'
  | 'permissionsService'
  | 'pvnBoxesArchiveService'
  | 'storage'
>;

export class WsHandler {
  /** One listener beside the online state: the registration page while it is shown. */
  websocket_connection_state_callback?: (up: boolean) => void;

  private readonly attempt = attemptWith((text) => this.services.dataHandler.debugLog(text));
  private readonly requests = new PendingRequests(this.attempt);
  private readonly parked = new ParkedRequests(this.requests, (message) => this.write(message));
  private readonly questions = new StoreQuestions({
    send: (message) => this.write(message),
    newToken: () => this.getToken(),
    canHear: (message) => canHear(message, this.services.devicesService),
  });
  private readonly recording = new DemoRecording();
  private upload?: PacketUpload;

  private services!: Needs;
  private supervision!: Supervision;
  private offline!: OfflineCommands;
  private lateRefusals!: LateRefusals;
  private farmChoice!: FarmChoice;
  private receivers!: Receivers;

  constructor(
    private readonly websocket: WebsocketService,
    private readonly settings: BuildSettings,
  ) {}

  initClasses(services: Needs): void {
    this.services = services;
    const { permissionsService } = services;
    this.supervision = new Supervision(this.websocket, services);
    this.offline = new OfflineCommands({
      storage: services.storage,
      send: (message) => this.write(message),
      author: () => services.login.getAuthor(),
    });
    this.lateRefusals = new LateRefusals(services);
    this.farmChoice = new FarmChoice(services, {
      choose: (data) => this.sendWithResponse({ cmd: 'SELECT_FARM', data }, () => undefined),
      newToken: () => this.getToken(),
      giveUpParked: () => this.parked.clear(),
      requestFarmData: () => this.requestFarmData(),
    });
    this.receivers = {
      ...services,
      farmChoice: this.farmChoice,
      sendPing: () => this.write({ cmd: 'PONG' }),
      networkSettingsChanged: () => this.networkSettingsChanged(),
      checkIfUpdateRunning: (message) => {
        if (permissionsService.isLocal()) checkIfUpdateRunning(message, services);
      },
    };
    setInterval(() => this.reviewParked(), 3000);
    setInterval(() => this.offline.sendUnanswered(), 10000);
  }

  // --- The connection ------------------------------------------------------------------------

  /** Called once, when every service is wired and the storage can be read. */
  async startUp(): Promise<void> {
    this.websocket.initClasses(this.services);
    this.websocket.subscribeWebsocketMessages((text) => this.receiveWebsocketMessage(text));
    this.websocket.subscribeWebsocketConnectionState((up) => this.connectionStateChanged(up));
    // Also without a stored login: somebody may come back to what he has not sent.
    void this.offline.read();
    await this.startWebsocketByPermission();
    this.networkTypeChanged(this.services.config.network_type);
    setInterval(() => this.supervision.watch(), 3000);
  }

  async startWebsocketByPermission(): Promise<void> {
    const { settings, websocket } = this;
    const { permissionsService, storage } = this.services;
    if (permissionsService.isVelnet()) {
      websocket.startCloudWebsocket();
      websocket.setVelmoraConnectionType('CLOUD');
    } else if (permissionsService.isApp()) {
      websocket.startCloudWebsocket();
      const stored = await storage.getStorage('local_url', undefined).catch(() => undefined);
      websocket.setLocalUrl(textOf(stored) ?? settings.default_local_url);
    } else {
      websocket.startLocalWebsocket();
      websocket.setVelmoraConnectionType('LOCAL');
    }
    websocket.retry();
  }

  /** Both servers; started connections open again. */
  disconnect(): void {
    this.websocket.disconnectLocalServer();
    this.websocket.disconnectCloudServer();
  }

  setLocalUrl(address: string): void {
    this.websocket.setLocalUrl(address);
  }

  /** True on a page that can never reach the farm server itself. */
  localServerBlocked(): boolean {
    return this.websocket.localServerBlocked();
  }

  stoppCloudWebsocket(): void {
    this.websocket.stoppCloudWebsocket();
  }

  stoppLocalWebsocket(): void {
    this.websocket.stoppLocalWebsocket();
  }

  getCloudServerState(): ServerState {
    return this.websocket.getCloudServerState();
  }

  getLocalServerState(): ServerState {
    return this.websocket.getLocalServerState();
  }

  setVelmoraConnectionType(type: ConnectionType): void {
    this.websocket.setVelmoraConnectionType(type);
    // The server now chosen may have connected long ago, when the other one was lost.
    if (!this.supervision.isUp && this.websocket.isConnected()) this.connectionStateChanged(true);
  }

  getVelmoraConnectionType(): ConnectionType {
    return this.websocket.getVelmoraConnectionType();
  }

  initDemo(user_name: string): Promise<boolean> {
    this.websocket.setVelmoraConnectionType('DEMO');
    return this.websocket.initDemo(user_name);
  }

  hasDemoData(): boolean {
    return this.websocket.hasDemoData();
  }

  networkTypeChanged(type: NetworkType): void {
    // The device may report its network before the services are wired; `startUp` looks again.
    if (this.supervision) this.supervision.networkTypeChanged(type);
  }

  networkSettingsChanged(): void {
    this.supervision.networkSettingsChanged();
  }

  /** What the device says of its network, as soon as it knows. */
  networkChanged(hasNetwork: boolean): void {
    this.websocket.networkChanged(hasNetwork);
  }

  /** Which server does not answer; `missingServers` has the words for it. */
  getMissingServer(): MissingServer | undefined {
    return this.websocket.getMissingServer();
  }

  /** Also one that takes the connection, but leaves a login without an answer: no machine hears of it. */
  getSilentServer(): MissingServer | undefined {
    const missing = this.websocket.getMissingServer();
    const type = this.getVelmoraConnectionType();
    if (missing || type === 'DEMO' || type === 'NONE') return missing;
    return this.services.login.getOnlineState() === 'LOGGED_IN_ONLINE' ? undefined : type;
  }

  private connectionStateChanged(up: boolean): void {
    if (!up) this.questions.interrupted();
    this.supervision.connectionStateChanged(up);
    // Other windows may have left some, and the last look may have failed.
    if (up) void this.offline.read();
    if (!up) {
      this.farmChoice.disconnected();
      this.upload?.beginAnew();
      // After the reply that is being received: a refused login closes the connection itself.
      queueMicrotask(() => this.giveUpLogins());
    }
    this.attempt('Connection state', () => this.websocket_connection_state_callback?.(up));
  }

  /** A login and a choice belong to their connection. Other answers may still come over the next one. */
  private giveUpLogins(): void {
    for (const cmd of ['LOGIN', 'SELECT_FARM']) {
      for (const token of this.requests.tokensOf(cmd)) this.requests.settle(token, 'OFFLINE');
    }
  }

  // --- Requests ------------------------------------------------------------------------------

  /**
   * The callback hears once of the reply, or that none came in time. While the app is offline, logs
   * in again or turns to another farm, the message waits. `late` hears of a reply that comes after that.
   */
  sendWithResponse(
    message: CommandMessage,
    callback: ResponseCallback,
    timeout = 20000,
    late?: (reply: ServerMessage) => void,
  ): Token {
    const token = this.getToken();
    const tokened = { ...message, token };
    const answered: ResponseCallback = (reply, state) => {
      if (!reply) this.farmChoice.givenUp(token);
      callback(reply, state);
    };
    this.requests.expect(token, tokened, answered, timeout, late);
    const isLoggingIn = this.services.login.getOnlineState().startsWith('LOGGED_IN_OFFLINE_TRY');
    const isHeld = isLoggingIn || this.farmChoice.holds(tokened);
    if (this.supervision.isUp && !isHeld) this.write(tokened);
    else this.parked.park(token, tokened);
    return token;
  }

  /** Sends at once or never. The callback hears of the first reply, if one comes. */
  send(message: CommandMessage, callback?: (reply: ServerMessage) => void, token?: Token): void {
    if (!callback) return this.write(message);
    const listening = { ...message, token: token ?? this.getToken() };
    this.requests.listen(listening.token, listening, callback);
    this.write(listening);
  }

  /** For what fills the stores: asked until it is answered, or the connection is lost. */
  askForStores(message: CommandMessage): void {
    this.questions.ask(message);
  }

  /** What the stores hold of the time before an interruption, as its question has no answer yet. */
  getOldAnswer(): OldAnswer | undefined {
    return this.questions.getOld();
  }

  getToken(): Token {
    return `${this.services.permissionsService.isLocal() ? 'L' : 'N'}${this.requests.nextNumber()}`;
  }

  /** What was asked under the token; nothing when nobody waits for the reply any more. */
  getRequest(token: Token): CommandMessage | undefined {
    return this.requests.get(token);
  }

  /** Somebody waits for the reply to such a command. */
  isAsking(cmd: string): boolean {
    return this.requests.tokensOf(cmd).length > 0;
  }

  /** The request's callback is not called any more. */
  clearResponseQueue(token: Token): void {
    this.requests.forget(token);
    this.farmChoice.givenUp(token);
  }

  /** What is sent without waiting for an answer would be lost. */
  isChoosingFarm(): boolean {
    return this.farmChoice.isOpen();
  }

  /**
   * For what must not be lost: kept over a restart and sent again until it is answered. Settles with
   * false when the device cannot keep it.
   */
  sendOfflineMessage(message: CommandMessage): Promise<boolean> {
    return this.offline.add(message);
  }

  /** Those of the user that this farm has not answered yet, the oldest first. */
  getOfflineMessages(): readonly CommandMessage[] {
    return this.offline.getWaiting();
  }

  /** Whether the user has such messages left: for the farm on screen, or for any farm. */
  getOfflineMessagesInQueue(onAllFarms = false): boolean {
    return this.offline.isWaiting(onAllFarms);
  }

  /** Takes the buffer that was stored; without one, the user gives up what waits. */
  setOfflineBuffer(stored?: unknown, onAllFarms = false): void {
    if (stored) this.offline.take(stored);
    else void this.offline.forget(onAllFarms);
  }

  /** Those that older versions have stored by his name. */
  takeOverOfflineMessages(user: Named): void {
    void this.offline.takeOver(user);
  }

  /** Keeps back what waits for this farm until it is told whether the user has left it. */
  setOfflineMessagesAside(): (hasLeft: boolean) => void {
    return this.offline.setAside();
  }

  /** Nothing is left in the storage where no message waits, whoever has made it. */
  tidyOfflineMessages(): Promise<void> {
    return this.offline.tidy();
  }

  /** Uploads the message's `data` in pieces of `size` characters. */
  sendPackets(
    message: CommandMessage,
    size: number,
    progress: (acknowledged: number, total: number) => void,
  ): void {
    if (!isSet(message.data)) return;
    this.cancelSendPackets();
    this.upload = new PacketUpload(this, message, size, (acknowledged, total) => {
      if (acknowledged === total) this.upload = undefined;
      progress(acknowledged, total);
    });
  }

  cancelSendPackets(): void {
    this.upload?.cancel();
    this.upload = undefined;
  }

  /** A farm is left: what is on its way is not about the next one. */
  abortRequests(): void {
    // The loading screen that covers an upload would stay, and the pieces reach the next farm.
    if (this.upload) this.services.config.closeLoadingScreen();
    this.requests.abort();
    this.questions.clear();
  }

  /** Forgets what waits to be sent when a login ends. Offline messages wait for the next one. */
  forgetUnsent(): void {
    this.abortRequests();
    this.lateRefusals.forget();
    this.parked.clear();
    this.farmChoice.end();
  }

  /** Who waits for an answer is parked before; all else is asked or sent again when the farm is sure. */
  private write(message: CommandMessage): void {
    if (this.farmChoice.holds(message)) return;
    this.websocket.sendWebsocketMessage(this.farmChoice.sending(message));
  }

  private reviewParked(): void {
    const isHeld = (message: CommandMessage) => this.farmChoice.holds(message);
    this.parked.review(this.isLoggedInOnline(), isHeld, this.farmChoice.isLost);
  }

  private isLoggedInOnline(): boolean {
    return this.services.login.getOnlineState() === 'LOGGED_IN_ONLINE';
  }

  // --- Received messages ---------------------------------------------------------------------

  /** The requester comes last: store and bus already know what he is told. */
  receiveWebsocketMessage(text: string): void {
    if (!this.supervision.isUp) this.connectionStateChanged(true);
    this.supervision.heard();
    const message = this.deflateMessage(readServerMessage(text));
    if (!message) return;

    const { cmd, token, response_farm } = message;
    if (token && cmd !== 'PING') this.write({ cmd: 'CONFIRM', data: token, response_farm });
    this.recording.add(message);
    const counts = this.farmChoice.counts(message);
    if (counts) dispatch(message, this.receivers, this.attempt);
    if (!token) return;
    if (counts) this.questions.answered(token, message);
    this.requests.answer(token, message);
    // Before the login is complete the server refuses what it would take afterwards.
    const waited = this.isLoggedInOnline() && this.offline.answered(token);
    if (waited && !saysNoError(message)) this.lateRefusals.add(waited, message);
  }

  /** Unpacks the payload in place; nothing when it is damaged. */
  deflateMessage(message: ServerMessage): ServerMessage | undefined {
    const isPacked = message.zip === true || message.packed === 'zlib';
    if (!isPacked || !isSet(message.data)) return message;
    try {
      message.data = unpack(String(message.data));
    } catch {
      return undefined;
    }
    delete message.zip;
    delete message.packed;
    return message;
  }

  requestFarmData(): void {
    // What waits for the login comes first.
    this.reviewParked();
    this.offline.sendUnanswered(0);
    this.services.notifications.clearNotifications(true);
    const isLocal = this.services.permissionsService.isLocal();
    for (const message of farmRequests(isLocal)) this.questions.ask(message);
  }

  // --- Recording for the demo ----------------------------------------------------------------

  get demo_json_log(): readonly ServerMessage[] {
    this.recording.changes.watch();
    return this.recording.messages;
  }

  /** Replies about single calves, by command. */
  get demo_json_log_object(): Readonly<Record<string, readonly ServerMessage[]>> {
    this.recording.changes.watch();
    return this.recording.replies;
  }

  startDemoJsonLog(): void {
    this.recording.start();
  }

  stopDemoJsonLog(): void {
    this.recording.stop();
  }
}
