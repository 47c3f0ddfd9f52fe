import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, test, vi } from 'vitest';
import { Farm } from '../../../../farm/farm';
import { credentials, logIn } from '../../../../farm/test-app';
import type { CommandMessage } from '../../core/transport/protocol';
import { isRecord, listOf, recordOf } from '../../core/values';
import { MemoryStore } from '../../platform/memory-store';
import { FakeBluetooth } from '../../testing/fake-bluetooth';
import { openScreen, type Surroundings } from '../../testing/open-screen';
import { CdmService } from './cdm-service';
import { SopDrafts } from './sop-drafts';
import { SopLibrary } from './sop-library';
import { SopPictures } from './sop-pictures';
import type { Sop, SopFailure, SopMedia, SopPart, SopPreview } from './sop-records';
import { SopService } from './sop-service';
import { SopStorage } from './sop-storage';
import { isSop } from './sop-tree';

@Component({ selector: 'app-barn', template: '' })
class BarnComponent {}

/** The app begins anew; what the device has stored is there again. */
async function start(surroundings: Surroundings = {}) {
  TestBed.resetTestingModule();
  const screen = await openScreen(BarnComponent, {}, { user: 'farmer', ...surroundings });
  return {
    ...screen,
    drafts: TestBed.inject(SopDrafts),
    library: TestBed.inject(SopLibrary),
    pictures: TestBed.inject(SopPictures),
    service: TestBed.inject(SopService),
    storage: TestBed.inject(SopStorage),
  };
}
type App = Awaited<ReturnType<typeof start>>;

async function listed({ library, settle }: App): Promise<SopPreview> {
  await settle(() => library.question.hasData());
  const own = [...library.sops().values()].find((sop) => library.isOwn(sop) && sop.media);
  if (!own) throw new Error('The farm has no manual of its own.');
  return own;
}

const whole = (answer: Sop | SopFailure): Sop => {
  if (!isSop(answer)) throw new Error(answer.text);
  return answer;
};

/** Another device of the farm saves it with this title. */
async function saveElsewhere(
  farm: Farm,
  { id }: SopPreview,
  title: string,
  parts: readonly SopPart[] = [],
) {
  const other = await logIn(farm);
  const { sop_preview } = recordOf((await other.ask({ cmd: 'SOP_GET', id }))?.['data']);
  const preview = { ...recordOf(sop_preview), title, creation_date: 1_900_000_000 };
  await other.ask({ cmd: 'SOP_SAVE', data: { sop_preview: preview, parts } });
}

afterEach(() => vi.unstubAllGlobals());

test('a manual that was read here is there without an answer, and in its newest version with one', async () => {
  const store = new MemoryStore();
  const farm = new Farm();
  const app = await start({ farm, store });
  const { library, settle, storage } = app;
  const manual = await listed(app);
  expect(storage.has(manual.id)).toBe(false);
  whole(await library.get(manual.id));
  expect(storage.has(manual.id)).toBe(true);

  await saveElsewhere(farm, manual, 'Newer');
  farm.disturbance.mishaps = [{ cmd: 'SOP_GET', refuse: { http_status_code: 500 } }];
  library.question.again();
  await settle(() => library.sops().get(manual.id)?.title === 'Newer');
  expect(whole(await library.get(manual.id)).title).toEqual(manual.title);
  farm.disturbance.mishaps = [];
  expect(whole(await library.get(manual.id)).title).toBe('Newer');
  // Corrected while the list is on show, which nobody tells the worker.
  await saveElsewhere(farm, manual, 'Corrected');
  const copy = whole(await library.get(manual.id));
  expect(copy.title).toBe('Corrected');
  // Its end is missing where the farm keeps it.
  await saveElsewhere(farm, manual, 'Broken', [{ ...copy.last_word, state: 'DELETED' }]);
  expect(whole(await library.get(manual.id)).title).toBe('Corrected');
  expect(storage.has(manual.id)).toBe(true);

  const missing = await library.get('nobody wrote it');
  expect(missing).toEqual({ text: 'cannot_get_sop', code: 404 });
});

test('a manual for which the device has no room does not count as stored there', async () => {
  const store = new MemoryStore();
  const app = await start({ store });
  const { library, settle } = app;
  const { id } = await listed(app);
  const { set } = store;
  store.set = (key, text) =>
    key.includes('SOP:') ? Promise.reject(new Error('full')) : set(key, text);
  whole(await library.get(id));
  await settle();
  expect(library.worksOffline(id)).toBe(false);
  store.set = set;
  whole(await library.get(id));
  await settle(() => library.worksOffline(id));
});

