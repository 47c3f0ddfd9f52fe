import { Component, inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, test, vi } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { logIn } from '../../../../../farm/test-app';
import { SopDrafts } from '../../../areas/instructions/sop-drafts';
import { SopLibrary } from '../../../areas/instructions/sop-library';
import { SopService } from '../../../areas/instructions/sop-service';
import { listOf, recordOf } from '../../../core/values';
import { MemoryStore } from '../../../platform/memory-store';
import { OpenCards } from '../../../shell/card/open-cards';
import { openScreen, type Surroundings } from '../../../testing/open-screen';
import { testPlatform } from '../../../testing/test-platform';
import { testServices } from '../../../testing/test-services';
import { SopEditComponent } from './sop-edit.component';

/** The page of all manuals, as far as the editor needs it. */
@Component({
  selector: 'app-manuals',
  imports: [SopEditComponent],
  template: `
    @if (service.current() === 'edit') {
      <sop-edit [id]="service.current_id()" />
    } @else {
      The list
    }
  `,
})
class ManualsComponent {
  protected readonly service = inject(SopService);
}

async function open(title: string, surroundings: Surroundings = {}) {
  TestBed.resetTestingModule();
  const screen = await openScreen(ManualsComponent, {}, { user: 'farmer', ...surroundings });
  const library = TestBed.inject(SopLibrary);
  const service = TestBed.inject(SopService);
  await screen.settle(() => library.sops().size > 0);
  const isNamed = ({ id }: { id: string }) =>
    library.textOf(library.sops().get(id)?.title) === title;
  const id = [...library.sops().values()].find(isNamed)?.id ?? '';
  service.edit(id);
  await screen.settle(() => screen.element.querySelector('sop-edit textarea') !== null);
  const { config } = screen.services;
  return {
    ...screen,
    id,
    library,
    service,
    cards: TestBed.inject(OpenCards).cards,
    drafts: TestBed.inject(SopDrafts),
    titles: () => Array.from(screen.element.querySelectorAll('textarea'), ({ value }) => value),
    isList: () => screen.text() === 'The list',
    question: () => config.open_modals()[0]?.content,
    /** Into the first title of the steps that is still empty. */
    async write(text: string) {
      const titles = screen.element.querySelectorAll<HTMLTextAreaElement>(
        'app-sop-column textarea:enabled',
      );
      const title = [...titles].find(({ value }) => value === '');
      if (!title) throw new Error('Every step has a title.');
      title.value = text;
      title.dispatchEvent(new Event('input'));
      await screen.settle();
    },
    /** Says yes to it, or no. */
    async answer(isYes: boolean) {
      await screen.settle(() => config.open_modals().length > 0);
      const [dialog] = config.open_modals();
      if (dialog) config.closeModal(isYes ? {} : undefined, dialog);
      await screen.settle();
    },
  };
}

const saves = (farm: Farm) =>
  farm.heard().flatMap(({ cmd, data }) => (cmd === 'SOP_SAVE' ? [recordOf(data)] : []));

const newTitle = 'Mix milk for the hutches';

afterEach(() => vi.useRealTimers());

test('a look makes no draft; what was written waits for its author, also after a restart', async () => {
  const store = new MemoryStore();
  const farm = new Farm();
  const app = await open('Mix the milk', { store, farm });
  await app.tap('Back');
  expect(app.isList()).toBe(true);
  expect(app.drafts.all().size).toBe(0);

  app.service.edit(app.id);
  await app.settle(() => app.titles().length > 0);
  await app.type('Title of the work instruction', newTitle);
  await app.settle(() => app.text().includes('Draft, kept on this device'));
  await app.tap('Back');
  expect(saves(farm)).toEqual([]);

  const next = await open(newTitle, { store, farm });
  expect(next.titles()).toContain(newTitle);
});

test('a window that becomes another one loses nothing, and shows the same document', async () => {
  const { services, ...app } = await open('Mix the milk');
  await app.type('Title of the section', 'Before you begin');
  services.config.setWindowSize(360, 740);
  await app.settle(() => app.element.querySelector('sop-edit-mobile') !== null);
  expect(app.titles()).toContain('Before you begin');
  await app.type('Title of the section', 'First of all');
  services.config.setWindowSize(1280, 800);
  await app.settle(() => app.element.querySelector('app-sop-column') !== null);
  expect(app.titles()).toContain('First of all');

  // What a dialog was opened for happens, however the window has changed meanwhile.
  await app.tap('Delete step');
  services.config.setWindowSize(360, 740);
  await app.answer(true);
  await app.settle(() => app.element.querySelector('sop-edit-mobile') !== null);
  expect(app.titles()).not.toContain('Wash your hands');

  services.config.setWindowSize(1280, 800);
  await app.settle(() => app.element.querySelector('app-sop-column') !== null);
  await app.tap('Description, picture, product and tags', '#Milk');
  services.config.setWindowSize(360, 740);
  await app.settle();
  expect(app.cards()).toHaveLength(1);
});

