/** The app as a web page. Phone and desktop shell take over what they have no better way for. */
import { browserStore, browserWindowStore } from './browser-store';
import type { OtherWindows, Photo, Platform, Socket, SocketEvents } from './platform';

export function browserPlatform(): Platform {
  return {
    kind: 'web',
    store: browserStore(),
    windowStore: browserWindowStore(),
    otherWindows: otherWindows(),
    sockets: { connect, connectBytes },
    device: {
      ready: () => Promise.resolve(),
      platforms: () => deviceKinds(navigator.userAgent, navigator.maxTouchPoints),
      userAgent: () => navigator.userAgent,
      host: () => location.host,
      isSecurePage: () => location.protocol === 'https:',
      windowSize: () => ({ width: innerWidth, height: innerHeight }),
      timezone: () => Intl.DateTimeFormat().resolvedOptions().timeZone,
      onPause: (callback) => onVisibility('hidden', callback),
      onResume: (callback) => onVisibility('visible', callback),
      onBackButton: () => undefined,
      onKeyboardHide: () => undefined,
      askBeforeUnload: (isNeeded) =>
        addEventListener('beforeunload', (event) => {
          if (isNeeded()) event.preventDefault();
        }),
      showPage: () => undefined,
    },
    network: {
      connectionType: () => Promise.resolve(navigator.onLine ? 'unknown' : 'none'),
      onChange: (callback) => {
        addEventListener('online', () => callback(true));
        addEventListener('offline', () => callback(false));
      },
    },
    push: {
      available: false,
      requestPermission: () => Promise.resolve(false),
      register: () => Promise.resolve(),
    },
    notices: { show: () => undefined, openChannel: () => Promise.resolve() },
    camera: { takePhoto },
    files: { offer, readShipped },
    links: { open: openAddress },
    clipboard: { write: writeClipboard },
  };
}

/** Where site data are blocked, windows have nothing in common. */
function otherWindows(): OtherWindows {
  let channel: BroadcastChannel | undefined;
  try {
    channel = new BroadcastChannel('velmora');
  } catch {
    // The window is alone.
  }
  return {
    tell: (text) => channel?.postMessage(text),
    onTold: (callback) => {
      channel?.addEventListener('message', ({ data }) => callback(String(data)));
    },
  };
}

function connect(url: string, events: SocketEvents): Socket {
  const socket = new WebSocket(url);
  socket.binaryType = 'arraybuffer';
  socket.onopen = () => events.open();
  // Some peers send their texts as bytes.
  socket.onmessage = ({ data }: MessageEvent<string | ArrayBuffer>) =>
    events.message(typeof data === 'string' ? data : new TextDecoder().decode(data));
  socket.onerror = () => events.error();
  socket.onclose = () => events.close();
  return {
    get isOpen() {
      return socket.readyState === WebSocket.OPEN;
    },
    send: (text) => socket.send(text),
    close: () => socket.close(),
  };
}

function connectBytes(url: string, first: string): WebSocket {
  const socket = new WebSocket(url, 'binary');
  // Before the client hears of it.
  socket.addEventListener('open', () => socket.send(first));
  return socket;
}

/** An iPad names itself a Mac, but no Mac has a touch screen. */
export function deviceKinds(userAgent: string, touchPoints: number): string[] {
  if (/iPhone|iPod/.test(userAgent)) return ['mobile', 'ios', 'iphone'];
  if (/iPad/.test(userAgent) || (/Macintosh/.test(userAgent) && touchPoints > 1)) {
    return ['tablet', 'ios', 'ipad'];
  }
  if (/Android/.test(userAgent)) return [/Mobile/.test(userAgent) ? 'mobile' : 'tablet', 'android'];
  return ['desktop'];
}

function onVisibility(state: DocumentVisibilityState, callback: () => void): void {
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === state) callback();
  });
}

/** The browser's own chooser: a phone opens its camera for it. */
async function takePhoto(): Promise<Photo | undefined> {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = 'image/*';
  input.capture = 'environment';
  const chosen = new Promise((resolve) => {
    input.onchange = resolve;
    input.oncancel = resolve;
  });
  input.click();
  await chosen;
  const file = input.files?.[0];
  return file && { dataUrl: await dataUrlOf(file) };
}

export function dataUrlOf(content: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error ?? new Error('The file cannot be read.'));
    reader.readAsDataURL(content);
  });
}

function offer(name: string, content: Blob): Promise<void> {
  // To a name without an ending, such as "syslog", browsers add that of a type they know.
  const hasEnding = name.lastIndexOf('.') > 0;
  const file = hasEnding ? content : new Blob([content], { type: 'application/octet-stream' });
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = name;
  link.click();
  // The browser reads the content after the click.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
  return Promise.resolve();
}

async function readShipped(path: string): Promise<unknown> {
  const answer = await fetch(path).catch(() => undefined);
  return answer?.ok ? answer.json().catch(() => undefined) : undefined;
}

export function openAddress(url: string): void {
  if (/^mailto:/i.test(url)) location.href = url;
  else if (/^https?:/i.test(url)) open(url, '_blank', 'noopener,noreferrer');
}

async function writeClipboard(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return copySelected(text);
  }
}

/** Pages without encryption, such as the farm server's, have no clipboard of their own. */
function copySelected(text: string): boolean {
  const focused = document.activeElement;
  const field = document.createElement('textarea');
  field.value = text;
  field.style.position = 'fixed';
  document.body.append(field);
  field.select();
  const copied = document.execCommand('copy');
  field.remove();
  if (focused instanceof HTMLElement) focused.focus();
  return copied;
}
