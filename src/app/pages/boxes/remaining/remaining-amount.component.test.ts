import { expect, test } from 'vitest';
import { boxesOf } from '../../../../../farm/areas/taxis/taxis';
import { Farm } from '../../../../../farm/farm';
import { logIn } from '../../../../../farm/test-app';
import { recordOf, type Message } from '../../../../../farm/wire';
import { openScreen } from '../../../testing/open-screen';
import { withTwoTaxiServers } from '../../../testing/two-taxi-servers';
import { RemainingAmountComponent } from './remaining-amount.component';

/** The page of one user, beside whom another one walks along the same boxes. */
async function open() {
  const farm = new Farm();
  const screen = await openScreen(RemainingAmountComponent, {}, { user: 'farmer', farm });
  const { element, services, settle } = screen;
  const other = await logIn(farm);
  const cmd = 'GET_pvn4_boxes_without_remaining_amount';
  const { data } = (await other.ask({ cmd })) ?? {};
  const missing = recordOf(data)['boxes_without_remaining_amount'] as Message[];
  const rows = () => [...element.querySelectorAll('.area [role=listitem]')];
  const dialogs = services.config.open_modals;
  await settle(() => rows().length > 2);
  return {
    ...screen,
    dialogs,
    other,
    textOf: (at: number) => rows()[at]?.textContent.trim().replace(/\s+/g, ' ') ?? '',
    answer: async (result?: unknown) => {
      await settle(() => dialogs().length > 0);
      const dialog = dialogs().at(-1);
      if (dialog) services.config.closeModal(result, dialog);
      await settle();
    },
    press: (at: number) => rows()[at]?.querySelector('button')?.click(),
    enterElsewhere: (at: number, remaining_amount: number) =>
      other.ask({
        cmd: 'SET_pvn4_remaining_amount',
        data: { ...missing[at], remaining_amount },
      }),
    /** ml, in the order in which this page has sent them. */
    sent: () =>
      farm
        .heard()
        .filter((command) => command['cmd'] === 'SET_pvn4_remaining_amount')
        .map((command) => recordOf(command['data'])['remaining_amount']),
  };
}

test('what somebody else enters shows, and is replaced only by whoever means to', async () => {
  const { answer, dialogs, enterElsewhere, press, sent, settle, textOf } = await open();
  await enterElsewhere(1, 1500);
  await settle(() => textOf(1).includes('Entered by others'));

  press(1);
  await answer(2000);
  await settle(() => dialogs().length > 0);
  expect(dialogs()).toMatchObject([{ content: 'rest_by_others', ok_button: 'overwrite' }]);
  await answer();
  expect(sent()).toEqual([1500]);

  press(1);
  await answer(2000);
  await answer({});
  await settle(() => textOf(1).includes('2 l'));
  expect(sent()).toEqual([1500, 2000]);
});

test('an amount that somebody else enters at the same moment is not lost unseen', async () => {
  const { answer, dialogs, enterElsewhere, press, sent, settle } = await open();
  press(0);
  await settle(() => dialogs().length > 0);
  await enterElsewhere(0, 500);
  await answer(1000);
  await settle(() => dialogs().length > 0);
  expect(dialogs()).toMatchObject([{ content: 'rest_by_others' }]);
  expect(sent()).toEqual([500]);
});

test('an amount that could not be sent is told to be unsaved', async () => {
  const { answer, dialogs, farm, press, sent, settle } = await open();
  const cmd = 'GET_pvn4_boxes_without_remaining_amount';
  farm.disturbance.mishaps = [{ cmd, nth: 1, refuse: true }];
  press(1);
  await answer(2000);
  await settle(() => dialogs().length > 0);
  expect(dialogs()).toMatchObject([{ type: 'save_report', header: 'nothing_saved' }]);
  expect(sent()).toEqual([]);
});

test('no amount is sent for a box that somebody has taken out of use meanwhile', async () => {
  const { answer, dialogs, farm, other, press, sent, settle } = await open();
  press(0);
  await settle(() => dialogs().length > 0);
  const [{ taxi, box } = {}] = boxesOf(farm.home);
  const data = { taxi_id: taxi?.mac, box_number: box?.box_number };
  await other.ask({ cmd: 'SET_deactivate_pvn4_box', velmora: taxi?.velmora, data });
  await answer(1000);
  await settle(() => dialogs().length > 0);
  expect(dialogs()).toMatchObject([{ content: 'box_gone' }]);
  expect(sent()).toEqual([]);
});

test('while an amount is on its way, its row says so, and the page asks before it ends', async () => {
  const { answer, element, farm, other, press, services, settle, textOf } = await open();
  farm.disturbance.mishaps = [{ cmd: 'SET_pvn4_remaining_amount', after: 'GET_NOTE' }];
  press(1);
  await answer(1500);
  const ring = () => element.querySelector('[role=listitem]:nth-child(2) [aria-label="Saving …"]');
  await settle(() => ring() !== null);
  expect(services.canDeactive.hasChange()).toBe(true);
  await other.ask({ cmd: 'GET_NOTE' });
  await settle(() => textOf(1).includes('1.5 l'));
  expect(ring()).toBeNull();
  expect(services.canDeactive.hasChange()).toBe(false);
});

test('the boxes stand in the order of their servers, whichever answers first', async () => {
  const { farm } = withTwoTaxiServers();
  const [first] = Object.keys(farm.home.devices);
  const cmd = 'GET_pvn4_boxes_without_remaining_amount';
  farm.disturbance.mishaps = [{ cmd, only: { velmora: first }, delay: 300 }];
  const surroundings = { user: 'farmer', environment: 'VELMORA.NET', farm } as const;
  const { element, settle } = await openScreen(RemainingAmountComponent, {}, surroundings);
  const rows = () => [...element.querySelectorAll('.area [role=listitem]')];
  const textAt = (at: number) => rows().at(at)?.textContent ?? '';
  await settle(() => rows().some(({ textContent }) => textContent.includes('Taxi 2')));
  await settle(() => rows().some(({ textContent }) => textContent.includes('Taxi 1')));
  expect([textAt(0), textAt(-1)]).toEqual([
    expect.stringContaining('Taxi 1'),
    expect.stringContaining('Taxi 2'),
  ]);
});