test('a slow device that hands over several entries at once loses none of them', async () => {
  const app = await open('Mix the milk');
  const title = app.field('Title of the section');
  title.value = 'Before you begin';
  title.dispatchEvent(new Event('input'));
  app.button('Add a step').click();
  await app.settle();
  expect(document.activeElement?.ariaLabel ?? '').toBe('Title of the step');
  expect(app.find('app-sop-preview').textContent).toContain('Before you begin');
});

test('an author with two windows writes one draft in both', async () => {
  const store = new MemoryStore();
  const app = await open('Mix the milk', { store });
  await app.type('Title of the work instruction', newTitle);
  const { storage } = testServices({ platform: testPlatform({ farm: app.farm, store }) });
  const owner = app.services.login.getOwner();
  const draft = app.drafts.all().get(app.id);
  const sop = { ...draft?.sop, title: 'Mix it' };
  await storage.keep(owner, 'sop_drafts', app.id, { ...draft, sop });
  storage.tellOthers('sop_drafts');
  await app.settle(() => app.titles().includes('Mix it'));

  await storage.dropKept(owner, 'sop_drafts', app.id);
  storage.tellOthers('sop_drafts');
  await app.settle(() => !app.text().includes('Draft, kept on this device'));
  // Given up or taken back there, it must not come back from here.
  await app.settle(() => app.titles().includes('Mix the milk'));
});

test('what a slow device is still storing stays on show while another window changes a draft', async () => {
  const store = new MemoryStore();
  const app = await open('Mix the milk', { store });
  const { storage } = testServices({ platform: testPlatform({ farm: app.farm, store }) });
  const owner = app.services.login.getOwner();
  const { sop } = app.library.createSOP();
  const other = Object.assign({}, sop, { id: 'other' });
  await storage.keep(owner, 'sop_drafts', other.id, { sop: other });

  const writing = Promise.withResolvers<undefined>();
  vi.spyOn(store, 'set').mockReturnValue(writing.promise);
  const kept = app.drafts.keep({ sop });
  storage.tellOthers('sop_drafts');
  await app.settle(() => app.drafts.all().has(other.id));
  expect(app.drafts.all().has(sop.id)).toBe(true);
  writing.resolve(undefined);
  expect(await kept).toBe(true);
});

test('a new manual is written on a phone, too, and released once somebody could follow it', async () => {
  const app = await open('Mix the milk');
  app.services.config.setWindowSize(360, 740);
  app.library.createSOP();
  await app.settle(() => app.titles().length > 0 && !app.titles().includes('Wash your hands'));
  expect(document.activeElement?.ariaLabel).toBe('Title of the work instruction');
  await app.type('Title of the work instruction', 'Sweep');
  await app.tap('Save');
  expect(app.question()).toBe('sop_unfinished');
  await app.answer(true);
  expect(app.text()).toContain('Draft, kept on this device');
  expect(app.library.textOf([...app.library.sops().values()][0]?.title)).toBe('Sweep');
  await app.write('From the gate to the hutches');
  await app.tap('Save');
  await app.settle(app.isList);
  expect(saves(app.farm)).toMatchObject([{ sop_preview: { title: { text: 'Sweep' } } }]);
  const [, , first, last] = listOf(saves(app.farm)[0]?.['parts']);
  expect(first).toMatchObject({ type: 'STEP', title: { text: 'From the gate to the hutches' } });
  expect(last).toMatchObject({ special: 'Last_Word', title: '' });
});

test('a save gives the farm what was changed, and leads to the list', async () => {
  const app = await open('Mix the milk');
  await app.type('Title of the section', 'Before you begin');
  await app.tap('Save');
  await app.settle(app.isList);
  const [save] = saves(app.farm);
  expect(listOf(save?.['parts'])).toMatchObject([
    { type: 'GROUP', state: 'EDITED', title: { text: 'Before you begin' } },
  ]);
  expect(app.drafts.all().size).toBe(0);
});

