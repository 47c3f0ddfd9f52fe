import { expect, test } from 'vitest';
import { logIn } from '../../../../../farm/test-app';
import { recordOf } from '../../../core/values';
import { openScreen } from '../../../testing/open-screen';
import { SettingsDateTimeComponent } from './settings-date-time.component';

async function openClock(environment: 'VELMORA.LOCAL' | 'VELMORA.NET' = 'VELMORA.LOCAL') {
  const surroundings = { user: 'farmer', environment };
  const screen = await openScreen(SettingsDateTimeComponent, {}, surroundings);
  const { element, farm, services, settle, text } = screen;
  await settle(() => text().includes('Use NTP'));
  return {
    ...screen,
    choose: async (button: string, result: object) => {
      // The button reads the present choice, too.
      const label = [...element.querySelectorAll('.label')].find(
        (one) => one.textContent === button,
      );
      label?.parentElement?.querySelector('button')?.click();
      await settle();
      const [dialog] = services.config.open_modals();
      if (dialog) services.config.closeModal(result, dialog);
      await settle();
    },
    /** What the server shows now, as a wall clock. */
    reading: () => {
      const sent = farm.heard().findLast(({ cmd }) => cmd === 'SET_DATE_TIME_SETTINGS');
      return sent?.['data'] as Record<string, Record<string, unknown>> | undefined;
    },
  };
}

test('another zone is saved with the time on show, and with what else the server has told', async () => {
  const { choose, reading, settle, tap, text } = await openClock();
  await choose('Time zone', { selected_value: 'America/Chicago' });
  expect(text()).toContain('America/Chicago');
  // Time passes before it is saved.
  await new Promise((resolve) => setTimeout(resolve, 1100));
  await settle();
  const shown = /\d\d:\d\d:\d\d/.exec(text())?.[0] ?? '';
  await tap('Save');
  await settle(() => text().includes('Saved'));
  const { datetime, timezone, v_ntp } = reading() ?? {};
  expect(timezone).toEqual({ timezone: 'America/Chicago', source: 'user' });
  expect(v_ntp).toEqual({ value: 1, pool: 'pool.example' });
  const secondsOf = (time: string) => Date.parse(`2027-01-01T${time}Z`) / 1000;
  const sent = String(datetime?.['datetime']).split(' ')[1] ?? '';
  expect(Math.abs(secondsOf(sent) - secondsOf(shown))).toBeLessThanOrEqual(1);
});

test('without a time server the time is picked, and goes on from there', async () => {
  const { choose, find, reading, settle, tap, text } = await openClock();
  find('input[type=checkbox]').click();
  await settle(() => !text().includes('Date0'));
  await choose('Time', { time_hour: '23', time_minute: '59' });
  await settle(() => text().includes('23:59:0'));
  await tap('Save');
  await settle(() => text().includes('Saved'));
  expect(reading()?.['datetime']?.['datetime']).toMatch(/ 23:59:0\d$/);
});

test('a clock that a time server has set is on show, however late the answer', async () => {
  const { choose, farm, find, settle, tap, text } = await openClock();
  const shown = () => Number(/(\d\d):\d\d:\d\d/.exec(text())?.[1]);
  const right = shown();
  find('input[type=checkbox]').click();
  await settle(() => text().includes('Not saved yet'));
  await choose('Time', {
    time_hour: String((right + 12) % 24).padStart(2, '0'),
    time_minute: '30',
  });
  await tap('Save');
  await settle(() => text().includes('Saved'));
  find('input[type=checkbox]').click();
  farm.disturbance.mishaps = [{ cmd: 'SET_DATE_TIME_SETTINGS', delay: 300 }];
  await tap('Save');
  await settle(() => text().includes('Saved'));
  await settle(() => shown() === right);
});

test('through the cloud only the clock of the server that has answered is followed', async () => {
  const { farm, settle, text } = await openClock('VELMORA.NET');
  const [own, other] = Object.keys(farm.home.devices);
  const tell = (velmora: string | undefined, timezone: string) => {
    const data = { datetime: { datetime: '2027-01-01 10:00:00' }, timezone: { timezone } };
    farm.home.tell({ cmd: 'EVENT_DATE_TIME_SETTINGS', velmora, data });
  };
  tell(own, 'Europe/Dublin');
  tell(other, 'Pacific/Auckland');
  farm.advance(0);
  await settle(() => text().includes('Europe/Dublin'));
  expect(text()).not.toContain('Pacific/Auckland');
});

test('whoever goes back to the time server gives up the time that he has picked', async () => {
  const { choose, find, settle, text } = await openClock();
  find('input[type=checkbox]').click();
  await settle(() => text().includes('Not saved yet'));
  await choose('Time', { time_hour: '03', time_minute: '33' });
  // At once, not with the next second.
  expect(text()).toContain('03:33:00');
  find('input[type=checkbox]').click();
  await settle(() => !text().includes('03:33'));
  expect(text()).not.toContain('Not saved yet');
});

test('a clock that cannot be read is not set to the time of the device', async () => {
  const { choose, farm, reading, settle, tap, text } = await openClock();
  const data = { datetime: { datetime: '' }, timezone: { timezone: 'UTC' }, v_ntp: { value: 1 } };
  farm.home.tell({ cmd: 'EVENT_DATE_TIME_SETTINGS', data }, 'local');
  farm.advance(0);
  await settle(() => !/\d\d:\d\d:\d\d/.test(text()));
  await choose('Time zone', { selected_value: 'Europe/Dublin' });
  await tap('Save');
  await settle(() => reading() !== undefined);
  expect(reading()?.['datetime']).toEqual({ datetime: '' });
});

test.each(['VELMORA.LOCAL', 'VELMORA.NET'] as const)(
  'in %s one reads which of the servers it is whose clock is set',
  async (environment) => {
    const { farm, find, settle } = await openClock(environment);
    const [own] = Object.values(farm.home.devices);
    await settle(() => find('section h2').textContent === own?.device_name);
  },
);

test('whoever sets the clock at the same moment as somebody else reads what he has overwritten', async () => {
  const { farm, find, services, settle, tap, text } = await openClock();
  find('input[type=checkbox]').click();
  await settle(() => text().includes('Not saved yet'));
  const cmd = 'SET_DATE_TIME_SETTINGS';
  farm.disturbance.mishaps = [{ cmd, nth: 1, after: cmd }];
  await tap('Save');
  const heard = () => farm.heard().filter((command) => command['cmd'] === cmd);
  await settle(() => heard().length === 1);
  const { timezone, ...known } = recordOf(heard()[0]?.['data']);
  const data = {
    ...known,
    timezone: { ...recordOf(timezone), timezone: 'America/Chicago' },
    v_ntp: { value: 1, pool: 'pool.example' },
  };
  await (await logIn(farm)).ask({ cmd, data });
  const news = services.config.open_modals;
  await settle(() => news().length > 0);
  expect(news()).toMatchObject([{ content: 'overwritten_at_once' }]);
  expect(JSON.stringify(news())).toContain('America/Chicago');
  // No clock is set twice.
  expect(heard()).toHaveLength(2);
});
