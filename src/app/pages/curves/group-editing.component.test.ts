// What a feeder has, and what the page says is still unsaved, whatever happens to the commands.
import { Component, inject, signal } from '@angular/core';
import { expect, test, vi } from 'vitest';
import { Farm } from '../../../../farm/farm';
import type { Mishap } from '../../../../farm/mishaps';
import { logIn } from '../../../../farm/test-app';
import { recordOf, type Message } from '../../../../farm/wire';
import { curveKey } from '../../areas/curves/curve-commands';
import type { Curve } from '../../controls/curve/curve';
import { DevicesService } from '../../core/store/devices-service';
import { openScreen } from '../../testing/open-screen';
import { injectFeederGroups } from './feeder-groups';
import { injectGroupEditing } from './group-editing';

/** Of feeder 2 the groups 0, 1, 2 and 5 are left. */
@Component({ selector: 'app-probe', template: '' })
class Probe {
  private readonly devices = inject(DevicesService);
  /**
   * Both signals are writable so that a test can move the same page to another feeder or group.
   * The editing object stays the same one; what belongs to a place is told apart by the address
   * made from these two.
   */
  readonly feeder = signal(1);
  readonly group = signal(1);
  readonly groups = injectFeederGroups(() =>
    this.devices.getFeedersAsArray().find(({ KRV_number }) => Number(KRV_number) === this.feeder()),
  );
  readonly editing = injectGroupEditing(() => ({ groups: this.groups, group_nr: this.group() }));
}

/**
 * Opens the page as the farmer on feeder 1, group 1, and hands out two views of the result:
 * `stored` looks straight into the simulated feeder, `changes` asks the page. Most tests compare
 * the two after a save. A farm can be passed in that was prepared before the page asks its first
 * questions.
 */
async function open(farm = new Farm()) {
  const screen = await openScreen(Probe, {}, { user: 'farmer', farm });
  const { fixture, services, settle } = screen;
  const { editing, groups, feeder, group } = fixture.componentInstance;
  // Sets both signals before it waits, so the questions are awaited for the final place. Without a
  // second argument it goes to group 1, whichever group was on show before.
  const turnTo = async (to: number, group_nr = 1) => {
    feeder.set(to);
    group.set(group_nr);
    await settle(() => groups.groups() !== undefined && !editing.asked.isWaiting());
  };
  await turnTo(1);
  return {
    farm,
    services,
    editing,
    groups,
    turnTo,
    settle,
    /** What a feeder has, in its own form. */
    stored: (number = feeder(), group_nr = group()) =>
      farm.home.feeders.find(({ KRV_number }) => KRV_number === number)?.groups[group_nr],
    // Read anew at each call, in the order of the list, as for example 'day edited'.
    changes: () => editing.changes().map(({ kind, change }) => `${kind.type} ${change}`),
    // Replaces the whole list of mishaps, so a call without arguments lets the feeder work
    // normally again.
    befall: (...mishaps: Mishap[]) => void (farm.disturbance.mishaps = mishaps),
  };
}

const curve = (...points: [day: number, value: number][]): Curve =>
  points.map(([day, value]) => ({ day, value }));

// Each curve is a command of its own, so a refusal can fall between two of them. With no switches
// in this save, the curve already taken is kept and does not go back.
test('a feeder that refuses in the middle has the first curve; the rest is unsaved', async () => {
  const { editing, stored, changes, befall, settle } = await open();
  editing.change(2, curve([0, 30], [10, 45.5]));
  editing.change(0, curve([0, 6250], [9, 7000]));
  editing.change(1, curve([0, 1500]));
  // No graph is named, so the count runs over all curves. They go out in the order in which they
  // were edited, 2, 0, 1; the second command is therefore curve 0, and curve 1 keeps its old 2000.
  befall({ cmd: 'SET_GROUP_graph', nth: 2, refuse: true });

  expect(await editing.save()).toBe(false);
  // A save that fails asks the feeder for its curves again. Only after that answer do the entries
  // rest on what it really has.
  await settle(() => !editing.asked.isWaiting());
  expect(changes()).toEqual(['day edited', 'visit edited']);
  expect(stored()?.graphs).toMatchObject({ 1: { 0: 2000 }, 2: { 0: 30, 10: 45.5 } });

  befall();
  expect(await editing.save()).toBe(true);
  expect(changes()).toEqual([]);
  expect(stored()?.graphs).toMatchObject({ 0: { 0: 6250, 9: 7000 }, 1: { 0: 1500 } });
});

