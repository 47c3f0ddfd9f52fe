import { afterEach, expect, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { connect, credentials, logIn } from '../../test-app.ts';
import type { TestApp } from '../../test-app.ts';
import { recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { uuid } from './writing.ts';

const farm = new Farm({ now: () => Date.UTC(2026, 5, 10, 10) });
afterEach(() => farm.stop());

const overview = async (app: TestApp) =>
  recordOf((await app.ask({ cmd: 'SOP_GET_OVERVIEW' }))?.['data'])['sops'] as Message[];
const get = async (app: TestApp, id: unknown) =>
  recordOf((await app.ask({ cmd: 'SOP_GET', id }))?.['data']) as {
    sop_preview?: Message;
    parts?: Message[];
  };
const save = async (app: TestApp, sop_preview: Message, parts: Message[]) =>
  (await app.ask({ cmd: 'SOP_SAVE', data: { sop_preview, parts } }))?.['http_status_code'];

test('every part has an owner, and every button leads to a part of its manual', async () => {
  const app = await logIn(farm);
  const seen = new Set<unknown>();
  for (const { id } of await overview(app)) {
    const { parts = [] } = await get(app, id);
    const owners = new Map([
      [id, 'SOP'],
      ...parts.map((part) => [part['id'], part['type']] as const),
    ]);
    expect(parts.map(({ index }) => index)).toEqual(parts.map((_, at) => at + 1));
    for (const part of parts) {
      expect(seen.has(part['id'])).toBe(false);
      seen.add(part['id']);
      expect(part['sop_id']).toBe(id);
      expect(owners.get(part['owner_id'])).toMatch(/^(SOP|GROUP|STEP)$/);
      for (const { action } of (part['interactions'] ?? []) as Message[]) {
        const { from, to } = recordOf(action);
        for (const target of [from, to]) {
          if (target !== undefined) expect(owners.get(target)).toMatch(/GROUP|STEP|USER/);
        }
      }
    }
  }
});

test('a save changes the parts that it brings, and releases the manual', async () => {
  const app = await logIn(farm);
  const sops = await overview(app);
  const { sop_preview = {}, parts = [] } = await get(app, sops[0]?.['id']);
  const [first, second, ...others] = parts;
  const changed = { ...first, title: 'Why?' };
  const added = { ...second, id: uuid('new') };
  const answer = await save(app, { ...sop_preview, title: 'Milk', state: 'edit' }, [
    { ...changed, state: 'EDITED' },
    { ...added, state: 'NEW' },
    { ...second, state: 'DELETED' },
  ]);
  expect(answer).toBe(200);
  const saved = await get(app, sop_preview['id']);
  expect(saved.sop_preview).toEqual({ ...sop_preview, title: 'Milk', state: 'released' });
  expect(saved.parts).toEqual([changed, ...others, added]);
});

test('a manual that nobody knows has no parts, until somebody saves it', async () => {
  const app = await logIn(farm);
  const id = uuid('unknown');
  expect(await app.ask({ cmd: 'SOP_GET', id })).toMatchObject({ http_status_code: 200, data: {} });
  expect(await save(app, { id, title: 'New' }, [])).toBe(200);
  expect((await overview(app)).at(-1)).toEqual({ id, title: 'New', state: 'released' });
});

test.each([
  ['no manual', {}, []],
  ['a part without an id', { id: uuid('faulty') }, [{ type: 'STEP', state: 'NEW' }]],
  ['an unchanged part', { id: uuid('faulty') }, [{ id: uuid('old'), state: 'OLD' }]],
  ['a picture', { id: uuid('faulty'), media: { data: 'data:image/png;base64,iVBORw' } }, []],
])('%s is not saved', async (_, preview, parts) => {
  const app = await logIn(farm);
  expect(await save(app, preview, parts)).toBe(400);
  expect((await overview(app)).map(({ id }) => id)).not.toContain(uuid('faulty'));
});

test('a helper writes manuals of his own, and changes no others; nobody changes the maker’s', async () => {
  const farmer = await logIn(farm);
  const helper = connect(farm);
  await helper?.ask({ ...credentials, user_name: 'helper', password: 'helper' });
  if (!helper) throw new Error('Refused');
  const sops = await overview(farmer);
  const ours = sops.find((sop) => !sop['orvane_original']);
  const theirs = sops.find((sop) => sop['orvane_original']);
  expect(await save(helper, recordOf(ours), [])).toBe(403);
  expect(await save(farmer, recordOf(theirs), [])).toBe(403);
  const own = { id: uuid('own'), creator_id: 2, creator_farm_id: 1 };
  expect([await save(helper, own, []), await save(helper, own, [])]).toEqual([200, 200]);
});

test('each farm has manuals of its own, and the same ones of the maker', async () => {
  const { barns } = farm;
  const app = await logIn(farm, 'cloud');
  const ids = (sops: Message[]) => sops.map(({ id }) => sentText(id));
  expect(barns.size).toBe(3);
  const other = new Farm({ seed: 2, now: () => Date.UTC(2026, 5, 10, 10) });
  const elsewhere = await overview(await logIn(other));
  other.stop();
  const shared = (await overview(app)).filter(({ id }) => ids(elsewhere).includes(sentText(id)));
  expect(shared).toMatchObject([{ orvane_original: true }]);
});