test('after a refusal the list has the draft; without an answer its author goes on', async () => {
  const app = await open('Mix the milk');
  const { config } = app.services;
  await app.type('Title of the work instruction', newTitle);
  app.farm.disturbance.drop = ['SOP_SAVE'];
  vi.useFakeTimers();
  app.button('Save').click();
  await vi.advanceTimersByTimeAsync(25_000);
  vi.useRealTimers();
  expect(config.open_modals()[0]?.content_no_label).toMatch(/^The server that keeps the work/);
  await app.answer(true);
  expect(app.titles()).toContain(newTitle);

  app.farm.disturbance.drop = [];
  app.farm.disturbance.mishaps = [{ cmd: 'SOP_SAVE', refuse: { http_status_code: 403 } }];
  await app.tap('Save');
  await app.settle(app.isList);
  expect(config.open_modals()[0]?.content_no_label).toContain('stays on this device as a draft');
  expect(app.library.textOf(app.library.sops().get(app.id)?.title)).toBe(newTitle);
});

test.each(['', ', also after a restart'])(
  'a release whose answer got lost is nobody else’s%s',
  async (restart) => {
    const device = { farm: new Farm(), store: new MemoryStore() };
    const app = await open('Mix the milk', device);
    await app.type('Title of the work instruction', newTitle);
    device.farm.disturbance.drop = ['SOP_SAVE'];
    vi.useFakeTimers();
    app.button('Save').click();
    await vi.advanceTimersByTimeAsync(25_000);
    vi.useRealTimers();
    await app.answer(true);
    device.farm.disturbance.drop = [];
    await (await logIn(device.farm)).ask({ cmd: 'SOP_SAVE', data: saves(device.farm)[0] });

    const { tap, settle, isList } = restart ? await open(newTitle, device) : app;
    await tap('Save');
    await settle(isList);
  },
);

test('without a network the author reads why nothing was saved, in whole sentences', async () => {
  const app = await open('Mix the milk');
  await app.type('Title of the work instruction', newTitle);
  vi.spyOn(app.services.wsHandler, 'getSilentServer').mockReturnValue('NETWORK');
  app.farm.disturbance.drop = ['SOP_GET'];
  vi.useFakeTimers();
  app.button('Save').click();
  await vi.advanceTimersByTimeAsync(25_000);
  vi.useRealTimers();
  expect(app.services.config.open_modals()[0]?.content_no_label).toMatch(/^No network\. What you/);
});

test('whoever gives his changes up is asked first', async () => {
  const app = await open('Mix the milk');
  await app.type('Title of the work instruction', newTitle);
  await app.tap('Discard changes');
  await app.answer(false);
  expect(app.titles()).toContain(newTitle);
  await app.tap('Discard changes');
  await app.answer(true);
  await app.settle(app.isList);
  expect(app.library.textOf(app.library.sops().get(app.id)?.title)).toBe('Mix the milk');
});

test('a draft that the device cannot delete stays in the list, as it would come back', async () => {
  const store = new MemoryStore();
  const app = await open('Mix the milk', { store });
  await app.type('Title of the work instruction', newTitle);
  const removal = vi.spyOn(store, 'remove').mockRejectedValue(new Error('Database lost'));
  const isStill = async () => {
    await app.settle(() => app.question() === 'sop_not_deleted');
    await app.answer(true);
    expect(app.library.sops().get(app.id)?.state).toBe('edit');
    app.service.edit(app.id);
    await app.settle(() => app.titles().includes(newTitle));
  };
  await app.tap('Discard changes');
  await app.answer(true);
  await isStill();
  await app.tap('Save');
  await isStill();
  removal.mockRestore();
  await app.tap('Save');
  await app.settle(app.isList);
  expect(app.library.sops().get(app.id)?.state).toBe('released');
});

test('what somebody else has released meanwhile is replaced only by whoever wants that', async () => {
  const app = await open('Mix the milk');
  await app.type('Title of the work instruction', newTitle);
  const other = await logIn(app.farm);
  const answer = recordOf((await other.ask({ cmd: 'SOP_GET', id: app.id }))?.['data']);
  const sop_preview = { ...recordOf(answer['sop_preview']), creation_date: 1_900_000_000 };
  await other.ask({ cmd: 'SOP_SAVE', data: { sop_preview, parts: [] } });

  await app.tap('Save');
  await app.answer(false);
  expect(saves(app.farm)).toHaveLength(1);
  expect(app.titles()).toContain(newTitle);
  await app.tap('Save');
  await app.answer(true);
  await app.settle(app.isList);
  expect(saves(app.farm)).toHaveLength(2);
});