/** A save of two curves that belongs to the switch from whole milk to powder. */
async function openSwitching() {
  // Prepares four entries: curves 0 and 6, one switch off and one on. `report` is a function
  // because the dialog it looks for opens only during the save; without such a dialog it gives
  // undefined.
  const page = await open();
  const { editing, services } = page;
  editing.change(0, curve([0, 6250], [9, 7000]));
  editing.change(6, curve([0, 40]));
  editing.switchCurve(2, false);
  editing.switchCurve(9, true);
  const { open_modals } = services.config;
  return { ...page, report: () => open_modals().find(({ type }) => type === 'save_report') };
}

// Curve 6 is the second one sent. In the first two cases the feeder thus already holds the new
// curve 0 when the mishap comes, and in the last two it holds both curves; these have to be taken
// back for the group to be as before.
test.each<[what: string, mishap: Mishap]>([
  ['a refused curve', { cmd: 'SET_GROUP_graph', only: { GROUP_graph: 6 }, refuse: true }],
  ['a curve without an answer', { cmd: 'SET_GROUP_graph', only: { GROUP_graph: 6 }, drop: true }],
  ['refused switches', { cmd: 'SET_GROUP_options', refuse: true }],
  ['switches without an answer', { cmd: 'SET_GROUP_options', drop: true }],
])(
  'calves are fed as before after %s: nothing is switched, no curve changed',
  async (_, mishap) => {
    const { farm, services, editing, stored, changes, befall, settle, report } =
      await openSwitching();
    // `stored()` gives the feeder's own object, which the save changes in place. Without the
    // clone, the later comparison would hold the object against itself.
    const [before, entered] = [structuredClone(stored()), changes()];
    befall(mishap);
    // Not awaited yet: when an answer is dropped, the test itself has to end the wait further
    // down.
    const saving = editing.save();
    if (mishap.drop) {
      const { GROUP_graph } = mishap.only ?? {};
      // For the switches `GROUP_graph` is undefined on both sides, so the same comparison finds
      // either command.
      const isHeard = ({ cmd, data }: Message) =>
        cmd === mishap.cmd && recordOf(data)['GROUP_graph'] === GROUP_graph;
      // The loading screen may be closed only once the feeder has heard the command in question.
      // Closed earlier, it would break the save off at another step than the one that the case is
      // about.
      await settle(() => farm.heard().some(isHeard));
      services.config.closeLoadingScreen();
    }
    expect(await saving).toBe(false);
    expect(stored()).toEqual(before);
    expect(report()).toMatchObject({ header: 'nothing_saved', content: 'fed_as_before' });
    await settle(() => !editing.asked.isWaiting());
    // Also the order of the entries has to survive, since the arrays are compared item by item.
    expect(changes()).toEqual(entered);

    befall();
    expect(await editing.save()).toBe(true);
    // Curve 8 was never entered: it is the other share of the mix in curve 6 and gets the rest,
    // 100 - 40 = 60.
    expect(stored()).toMatchObject({
      graphs: { 0: { 0: 6250, 9: 7000 }, 6: { 0: 40 }, 8: { 0: 60 } },
      options: { GROUP_CURVE_MILK_enabled: 0, GROUP_CURVE_ADDITIVE_1_enabled: 1 },
    });
  },
);

