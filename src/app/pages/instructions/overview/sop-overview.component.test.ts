import { TestBed } from '@angular/core/testing';
import { expect, onTestFinished, test, vi } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { logIn } from '../../../../../farm/test-app';
import { SopLibrary } from '../../../areas/instructions/sop-library';
import { SopDrafts } from '../../../areas/instructions/sop-drafts';
import { SopService } from '../../../areas/instructions/sop-service';
import { listOf, recordOf } from '../../../core/values';
import { openScreen, type Surroundings } from '../../../testing/open-screen';
import { DeskComponent } from '../../../testing/desk.component';
import { SopOverviewComponent } from './sop-overview.component';

async function openList(surroundings: Surroundings = {}) {
  const inputs = { page: SopOverviewComponent };
  const screen = await openScreen(DeskComponent, inputs, { user: 'farmer', ...surroundings });
  const titles = () =>
    Array.from(screen.element.querySelectorAll('app-sop-card h2'), (title) =>
      title.textContent.trim(),
    );
  return { ...screen, titles, service: TestBed.inject(SopService) };
}

test('the list is narrowed by machines and by words, and a manual opens from it', async () => {
  const { element, find, settle, service, tap, text, titles, type } = await openList();
  await settle(() => titles().length > 3);
  const all = titles();
  const choose = async (product: string, end: string) => {
    find('sop-select-products button').click();
    await settle(() => / of 4 selected/.test(text()));
    await tap(product, end);
    await settle(() => !/ of 4 selected/.test(text()));
  };
  await choose('Drovik', 'OK');
  const some = titles();
  expect(some.length).toBeLessThan(all.length);
  await choose('Farm servers', 'Abort');
  expect(titles()).toEqual(some);
  expect(find('sop-select-products').textContent).toMatch(/Drovik\s*$/);
  await choose('Drovik', 'OK');

  await type('Search', 'no such work');
  await settle(() => titles().length === 0);
  await type('Search', 'copper ring');
  // It stands in a step of a manual that nobody has read here.
  await settle(() => titles().join() === 'Dehorn a calf');
  await type('Search', 'no such work');
  await tap('Clear the search');
  await settle(() => titles().length === all.length);

  await tap(`Open: ${all[1]}`);
  const open = TestBed.inject(SopLibrary)
    .sops()
    .get(service.current_id() ?? '');
  expect(TestBed.inject(SopLibrary).textOf(open?.title)).toBe(all[1]);
  expect(element.querySelector('app-sop-list')?.hasAttribute('hidden')).toBe(true);
});

test('each product that a farm can have is offered by its name', async () => {
  const { find, services, settle, text, titles } = await openList();
  await settle(() => titles().length > 3);
  const keys = [
    '_ALL',
    '_DV',
    '_VL',
    '_VelmoraLink',
    '_VIDORarar',
    '_VORDA',
    '_PVN',
    '_PVN4',
    '_PJ',
  ];
  services.dataHandler.setProducts(Object.fromEntries(keys.map((key) => [key, 1])));
  await settle();
  find('sop-select-products button').click();
  await settle(() => / of 9 selected/.test(text()));
  expect(text()).toContain('Vorda');
  expect(text()).not.toContain('(n.t.)');
});

test('whoever may not change manuals writes his own, and goes on with it', async () => {
  const { button, service, settle, tap, titles } = await openList({ user: 'helper' });
  await settle(() => titles().length > 3);
  expect(() => button('Edit')).toThrow();
  await tap('Write an instruction');
  expect(service.current()).toBe('edit');
  const id = service.current_id();
  const begun = await TestBed.inject(SopLibrary).draftOf(id ?? '');
  if (!('sop' in begun)) throw new Error(begun.text);
  const sop = Object.assign({}, begun.sop, { title: 'Sweep' });
  await TestBed.inject(SopDrafts).keep({ sop });
  service.navigate('');
  await settle(() => titles().includes('Sweep'));
  expect(button('Open: Sweep').disabled).toBe(true);
  await tap('Edit: Sweep');
  expect(service.current_id()).toBe(id);
});

