import { expect, test } from 'vitest';
import { openScreen } from '../../../testing/open-screen';
import { PvnTaxiViewComponent } from './pvn-taxi-view.component';
import { wifiLevel } from './wifi-state.component';

async function openTaxi() {
  const screen = await openScreen(PvnTaxiViewComponent, {}, { user: 'farmer' });
  const { element, farm, services, settle } = screen;
  farm.disturbance.still = true;
  const [taxi] = services.devicesService.getPvn4Devices();
  if (!taxi) throw new Error('The farm has no taxi.');
  const { device_mac: taxi_id, velmora } = taxi;
  const tell = (cmd: string, data: object) =>
    farm.say(JSON.stringify({ cmd, velmora, pvn4_taxi_id: taxi_id, data }));
  await settle(() => element.querySelector('.reading') !== null);
  return {
    ...screen,
    taxi,
    tell,
    works: (type: string | null) =>
      tell('EVENT_pvn4_process', { taxi_id, process: type && { type, process_id: 1, start: 60 } }),
    /** What each layer over the taxi shows. */
    layers: () =>
      [...element.querySelectorAll<HTMLImageElement>('.picture img')]
        .map(({ alt }) => alt)
        .filter(Boolean)
        .join(),
  };
}

const everything = { output: '0x2027', input: '0x01' };

test.each([
  ['Pasteurisieren', everything, 'Heating,Cooling,Warm water,Power supply connected'],
  ['Heizen', everything, 'Heating,Warm water,Power supply connected'],
  ['Kuehlen', { output: '0x2027', input: '0x00' }, 'Cooling'],
  ['Reinigen', everything, 'Power supply connected'],
  [null, everything, 'Power supply connected'],
])('a taxi at work (%s) shows what is switched on for it', async (type, report, shown) => {
  const { layers, settle, tell, works } = await openTaxi();
  works(type);
  tell('EVENT_pvn4_swget', report);
  await settle(() => layers() === shown);
});

test('the milk stands as high in the tank as its part of a full one', async () => {
  const { element, settle, tell, text } = await openTaxi();
  const isFilled = async (pressure: number, height: string | undefined) => {
    tell('EVENT_pvn4_swget', { output: '0x0', pressure, pot_c: '38.7' });
    await settle(() => element.querySelector<HTMLElement>('.milk')?.style.height === height);
  };
  await isFilled(125, '22.95%');
  expect(text()).toContain('125 kg');
  expect(text()).toContain('38.7 °C');
  await isFilled(300, '45.9%');
  await isFilled(0, undefined);
});

test('a silent taxi says since when, in place of its picture', async () => {
  const { element, farm, settle, taxi, text } = await openTaxi();
  farm.disturbance.off = [taxi.device_mac];
  farm.advance(1);
  await settle(() => text().includes('switched off. Last data exchange: '));
  expect(element.querySelector('.picture')).toBeNull();
});

test('a taxi is heard in four steps', () => {
  expect([undefined, 14, 15, 34, 35, 59, 60].map(wifiLevel)).toEqual([0, 0, 1, 1, 2, 2, 3]);
});