test('a feeder that takes a curve, refuses the switches and keeps the curve is a case for its user', async () => {
  const { editing, stored, befall, report } = await openSwitching();
  // Curve 0 is sent twice in this save, first as the new curve and then, after the refused
  // switches, as the old one. `nth: 2` therefore hits the way back. Curve 6 is not concerned and
  // returns to its old 100.
  befall(
    { cmd: 'SET_GROUP_options', refuse: true },
    { cmd: 'SET_GROUP_graph', only: { GROUP_graph: 0 }, nth: 2, refuse: true },
  );
  expect(await editing.save()).toBe(false);
  expect(stored()?.graphs).toMatchObject({ 0: { 0: 6250, 9: 7000 }, 6: { 0: 100 } });
  expect(report()).toMatchObject({ header: 'saved_in_part', content: 'fed_in_part' });
});

test('a curve that somebody else draws before the switches are refused stays as he wants it', async () => {
  const { farm, editing, stored, befall, settle } = await openSwitching();
  const other = await logIn(farm);
  // The delay keeps the refusal back long enough for the other user to draw in between.
  befall({ cmd: 'SET_GROUP_options', refuse: true, delay: 500 });
  const saving = editing.save();
  // The switches go out after the curves, so at this point the feeder has already taken the new
  // curve 0, and what the other user sends next replaces it.
  await settle(() => farm.heard().some(({ cmd }) => cmd === 'SET_GROUP_options'));
  const data = { GROUP_graph: 0, curve: { 0: 5555 } };
  const address = farm.home.feeders[0]?.address;
  await other.ask({ cmd: 'SET_GROUP_graph', ...address, GROUP_nr: 1, data });
  expect(await saving).toBe(false);
  // Taking back is decided for each curve: 5555 is not what this save had sent and stays, while
  // curve 6 still is and returns to 100.
  expect(stored()?.graphs).toMatchObject({ 0: { 0: 5555 }, 6: { 0: 100 } });
});

test('switches that the feeder has although its answer was lost are saved', async () => {
  const { services, editing, changes, report, stored } = await openSwitching();
  const { wsHandler } = services;
  const send = wsHandler.sendWithResponse.bind(wsHandler);
  // The command still reaches the feeder, which carries it out; only the answer is exchanged for a
  // timeout. `send` is bound beforehand, as the mock would otherwise call itself without end.
  vi.spyOn(wsHandler, 'sendWithResponse').mockImplementation((message, take, ...rest) => {
    const isLost = message.cmd === 'SET_GROUP_options';
    return send(message, isLost ? () => take(undefined, 'TIMEOUT') : take, ...rest);
  });
  expect(await editing.save()).toBe(true);
  // A save that turns out to be whole leaves neither an entry nor a report, even though one
  // command seemed to have failed.
  expect([changes(), report()]).toEqual([[], undefined]);
  expect(stored()?.graphs).toMatchObject({ 6: { 0: 40 } });
});

test('switches without an answer are not saved because nobody knows the group', async () => {
  const { services, farm, editing, changes, befall, settle } = await open();
  editing.switchCurve(2, false);
  // After the lost answer the feeder can be asked what it has, but here it tells null for group 1.
  // That proves nothing about the switch, so the entry has to stay.
  befall(
    { cmd: 'SET_GROUP_options', drop: true },
    { cmd: 'GET_GROUP_options', refuse: { data: { 1: null } } },
  );
  const saving = editing.save();
  await settle(() => farm.heard().some(({ cmd }) => cmd === 'SET_GROUP_options'));
  services.config.closeLoadingScreen();
  expect(await saving).toBe(false);
  expect(changes()).toEqual(['milk deactivated']);
});

/**
 * The second powder gets the rest of each day: 0.1 on day 0 and 70 on day 10. In floating point
 * 100 - 99.9 is slightly less than 0.1, so the tests that expect exactly 0.1 also cover the
 * rounding.
 */
const newMix = curve([0, 99.9], [10, 30]);
/**
 * Without `nth` this holds for each attempt to write curve 5.
 */
