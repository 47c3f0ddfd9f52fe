import { expect, test, vi } from 'vitest';
import { World, type App } from '../../testing/world';
import type { OpenDraft } from './can-deactive-service';

const { start, logIn } = new World();

function draftIn({ canDeactive }: App): OpenDraft {
  let isOpen = true;
  const draft = { hasChanges: () => isOpen, drop: () => void (isOpen = false) };
  canDeactive.add(draft);
  return draft;
}

const questions = ({ config }: App) => config.open_modals().map(({ content }) => content);

async function answer({ config }: App, result?: object) {
  const [question] = config.open_modals();
  if (question) config.closeModal(result, question);
  await vi.advanceTimersByTimeAsync(0);
}

test('one question speaks for all drafts, however often somebody tries to leave', async () => {
  const app = await start();
  const drafts = [draftIn(app), draftIn(app)];
  const tries = [app.canDeactive.callbackPage(), app.canDeactive.canDeactivate()];
  expect(questions(app)).toEqual(['unsaved_changes']);
  await answer(app);
  expect(await Promise.all(tries)).toEqual([false, false]);
  expect(drafts.map((draft) => draft.hasChanges())).toEqual([true, true]);

  const leave = app.canDeactive.callbackPage();
  await answer(app, {});
  expect(await leave).toBe(true);
  expect(await app.canDeactive.callbackPage()).toBe(true);
});

test('a logout asks for the drafts of other windows, which are lost with it', async () => {
  const first = await start();
  await logIn(first);
  const second = await start({ store: first.store });
  const draft = draftIn(second);

  const leave = first.canDeactive.canLogOut();
  await vi.advanceTimersByTimeAsync(0);
  expect(questions(first)).toEqual(['unsaved_elsewhere']);
  await answer(first, {});
  expect(await leave).toBe(true);
  first.login.sendLogout();
  await vi.advanceTimersByTimeAsync(1000);
  expect(second.login.getUserLoggedIn()).toBe(false);
  expect(draft.hasChanges()).toBe(false);

  expect(await first.canDeactive.canLogOut()).toBe(true);
});

test('a logout and the demo in another window have nothing to lose by each other', async () => {
  const farm = await start();
  const demo = await start({ store: farm.store });
  demo.config.is_demo_version.set(true);
  draftIn(demo);
  expect(await farm.canDeactive.canLogOut()).toBe(true);

  draftIn(farm);
  const leave = demo.canDeactive.canLogOut();
  await vi.advanceTimersByTimeAsync(0);
  expect(questions(demo)).toEqual(['unsaved_changes']);
  await answer(demo, {});
  expect(await leave).toBe(true);
});

test('a window that says nothing holds up one logout, for two seconds', async () => {
  const app = await start();
  await start({ store: app.store, isDeaf: true });
  const leave = app.canDeactive.canLogOut();
  await vi.advanceTimersByTimeAsync(2000);
  expect(await leave).toBe(true);
  expect(await app.canDeactive.canLogOut()).toBe(true);
});
