/** Shows a terminal's screen by the RFB protocol (RFC 6143), version 3.8, and takes keys and pointer. */
import { randomBytes } from 'node:crypto';
import type { Area, Picture } from '../../picture.ts';
import type { Frame, Line, Service } from './relay.ts';
import type { Terminal } from './terminal.ts';

/** What comes in, in pieces of any length. */
class Inflow {
  private bytes = Buffer.alloc(0);
  private wanted: { length: number; take: (bytes: Buffer) => void } | undefined;

  add(bytes: Uint8Array): void {
    this.bytes = Buffer.concat([this.bytes, bytes]);
    this.serve();
  }

  /** The next bytes, once they are there. */
  read(length: number): Promise<Buffer> {
    return new Promise((take) => {
      this.wanted = { length, take };
      this.serve();
    });
  }

  private serve(): void {
    const { wanted } = this;
    if (!wanted || this.bytes.length < wanted.length) return;
    this.wanted = undefined;
    wanted.take(this.bytes.subarray(0, wanted.length));
    this.bytes = this.bytes.subarray(wanted.length);
  }
}

const uint16 = (...values: number[]) =>
  Buffer.from(values.flatMap((value) => [value >> 8, value & 255]));
const uint32 = (value: number) => uint16(value >>> 16, value & 0xffff);
const counted = (text: string) =>
  Buffer.concat([uint32(Buffer.byteLength(text)), Buffer.from(text)]);

/** 32 bits for a pixel, the lowest byte first: red, green and blue with 8 bits each, blue lowest. */
const ownFormat = Buffer.from([32, 24, 0, 1, 0, 255, 0, 255, 0, 255, 16, 8, 0, 0, 0, 0]);

/** Writes pixels as the viewer has asked for; nothing when it wants a table of colours. */
function writerOf(format: Buffer): ((colours: Uint32Array) => Buffer) | undefined {
  const size = format.readUInt8(0) / 8;
  const [isBig, hasColours] = [format.readUInt8(2) > 0, format.readUInt8(3) > 0];
  if (!hasColours || ![1, 2, 4].includes(size)) return undefined;
  const channels = [0, 1, 2].map((at) => ({
    from: 16 - at * 8,
    most: format.readUInt16BE(4 + at * 2),
    to: format.readUInt8(10 + at),
  }));
  const valueOf = (colour: number) =>
    channels.reduce((sum, { from, most, to }) => {
      const share = ((colour >> from) & 255) / 255;
      return sum + Math.round(share * most) * 2 ** to;
    }, 0);
  // A screen has few colours.
  const values = new Map<number, number>();
  return (colours) => {
    const bytes = Buffer.alloc(colours.length * size);
    colours.forEach((colour, at) => {
      const value = values.get(colour) ?? valueOf(colour);
      values.set(colour, value);
      if (isBig) bytes.writeUIntBE(value, at * size, size);
      else bytes.writeUIntLE(value, at * size, size);
    });
    return bytes;
  };
}

/** The smallest area of `within` that holds all pixels in which two pictures differ. */
function difference(
  shown: Uint32Array,
  { width, pixels }: Picture,
  within: Area,
): Area | undefined {
  let [left, right, top, bottom] = [Infinity, -1, -1, -1];
  for (let y = within.y; y < within.y + within.height; y++) {
    for (let x = within.x; x < within.x + within.width; x++) {
      if (shown[y * width + x] === pixels[y * width + x]) continue;
      if (top < 0) top = y;
      [left, right, bottom] = [Math.min(left, x), Math.max(right, x), y];
    }
  }
  if (top < 0) return undefined;
  return { x: left, y: top, width: right - left + 1, height: bottom - top + 1 };
}

export class RfbSession implements Service {
  private readonly terminal: Terminal;
  private readonly line: Line;
  private readonly connected: () => void;
  private readonly inflow = new Inflow();
  private write = writerOf(ownFormat);
  /** The pixels that the viewer has. */
  private readonly shown: Uint32Array;
  /** Where it waits for changes. */
  private awaited: Area | undefined;
  private isPressed = false;

  constructor(terminal: Terminal, line: Line, connected: () => void) {
    this.terminal = terminal;
    this.line = line;
    this.connected = connected;
    this.shown = new Uint32Array(terminal.picture.pixels.length);
    void this.serve();
  }

  receive(frame: Frame): void {
    if (typeof frame === 'string') this.line.hangUp();
    else this.inflow.add(frame);
  }

  close(): void {
    this.terminal.watchers.delete(this.update);
  }