test('a manual ends seven hours after its last use', async () => {
  const app = await start();
  const { library, storage } = app;
  const { id } = await listed(app);
  vi.useFakeTimers();
  const get = library.get(id);
  await vi.advanceTimersByTimeAsync(3_600_000);
  await get;
  await vi.advanceTimersByTimeAsync(5 * 3_600_000);
  storage.save(whole(await library.get(id)));
  await vi.advanceTimersByTimeAsync(6.9 * 3_600_000);
  expect(storage.has(id)).toBe(true);
  await vi.advanceTimersByTimeAsync(0.2 * 3_600_000);
  expect(storage.has(id)).toBe(false);
  vi.useRealTimers();
});

test('what somebody writes stays for him alone until it is saved, and then everybody has it', async () => {
  const store = new MemoryStore();
  const farm = new Farm();
  const writing = await start({ farm, store });
  const { id } = writing.library.createSOP().sop;
  expect(writing.service.current_id()).toBe(id);
  // Nothing was written yet.
  expect(writing.library.sops().has(id)).toBe(false);
  const begun = await writing.library.draftOf(id);
  if (!('sop' in begun)) throw new Error(begun.text);
  const sop = Object.assign({}, begun.sop, { title: 'Clean the hutch' });
  expect(await writing.drafts.keep({ sop })).toBe(true);
  await writing.services.login.logout();

  const other = await start({ farm, store, user: 'helper' });
  await listed(other);
  expect(other.library.sops().has(id)).toBe(false);
  await other.services.login.logout();

  const { drafts, library, settle } = await start({ farm, store });
  const draft = await library.draftOf(id);
  if (!('sop' in draft)) throw new Error(draft.text);
  expect(draft.sop.title).toBe('Clean the hutch');
  expect(library.sops().get(id)?.state).toBe('edit');

  const ask = vi.fn(() => Promise.resolve(true));
  farm.disturbance.mishaps = [{ cmd: 'SOP_SAVE', refuse: { http_status_code: 503 } }];
  expect(await library.save(draft, ask)).toEqual({ text: '5xx_http_error', code: 503 });
  expect(drafts.all().has(id)).toBe(true);
  farm.disturbance.mishaps = [];
  expect(await library.save(draft, ask)).toBe('saved');
  expect(ask).not.toHaveBeenCalled();
  expect(library.sops().get(id)?.state).toBe('released');
  expect(drafts.all().size).toBe(0);
  const helper = await logIn(farm);
  const overview = recordOf((await helper.ask({ cmd: 'SOP_GET_OVERVIEW' }))?.['data']);
  expect(listOf(overview['sops']).filter(isRecord)).toContainEqual(
    expect.objectContaining({ id, title: 'Clean the hutch', state: 'released' }),
  );
  await settle();
});

test('a draft of an older version asks before it replaces the newer one', async () => {
  const app = await start();
  const manual = await listed(app);
  const draft = await app.library.draftOf(manual.id);
  if (!('sop' in draft)) throw new Error(draft.text);
  await saveElsewhere(app.farm, manual, 'Newer');
  const mayOverwrite = vi.fn(() => Promise.resolve(false));
  expect(await app.library.save(draft, mayOverwrite)).toBe('kept');
  expect(mayOverwrite).toHaveBeenCalledOnce();
  expect(whole(await app.library.get(manual.id)).title).toBe('Newer');
  mayOverwrite.mockResolvedValue(true);
  expect(await app.library.save(draft, mayOverwrite)).toBe('saved');
});

test('whoever changes nothing sends no part, whatever is in the manual', async () => {
  const app = await start();
  await listed(app);
  const own = [...app.library.sops().values()].filter((sop) => app.library.isOwn(sop));
  for (const { id } of own) {
    const draft = await app.library.draftOf(id);
    if (!('sop' in draft)) throw new Error(draft.text);
    expect(await app.library.save(draft, () => Promise.resolve(false))).toBe('saved');
  }
  const saves = app.farm.heard().filter(({ cmd }) => cmd === 'SOP_SAVE');
  expect(saves.map(({ data }) => recordOf(data)['parts'])).toEqual(own.map(() => []));
});

test('whoever releases a manual of his farm is its author from then on', async () => {
  const app = await start();
  const { farm, library, services } = app;
  const { id } = await listed(app);
  const theirs = { sop_preview: { ...library.sops().get(id), creator_id: 99 }, parts: [] };
  await (await logIn(farm)).ask({ cmd: 'SOP_SAVE', data: theirs });
  const draft = await library.draftOf(id);
  if (!('sop' in draft)) throw new Error(draft.text);
  expect(draft.sop).toMatchObject({ creator_id: 99, state: 'released' });
  expect(await library.save(draft, () => Promise.resolve(false))).toBe('saved');
  const sent = recordOf(farm.heard().findLast(({ cmd }) => cmd === 'SOP_SAVE')?.['data']);
  const creator_id = services.dataHandler.getUserId();
  expect(sent['sop_preview']).toMatchObject({ creator_id, state: 'edit' });
});