const noSecondShare: Mishap = { cmd: 'SET_GROUP_graph', only: { GROUP_graph: 5 }, refuse: true };
/**
 * The first write of curve 3 is the new share and passes; the second one, which would restore the
 * old share, is refused.
 */
const noWayBack: Mishap = {
  cmd: 'SET_GROUP_graph',
  only: { GROUP_graph: 3 },
  nth: 2,
  refuse: true,
};

test('a feeder that refuses one share of a mix gets the old mix back, and the new one stays unsaved', async () => {
  const { editing, stored, changes, befall, turnTo, settle } = await open();
  await turnTo(2);
  editing.change(3, newMix);
  befall(noSecondShare);
  expect(await editing.save()).toBe(false);
  await settle(() => !editing.asked.isWaiting());
  // Curve 3 had its new share for a moment. The 100 here shows that it was written back after the
  // refusal of curve 5.
  expect(stored()?.graphs).toMatchObject({ 3: { 0: 100 }, 4: { 0: 0 }, 5: { 0: 0 } });
  // Only the curve that was drawn is listed; the shares derived from it are no entries of their
  // own.
  expect(changes()).toEqual(['water_mat_1 edited']);
  expect(editing.curves()).toMatchObject({ GRAPH_3: newMix });
  expect(editing.brokenMixes()).toEqual([]);

  befall();
  expect(await editing.save()).toBe(true);
  // The derived curves take over the days of the drawn one, so curve 4 gets a point on day 10 as
  // well, although it stays at 0.
  expect(stored()?.graphs).toMatchObject({ 4: { 0: 0, 10: 0 }, 5: { 0: 0.1, 10: 70 } });
  expect(editing.hasChanges()).toBe(false);
});

test('a mix of which the feeder has only one new share is a fault for everybody until it is whole', async () => {
  const { services, editing, stored, changes, befall, turnTo, settle } = await open();
  await turnTo(2);
  editing.change(3, newMix);
  befall(noSecondShare, noWayBack);
  expect(await editing.save()).toBe(false);
  const report = services.config.open_modals().find(({ type }) => type === 'save_report');
  expect(report).toMatchObject({ header: 'saved_in_part', content: 'fed_in_part' });
  await settle(() => !editing.asked.isWaiting());
  expect(stored()?.graphs).toMatchObject({ 3: { 0: 99.9, 10: 30 }, 5: { 0: 0 } });
  // The feeder already has this curve just as it was drawn. It is listed all the same, and as
  // edited, because the page remembers that it sent the mix and that the rest is missing.
  expect(changes()).toEqual(['water_mat_1 edited']);

  // Discarded, or opened later: what is on show is what the feeder has.
  befall({ cmd: 'SET_GROUP_graph', refuse: true });
  // Discarding sends the old mix in the background and returns at once. The dialog is the sign
  // that this attempt is over.
  editing.drop();
  await settle(() => services.config.open_modals().at(-1)?.content === 'mix_left_broken');
  // Going to another group and back makes the page forget what it had sent. From then on the mix
  // is known just from what the feeder tells, as for anybody who opens it later.
  await turnTo(2, 0);
  expect(changes()).toEqual([]);
  await turnTo(2);
  expect(editing.curves()).toMatchObject({ GRAPH_3: newMix });
  // On day 10 the shares make 30 + 0 + 0 = 30. Day 0 with its 99.9 is not the gap that is told.
  expect(editing.brokenMixes()).toMatchObject([{ gap: { day: 10, shares: [30, 0, 0] } }]);
  // Nobody has touched the mix since the return, hence incomplete and not edited.
  expect(changes()).toEqual(['water_mat_1 incomplete']);

  befall();
  // Nothing was entered before this save: an incomplete mix is sent by itself, with curve 5 worked
  // out anew from curve 3.
  expect(await editing.save()).toBe(true);
  expect(stored()?.graphs).toMatchObject({ 3: { 0: 99.9, 10: 30 }, 5: { 0: 0.1, 10: 70 } });
  await settle(() => !editing.hasChanges());
});

