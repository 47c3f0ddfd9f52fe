import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { CanDeactiveService } from '../../../core/editing/can-deactive-service';
import { viewOf } from '../../../shell/loading-screen/views';
import { openScreen, type Surroundings } from '../../../testing/open-screen';
import { LanSettingsComponent } from './lan-settings.component';

async function openNetwork(surroundings: Surroundings = {}) {
  const screen = await openScreen(LanSettingsComponent, {}, { user: 'farmer', ...surroundings });
  const { element, farm, settle } = screen;
  const adapters = () => [...element.querySelectorAll('app-lan-adapter')];
  await settle(() => adapters().length > 0);
  const save = (adapter: number) =>
    adapters()[adapter]?.querySelector<HTMLButtonElement>('app-save button');
  return {
    ...screen,
    adapters,
    save,
    switchDhcp: async (adapter: number) => {
      adapters()[adapter]?.querySelector<HTMLElement>('input[type=checkbox]')?.click();
      await settle();
    },
    enter: async (adapter: number, label: string, text: string) => {
      const fields = [...(adapters()[adapter]?.querySelectorAll('input') ?? [])];
      const field = fields.find(({ labels }) =>
        labels?.[0]?.textContent.trim().endsWith(`, ${label}`),
      );
      if (!field) throw new Error(`No field ${label}`);
      field.focus();
      field.value = text;
      field.dispatchEvent(new Event('input'));
      field.blur();
      await settle();
    },
    sent: () => farm.heard().findLast(({ cmd }) => cmd === 'SET_NETWORK_SETTINGS'),
  };
}

test('an adapter is saved with all settings, and the other one keeps what is entered there', async () => {
  const { adapters, enter, save, sent, settle, switchDhcp } = await openNetwork();
  await enter(1, 'Gateway', '10.0.4');
  await settle(() => save(0)?.disabled === true);
  expect(adapters()[0]?.textContent).toContain('LAN settings 2, Gateway: Please enter');
  // Out of sight it holds up nothing.
  await switchDhcp(1);
  await settle(() => save(0)?.disabled === false && save(1)?.disabled === false);
  await switchDhcp(1);
  await switchDhcp(0);
  await enter(1, 'Gateway', '10.0.4.254');
  await settle(() => save(1)?.disabled === false);
  save(1)?.click();
  await settle(() => adapters()[1]?.textContent.includes('Saved') === true);
  expect(sent()).toMatchObject({
    data: {
      save_velmora_network_settings_mode: 'v_eth1',
      v_eth0_mode: 'dhcp',
      v_eth1_mode: 'static',
      v_eth1_gateway: '10.0.4.254',
      v_wlan0_ssid: 'Farmhouse',
    },
  });
  expect(adapters()[0]?.textContent).toContain('Not saved yet');
  // What was saved is no news for half an address.
  await enter(1, 'Gateway', '10.0');
  expect(adapters()[1]?.textContent).not.toContain('Saved');
});

test('an address that is not on show any more stays as the server has it', async () => {
  const { adapters, enter, save, sent, settle, switchDhcp } = await openNetwork();
  await enter(1, 'Gateway', '10.0.4');
  await switchDhcp(1);
  save(1)?.click();
  await settle(() => adapters()[1]?.textContent.includes('Saved') === true);
  expect(sent()).toMatchObject({ data: { v_eth1_mode: 'dhcp', v_eth1_gateway: '10.0.4.1' } });
});

test('a server that refuses an address says so, and the entry stays', async () => {
  const { adapters, enter, farm, save, settle } = await openNetwork();
  farm.disturbance.mishaps = [{ cmd: 'SET_NETWORK_SETTINGS', refuse: true }];
  await enter(1, 'IP address', '10.0.4.30');
  save(1)?.click();
  await settle(() => adapters()[1]?.textContent.includes('Not saved') === true);
  expect(adapters()[1]?.querySelector('input[type=text]')).toMatchObject({ value: '10.0.4.30' });
});

