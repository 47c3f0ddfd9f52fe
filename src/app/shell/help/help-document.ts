/** Help documents come with each farm's own server: what they hold is read here, once and with care. */
import { checkedLink } from '../../core/format/links';
import { isRecord, recordOf, textOf } from '../../core/values';

/** One element of a document, ready to be drawn. `style` is a record or a text of declarations. */
export type HelpItem = { style?: string | Record<string, string> } & (
  | { type: 'text'; text: string }
  | { type: 'title'; level: number; text: string }
  | { type: 'list'; isOrdered: boolean; entries: string[] }
  | { type: 'table'; head: string[]; rows: string[][] }
  /** Without an address for a link that leads nowhere, or where it may not. */
  | { type: 'link'; text: string; url?: string }
  | { type: 'picture' | 'video'; address: string; name: string }
  /** Whatever the page cannot show is saved on the device. */
  | { type: 'file'; name: string; base64: string }
  /** Its members stand side by side. */
  | { type: 'row'; alignment: string; members: HelpItem[] }
);

/** Puts texts in place of label keys. */
export type Translate = (labels: string) => string | undefined;

const pictures = /^image\/(png|jpe?g|gif|webp|avif|bmp|svg\+xml)$/i;
const videos = /^video\/(mp4|webm|ogg|quicktime)$/i;
const alignments: Record<string, string> = {
  start: 'start',
  end: 'end',
  center: 'center',
  between: 'space-between',
  around: 'space-around',
  evenly: 'space-evenly',
};

/**
 * A row begins with an element of its own and ends with "row_end", with the next row, or with the
 * document.
 */
export function readHelp(document: unknown, translate: Translate): HelpItem[] {
  const items: HelpItem[] = [];
  let open = items;
  for (const element of Array.isArray(document) ? document : []) {
    const record = recordOf(element);
    if (record['type'] === 'row') {
      const alignment = alignments[textOf(record['flexbox_alignment']) ?? ''] ?? 'start';
      open = [];
      items.push({ type: 'row', alignment, members: open });
    } else if (record['type'] === 'row_end') {
      open = items;
    } else {
      const item = readItem(record, translate);
      if (item) open.push({ ...item, style: styleOf(record['style']) });
    }
  }
  return items;
}

function readItem(element: Record<string, unknown>, translate: Translate): HelpItem | undefined {
  const { content } = element;
  const text = (value: unknown): string => {
    const { labels, content } = recordOf(value);
    return (labels ? translate(textOf(labels) ?? '') : textOf(content)) ?? '';
  };
  const texts = (values: unknown): string[] => (Array.isArray(values) ? values.map(text) : []);
  if (!isRecord(content) && !Array.isArray(content)) return undefined;
  const record = recordOf(content);

  switch (element['type']) {
    case 'text':
      return { type: 'text', text: text(content) };
    case 'title': {
      const [, level] = /^h([1-6])$/.exec(textOf(record['type']) ?? '') ?? [];
      return level ? { type: 'title', level: Number(level), text: text(content) } : undefined;
    }
    case 'list': {
      const entries = texts(content);
      const isOrdered = element['list_style'] === 'ordered';
      if (entries.length === 0 || (!isOrdered && element['list_style'] !== 'unordered'))
        return undefined;
      return { type: 'list', isOrdered, entries };
    }
    case 'table': {
      const [head, ...rows] = Array.isArray(content) ? content.map(texts) : [];
      return head && { type: 'table', head, rows };
    }
    case 'link':
      return { type: 'link', text: text(content), url: checkedLink(textOf(record['url']) ?? '') };
    case 'media':
      return record['attachment'] ? undefined : readMedia(record);
    default:
      return undefined;
  }
}

function readMedia(media: Record<string, unknown>): HelpItem | undefined {
  const [type = '', base64 = '', name = ''] = ['mime_type', 'base64', 'name'].map((field) =>
    textOf(media[field]),
  );
  if (!base64) return undefined;
  const address = `data:${type};base64,${base64}`;
  if (pictures.test(type)) return { type: 'picture', address, name };
  if (videos.test(type)) return { type: 'video', address, name };
  return { type: 'file', name, base64 };
}

function styleOf(style: unknown): HelpItem['style'] {
  if (typeof style === 'string') return style;
  const texts = Object.entries(recordOf(style)).filter(([, value]) => typeof value === 'string');
  return Object.fromEntries(texts) as Record<string, string>;
}