test('whoever comes back to a search that leaves out what he has saved reads that it is saved', async () => {
  const { settle, tap, text, titles, type } = await openList();
  await settle(() => titles().length > 3);
  const library = TestBed.inject(SopLibrary);
  await tap('Edit: Mix the milk');
  library.search.set('no such work');
  await settle(() => text().includes('Delete section'));
  await type('Title of the work instruction', 'Stir it');
  await tap('Save');
  await settle(() => text().includes('“Stir it” is saved.'));
  library.search.set('');
  await settle(() => titles().includes('Stir it'));
  library.search.set('Something else');
  await settle(() => titles().length === 0);
  expect(text()).not.toContain('is saved');
});

test('what somebody else has not released is no draft for whoever may not change manuals', async () => {
  const farm = new Farm();
  const sops = [{ id: 'theirs', type: 'SOP', state: 'edit', title: 'Mend the fence' }];
  const answer = { http_status_code: 200, data: { sops } };
  farm.disturbance.mishaps = [{ cmd: 'SOP_GET_OVERVIEW', refuse: answer }];
  const { button, settle, titles } = await openList({ farm, user: 'helper' });
  await settle(() => titles().join() === 'Mend the fence');
  expect(() => button('Edit: Mend the fence')).toThrow();
});

test('an address opens a manual, and the editor only for those who may change manuals', async () => {
  const { services, service, settle, tap, text, titles } = await openList({ user: 'helper' });
  await settle(() => titles().length > 3);
  const follow = (id: string) => services.config.navigate('/sop', false, { current: 'edit', id });
  const [id = ''] = TestBed.inject(SopLibrary).sops().keys();
  await follow(id);
  await settle(() => service.current() === 'view' && service.current_id() === id);
  // The menu leads back to the list.
  await services.config.navigate('/sop');
  await settle(() => service.current() === 'overview');

  await follow('an old code');
  await settle(() => text().includes('This work instruction is no longer there.'));
  expect(service.current()).toBe('overview');
  await tap('Close');
  await settle(() => !text().includes('This work instruction is no longer there.'));
});

test('a farm that does not send its list is named, and asked again on request', async () => {
  const farm = new Farm();
  farm.disturbance.mishaps = [{ cmd: 'SOP_GET_OVERVIEW', refuse: { http_status_code: 503 } }];
  const { settle, tap, text, titles } = await openList({ farm });
  await settle(() => text().includes('Farm server has refused'));
  farm.disturbance.mishaps = [];
  await tap('Try again');
  await settle(() => titles().length > 3);
});

test('a manual that was corrected since it was read here says so, and works no longer without the farm', async () => {
  const { farm, find, service, settle, tap, text, titles } = await openList();
  await settle(() => titles().length > 3);
  const title = 'Mix the milk';
  const card = () => [...document.querySelectorAll('app-sop-card')][titles().indexOf(title)];
  await tap(`Open: ${title}`);
  const id = service.current_id() ?? '';
  await settle(() => document.querySelector('sop-view rangeSlider') !== null);
  service.navigate('');
  await settle(() => card()?.textContent.includes('Works offline') === true);

  const other = await logIn(farm);
  const { sop_preview } = recordOf((await other.ask({ cmd: 'SOP_GET', id }))?.['data']);
  const corrected = { ...recordOf(sop_preview), creation_date: 1_900_000_000 };
  await other.ask({ cmd: 'SOP_SAVE', data: { sop_preview: corrected, parts: [] } });
  farm.disturbance.mishaps = [{ cmd: 'SOP_GET', refuse: { http_status_code: 503 } }];
  service.open(id);
  await settle(() => find('sop-view').querySelector('rangeSlider') !== null);
  service.navigate('');
  await settle(() => card()?.textContent.includes('Works offline') === false);
  await tap(`Open: ${title}`);
  await settle(() => text().includes('There is a newer version'));
  expect(find('sop-view .note').querySelector('button')).toBeNull();
});

test('a list that stays open names what others have released meanwhile', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  const { farm, settle, titles } = await openList();
  await settle(() => titles().length > 3);
  const other = await logIn(farm);
  const { data } = (await other.ask({ cmd: 'SOP_GET_OVERVIEW' })) ?? {};
  const [first] = listOf(recordOf(data)['sops']).map(recordOf);
  const sop_preview = { ...first, id: 'new', title: 'Sweep the alley' };
  await other.ask({ cmd: 'SOP_SAVE', data: { sop_preview, parts: [] } });
  await vi.advanceTimersByTimeAsync(60_000);
  await settle(() => titles().includes('Sweep the alley'));
});
