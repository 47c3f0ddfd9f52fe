/** The order of the privacy notice. Its texts are labels whose keys begin with "dsgvo_". */
import { labelKey, type LabelKey } from '../../core/format/label-keys';

type Key = string | number;

/** A paragraph, a heading, a list, or one of the three places that name somebody. */
export type Block =
  | { kind: 'text' | 'heading' | 'strong'; key: LabelKey }
  | { kind: 'list'; keys: LabelKey[] }
  | { kind: 'maker' | 'officer' | 'hosting' };

const label = (key: Key) => labelKey(`dsgvo_${key}`);
const texts = (kind: 'text' | 'strong', keys: Key[]): Block[] =>
  keys.map((key) => ({ kind, key: label(key) }));
const head = (key: Key, ...keys: Key[]): Block[] => [
  { kind: 'heading', key: label(key) },
  ...texts('text', keys),
];
const text = (...keys: Key[]) => texts('text', keys);
const list = (...keys: Key[]): Block[] => [{ kind: 'list', keys: keys.map(label) }];

export const privacyNotice: readonly Block[] = [
  ...text(13),
  ...head(14, 15, 16, 17),
  { kind: 'maker' },
  ...head(21, 22),
  { kind: 'officer' },
  ...head(122, 123),
  ...list(124, 125, '125b', '125c'),
  ...text(126, 127),
  ...list(26, 27, 28, 29),
  ...text(132),
  ...list(133, 134, 135, 29),
  ...text('132b'),
  ...list('132c', '132d', '132e', '132f'),
  ...text('132g', '132h'),
  ...head(31, 138),
  ...list(33, 34, 35),
  ...text(36, 37, 139),
  ...list(39, 40, 41, 42, 43, 44, 45, 46, 47),
  ...text(48, 140),
  { kind: 'hosting' },
  ...text(55, 141, '142corr'),
  ...head(57, 58, 59, 60, 61, 62, 63),
  ...head(64, 65, 66, 67, 145, 69, 70, 71),
  ...list(146, 147),
  ...text(74, 148),
  ...head(149, 150),
  ...head(151, 152, 153),
  ...head(154, 155, 80, 81),
  ...head(156, 83),
  ...list(84, 85, 86, 87),
  ...head(157, 89),
  ...head(159, 91),
  ...list(92, 93, 94, 95, 96, 97, 98),
  ...head(164),
  ...texts('strong', [100, 101, 102]),
  ...head(165, 104),
  ...head(167, 106),
  ...head(168, 108, 109, 110),
  ...head(169, 112, '170_2024'),
];