test('a manual of the maker stays as it is: the farm writes a copy of its own', async () => {
  const app = await open('Pelvano: Cleaning');
  await app.settle(() => app.titles().includes('Pelvano: Cleaning'));
  expect(app.service.current_id()).not.toBe(app.id);
  expect(app.drafts.all().size).toBe(0);
  await app.type('Title of the work instruction', 'Clean the milk taxi');
  await app.tap('Back');
  const names = [...app.library.sops().values()].map(({ title }) => app.library.textOf(title));
  expect(names).toEqual(expect.arrayContaining(['Pelvano: Cleaning', 'Clean the milk taxi']));
});

test('sections and steps are added, change places, and go with all that is in them', async () => {
  const app = await open('Mix the milk');
  const sections = () =>
    Array.from(
      app.element.querySelectorAll('.group > header textarea'),
      (field) => (field as HTMLTextAreaElement).value,
    );
  await app.tap('Add a section');
  expect(sections()).toEqual(['Get ready', 'Mix', 'Hand it out', '']);
  expect(document.activeElement?.ariaLabel ?? '').toBe('Title of the section');
  await app.tap('Move down: Get ready');
  await app.type('Place of Hand it out', '1');
  app.field('Place of Hand it out').dispatchEvent(new Event('change'));
  await app.settle(() => sections()[0] === 'Hand it out');
  expect(sections()).toEqual(['Hand it out', 'Get ready', 'Mix', '']);
  await app.tap('Delete section');
  expect(app.question()).toBe('delete_group');
  await app.answer(true);
  expect(sections()).toEqual(['Get ready', 'Mix', '']);
});

test('a manual that was just released opens as it was released, and is changed once more', async () => {
  const app = await open('Mix the milk');
  const { id } = app.library.createSOP().sop;
  await app.settle(() => app.titles().length > 0 && !app.titles().includes('Wash your hands'));
  await app.type('Title of the work instruction', 'Sweep');
  await app.write('From the gate to the hutches');
  await app.tap('Save');
  await app.settle(app.isList);

  app.service.edit(id);
  await app.settle(() => app.titles().length > 0);
  expect(app.titles()).toContain('Sweep');
  await app.type('Title of the work instruction', 'Sweep the alley');
  await app.tap('Save');
  await app.settle(() => app.isList() || app.question() !== undefined);
  expect(app.question()).toBeUndefined();
  expect(saves(app.farm)).toHaveLength(2);
});

test('what was typed and taken back leaves no draft, and the next letter makes one', async () => {
  const app = await open('Mix the milk');
  await app.type('Title of the section', 'Get readyy');
  expect(app.drafts.all().size).toBe(1);
  await app.type('Title of the section', 'Get ready');
  await app.tap('Back');
  await app.settle(() => app.drafts.all().size === 0);

  app.service.edit(app.id);
  await app.settle(() => app.titles().length > 0);
  await app.type('Title of the section', 'Get ready!');
  expect(app.drafts.all().size).toBe(1);
});

test('a manual of others that comes late leaves its author where he has gone', async () => {
  const app = await open('Mix the milk');
  const theirs = [...app.library.sops().values()].find((sop) => !app.library.isOwn(sop));
  const edit = async () => {
    app.service.edit(theirs?.id ?? '');
    await app.settle();
  };
  app.farm.disturbance.mishaps = [{ cmd: 'SOP_GET', delay: 300 }];
  await edit();
  app.service.open(app.id);
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect([app.service.current(), app.service.current_id()]).toEqual(['view', app.id]);

  // Whoever waits for it writes in a copy.
  await edit();
  await app.settle(() => app.titles().length > 0);
  const id = app.service.current_id() ?? '';
  expect(id).not.toBe(theirs?.id);
  const copy = await app.library.draftOf(id);
  expect('sop' in copy && app.library.isOwn(copy.sop)).toBe(true);
});

test('a step that took over the title of the opening one can be renamed and deleted', async () => {
  const app = await open('Mix the milk');
  await app.tap('Add a step');
  const steps = () => [...app.element.querySelectorAll<HTMLElement>('app-sop-step-card')];
  const added = steps().findIndex((card) => card.contains(document.activeElement));
  const field = document.activeElement as HTMLTextAreaElement;
  field.value = 'Why is that imp';
  field.dispatchEvent(new Event('input'));
  await app.settle(() => app.element.querySelector('.offer button') !== null);
  await app.tap('Why is that important?');
  const card = steps()[added];
  expect(card?.querySelector('textarea')?.value).toBe('Why is that important?');
  expect(card?.querySelector('textarea')?.disabled).toBe(false);
  expect(card?.textContent).toContain('Delete step');
  expect(steps()[0]?.querySelector('textarea')?.disabled).toBe(true);
});
