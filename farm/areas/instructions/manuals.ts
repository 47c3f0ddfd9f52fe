/** The work instructions of the farm, and one that the maker of its machines has written. */
import { icon, picture, text, warning } from './writing.ts';
import type { Manual } from './writing.ts';

const onward = { type: 'CONTINUE' } as const;

const mixing: Manual = {
  title: 'Mix the milk',
  description: 'Milk replacer for the calves in hutches, morning and evening.\nTakes 20 minutes.',
  cover: 'bucket',
  product: '_PVN',
  tags: ['Milk', 'Every day'],
  age: 12,
  why: [
    text(
      'Calves that get the same milk at the same temperature every day grow better and are ill less often.',
    ),
  ],
  groups: [
    {
      title: 'Get ready',
      steps: [
        { title: 'Wash your hands' },
        {
          title: 'Weigh the powder',
          shows: [
            picture('scale'),
            text('150 g for each litre of water. Do not measure it by the scoop.'),
          ],
        },
      ],
    },
    {
      title: 'Mix',
      steps: [
        {
          title: 'Fill in the water',
          shows: [
            picture('thermometer'),
            text('Half of the water, at 50 °C.'),
            warning(
              'Hot water scalds. Keep the lid closed while it runs in.',
              icon('highTemperature', 'red'),
            ),
          ],
        },
        {
          title: 'Stir in the powder',
          shows: [
            text('Stir for three minutes, then add the rest of the water.'),
            warning(
              'Lumps settle at the bottom, and the last calves get too much.',
              icon('exclamation'),
            ),
          ],
        },
        {
          title: 'Is the milk between 40 and 42 °C?',
          required: true,
          answers: [
            { text: 'Yes', look: 'success', way: onward },
            {
              text: 'No, begin again',
              look: 'danger',
              way: { type: 'REPEAT', from: 'Fill in the water' },
            },
          ],
        },
      ],
    },
    {
      title: 'Hand it out',
      steps: [
        {
          title: 'Fill the buckets',
          shows: [picture('bucket'), text('The youngest calves first, three litres each.')],
        },
        {
          title: 'Is there enough for all calves?',
          answers: [
            { text: 'Yes', look: 'primary', way: onward },
            {
              text: 'No, mix some more',
              look: 'primary',
              way: { type: 'APPEND', from: 'Weigh the powder', to: 'Stir in the powder' },
            },
          ],
        },
      ],
    },
  ],
  end: { title: 'Done', shows: [text('Rinse the whisk and hang it up to dry.')] },
};

const diarrhoea: Manual = {
  title: 'A calf has diarrhoea',
  description: 'What to do in the first hour, and when to call the vet.',
  cover: 'calf',
  product: '',
  tags: ['Health'],
  age: 40,
  why: [
    text(
      'A calf with diarrhoea loses up to six litres of water a day. It dies of thirst, not of the germs.',
    ),
  ],
  groups: [
    {
      title: 'Look at the calf',
      steps: [
        {
          title: 'Put on gloves',
          shows: [
            warning(
              'Some of these germs make people ill too. Wash your hands afterwards.',
              icon('virus', 'red'),
            ),
          ],
        },
        {
          title: 'Take its temperature',
          shows: [
            picture('thermometer'),
            text('38.5 to 39.5 °C is normal.'),
            icon('temperature', 'green'),
          ],
        },
        {
          title: 'Does it stand up and drink?',
          required: true,
          answers: [
            { text: 'Yes', look: 'success', way: { type: 'EXCLUDE', to: 'It is an emergency' } },
            { text: 'No', look: 'danger', way: onward },
          ],
        },
      ],
    },
    {
      title: 'It is an emergency',
      steps: [
        {
          title: 'Call the vet',
          shows: [
            text(
              'The number hangs beside the milk kitchen door. Say how old the calf is, and its temperature.',
            ),
            warning(
              'Never pour anything into a calf that cannot swallow.',
              icon('exclamationCircle', 'red'),
            ),
          ],
        },
        { title: 'Keep it warm', shows: [text('Dry straw, a calf jacket, and the heat lamp.')] },
      ],
    },
    {
      title: 'Give it water and salts',
      steps: [
        {
          title: 'Mix the drink',
          shows: [
            picture('bottle'),
            text('One sachet in two litres of water at 39 °C, between two milk meals.'),
          ],
        },
        {
          title: 'Go on with the milk',
          shows: [
            warning(
              'Do not mix the salts into the milk: it would not curdle.',
              icon('exclamation', 'yellow'),
            ),
          ],
        },
        {
          title: 'Does it share its pen?',
          answers: [
            { text: 'Yes', look: 'primary', way: onward },
            { text: 'No', look: 'primary', way: { type: 'EXCLUDE', to: 'Move it to a hutch' } },
          ],
        },
        { title: 'Move it to a hutch', shows: [text('Feed it last from now on.')] },
        {
          title: 'Write it down',
          shows: [text('Enter a note at the calf: when it began, and what you gave it.')],
        },
      ],
    },
  ],
  end: { title: 'Look again in four hours' },
};

