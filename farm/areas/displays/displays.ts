/** The displays of feeder controllers and scales: who may see one gets the tokens for the relay. */
import { stateOf } from '../../area.ts';
import type { Area, Commands } from '../../area.ts';
import { mayOpen } from '../../rights.ts';
import type { Managed } from '../../rights.ts';
import { machinesIn } from '../machines/devices.ts';
import { machineOf } from './machines.ts';
import { Terminal } from './terminal.ts';

/** By the MAC of the machine, from the first time that somebody looks at it. */
const terminals = stateOf(() => new Map<string, Terminal>());

const rights: Readonly<Record<string, Managed>> = {
  API: 'feeder/feeder_remote_access',
  PJ: 'pj/pj_remote_access',
};

const commands: Commands = {
  REQUEST_VNC_TOKEN({ barn, command, user, connection }) {
    const device = machinesIn(barn).find(({ device_mac }) => device_mac === command['device_mac']);
    const right = device && rights[device.type];
    const maySee = right && mayOpen(user.user_access, right) && device.state === 'ONLINE';
    if (!maySee) return { message: 'ERROR' };
    const known = terminals(barn);
    const terminal = known.get(device.device_mac) ?? new Terminal(machineOf(barn, device));
    known.set(device.device_mac, terminal);
    return { message: 'SUCCESS', data: connection.farm.displays.grant(terminal, device) };
  },
};

export const displayArea: Area = { commands: [commands], tick: ({ displays }) => displays.tick() };
