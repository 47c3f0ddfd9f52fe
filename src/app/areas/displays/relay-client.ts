/**
 * Draws the display of a machine. The client is the usual one but for what lies between it and the
 * machine: a relay, which answers for the password. And it takes a finger for one that presses, or
 * scrolls the page. Load it with `import()`.
 */
import RFB from '@novnc/novnc';

/** None, XVP, Tight and a password: those that the relay passes on, the best first. */
const securityTypes = [1, 22, 16, 2];

/** Px. What a broken display claims would take all memory. */
const longestSide = 4096;
/** Px. A thumb that presses moves less, and browsers begin to scroll behind it. */
const tremble = 10;

export class RelayClient extends RFB {
  constructor(...options: ConstructorParameters<typeof RFB>) {
    super(...options);
    // These would take every finger, and press where it begins to scroll.
    this._gestures.detach();
    this.hearTaps();
  }

  /** It presses when it is let go, however long that takes: only then it has not scrolled. */
  private hearTaps(): void {
    let spot: { x: number; y: number } | undefined;
    const hold = ({ cancelable, touches: [touch, other] }: TouchEvent) => {
      // While the page still glides, the finger only stops it, and nobody may keep it from that.
      const isPress = cancelable && touch && !other;
      spot = isPress ? { x: touch.clientX, y: touch.clientY } : undefined;
    };
    const move = ({ touches: [touch] }: TouchEvent) => {
      if (!spot || !touch) return;
      const way = Math.hypot(touch.clientX - spot.x, touch.clientY - spot.y);
      if (way > tremble) spot = undefined;
    };
    const letGo = (event: TouchEvent) => {
      if (!spot) return;
      const { left, top } = this._canvas.getBoundingClientRect();
      const [x, y] = [spot.x - left, spot.y - top];
      spot = undefined;
      // The browser would make a click of it, which presses once more.
      event.preventDefault();
      for (const buttons of [0, 1, 0]) this._sendMouse(x, y, buttons);
    };
    this._canvas.addEventListener('touchstart', hold);
    this._canvas.addEventListener('touchmove', move, { passive: true });
    this._canvas.addEventListener('touchcancel', () => (spot = undefined));
    this._canvas.addEventListener('touchend', letGo);
  }

  /** It scrolls the page. */
  protected override _handleWheel(): void {
    return;
  }

  protected override _resize(width: number, height: number): void {
    if (Math.max(width, height) <= longestSide) super._resize(width, height);
    else this._fail(`A display of ${width} × ${height} px`);
  }

  /** Otherwise the first that the machine names would do, and some are only for other machines. */
  protected override _negotiateSecurity(): boolean {
    const isListed = this._rfbVersion >= 3.7;
    if (isListed) {
      const size = 1 + this._sock.rQpeek8();
      if (this._sock.rQwait('security types', size)) return false;
      const offered = this._sock.rQpeekBytes(size, false).subarray(1);
      const accepted = securityTypes.filter((type) => offered.includes(type));
      offered.fill(0);
      offered.set(accepted);
    }
    const goesOn = super._negotiateSecurity();
    const isChosen = this._rfbInitState === 'Authentication';
    if (!isChosen || securityTypes.includes(this._rfbAuthScheme)) return goesOn;
    return this._fail(`Security type ${this._rfbAuthScheme}`);
  }

  /** The password never leaves the relay. Without one the client asks for it, and waits. */
  protected override _negotiateStdVNCAuth(): boolean {
    if (this._rfbCredentials.password === undefined) return super._negotiateStdVNCAuth();
    if (this._sock.rQwait('challenge', 16)) return false;
    const challenge = [...this._sock.rQshiftBytes(16)];
    this._sock.sQpushString(JSON.stringify({ cmd: 'OV_AUTHENTIFICATE', challenge }));
    this._sock.flush();
    this._rfbInitState = 'SecurityResult';
    return true;
  }

  protected override _negotiateTightUnixAuth(): boolean {
    return this._fail('The machine asks for a user.');
  }

  /** A machine has only the keys of its panel. */
  protected override _handleKeyEvent(): void {
    return;
  }
}
