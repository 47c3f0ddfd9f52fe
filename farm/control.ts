/** Lets a browser journey disturb the farm: POST /farm/control, from this machine only. */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { moveCalf } from './areas/calves/calves.ts';
import { undisturbed } from './farm.ts';
import type { Disturbance, Farm, Side } from './farm.ts';
import { faultOf } from './mishaps.ts';
import { recordOf } from './wire.ts';
import type { Message } from './wire.ts';

const thisMachine = ['127.0.0.1', '::1', '::ffff:127.0.0.1'];
/** A website can let a name of its own lead to this machine, but none of these. */
const ownNames = /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/;

/** From this machine, and from no other page that is open in its browser. */
function isAllowed({ method, socket, headers }: IncomingMessage): boolean {
  const { host = '', origin = `http://${host}` } = headers;
  const isHere = thisMachine.includes(socket.remoteAddress ?? '') && ownNames.test(host);
  return method === 'POST' && isHere && origin === `http://${host}`;
}

export async function control(
  farm: Farm,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  if (!isAllowed(request)) {
    response.writeHead(403).end();
    return;
  }
  let body = '';
  for await (const part of request.setEncoding('utf8')) body += part;
  try {
    const answer = disturb(farm, JSON.parse(body));
    response.setHeader('content-type', 'application/json').end(JSON.stringify(answer));
  } catch (error) {
    response.writeHead(400, { 'content-type': 'text/plain' }).end(String(error));
  }
}

/** The addresses of feeders and calves, by the numbers that people see. */
const namesIn = ({ home: { feeders, calves } }: Farm) => ({
  feeders: Object.fromEntries(feeders.map(({ KRV_number, address }) => [KRV_number, address])),
  calves: Object.fromEntries(
    [...calves.values()].map(({ CALF_number, CALF_iso, feeder }) => [
      CALF_number,
      { ...feeder.address, CALF_iso },
    ]),
  ),
});

/** Lets a calf feed elsewhere: `{ calf: 12, feeder: 2 }`. */
function move({ home }: Farm, wish: Message): void {
  const calf = [...home.calves.values()].find(({ CALF_number }) => CALF_number === wish['calf']);
  const feeder = home.feeders.find(({ KRV_number }) => KRV_number === wish['feeder']);
  if (!calf || !feeder) throw new Error('The farm has no such calf or feeder.');
  moveCalf(home, calf, feeder);
}

/** What a journey may wish: a disturbance that stays, or something that happens at once. */
export interface Wish extends Partial<Disturbance> {
  /** Ends all disturbances of before. */
  calm?: true;
  /** Of one side, or of both, or the connections to the displays of machines. */
  hangUp?: Side | 'displays' | true;
  /** Raw text, malformed on purpose if wanted. */
  say?: string;
  /** Seconds by which the farm's clock is put forward. */
  advance?: number;
  /** A calf feeds elsewhere from now on; both by the numbers that people see. */
  move?: { calf: number; feeder: number };
  /** Gives back the commands received so far. */
  heard?: true;
  /** Gives back the addresses of feeders and calves by their numbers. */
  names?: true;
}

/** The disturbances that hold now, and what the wish has asked for. */
export interface Told extends Disturbance {
  heard?: readonly Message[];
  feeders?: Record<number, Message>;
  calves?: Record<number, Message>;
}

function disturb(farm: Farm, wanted: unknown): Told {
  const { hangUp, say, heard, names, advance, calm, move: moved, ...rest } = recordOf(wanted);
  for (const [name, value] of Object.entries(rest)) {
    const known = farm.disturbance[name as keyof typeof farm.disturbance];
    const fits = typeof value === typeof known && Array.isArray(value) === Array.isArray(known);
    if (!fits) throw new Error(`The farm cannot do "${name}" like this.`);
  }
  for (const mishap of (rest['mishaps'] ?? []) as unknown[]) {
    const fault = faultOf(mishap);
    if (fault) throw new Error(fault);
  }
  if (calm === true) Object.assign(farm.disturbance, undisturbed());
  Object.assign(farm.disturbance, rest);
  if (moved) move(farm, recordOf(moved));
  farm.advance(typeof advance === 'number' ? advance : 0);
  if (typeof say === 'string') farm.say(say);
  if (hangUp) farm.hangUp(hangUp === true ? undefined : (hangUp as Side | 'displays'));
  return {
    ...farm.disturbance,
    ...(heard === true && { heard: farm.heard() }),
    ...(names === true && namesIn(farm)),
  };
}
