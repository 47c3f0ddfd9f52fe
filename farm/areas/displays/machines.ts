/** What feeders and scales show on their terminals, and where their keys lead. */
import type { Barn } from '../../barn.ts';
import { dayOf, weightOn } from '../../drinking.ts';
import type { Calf } from '../../herd.ts';
import type { Device } from '../machines/devices.ts';
import type { Line } from './screen.ts';
import type { Machine, Page } from './terminal.ts';

/** Other languages than German have the English words. */
const german: Readonly<Record<string, string>> = {
  'A key is stuck': 'Eine Taste klemmt',
  'Ask your dealer': 'Händler fragen',
  Back: 'Zurück',
  Boiler: 'Boiler',
  Calf: 'Kalb',
  Calves: 'Kälber',
  'Ear tag': 'Ohrmarke',
  Empty: 'Leer',
  Lists: 'Listen',
  Milk: 'Milch',
  Mixer: 'Mixer',
  Next: 'Weiter',
  'Pen 1': 'Bucht 1',
  'Pen 2': 'Bucht 2',
  Powder: 'Pulver',
  Rinse: 'Spülen',
  Save: 'Speichern',
  Service: 'Service',
  Stop: 'Stopp',
  'Train calf': 'Anlernen',
  Version: 'Version',
  Zero: 'Null',
  stable: 'ruhig',
};

const decimal = (value: number) => value.toFixed(1);

/** A value that wanders slowly around its middle. */
const around = (middle: number, by: number, now: number) =>
  decimal(middle + by * Math.sin(now / 40) * Math.cos(now / 170));

/** What both kinds of machine have. */
function common(barn: Barn, language: string): Pick<Machine, 'now' | 'time' | 'say'> {
  const two = (value: number) => String(Math.floor(value)).padStart(2, '0');
  return {
    now: barn.now,
    time: () => `${two(barn.clock.seconds / 3600)}:${two((barn.clock.seconds / 60) % 60)}`,
    say: (word) => (language === 'de' ? german[word] : undefined) ?? word,
  };
}

const service = ({ version }: Device, say: Machine['say']): Page => ({
  title: 'Service',
  shows: () => [
    [say('Version'), 18],
    [(version.match(/\d{3}/g) ?? []).map(Number).join('.'), 30],
  ],
});

function feeder(barn: Barn, device: Device, language: string): Machine {
  const both = common(barn, language);
  const { say, now } = both;
  const calves = () =>
    [...barn.calves.values()].filter(({ feeder }) => feeder.controller === device);
  const row = ({ CALF_number, born }: Calf) =>
    `${say('Calf')} ${CALF_number}  ${barn.clock.day - born} d`;
  const inPen = (pen: number): Page => ({
    title: `Pen ${pen}`,
    rows: () =>
      calves()
        .filter((calf) => calf.pen === pen)
        .map(row),
  });

  /** The calf that drinks just now, and how much it has had. */
  function drinking(): Line[] {
    const { day, seconds } = barn.clock;
    for (const calf of calves()) {
      const visit = dayOf(calf, day).visits.find(
        ({ start, end }) => start <= seconds && seconds < end,
      );
      if (!visit?.consumed) continue;
      const share = (seconds - visit.start) / (visit.end - visit.start);
      const [had, offered] = [share * visit.consumed, visit.offered].map((ml) =>
        decimal(ml / 1000),
      );
      return [[`${say('Calf')} ${calf.CALF_number}`, 20], share, [`${had} / ${offered} l`, 20]];
    }
    return [];
  }

  return {
    ...both,
    name: device.device_name,
    color: 'green',
    home: {
      title: '',
      keys: 'calves milk powder rinse service pen1 pen2 - train stop',
      shows: () => [
        [say('Boiler'), 18],
        [`${around(64.8, 0.9, now())}°`, 44],
        [say('Mixer'), 18],
        [`${around(41.5, 0.4, now() + 60)}°`, 44],
        ...drinking(),
      ],
    },
    pages: {
      calves: { title: 'Calves', rows: () => calves().map(row) },
      milk: { title: 'Milk', asks: 'ml' },
      powder: { title: 'Powder', asks: 'g' },
      rinse: { title: 'Rinse', works: 8 },
      service: service(device, say),
      pen1: inPen(1),
      pen2: inPen(2),
      train: { title: 'Train calf', asks: '' },
      stop: { title: 'Stop', shows: () => [[say('Stop'), 44]] },
    },
  };
}

function scale(barn: Barn, device: Device, language: string): Machine {
  const both = common(barn, language);
  const { say, now } = both;
  const calves = () =>
    [...barn.calves.values()].filter(({ feeder }) => feeder.address['velmora'] === device.velmora);

  /** Every minute another calf stands on the scale for 40 seconds, and is restless at first. */
  function onScale(): Line[] {
    const [minute, second] = [Math.floor(now() / 60), now() % 60];
    const calf = second < 40 ? calves()[minute % calves().length] : undefined;
    const empty: Line[] = [
      ['0.0 kg', 56],
      [say('Empty'), 18],
    ];
    if (!calf) return empty;
    const sway = second < 6 ? (6 - second) * Math.sin(second * 2) : 0;
    const weight = decimal(weightOn(calf, barn.clock.day - calf.born) + sway);
    return [
      [`${weight} kg`, 56],
      [sway ? '' : `= ${say('stable')}`, 18],
      [calf.CALF_lom ?? '', 18],
    ];
  }

  return {
    ...both,
    name: device.device_name,
    color: 'blue',
    home: { title: '', keys: 'zero - - lists service tag - - - save', shows: onScale },
    pages: {
      zero: { title: 'Zero', works: 3 },
      lists: {
        title: 'Lists',
        rows: () => calves().flatMap(({ CALF_lom }) => CALF_lom ?? []),
      },
      service: service(device, say),
      tag: { title: 'Ear tag', asks: '' },
      save: { title: 'Save', works: 2 },
    },
  };
}

/** Feeder controllers and scales have a terminal that others may see. */
export const machineOf = (barn: Barn, device: Device, language = 'en'): Machine =>
  (device.type === 'PJ' ? scale : feeder)(barn, device, language);
