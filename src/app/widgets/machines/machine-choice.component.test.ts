import { Component } from '@angular/core';
import { expect, test } from 'vitest';
import { logIn } from '../../../../farm/test-app';
import { openScreen } from '../../testing/open-screen';
import { MachineChoiceComponent } from './machine-choice.component';
import { injectMachines } from './machine-choice';
import { feeders, taxis } from './machine-kinds';

@Component({
  selector: 'app-test-page',
  imports: [MachineChoiceComponent],
  template: `
    <app-machine-choice [of]="feeder" />
    <app-machine-choice [of]="taxi" />
  `,
})
class PageComponent {
  readonly feeder = injectMachines(feeders, { all: 'all_feeders' });
  readonly taxi = injectMachines(taxis, { fits: ({ device_name }) => device_name !== 'Taxi 1' });
  readonly own = injectMachines(taxis, { isOwn: true });
  readonly every = injectMachines(taxis, { isOwn: true, all: 'all_feeders', begins: 'all' });
}

async function openPage() {
  const screen = await openScreen(PageComponent, {}, { user: 'farmer' });
  const { feeder, taxi } = screen.fixture.componentInstance;
  return { ...screen, feeder, taxi };
}

test('other pages begin with the feeder that is chosen here, and it stays chosen when it falls silent', async () => {
  const { farm, feeder, services, settle, tap, text } = await openPage();
  const { devicesService } = services;
  expect(feeder.isAll()).toBe(true);
  await tap('3');
  expect(devicesService.getPreSelectedFeeder()).toBe(feeder.machine()?.feeder_mac);

  const { feeder_mac = '' } = feeder.machine() ?? {};
  farm.disturbance.off = [feeder_mac];
  farm.advance(1);
  await settle(() => text().includes('Feeder 3 is not connected.'));
  expect(feeder.machine()?.feeder_mac).toBe(feeder_mac);
  expect(feeder.connected()).toBeUndefined();
});

test('a new list of machines takes nobody back to the feeder that he has left', async () => {
  const { farm, feeder, services, settle, tap } = await openPage();
  await tap('3', 'All feeders');
  farm.disturbance.off = [services.devicesService.getFeedersAsArray()[0]?.feeder_mac ?? ''];
  farm.advance(1);
  await settle(() => feeder.entries().some(({ isOnline }) => !isOnline));
  expect(feeder.isAll()).toBe(true);
});

test('whoever has chosen a taxi that leaves the farm hears that another one is on show', async () => {
  const { farm, services, settle, taxi, text } = await openPage();
  const [first, second] = taxi.entries();
  await taxi.choose(second?.id ?? '');
  const other = await logIn(farm);
  const remove = async (pvn4_taxi_id = '') => {
    const { velmora } = services.devicesService.getDevice(pvn4_taxi_id) ?? {};
    await other.ask({ cmd: 'REMOVE_DEVICE', data: { type: 'PVN4', velmora, pvn4_taxi_id } });
  };
  await remove(second?.id);
  await settle(() => text().includes('No longer there: Taxi 2'));
  expect(taxi.chosen()?.id).toBe(first?.id);
  expect(taxi.isShown()).toBe(true);
});

test('an interruption makes no machine silent', async () => {
  const { farm, feeder, services, settle, tap, text } = await openPage();
  await tap('3');
  farm.disturbance.refuse = true;
  farm.hangUp();
  await settle(() => services.devicesService.getStatesAsOf() !== undefined);
  expect(feeder.connected()).toBeDefined();
  expect(text()).not.toContain('not connected');
});

test('a taxi that does not suit is named, and cannot be chosen', async () => {
  const { button, element, services, settle, taxi } = await openPage();
  expect(taxi.chosen()?.name).toBe('Taxi 1');
  expect(button('Taxi 1').disabled).toBe(true);
  const selects = element.querySelectorAll<HTMLElement>('app-select-button button');
  expect(selects[1]?.textContent).toContain('Taxi 1');
  selects[1]?.click();
  await settle();
  expect(services.config.open_modals()).toMatchObject([
    { content: { obj_array: [{ value: 'Taxi 2' }] } },
  ]);
});

test('whoever has not saved his entries is asked before another machine comes', async () => {
  const { feeder, services, settle, tap } = await openPage();
  let mayLeave = false;
  services.canDeactive.setChange(true, () => Promise.resolve(mayLeave));
  await tap('3');
  await settle();
  expect(feeder.isAll()).toBe(true);
  mayLeave = true;
  await tap('3');
  await settle(() => !feeder.isAll());
});

test('a choice of the page alone begins with the common one, and leaves that as it is', async () => {
  const { fixture, taxi } = await openPage();
  const { every, own } = fixture.componentInstance;
  expect([own.chosen()?.name, every.isAll()]).toEqual(['Taxi 1', true]);
  await own.choose(own.entries()[1]?.id ?? '');
  expect([own.chosen()?.name, taxi.chosen()?.name]).toEqual(['Taxi 2', 'Taxi 1']);
});
