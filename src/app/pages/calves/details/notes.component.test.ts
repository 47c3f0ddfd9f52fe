import { expect, test } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { openScreen } from '../../../testing/open-screen';
import { NotesComponent } from './notes.component';

test('a note that is refused comes back, below the reason', async () => {
  const farm = new Farm();
  const [one] = [...farm.home.calves.values()].filter(({ feeder }) => feeder.address['vorda_api']);
  if (!one) throw new Error('No calf has notes.');
  const calf = { CALF_iso: one.CALF_iso, ...one.feeder.address };
  const { services, tap, text } = await openScreen(
    NotesComponent,
    { calf },
    { user: 'farmer', farm },
  );
  const { config } = services;
  const write = () => {
    const [request] = config.open_modals();
    if (request) config.closeModal({ text_input: 'Drinks well' }, request);
  };
  farm.disturbance.mishaps = [{ cmd: 'SET_NOTE', nth: 1, refuse: true }];
  await tap('New note');
  write();
  await expect
    .poll(config.open_modals)
    .toMatchObject([{ text_input: 'Drinks well' }, { refusal: { word: 'ERROR' } }]);

  write();
  await expect.poll(text).toContain('Drinks well farmer');
});

test('whoever writes about a calf that has been archived meanwhile is told so', async () => {
  const { services, tap } = await openScreen(
    NotesComponent,
    { calf: { CALF_iso: 'archived' } },
    { user: 'farmer' },
  );
  const { config } = services;
  await tap('New note');
  const [request] = config.open_modals();
  if (request) config.closeModal({ text_input: 'Drinks well' }, request);
  await expect
    .poll(config.open_modals)
    .toMatchObject([{ text_input: 'Drinks well' }, { content: 'calf_is_gone' }]);
});
