/**
 * The two connections of the app, to the cloud relay and to the farm server, and the demo that
 * takes their place. The connection type decides which of them speaks.
 */
import { signal } from '@angular/core';
import type { Services } from '../../services';
import type { BuildSettings } from '../../platform/build-settings';
import type { Platform } from '../../platform/platform';
import { textOf } from '../values';
import { getDemoData, loadDemoData } from './demo-data';
import { DemoReplay } from './demo-replay';
import type { MissingServer } from './missing-server';
import type { CommandMessage, ConnectionType, ServerState } from './protocol';
import { ReconnectingLink } from './reconnecting-link';
import { hostInUrl, isServerAddress } from './server-address';

type Needs = Pick<Services, 'permissionsService' | 'storage'>;

/** The farm server has another answer to these, and no mails to send. */
const cloudOnly = ['PASSWORD_RECOVERY'];

export class WebsocketService {
  private readonly velmora_connection_type = signal<ConnectionType>('NONE');
  /** What the device says of its network. A farm server on the same computer needs none. */
  private readonly hasNetwork = signal(true);
  private readonly cloud: ReconnectingLink;
  private readonly local: ReconnectingLink;
  private readonly message_callbacks: ((text: string) => void)[] = [];
  private readonly connection_state_callbacks: ((up: boolean) => void)[] = [];
  private services!: Needs;
  private demo?: DemoReplay;

  constructor(
    private readonly platform: Platform,
    private readonly settings: BuildSettings,
  ) {
    this.cloud = this.linkOf('CLOUD');
    this.local = this.linkOf('LOCAL');
  }

  /** No connection opens before this. */
  initClasses(services: Needs): void {
    this.services = services;
    const { test_client, test_local_url, relay_url } = this.settings;
    const { device } = this.platform;
    const testsFarmServer = test_client && services.permissionsService.isLocal();
    const ownHost = device.host();

    const ownRelay = ownHost && `${device.isSecurePage() ? 'wss' : 'ws'}://${ownHost}`;
    const relay = relay_url || ownRelay;
    const path = test_client && !testsFarmServer ? '/velnet_websocket_test' : '/velnet_websocket';
    this.cloud.url = relay && relay + path;

    if (testsFarmServer) this.setFarmServer(hostInUrl(test_local_url));
    else if (ownHost) this.setFarmServer(ownHost.replace(/:\d+$/, ''));
  }

  /** With the type "NONE" a message goes to both servers. What finds no open connection is lost. */
  sendWebsocketMessage(message: CommandMessage): void {
    if (this.velmora_connection_type() === 'DEMO') {
      for (const answer of this.demo?.answers(message) ?? []) this.receiveFakeMessage(answer);
      return;
    }
    const frame = JSON.stringify(message) + '\n';
    if (this.serves('CLOUD')) this.cloud.send(frame);
    if (this.serves('LOCAL') && !cloudOnly.includes(message.cmd)) this.local.send(frame);
  }

  startCloudWebsocket(): void {
    if (this.serves('CLOUD')) this.cloud.start();
  }

  startLocalWebsocket(): void {
    if (this.serves('LOCAL')) this.local.start();
  }

  stoppCloudWebsocket(): void {
    this.cloud.stop();
  }

  stoppLocalWebsocket(): void {
    this.local.stop();
  }

  /** Does not wait for the next turn of the started connections. */
  retry(): void {
    this.local.retry();
    this.cloud.retry();
  }

  disconnectCloudServer(): void {
    this.cloud.close();
  }

  disconnectLocalServer(): void {
    this.local.close();
  }

  cloudWebsocketStarted(): boolean {
    return this.cloud.started;
  }

  LocalWebsocketStarted(): boolean {
    return this.local.started;
  }

  /** The demo looks connected, whatever the real connection does behind it. */
  getCloudServerState(): ServerState {
    return this.velmora_connection_type() === 'DEMO' && this.demo ? 'CONNECTED' : this.cloud.state;
  }

  getLocalServerState(): ServerState {
    return this.local.state;
  }

  /** Whether a server that the connection type speaks with is there. */
  isConnected(): boolean {
    return (
      (this.serves('CLOUD') && this.cloud.state === 'CONNECTED') ||
      (this.serves('LOCAL') && this.local.state === 'CONNECTED')
    );
  }

