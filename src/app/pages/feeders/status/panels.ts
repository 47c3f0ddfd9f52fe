/** Which panels a feeder gets follows from its versions. The rules do not exclude each other. */
import type { Feeder } from '../../../core/store/device-records';
import { isVersion, noLimit } from '../../../core/store/device-versions';

export interface VersionVariantRule<Panel extends string> {
  panel: Panel;
  fits: (feeder: Feeder) => boolean;
}

const api = ({ api_version }: Feeder, from: number, to: number) => isVersion(api_version, from, to);
const packet = ({ packet_version }: Feeder, from: number, to: number) =>
  isVersion(packet_version, from, to);
const isNewest = (feeder: Feeder) => packet(feeder, 1_006_000, noLimit);

export type AmountPanel = 'status-amount-116' | 'status-amount-110' | 'status-amount';

const amountRules: readonly VersionVariantRule<AmountPanel>[] = [
  { panel: 'status-amount-116', fits: isNewest },
  {
    panel: 'status-amount-110',
    fits: (feeder) => (feeder.vorda_api ? api : packet)(feeder, 1_001_000, 1_005_999),
  },
  { panel: 'status-amount', fits: (feeder) => api(feeder, 0, 1_000_999) },
];

export type BehaviourPanel = 'status-behaviour-116' | 'status-behaviour-110' | 'status-behaviour';

const behaviourRules: readonly VersionVariantRule<BehaviourPanel>[] = [
  {
    panel: 'status-behaviour',
    fits: (feeder) => api(feeder, 0, 1_000_999) && !isNewest(feeder),
  },
  {
    panel: 'status-behaviour-110',
    fits: (feeder) => api(feeder, 1_001_000, noLimit) && !isNewest(feeder),
  },
  { panel: 'status-behaviour-116', fits: isNewest },
];

/** A feeder whose controller has not told its version gets none. */
const panelsOf =
  <Panel extends string>(rules: readonly VersionVariantRule<Panel>[]) =>
  (feeder: Feeder): Panel[] =>
    feeder.api_version ? rules.filter(({ fits }) => fits(feeder)).map(({ panel }) => panel) : [];

export const amountPanels = panelsOf(amountRules);
export const behaviourPanels = panelsOf(behaviourRules);