test('whoever gives a mix up in the middle and discards it leaves the feeder the old one', async () => {
  const { services, editing, stored, changes, befall, turnTo, settle } = await open();
  await turnTo(2);
  editing.change(3, curve([0, 40]));
  befall({ cmd: 'SET_GROUP_graph', delay: 500 });
  const saving = editing.save();
  await settle(editing.isSaving);
  // Closing the loading screen is how a user gives the wait up. The command is already under way
  // and may still be carried out.
  services.config.closeLoadingScreen();
  expect(await saving).toBe(false);
  // The feeder may still take what was sent.
  expect(editing.brokenMixes()).toMatchObject([{ gap: undefined }]);
  // The gap is undefined as long as the feeder has not told the other shares again. Then it turns
  // out that the 40 has arrived and nothing fills the remaining 60.
  await settle(() => editing.brokenMixes()[0]?.gap !== undefined);
  expect(editing.brokenMixes()).toMatchObject([{ gap: { shares: [40, 0, 0] } }]);
  editing.drop();
  // The old mix is on its way but not confirmed, so the discarded entry lives on as incomplete
  // until the feeder's next answer.
  expect(changes()).toEqual(['water_mat_1 incomplete']);
  await settle(() => changes().length === 0);
  expect(stored()?.graphs).toMatchObject({ 3: { 0: 100 }, 4: { 0: 0 }, 5: { 0: 0 } });
});

test('a mix that was switched off with its save stays an entry until the feeder has it whole', async () => {
  const farm = new Farm();
  // The farm is changed before the page opens, so the equipment and the switches are part of its
  // first answers.
  const [feeder] = farm.home.feeders;
  Object.assign(feeder?.equipment ?? {}, { EQUIPMENT_MatExternalLeft: 1 });
  Object.assign(feeder?.groups[1]?.options ?? {}, {
    GROUP_CURVE_MILK_MAT1_enabled: 1,
    GROUP_CURVE_MILK_MAT3_enabled: 1,
  });
  const { editing, stored, changes, befall, settle } = await open(farm);
  editing.change(6, newMix);
  // The curve is drawn and its switch turned off in the same save. Being off must not hide that
  // the feeder has only one of the new shares.
  editing.switchCurve(6, false);
  // Curve 8 is the second share of this mix. The second write of curve 6 is the attempt to restore
  // it, so the feeder is left with a new first share alone.
  befall(
    { cmd: 'SET_GROUP_graph', only: { GROUP_graph: 8 }, refuse: true },
    { cmd: 'SET_GROUP_graph', only: { GROUP_graph: 6 }, nth: 2, refuse: true },
  );
  expect(await editing.save()).toBe(false);
  await settle(() => !editing.asked.isWaiting());
  expect(changes()).toEqual(['milk_mat_1 edited', 'milk_mat_1 deactivated']);

  befall();
  expect(await editing.save()).toBe(true);
  expect(stored()?.graphs).toMatchObject({ 6: { 0: 99.9, 10: 30 }, 8: { 0: 0.1, 10: 70 } });
});

test('whoever switches the second powder of a mix off gives the first one its share', async () => {
  const { editing, stored, changes, befall, turnTo } = await open();
  await turnTo(2);
  // Turning the second powder on enters curve 3 as the feeder has it; the drawing that follows
  // replaces this entry.
  editing.switchCurve(5, true);
  editing.change(3, curve([0, 40], [10, 70]));
  expect(await editing.save()).toBe(true);

  // Off enters 100 on each day of curve 3, on puts the feeder's own curve back. The draft is then
  // equal to what is known, and no entry is left.
  editing.switchCurve(5, false);
  editing.switchCurve(5, true);
  expect(changes()).toEqual([]);
  editing.switchCurve(5, false);
  // One turn of the switch gives two entries, the curve in front of the switch, because the share
  // is changed first.
  expect(changes()).toEqual(['water_mat_1 edited', 'water_mat_3 deactivated']);
  befall({ cmd: 'SET_GROUP_options', refuse: true });
  expect(await editing.save()).toBe(false);
  // The refused switch takes the curves back too: 40 and 60 on day 0, 70 and 30 on day 10. With
  // 100 in curve 3 and the second powder still on, the feed would be mixed of both.
  expect(stored()?.graphs).toMatchObject({ 3: { 0: 40, 10: 70 }, 5: { 0: 60, 10: 30 } });

  befall();
  expect(await editing.save()).toBe(true);
  expect(stored()?.graphs).toMatchObject({ 3: { 0: 100, 10: 100 }, 5: { 0: 0, 10: 0 } });
  expect(stored()?.options).toMatchObject({ GROUP_CURVE_WATER_MAT3_enabled: 0 });
});