const feeder: Manual = {
  title: 'Clean the feeder',
  description: 'Once a week, after the morning meal.',
  cover: 'feeder',
  product: '_DV',
  tags: ['Cleaning', 'Every week'],
  age: 90,
  why: [text('Milk that dries in the mixer feeds germs, not calves.')],
  groups: [
    {
      title: 'Mixer',
      steps: [
        {
          title: 'Switch it to maintenance',
          shows: [
            warning(
              'The mixer starts by itself. Never reach in while it is on.',
              icon('boneBreak', 'red'),
            ),
          ],
        },
        { title: 'Take out the mixer bowl', shows: [picture('feeder')] },
        { title: 'Brush it with cleaner', shows: [text('Alkaline on weekdays, acid on Sundays.')] },
      ],
    },
    {
      title: 'Hoses and teats',
      steps: [
        { title: 'Rinse the hoses', shows: [text('Until the water is clear.')] },
        {
          title: 'Change worn teats',
          shows: [text('A hole wider than 4 mm lets the calf drink too fast.')],
        },
      ],
    },
  ],
  end: {
    title: 'Switch it on again',
    shows: [text('Wait until the display shows no alarm.'), icon('check', 'green')],
  },
};

const dehorning: Manual = {
  title: 'Dehorn a calf',
  description: 'For two people. Only calves younger than six weeks.',
  cover: 'calf',
  product: '',
  tags: ['Health'],
  age: 200,
  why: [text('Done early and with pain relief, a calf drinks again the same evening.')],
  groups: [
    {
      title: 'Numb the pain',
      steps: [
        {
          title: 'Sedate the calf',
          shows: [
            warning(
              'Only with what the vet has left for this calf, and in his dose.',
              icon('exclamationCircle', 'red'),
            ),
          ],
        },
        {
          title: 'Wait ten minutes',
          shows: [text('It must not flinch when you prick the skin beside the horn bud.')],
        },
      ],
    },
    {
      title: 'Burn the buds',
      steps: [
        {
          title: 'Heat the iron',
          shows: [
            picture('iron'),
            text('Until it glows cherry red.'),
            warning('600 °C. Put it down only on its stand, away from straw.', icon('heat', 'red')),
          ],
        },
        {
          title: 'Press and turn',
          shows: [
            text('Ten seconds each, until a copper ring shows.'),
            warning('Longer harms the skull.', picture('iron')),
          ],
        },
        { title: 'Cool it', shows: [text('With the blue spray.'), icon('snowflake')] },
      ],
    },
  ],
  end: { title: 'Pain relief for three days', shows: [text('Enter it in the list of medicines.')] },
};

const colostrum: Manual = {
  title: 'First milk for a newborn',
  description: 'Within two hours after birth, also at night.',
  cover: 'bottle',
  product: '',
  tags: ['Milk', 'Birth'],
  age: 5,
  why: [
    text(
      'A calf is born without any protection. It takes it from the first milk, and only on its first day.',
    ),
  ],
  groups: [
    {
      title: 'Milk the cow',
      steps: [
        {
          title: 'Test the first milk',
          shows: [text('22 % Brix or more is good. Otherwise thaw some from the freezer.')],
        },
        {
          title: 'Warm it to 39 °C',
          shows: [picture('thermometer'), warning('Above 50 °C it loses its protection.')],
        },
      ],
    },
    {
      title: 'Feed the calf',
      steps: [
        {
          title: 'Three to four litres',
          shows: [picture('bottle'), text('From the teat bottle, with its head up.')],
        },
      ],
    },
  ],
  end: { title: { label: 'disinfect_navel' }, shows: [text('Dip it once, whole.')] },
};

const weighing: Manual = {
  title: 'Weigh the calves',
  description: 'At birth, at weaning, and whenever a group changes.',
  cover: 'scale',
  product: '_PJ',
  tags: ['Every month'],
  age: 61,
  why: [text('The weight tells earlier than the eye that a calf falls behind.')],
  groups: [
    {
      title: 'Scale',
      steps: [
        { title: 'Sweep the platform', shows: [picture('scale')] },
        { title: 'Set it to zero' },
        {
          title: 'Lead the calf on',
          shows: [text('Let go of the halter, and wait until the number stands.')],
        },
      ],
    },
  ],
  end: { title: 'Sweep it again' },
};

const taxiCleaning: Manual = {
  title: { label: '{{Pelvano}}: {{reinigen}}' },
  description: 'The daily cleaning of the milk taxi, as its maker recommends it.',
  cover: 'taxi',
  product: '_PVN',
  tags: ['Cleaning', 'Every day'],
  age: 400,
  byMaker: true,
  why: [text('Germs in the tank double every twenty minutes.')],
  groups: [
    {
      title: { label: 'reinigen' },
      steps: [
        {
          title: 'Rinse the tank',
          shows: [picture('taxi'), text('With 20 litres of lukewarm water.')],
        },
        {
          title: 'Start the programme',
          shows: [
            warning(
              'The cleaner burns skin and eyes. Wear gloves and glasses.',
              icon('exclamationTriangle', 'red'),
            ),
          ],
        },
        {
          title: 'Is the tank clean?',
          required: true,
          answers: [
            { text: 'Yes', look: 'success', way: onward },
            { text: 'No', look: 'danger', way: { type: 'REPEAT', from: 'Rinse the tank' } },
          ],
        },
      ],
    },
  ],
  end: {
    title: 'Leave the lid open',
    shows: [text('So that the tank dries until the next meal.')],
  },
};

/** Nobody needs it any more; the server keeps it. */
const oldBarn: Manual = {
  title: 'Feed the old barn',
  description: 'With buckets, until the feeder came.',
  product: '',
  tags: ['Milk'],
  age: 700,
  state: 'deleted',
  why: [],
  groups: [{ title: 'Buckets', steps: [{ title: 'Six litres each' }] }],
  end: { title: 'Done' },
};

export const manuals = [
  ...[mixing, diarrhoea, feeder, dehorning, colostrum, weighing, taxiCleaning, oldBarn],
];