test('a server that moves away before it answers leaves its new address behind', async () => {
  const { enter, farm, save, services, settle, switchDhcp, text } = await openNetwork();
  await switchDhcp(0);
  await enter(0, 'IP address', '192.168.10.77');
  farm.disturbance.drop = ['SET_NETWORK_SETTINGS'];
  save(0)?.click();
  await settle(() => text().includes('moves to 192.168.10.77'));
  expect(viewOf(services.config.loadingscreen().state)).toBeUndefined();
});

test('an adapter without an address of its own cannot do without the network', async () => {
  const { adapters, enter, farm, save, settle, switchDhcp } = await openNetwork();
  const settings = { v_eth0_mode: 'dhcp', v_eth0_ip: '', v_eth0_netmask: '255.255.255.0' };
  const [velmora] = Object.keys(farm.home.devices);
  farm.home.tell({ cmd: 'EVENT_NETWORK_SETTINGS', velmora, data: settings });
  farm.advance(0);
  await switchDhcp(0);
  await settle(() => adapters()[0]?.textContent.includes('IP address: Please enter') === true);
  expect(save(0)?.disabled).toBe(true);
  await enter(0, 'IP address', '192.168.10.77');
  await enter(0, 'Gateway', '192.168.10.1');
  await settle(() => save(0)?.disabled === false);
});

test('the address goes to the server that was chosen', async () => {
  const { adapters, enter, farm, save, sent, settle, switchDhcp, tap } = await openNetwork();
  await tap('Old barn');
  await settle(() => adapters().length === 1);
  // The other one tells of its adapters, and does not say who it is.
  const asked = () => farm.heard().filter(({ cmd }) => cmd === 'GET_NETWORK_STATE').length;
  const before = asked();
  farm.home.tell({ cmd: 'EVENT_NETWORK_STATE', data: { eth0: 1, eth1: 1 } }, 'local');
  farm.advance(0);
  await settle(() => asked() > before);
  expect(adapters()).toHaveLength(1);
  await switchDhcp(0);
  await enter(0, 'DNS', '9.9.9.9');
  save(0)?.click();
  await settle(() => sent() !== undefined);
  expect(sent()?.['velmora']).toBe(Object.keys(farm.home.devices)[1]);
});

test('through the cloud the present addresses are only shown', async () => {
  const { adapters, element, text } = await openNetwork({ environment: 'VELMORA.NET' });
  expect(text()).toContain("It can be changed in the farm's own network");
  expect(adapters()).toHaveLength(2);
  expect(element.querySelector('app-save')).toBeNull();
  const fields = [...element.querySelectorAll('input[type=text]:disabled')];
  expect(fields.map((field) => (field as HTMLInputElement).value)).toContain('192.168.10.20');
});

test('the servers move into the header of a phone that is turned on its side, and back', async () => {
  const { element, services, settle } = await openNetwork({ environment: 'VELMORA.NET' });
  const place = () => element.querySelector('app-machine-choice')?.closest('header, main')?.tagName;
  for (const [width, height, tag] of [
    [740, 360, 'HEADER'],
    [360, 740, 'MAIN'],
  ] as const) {
    services.config.setWindowSize(width, height);
    await settle(() => place() === tag);
  }
});

test('whoever leaves in the middle of a save reads how it stands, and later what came of it', async () => {
  const { enter, farm, fixture, save, services, settle } = await openNetwork();
  const { config } = services;
  farm.disturbance.mishaps = [{ cmd: 'SET_NETWORK_SETTINGS', delay: 500, refuse: true }];
  await enter(1, 'IP address', '10.0.4.30');
  save(1)?.click();
  await settle();
  const leave = TestBed.inject(CanDeactiveService).callbackPage();
  await settle(() => config.open_modals().length > 0);
  const [question] = config.open_modals();
  expect(question).toMatchObject({ content: 'save_on_its_way', ok_button: 'continue' });
  if (question) config.closeModal({}, question);
  expect(await leave).toBe(true);
  fixture.destroy();
  await vi.waitFor(() =>
    expect(config.open_modals()).toMatchObject([{ type: 'save_report', header: 'nothing_saved' }]),
  );
});
