/**
 * Draws the display of a machine. The client is the usual one but for what lies between it and the
 * machine: a relay, which answers for the password. Load it with `import()`.
 */
import RFB from '@novnc/novnc';

/** None, XVP, Tight and a password: those that the relay passes on, the best first. */
const securityTypes = [1, 22, 16, 2];

export class RelayClient extends RFB {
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
