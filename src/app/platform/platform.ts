/** What differs between browser, phone and desktop shell: one small interface each. */

export type PlatformKind = 'web' | 'android' | 'ios' | 'desktop';

/** The strength of the network as the rest of the app knows it. */
export type NetworkType = 'wifi' | 'mobile' | 'disconnected';

export interface Platform {
  readonly kind: PlatformKind;
  readonly store: KeyValueStore;
  readonly windowStore: WindowStore;
  readonly otherWindows: OtherWindows;
  readonly sockets: Sockets;
  readonly device: Device;
  readonly network: Network;
  readonly push: Push;
  readonly notices: SystemNotices;
  readonly camera: Camera;
  readonly files: DeviceFiles;
  readonly links: Links;
  readonly clipboard: ClipboardText;
  /** Only on phones and tablets. */
  readonly bluetooth?: Bluetooth;
  /** Only in the desktop shell. */
  readonly shell?: DesktopShell;
}

/**
 * Persistent texts under keys. Keeps every 16-bit unit of a text as it is. A write fails when the next
 * start will not find the text, even if this page still does.
 */
export interface KeyValueStore {
  /** Settles once the store can be used. */
  open(): Promise<void>;
  get(key: string): Promise<string | undefined>;
  set(key: string, text: string): Promise<void>;
  /** Reads and writes in one step that no other window can interrupt. No text removes the key. */
  change(key: string, change: (text?: string) => string | undefined): Promise<void>;
  /** All of them or, when the app is closed meanwhile, none. */
  remove(keys: string[]): Promise<void>;
  keys(): Promise<string[]>;
}

/** Texts that go when the window or tab closes. */
export interface WindowStore {
  get(key: string): string | undefined;
  /** No text removes the key. */
  set(key: string, text?: string): void;
  keys(): string[];
}

/** The other windows of this browser in which the app is open: they have the same store. */
export interface OtherWindows {
  tell(text: string): void;
  onTold(callback: (text: string) => void): void;
}

export interface SocketEvents {
  open(): void;
  message(text: string): void;
  error(): void;
  close(): void;
}

export interface Socket {
  readonly isOpen: boolean;
  send(text: string): void;
  close(): void;
}

export interface Sockets {
  /** Speaks in texts. Throws when the address cannot be one. */
  connect(url: string, events: SocketEvents): Socket;
  /** For a client that speaks in bytes: only the first frame is a text. Throws like the other. */
  connectBytes(url: string, first: string): WebSocket;
}

export interface Device {
  /** Settles when the device's own services answer. */
  ready(): Promise<void>;
  /**
   * Kinds of device: "desktop", "mobile" or "tablet", then "android", "ios", "iphone" or "ipad";
   * "native" in the installed phone app.
   */
  platforms(): string[];
  userAgent(): string;
  /** The host that the page came from; empty in an installed app. */
  host(): string;
  /** "https:" pages cannot open a farm server's plain socket. */
  isSecurePage(): boolean;
  windowSize(): { width: number; height: number };
  timezone(): string | undefined;
  onPause(callback: () => void): void;
  onResume(callback: () => void): void;
  onBackButton(callback: () => void): void;
  onKeyboardHide(callback: () => void): void;
  /** The user is asked before he closes the page or loads it anew, while that is `needed`. */
  askBeforeUnload(isNeeded: () => boolean): void;
  /** Colours the status bar and takes the splash screen away, where there are such things. */
  showPage(): void;
}

export interface Network {
  /** "wifi", "ethernet", "2g" to "5g", "none", "unknown"; never "cellular" where more is known. */
  connectionType(): Promise<string>;
  onChange(callback: (connected: boolean) => void): void;
}

export interface Push {
  /** False in a page and in the desktop shell, where no permission is asked. */
  readonly available: boolean;
  /** Asks the user when he has not decided yet. */
  requestPermission(): Promise<boolean>;
  /** Asks the push service for a registration; one of the two callbacks follows, or none. */
  register(registered: (token: string) => void, failed: () => void): Promise<void>;
}

export interface SystemNotices {
  show(id: number, title: string, body: string): void;
  /** Asks whether the app may show any, and lets the user of a phone silence this kind apart. */
  openChannel(id: string, name: string): Promise<void>;
}

export interface Photo {
  dataUrl: string;
}

/** What a phone's camera is asked for; a browser gives the photo as it is. */
export interface PhotoOptions {
  /** 0 to 100. */
  quality?: number;
  /** Both in px, together. */
  width?: number;
  height?: number;
}

export interface Camera {
  /** Nothing when the user cancelled or the camera failed. */
  takePhoto(options?: PhotoOptions): Promise<Photo | undefined>;
}

export interface DeviceFiles {
  /** Offers the file to the user in the way of the platform: a download, a viewer, a save dialog. */
  offer(name: string, content: Blob): Promise<void>;
  /** Reads a JSON file shipped with the app; nothing when it is missing or no JSON. */
  readShipped(path: string): Promise<unknown>;
}

export interface Links {
  /** Opens an http, https or mailto address and nothing else, without handing the page over to it. */
  open(url: string, external: boolean): void;
}

export interface ClipboardText {
  /** False when the text could not be put there. */
  write(text: string): Promise<boolean>;
}

/** Message channels of the desktop shell. */
export interface DesktopShell {
  send(channel: string, value: unknown): void;
  receive(channel: string, handler: (value: unknown) => void): void;
}

/** A Bluetooth device as it announces itself, several times a second. */
export interface BluetoothSighting {
  deviceId: string;
  /** Empty where it has none. */
  name: string;
  /** Services that it announces. */
  uuids: readonly string[];
  /** Strength of its signal in dBm. */
  rssi: number;
}

export interface BluetoothServiceInfo {
  uuid: string;
  characteristics: readonly { uuid: string }[];
}

/** Bluetooth Low Energy accessories nearby. Each call fails when the adapter is off or refuses. */
export interface Bluetooth {
  /** Before any other call; harmless when repeated. */
  initialize(): Promise<void>;
  /** Asks the user to switch the adapter on. */
  requestEnable(): Promise<void>;
  disable(): Promise<void>;
  isEnabled(): Promise<boolean>;
  onEnabledChange(handler: (enabled: boolean) => void): Promise<void>;
  /** Saves power, and reports a device each time it announces itself. */
  startScan(handler: (sighting: BluetoothSighting) => void): Promise<void>;
  stopScan(): Promise<void>;
  connect(deviceId: string, onDisconnect: () => void): Promise<void>;
  disconnect(deviceId: string): Promise<void>;
  getServices(deviceId: string): Promise<readonly BluetoothServiceInfo[]>;
  read(deviceId: string, service: string, characteristic: string): Promise<DataView>;
  startNotifications(
    deviceId: string,
    service: string,
    characteristic: string,
    handler: (data: DataView) => void,
  ): Promise<void>;
  isBonded(deviceId: string): Promise<boolean>;
}