test('on another farm there is another list, and nothing stands open', async () => {
  const app = await start({ environment: 'VELMORA.NET', user: undefined });
  const { library, service, services, settle } = app;
  const send = (command: CommandMessage) =>
    services.wsHandler.sendWithResponse(command, () => undefined);
  send({ ...credentials, user_name: 'technician', password: 'technician' });
  await settle(() => services.login.getUserLoggedIn());
  const choose = async (farm: number) => {
    send({ cmd: 'SELECT_FARM', data: farm });
    await settle(() => Number(services.login.getFarmId()) === farm && library.question.hasData());
    return [...library.sops().values()].filter((sop) => library.isOwn(sop));
  };
  const [first] = await choose(1);
  service.open(first?.id ?? '');
  const others = await choose(2);
  expect(others.length).toBeGreaterThan(0);
  expect(library.sops().has(first?.id ?? '')).toBe(false);
  expect(service.current()).toBe('overview');
});

test('a login that is renewed leaves everything open and as it was', async () => {
  const app = await start();
  const { id } = await listed(app);
  const { library, service, services, settle } = app;
  service.open(id);
  library.search.set('milk');
  library.selected_products.set(['_PVN']);
  const token = services.login.getSessionToken();
  services.wsHandler.sendWithResponse(credentials, () => undefined);
  await settle(() => services.login.getSessionToken() !== token);
  expect(service.current_id()).toBe(id);
  expect([library.search(), library.selected_products()]).toEqual(['milk', ['_PVN']]);
});

test('a picture that is wanted before its server is known comes all the same', async () => {
  const asked: string[] = [];
  const answers = (address: string) => {
    asked.push(address);
    const isThere = asked.filter((other) => other === address).length > 1;
    return Promise.resolve(new Response('picture', { status: isThere ? 200 : 404 }));
  };
  vi.stubGlobal('fetch', answers);
  const app = await start();
  const media: SopMedia = { type: 'MEDIA', mime_type: 'image/png', remote_filename: 'a/b' };
  const early = app.pictures.get(media);
  await listed(app);
  expect(await early).toBeUndefined();
  const farm = Number(app.services.login.getFarmId());
  expect(asked.at(-1)).toMatch(
    new RegExp(`^https://[^/]+/data/sops/a%2Fb\\.png\\?farm=${farm}&session=`),
  );
  expect(await app.pictures.get(media)).toMatch(/^data:.*;base64,.+/);
});

test('a picture that breaks off is asked for again, and a server that says nothing is given up', async () => {
  const media: SopMedia = { type: 'MEDIA', mime_type: 'image/png', remote_filename: 'calf' };
  const broken = () => new ReadableStream({ pull: (body) => body.error(new Error('Cut')) });
  let isWhole = false;
  vi.stubGlobal('fetch', () => Promise.resolve(new Response(isWhole ? 'picture' : broken())));
  const app = await start();
  await listed(app);
  expect(await app.pictures.get(media)).toBeUndefined();
  isWhole = true;
  expect(await app.pictures.get(media)).toMatch(/^data:/);

  const silent = (address: string, { signal }: RequestInit = {}) =>
    address.startsWith('data:')
      ? Promise.resolve(new Response('picture'))
      : new Promise((_, reject) => signal?.addEventListener('abort', () => reject(new Error())));
  vi.stubGlobal('fetch', silent);
  vi.useFakeTimers();
  const data = 'data:image/png;base64,AAAA';
  // Whoever gives up his own upload has not found the server missing.
  const wait = new AbortController();
  const givenUp = app.pictures.upload(Object.assign({ data }, media), wait.signal);
  await vi.advanceTimersByTimeAsync(1000);
  wait.abort();
  await givenUp;
  expect(TestBed.inject(CdmService).http()).toBe(true);
  const upload = app.pictures.upload(Object.assign({ data }, media));
  await vi.advanceTimersByTimeAsync(180_000);
  const waits = new Promise((resolve) => queueMicrotask(() => resolve('It waits.')));
  expect(await Promise.race([upload, waits])).toEqual({ text: 'no_connection', code: 500 });
  vi.useRealTimers();
});

test('a phone takes the pictures of a manual along that was opened on it', async () => {
  const store = new MemoryStore();
  const phone = { store, bluetooth: new FakeBluetooth() };
  vi.stubGlobal('fetch', () => Promise.resolve(new Response('picture')));
  const app = await start(phone);
  const manual = await listed(app);
  await app.library.get(manual.id);
  const cover = manual.media as SopMedia;
  await app.settle(() =>
    [...store.texts.keys()].some((key) => key.includes(`${cover.remote_filename}.`)),
  );

  vi.stubGlobal('fetch', () => Promise.reject(new Error('In the barn')));
  const { pictures } = await start(phone);
  expect(await pictures.get(cover)).toMatch(/^data:/);
});