test('what another user switches during a save stays as he wants it', async () => {
  const { farm, editing, groups, stored, befall, settle } = await open();
  editing.change(0, curve([0, 6250]));
  editing.switchCurve(2, false);
  // Keeps the save under way while the other user's switch arrives.
  befall({ cmd: 'SET_GROUP_graph', delay: 100 });
  const saving = editing.save();
  await settle(editing.isSaving);
  const { address } = farm.home.feeders[0] ?? {};
  const data = { GROUP_CURVE_ADDITIVE_1_enabled: 1 };
  Object.assign(stored()?.options ?? {}, data);
  // As feeders do it: what is not known comes as null, and several groups come by their numbers.
  const event = { event_type: 'EVENT_GROUP_option', ...address, KRV_number: 1 };
  // `GROUP_mixer` is told as null here. It must not wipe out the known value, which is expected to
  // be 1 further down.
  farm.home.tell({ ...event, GROUP_nr: 1, data: { ...data, GROUP_mixer: null } });
  // This event has no `GROUP_nr`; the options stand under the number of their group instead.
  farm.home.tell({ ...event, data: { 2: stored(1, 2)?.options } });

  expect(await saving).toBe(true);
  // All three have to hold together: the other user's switch, the one of this save, and the value
  // that came as null.
  expect(stored()?.options).toMatchObject({ ...data, GROUP_CURVE_MILK_enabled: 0, GROUP_mixer: 1 });
  expect(groups.groups()).toHaveLength(4);
});

test('older feeders get every changed curve, in all of their places', async () => {
  const { editing, stored, changes, turnTo } = await open();
  await turnTo(4);
  editing.change(0, curve([0, 6250], [9, 7000]));
  editing.change(3, curve([0, 125]));
  // Curve 0 is changed a second time but keeps its place in front of curve 3: for this feeder the
  // list goes by the first touch.
  editing.change(0, curve([0, 6250], [10, 7000]));
  expect(changes()).toEqual(['day edited', 'water_mat_1 edited']);

  expect(await editing.save()).toBe(true);
  expect(changes()).toEqual([]);
  // These feeders have 16 places, filled from the end. Two points take 14 and 15 and the places
  // before them are 0; a single point takes 15, and 14 is cleared. Sending only the points in use
  // would leave old values in the others.
  expect(stored()?.graphs).toMatchObject({
    0: { X0: 0, Y0: 0, X13: 0, Y13: 0, X14: 0, Y14: 6250, X15: 10, Y15: 7000 },
    3: { X14: 0, Y14: 0, X15: 0, Y15: 125 },
  });
});

test('a full curve that began after day 0 goes back as it came, and never without its new start', async () => {
  const { editing, stored, changes, turnTo } = await open();
  // Sixteen points, from day 5 with 1000 to day 20 with 1015. A start on day 0 makes them
  // seventeen, one more than there are places.
  const full = Array.from({ length: 16 }, (_, at): [number, number] => [at + 5, 1000 + at]);
  // The same first point in the two forms: by day for feeder 1, in numbered places for feeder 4.
  for (const [feeder, first] of [
    [1, { 5: 1000 }],
    [4, { X0: 5, Y0: 1000 }],
  ] as const) {
    await turnTo(feeder);
    editing.change(0, curve([0, 0], ...full));
    // The start with 0 can be left out, and the remaining sixteen points fit. A start with 3000
    // says something of its own, so that save is refused as a whole and the feeder keeps its
    // curve.
    expect(await editing.save()).toBe(true);
    editing.change(0, curve([0, 3000], ...full));
    expect(await editing.save()).toBe(false);
    expect(changes()).toEqual(['day edited']);
    expect(stored()?.graphs).toMatchObject({ 0: first });
    editing.drop();
  }
});

