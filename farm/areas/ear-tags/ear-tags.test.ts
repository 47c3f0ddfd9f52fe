import { afterEach, expect, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { logIn, quiet } from '../../test-app.ts';
import { recordOf } from '../../wire.ts';
import type { Message } from '../../wire.ts';

const farm = new Farm({ now: () => Date.UTC(2026, 5, 10, 10) });
afterEach(() => farm.stop());

test('an ear tag is registered, put into a box, taken out and withdrawn', async () => {
  const app = await logIn(farm);
  const LifeId = '276000999999999';
  const register = (AvailableForAssignment: boolean) =>
    app.ask({ cmd: 'SET_ASSIGNABLE_LIFE_ID', data: { LifeId, AvailableForAssignment } });
  const boxes = (await app.ask({ cmd: 'GET_all_pvn4_boxes_for_lom_selection' }))?.['data'];
  const [first] = boxes as Message[];
  const { taxi_id, box_nr: box_number, velmora } = first ?? {};
  const put = { cmd: 'SET_pvn4_life_id', data: { taxi_id, box_number, life_id: LifeId }, velmora };

  expect(await register(true)).toMatchObject({ answer: 'SUCCESS' });
  expect(await app.ask(put)).toMatchObject({ answer: 'SUCCESS' });
  expect(await app.ask(put)).toMatchObject({ answer: 'ERROR' });
  expect(await register(false)).toMatchObject({ answer: 'ERROR' });

  const list = (await app.ask({ cmd: 'GET_ASSIGNABLE_LIFE_IDS' }))?.['data'] as Message[];
  const { Devices } = list.find((record) => record['LifeId'] === LifeId) ?? {};
  const { BoxId: box_id } = recordOf(recordOf(recordOf(Devices)[String(velmora)])['Assignment']);
  const data = { taxi_id, box_id, life_id: LifeId };
  expect(await app.ask({ cmd: 'DELETE_pvn4_life_id', data, velmora })).toMatchObject({
    answer: 'SUCCESS',
  });
  expect(await register(false)).toMatchObject({ answer: 'SUCCESS' });

  await quiet();
  const told = app.said.filter(({ event_type }) => event_type === 'EVENT_ASSIGNABLE_LIFE_ID');
  expect(told.map(({ data }) => Object.keys(recordOf(recordOf(data)['Devices'])).length)).toEqual([
    0, 1, 0, 0,
  ]);
  expect(told.at(-1)).toMatchObject({ data: { LifeId, AvailableForAssignment: false } });
});

test('an ear tag activates a box that its taxi does not feed', async () => {
  const app = await logIn(farm);
  const find = async () => {
    const reply = await app.ask({ cmd: 'GET_all_pvn4_boxes_for_lom_selection' });
    return (reply?.['data'] as Message[]).filter(({ box_nr }) => box_nr === 16)[0] ?? {};
  };
  const { status, taxi_id, box_nr: box_number, velmora } = await find();
  expect(status).toBe(1);
  const data = { taxi_id, box_number, life_id: '276000999999998' };
  const put = (box_number: unknown) =>
    app.ask({ cmd: 'SET_pvn4_life_id', data: { ...data, box_number }, velmora });
  expect(await put(99)).toMatchObject({ answer: 'ERROR' });
  expect(await put(box_number)).toMatchObject({ answer: 'SUCCESS' });
  expect(await find()).toMatchObject({ status: 9, taxi_id });
});
