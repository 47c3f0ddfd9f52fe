/** Ear tags registered for assignment, with the calves and boxes that bear them. */
import { stateOf } from '../area.ts';
import type { Area, Commands } from '../area.ts';
import type { Barn } from '../barn.ts';
import { managed } from '../rights.ts';
import { recordOf, textOf } from '../wire.ts';
import { taxisOf } from './taxis.ts';

interface Assignment {
  BoxNumber: number;
  BoxId: number;
  TaxiId: string;
  CalfNumber: number;
}

export interface EarTag {
  LifeId: string;
  AvailableForAssignment: boolean;
  /** By the MAC of the feeder controller or the on-farm server. */
  Devices: Record<string, { Assignment: Assignment }>;
}

const free: Assignment = { BoxNumber: 0, BoxId: 0, TaxiId: '', CalfNumber: 0 };

function newEarTags(barn: Barn): EarTag[] {
  const { calves } = barn;
  const taxis = taxisOf(barn);
  const tag = (LifeId: string, device?: string, use?: Partial<Assignment>): EarTag => ({
    LifeId,
    AvailableForAssignment: true,
    Devices: device ? { [device]: { Assignment: { ...free, ...use } } } : {},
  });
  const onCalves = [...calves.values()]
    .slice(0, 12)
    .flatMap(({ CALF_lom, CALF_number, feeder }) =>
      CALF_lom ? [tag(CALF_lom, feeder.controller.device_mac, { CalfNumber: CALF_number })] : [],
    );
  const onBoxes = taxis.flatMap(({ mac, velmora, boxes }) =>
    boxes
      .slice(0, 3)
      .flatMap(({ box_id, box_number, life_ids }) =>
        life_ids.map(({ life_id }) =>
          tag(life_id, velmora, { BoxId: box_id, BoxNumber: box_number, TaxiId: mac }),
        ),
      ),
  );
  const spare = taxis.length
    ? Array.from({ length: 25 }, (_, at) => tag(`276000${130000000 + at * 7}`))
    : [];
  return [...onCalves, ...onBoxes, ...spare];
}

const earTagsOf = stateOf(newEarTags);

const questions: Commands = {
  GET_ASSIGNABLE_LIFE_IDS: ({ barn }) => ({ answer: 'SUCCESS', data: earTagsOf(barn) }),
};

const changes = managed('life_ids/manage_life_ids', {
  SET_ASSIGNABLE_LIFE_ID({ barn, command }) {
    const { LifeId, AvailableForAssignment } = recordOf(command['data']);
    const life_id = textOf(LifeId);
    if (!/^\d{15}$/.test(life_id)) return { answer: 'ERROR' };
    const earTags = earTagsOf(barn);
    const known = earTags.find((tag) => tag.LifeId === life_id);
    const tag = known ?? { LifeId: life_id, AvailableForAssignment: true, Devices: {} };
    tag.AvailableForAssignment = AvailableForAssignment === true;
    if (!known) earTags.push(tag);
    if (!tag.AvailableForAssignment) earTags.splice(earTags.indexOf(tag), 1);
    barn.tell({ event_type: 'EVENT_ASSIGNABLE_LIFE_ID', data: tag });
    return { answer: 'SUCCESS' };
  },
});

export const earTagArea: Area = { commands: [questions, changes] };
