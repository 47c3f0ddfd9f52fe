/**
 * The server that keeps the pictures of work instructions. Apps ask it over https, with the session
 * that they have from the farm server, and from a page of another origin.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { stateOf } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import type { Farm } from '../../farm.ts';
import { mishapOf } from '../../mishaps.ts';
import { recordOf, sentInt, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { draw, subjects } from './drawings.ts';
import { pictureId } from './writing.ts';

interface Picture {
  type: string;
  bytes: BodyInit;
}

/** By the name of the file. */
const picturesOf = stateOf(() => new Map<string, Picture>());

const drawings = new Map(subjects.map((subject) => [`${pictureId(subject)}.png`, subject]));

/** Headers of an upload. Browsers ask for leave before they send them to another origin. */
const uploadHeaders = ['farm_id', 'cdm_session', 'cdm_path', 'cdm_file_name'];
const leave = {
  'access-control-allow-origin': '*',
  'access-control-allow-headers': uploadHeaders.join(),
};

function answer(status: number, { type, bytes }: Partial<Picture> = {}): Response {
  return new Response(bytes, {
    status,
    headers: { ...leave, ...(type && { 'content-type': type }) },
  });
}

/** The farm whose data the session opens. */
function barnOf({ accounts, all }: Farm, farm: string | null, session: string | null) {
  const user = accounts.bySession(session ?? '');
  const barn = [...all].find(({ farm_id }) => `${farm_id}` === farm);
  return barn && user && accounts.isOf(user, barn.farm_id) ? barn : undefined;
}

/** Its only field is named as the file, and the file as its header says. */
async function keep(barn: Barn, request: Request): Promise<Response> {
  const form = await request.formData().catch(() => new FormData());
  const [[name, picture] = ['', ''], ...others] = [...form];
  const id = request.headers.get('cdm_file_name') ?? '';
  const ending = /^image\/(png|jpeg)$/.exec(picture instanceof Blob ? picture.type : '')?.[1];
  const isNamed = /^[\da-f-]{36}$/.test(id) && name === `${id}.${ending}`;
  if (!(picture instanceof Blob) || !isNamed || others.length) return answer(400);
  if (request.headers.get('cdm_path') !== 'sop') return answer(400);
  picturesOf(barn).set(name, { type: picture.type, bytes: await picture.arrayBuffer() });
  return answer(200);
}

function find(barn: Barn, name: string): Response {
  const subject = drawings.get(name);
  const drawn = subject && { type: 'image/png', bytes: draw(subject) };
  const picture = picturesOf(barn).get(name) ?? drawn;
  return picture ? answer(200, picture) : answer(404);
}

/** What was asked, named as a command: so single requests can be disturbed, and heard. */
function commandOf({ method }: Request, path: string): Message | undefined {
  const [, name] = /^\/data(?:_test)?\/(.*)$/.exec(path) ?? [];
  if (method === 'POST') return name === 'UPLOAD_CDM_FILE/' ? { cmd: 'CDM_UPLOAD' } : undefined;
  if (name === '') return { cmd: 'CDM_TEST' };
  const file = /^sops\/(.+)$/.exec(name ?? '')?.[1];
  return file ? { cmd: 'CDM_DOWNLOAD', file: decodeURIComponent(file) } : undefined;
}

/** Nothing for an address that is none of the data server's. It rejects where it hangs up. */
export async function answerData(farm: Farm, request: Request): Promise<Response | undefined> {
  const { pathname, searchParams } = new URL(request.url);
  if (request.method === 'OPTIONS') return answer(204);
  const command = commandOf(request, pathname);
  if (!command) return undefined;
  const { disturbance } = farm;
  farm.hear(command);
  const { drop, refuse, delay } = mishapOf(disturbance.mishaps, command) ?? {};
  if (disturbance.refuse) throw new TypeError('The data server hangs up.');
  if (drop || disturbance.silent) await new Promise(() => {});
  await pause(delay ?? disturbance.delay);
  if (refuse) return answer(sentInt(recordOf(refuse)['http_status_code']) || 503);

  const isUpload = command['cmd'] === 'CDM_UPLOAD';
  const [farmId, session] = isUpload
    ? [request.headers.get('farm_id'), request.headers.get('cdm_session')]
    : [searchParams.get('farm'), searchParams.get('session')];
  const barn = barnOf(farm, farmId, session);
  if (!barn) return answer(403);
  if (isUpload) return keep(barn, request);
  return command['file'] ? find(barn, sentText(command['file'])) : answer(200);
}