  /** Which server is away; nothing while the one that the app speaks with is there. */
  getMissingServer(): MissingServer | undefined {
    const type = this.getVelmoraConnectionType();
    if (type === 'DEMO' || this.isConnected()) return undefined;
    return this.hasNetwork() && type !== 'NONE' ? type : 'NETWORK';
  }

  /** The browser would take a connection over a lost network for open another quarter of a minute. */
  networkChanged(hasNetwork: boolean): void {
    if (hasNetwork === this.hasNetwork()) return;
    this.hasNetwork.set(hasNetwork);
    for (const link of [this.local, this.cloud]) {
      if (hasNetwork) link.retry();
      else link.close();
    }
  }

  /** A text that is no address leaves the farm server disconnected. */
  setLocalUrl(address: string): void {
    this.setFarmServer(isServerAddress(address) ? hostInUrl(address) : undefined);
    this.stoppLocalWebsocket();
    this.startLocalWebsocket();
  }

  /** Browsers let no page that came over https open the farm server's plain connection. */
  localServerBlocked(): boolean {
    return this.platform.device.isSecurePage();
  }

  setVelmoraConnectionType(type: ConnectionType): void {
    this.velmora_connection_type.set(type);
    if (this.demo && type !== 'DEMO') this.services.storage.setDemo(false);
  }

  getVelmoraConnectionType(): ConnectionType {
    return this.velmora_connection_type();
  }

  subscribeWebsocketMessages(callback: (text: string) => void): void {
    this.message_callbacks.push(callback);
  }

  subscribeWebsocketConnectionState(callback: (up: boolean) => void): void {
    this.connection_state_callbacks.push(callback);
  }

  updateServerStatus(up: boolean): void {
    for (const callback of this.connection_state_callbacks) callback(up);
  }

  /**
   * Starts the demo; false when its data set is damaged. Without any data set it starts too, and
   * the login that follows gets no answer.
   */
  async initDemo(user_name: string): Promise<boolean> {
    this.demo = undefined;
    // Its data lie with what all windows share.
    this.services.storage.setDemo(false);
    const data = await loadDemoData(this.services.storage, (demo_data_timestamp) =>
      getDemoData(this.platform.sockets, this.cloud.url, {
        cmd: 'GET_DEMO_DATA',
        demo_data_timestamp,
        user_name,
      }),
    );
    // The user may have turned to a real farm in the meantime.
    if (!data || this.velmora_connection_type() !== 'DEMO') return false;
    if (!data.set) return true;

    // From here on machines and calves come that are nobody's.
    this.services.storage.setDemo(true);
    this.demo = new DemoReplay(data.set);
    const fairUser = this.settings.fair_demo_user_name;
    if (textOf(data.user_name)?.toLowerCase() === fairUser.toLowerCase()) {
      this.demo.nameUser(fairUser);
    }
    this.updateServerStatus(true);
    setTimeout(() => this.sendDemoEvents(), 5000);
    this.sendDemoEvents();
    return true;
  }

  /** Without a data set nobody answers in the demo. */
  hasDemoData(): boolean {
    return this.demo !== undefined;
  }

  private sendDemoEvents(): void {
    for (const push of this.demo?.pushes() ?? []) this.receiveFakeMessage(push);
  }

  private receiveFakeMessage(text: string): void {
    if (this.velmora_connection_type() === 'DEMO') this.receive(text);
  }

  private receive(text: string): void {
    for (const callback of this.message_callbacks) callback(text);
  }

  private linkOf(type: 'CLOUD' | 'LOCAL'): ReconnectingLink {
    return new ReconnectingLink(this.platform.sockets, {
      up: () => this.serves(type) && this.updateServerStatus(true),
      // While both servers are tried, one that is away says nothing about the other.
      down: () => this.velmora_connection_type() === type && this.updateServerStatus(false),
      message: (text) => this.serves(type) && this.receive(text),
    });
  }

  private serves(type: 'CLOUD' | 'LOCAL'): boolean {
    return this.velmora_connection_type() === 'NONE' || this.velmora_connection_type() === type;
  }

  private setFarmServer(host?: string): void {
    const reachable = host && !this.localServerBlocked();
    this.local.url = reachable ? `ws://${host}:${this.settings.local_port}` : undefined;
  }
}