  private async serve(): Promise<void> {
    if (await this.greet()) {
      this.terminal.watchers.add(this.update);
      this.connected();
      while (await this.takeMessage());
    }
    this.line.hangUp();
  }

  /** The handshake. It offers two ways to log in; apps can do only the second. */
  private async greet(): Promise<boolean> {
    const { inflow, line, terminal } = this;
    line.send(Buffer.from('RFB 003.008\n'));
    if ((await inflow.read(12)).toString() !== 'RFB 003.008\n') return false;
    const [encrypted, vncAuthentication] = [19, 2];
    line.send(Buffer.from([2, encrypted, vncAuthentication]));
    if ((await inflow.read(1))[0] !== vncAuthentication) return false;

    const challenge = randomBytes(16);
    line.send(challenge);
    if (!(await this.isAnswered(challenge))) {
      line.send(Buffer.concat([uint32(1), counted('The relay does not answer for this app.')]));
      return false;
    }
    line.send(uint32(0));

    await inflow.read(1);
    const { width, height } = terminal.picture;
    line.send(Buffer.concat([uint16(width, height), ownFormat, counted(terminal.machine.name)]));
    return true;
  }

  /** Whether the app has asked the relay to answer the challenge for it. */
  private async isAnswered(challenge: Buffer): Promise<boolean> {
    const command = { cmd: 'OV_AUTHENTIFICATE', challenge: [...challenge] };
    const request = Buffer.from(JSON.stringify(command));
    // An app that computes the answer itself sends no more than these.
    const start = await this.inflow.read(challenge.length);
    if (!request.subarray(0, start.length).equals(start)) return false;
    const rest = await this.inflow.read(request.length - start.length);
    if (!request.subarray(start.length).equals(rest)) return false;
    return new Promise((answer) => {
      this.line.meet(
        command,
        () => answer(true),
        () => answer(false),
      );
    });
  }

  /** False when the viewer says what nobody understands. */
  private async takeMessage(): Promise<boolean> {
    const { inflow, terminal, line } = this;
    switch ((await inflow.read(1))[0]) {
      case 0: // SetPixelFormat
        this.write = writerOf((await inflow.read(19)).subarray(3));
        return this.write !== undefined;
      case 2: // SetEncodings: every viewer knows raw pixels
        await inflow.read(4 * (await inflow.read(3)).readUInt16BE(1));
        return true;
      case 3: // FramebufferUpdateRequest
        this.ask(await inflow.read(9));
        return true;
      case 4: {
        const event = await inflow.read(7);
        const [isDown, symbol] = [event.readUInt8(0) > 0, event.readUInt32BE(3)];
        line.meet({ cmd: 'KeyEvent', symbol, isDown }, () => terminal.key(symbol, isDown));
        return true;
      }
      case 5: {
        const event = await inflow.read(5);
        const [isPressed, x, y] = [
          event.readUInt8(0) > 0,
          event.readUInt16BE(1),
          event.readUInt16BE(3),
        ];
        if (isPressed && !this.isPressed) {
          line.meet({ cmd: 'PointerEvent', x, y }, () => terminal.touch(x, y));
        }
        this.isPressed = isPressed;
        return true;
      }
      case 6: // ClientCutText
        await inflow.read((await inflow.read(7)).readUInt32BE(3));
        return true;
      default:
        return false;
    }
  }

  private ask(request: Buffer): void {
    const { width, height } = this.terminal.picture;
    const x = Math.min(width, request.readUInt16BE(1));
    const y = Math.min(height, request.readUInt16BE(3));
    const area = {
      x,
      y,
      width: Math.min(width - x, request.readUInt16BE(5)),
      height: Math.min(height - y, request.readUInt16BE(7)),
    };
    const isWhole = request.readUInt8(0) === 0;
    if (isWhole) this.show(area);
    else {
      this.awaited = area;
      this.update();
    }
  }

  /** Sends what has changed where the viewer waits for it. */
  private readonly update = (): void => {
    const changed = this.awaited && difference(this.shown, this.terminal.picture, this.awaited);
    if (changed) this.show(changed);
  };

  private show({ x, y, width, height }: Area): void {
    const { picture } = this.terminal;
    const pixels = new Uint32Array(width * height);
    for (let row = 0; row < height; row++) {
      const at = (y + row) * picture.width + x;
      const line = picture.pixels.subarray(at, at + width);
      pixels.set(line, row * width);
      this.shown.set(line, at);
    }
    this.awaited = undefined;
    const header = [uint16(0, 1, x, y, width, height), uint32(0)];
    this.line.send(Buffer.concat([...header, this.write?.(pixels) ?? Buffer.alloc(0)]));
  }
}
