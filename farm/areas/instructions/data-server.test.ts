import { afterEach, beforeEach, expect, test } from 'vitest';
import { Farm } from '../../farm.ts';
import type { TestApp } from '../../test-app.ts';
import { connect, credentials } from '../../test-app.ts';
import { recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { answerData } from './data-server.ts';
import { uuid } from './writing.ts';

let farm: Farm;
let app: TestApp | undefined;
let session: string;
beforeEach(async () => {
  farm = new Farm();
  app = connect(farm);
  session = sentText(recordOf((await app?.ask(credentials))?.['data'])['session_token']);
});
afterEach(() => farm.stop());

const get = (path: string, query = `farm=1&session=${session}`) =>
  answerData(farm, new Request(`https://data/data/${path}?${query}`));

const id = uuid('picture');
const photo = new Blob(['photo'], { type: 'image/jpeg' });

function upload(name = `${id}.jpeg`, picture: Blob | string = photo, more = {}) {
  const body = new FormData();
  body.append(name, picture);
  const headers = {
    farm_id: '1',
    cdm_session: session,
    cdm_path: 'sop',
    cdm_file_name: id,
    ...more,
  };
  const url = 'https://data/data/UPLOAD_CDM_FILE/';
  return answerData(farm, new Request(url, { method: 'POST', headers, body }));
}

test('every picture of the manuals is there', async () => {
  const reply = await app?.ask({ cmd: 'SOP_GET_OVERVIEW' });
  const covers = (recordOf(reply?.['data'])['sops'] as Message[]).flatMap(
    ({ media }) => media ?? [],
  );
  expect(covers.length).toBeGreaterThan(5);
  for (const cover of covers) {
    const answer = await get(`sops/${sentText(recordOf(cover)['remote_filename'])}.png`);
    expect(answer?.status).toBe(200);
    const bytes = new Uint8Array((await answer?.arrayBuffer()) ?? []);
    expect(Buffer.from(bytes.subarray(1, 4)).toString()).toBe('PNG');
  }
  expect(await get(`sops/${id}.png`)).toMatchObject({ status: 404 });
});

test('an uploaded picture is kept for its farm', async () => {
  expect(await upload()).toMatchObject({ status: 200 });
  const found = await get(`sops/${id}.jpeg`);
  expect(found?.headers.get('content-type')).toBe('image/jpeg');
  expect(await found?.text()).toBe('photo');
  expect(await get(`sops/${id}.jpeg`, `farm=2&session=${session}`)).toMatchObject({ status: 404 });
});

test.each([
  ['named otherwise than its header says', `${uuid('other')}.jpeg`],
  ['with the ending of another kind', `${id}.png`],
  ['that is a text', `${id}.jpeg`, 'photo'],
  ['for another folder', `${id}.jpeg`, photo, { cdm_path: 'calves' }],
])('a picture %s is not kept', async (_, name, picture?: Blob | string, more?: object) => {
  expect(await upload(name, picture, more)).toMatchObject({ status: 400 });
  expect(await get(`sops/${name}`)).toMatchObject({ status: 404 });
});

test('nobody gets in without a session, nor to a farm that is not there', async () => {
  expect(await get('')).toMatchObject({ status: 200 });
  expect(await get('', 'farm=1&session=')).toMatchObject({ status: 403 });
  expect(await get('', `farm=77&session=${session}`)).toMatchObject({ status: 403 });
  expect(await upload(undefined, undefined, { cdm_session: '' })).toMatchObject({ status: 403 });
});

test('a page of another origin may send the headers of an upload', async () => {
  const answer = await answerData(farm, new Request('https://data/data/', { method: 'OPTIONS' }));
  expect(answer?.headers.get('access-control-allow-headers')?.split(',')).toEqual(
    expect.arrayContaining(['farm_id', 'cdm_session', 'cdm_path', 'cdm_file_name']),
  );
});

test('the second upload can be refused, and the whole server can hang up', async () => {
  farm.disturbance.mishaps = [{ cmd: 'CDM_UPLOAD', nth: 2, refuse: true }];
  expect([(await upload())?.status, (await upload())?.status]).toEqual([200, 503]);
  farm.disturbance.refuse = true;
  await expect(get('')).rejects.toThrow();
});