test('of a mix that the feeder has no room for it gets no part at all', async () => {
  const { editing, stored, changes, turnTo } = await open();
  await turnTo(2);
  const days = Array.from({ length: 16 }, (_, at) => at + 5);
  const before = structuredClone(stored()?.graphs);
  // The first share begins with nothing, the second one then with all.
  editing.change(3, curve([0, 0], ...days.map((day): [number, number] => [day, 40])));
  // Curve 3 alone would fit, as its 0 on day 0 can be left out. Its counterpart goes from 100 to
  // 60 and needs all seventeen points, so the mix has to be checked before its first share is
  // sent.
  expect(await editing.save()).toBe(false);
  expect(stored()?.graphs).toEqual(before);
  expect(changes()).toEqual(['water_mat_1 edited']);
});

test('another feeder has its own curves, and no entries of the one before', async () => {
  const { editing, groups, stored, changes, befall, turnTo, settle } = await open();
  const [first, second] = [stored(1), stored(2)].map((group) => structuredClone(group));
  editing.change(0, curve([0, 1234]));
  editing.switchCurve(2, false);
  // The answer of the first feeder comes when the second one is on show.
  befall({ cmd: 'SET_GROUP_graph', delay: 100 });
  const saving = editing.save();
  await settle(editing.isSaving);
  await turnTo(2);
  expect(changes()).toEqual([]);
  // The save goes on for the feeder it was begun for, and its result is still true although
  // another one is on show.
  expect(await saving).toBe(true);
  // The late answer must not be written into the curves of feeder 2.
  expect(editing.curves()?.[curveKey(0)]).not.toEqual(curve([0, 1234]));
  expect(groups.groups()?.map(({ group_nr }) => group_nr)).toEqual([0, 1, 2, 5]);
  expect(stored(1)?.graphs).toMatchObject({ 0: { 0: 1234 } });
  expect(stored(1)).not.toEqual(first);
  expect(stored(2)?.options).toEqual(second?.options);
});

test('what others have drawn during an interruption is not overwritten, however quickly one saves', async () => {
  const { farm, services, editing, stored, befall, settle } = await open();
  const { config } = services;
  editing.change(0, curve([0, 1234]));
  // The answer after the interruption comes late, so the save begins while the page still knows
  // only the old curve.
  befall({ cmd: 'GET_GROUP_graphs', delay: 300 });
  farm.hangUp();
  // Changed while the connection is down, so no event tells the page of it. It can learn it just
  // from asking again.
  Object.assign(stored()?.graphs ?? {}, { 0: { 0: 5555 } });
  await settle(editing.asked.isWaiting);
  // The save waits for the pending answers before it compares. Otherwise it would take 1234 for
  // the only change and overwrite 5555 without a question.
  const saving = editing.save();
  await settle(() => config.isModalOpen());
  const [question] = config.open_modals();
  expect(question).toMatchObject({ header: 'changed_by_others' });
  // Closed without a choice, which counts as a no.
  if (question) config.closeModal(undefined, question);
  expect(await saving).toBe(false);
  expect(stored()?.graphs).toMatchObject({ 0: { 0: 5555 } });
});

