/** What the app uses of the RFB client, and what it changes in it. */
declare module '@novnc/novnc' {
  export default class RFB extends EventTarget {
    /** Connects by itself. Fires "connect" and "disconnect", each once at most. */
    constructor(
      target: Element,
      channel: WebSocket,
      options: { credentials: { password?: string } },
    );
    background: string;
    focusOnClick: boolean;
    scaleViewport: boolean;
    sendKey(keysym: number, code: null, down: boolean): void;
    toDataURL(): string;
    disconnect(): void;

    // Its own. Steps of the handshake give false while they wait for more bytes.
    protected readonly _canvas: HTMLCanvasElement;
    protected readonly _gestures: { detach(): void };
    protected readonly _rfbAuthScheme: number;
    protected readonly _rfbCredentials: { password?: string };
    protected _rfbInitState: string;
    protected readonly _rfbVersion: number;
    protected readonly _sock: {
      flush(): void;
      rQpeek8(): number;
      rQpeekBytes(count: number, copies: boolean): Uint8Array;
      rQshiftBytes(count: number): Uint8Array;
      rQwait(what: string, count: number): boolean;
      sQpushString(text: string): void;
    };
    protected _fail(details: string): false;
    protected _handleKeyEvent(): void;
    protected _handleWheel(): void;
    protected _negotiateSecurity(): boolean;
    protected _negotiateStdVNCAuth(): boolean;
    protected _negotiateTightUnixAuth(): boolean;
    protected _resize(width: number, height: number): void;
    /** Where the mouse is on the canvas, and the bits of its buttons that are down. */
    protected _sendMouse(x: number, y: number, buttons: number): void;
  }
}