test('a free group gets the curves of another one, loses them, and gets some of its own', async () => {
  const { editing, groups, stored, befall, turnTo, settle } = await open();
  const group = () => groups.groups()?.find(({ group_nr }) => group_nr === 5);
  await turnTo(2, 5);
  expect([group()?.enabled, editing.curves()]).toEqual([false, undefined]);

  expect(await groups.copyGroup(5, 1)).toBe(true);
  // Clearing needs a group that is known to have no calves, so the test waits for false and not
  // merely for something that is not true.
  await settle(() => editing.curves() !== undefined && group()?.has_calves === false);
  expect(stored()?.options).toEqual(stored(2, 1)?.options);

  expect(await groups.clearGroup(5)).toBe(true);
  await settle(() => group()?.enabled === false);
  const standard = { amount: 'adlib', receipt: 'mat', milk_mat: 'false' } as const;
  befall({ cmd: 'CURVE_std', refuse: true });
  expect(await groups.setStandardCurves(5, standard)).toBe(false);
  befall();
  expect(await groups.setStandardCurves(5, standard)).toBe(true);
  await settle(() => group()?.enabled === true);
});

test('groups with calves stay', async () => {
  const { farm, groups, settle } = await open();
  const fed = [...farm.home.calves.values()].filter(({ feeder }) => feeder.KRV_number === 1);
  const numbers = new Set(fed.map(({ group }) => group));
  await settle(() => groups.groups()?.some(({ has_calves }) => has_calves) ?? false);
  for (const { group_nr, has_calves } of groups.groups() ?? []) {
    // The group number stands in both arrays only so that a failure shows which group it was.
    expect([group_nr, has_calves]).toEqual([group_nr, numbers.has(group_nr)]);
    if (has_calves) expect(await groups.clearGroup(group_nr)).toBe(false);
  }
});

test('no group is reset before the feeder has told which calves it feeds', async () => {
  const farm = new Farm();
  farm.disturbance.mishaps = [{ cmd: 'GET_ALL_CALVES', drop: true }];
  const { groups } = await open(farm);
  expect(await groups.clearGroup(3)).toBe(false);
  // While the calves are unknown, false would claim that a group is empty, and clearing relies on
  // that.
  expect(groups.groups()?.map(({ has_calves }) => has_calves)).not.toContain(false);
});

test('a switch that two people have turned is the same for both, however the feeder writes it', async () => {
  const { farm, services, editing, stored, settle } = await open();
  editing.switchCurve(9, true);
  editing.switchCurve(2, false);
  const other = await logIn(farm);
  const address = farm.home.feeders.find(({ KRV_number }) => KRV_number === 1)?.address;
  // The other user's whole set of options goes out, with the switch as the text '1' where this
  // page has entered the number 1. The two have to count as equal.
  const data = { ...stored()?.options, GROUP_CURVE_ADDITIVE_1_enabled: '1' };
  await other.ask({ cmd: 'SET_GROUP_options', ...address, GROUP_nr: 1, data });
  const saving = editing.save();
  // Waits for either outcome, so that an unwanted question fails the next check and does not leave
  // the test hanging.
  await settle(() => services.config.isModalOpen() || !editing.isSaving());
  expect(services.config.open_modals()).toEqual([]);
  expect(await saving).toBe(true);
  expect(stored()?.options).toMatchObject({ GROUP_CURVE_MILK_enabled: 0 });
});

test('a group whose options are told as null stays as it was', async () => {
  const { farm, groups, stored, settle } = await open();
  const event = { event_type: 'EVENT_GROUP_option', ...farm.home.feeders[0]?.address };
  // Group 2 is in the same event with a recognisable value. Once its 7 has arrived, the null for
  // group 1 has been dealt with too.
  const data = { 1: null, 2: { ...stored(1, 2)?.options, GROUP_mixer: 7 } };
  farm.home.tell({ ...event, KRV_number: 1, data });
  await settle(() => groups.groups()?.[2]?.options['GROUP_mixer'] === 7);
  // In the order 0, 1, 2, 5: group 1 is still in use, and 5 is the free one.
  expect(groups.groups()?.map(({ enabled }) => enabled)).toEqual([true, true, true, false]);
});
