/** The help of the screens, which a farm keeps as files beside the app. */

const text = (content: string) => ({ content });
const label = (key: string) => ({ labels: `{{${key}}}` });

const barn = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 240 120" width="480" height="240">
  <rect width="240" height="120" fill="#e6f0f9"/><path d="M20 60 120 15l100 45v50H20z" fill="#b01717"/>
  <path d="M85 110V65h70v45z" fill="#fff"/><path d="m85 65 70 45m0-45-70 45" stroke="#b01717" stroke-width="4"/></svg>`;
const plan = 'Week;Litres per day\n1;6\n2;8\n3;8\n4;6\n';

/** By the name of their file. */
const documents: Record<string, unknown[]> = {
  'velmora-help-startpage': [
    { type: 'title', content: { type: 'h1', ...label('ur_start_page') } },
    { type: 'text', content: text('It tells first what needs you: machines in alarm, then news.') },
  ],
  'velmora-help-drovik-calves-list': [
    { type: 'title', content: { type: 'h1', ...label('info_kaelberdaten_head') } },
    { type: 'text', content: text('Each row is a calf. Press a row to see how it drinks.') },
    {
      type: 'list',
      list_style: 'unordered',
      content: [
        text('Press the head of a column to sort by it.'),
        text('Swipe sideways, or use the arrows, to see more columns.'),
      ],
    },
  ],
  'velmora-help-drovik-help': [
    { type: 'title', content: { type: 'h1', ...text('The manual of your feeder') } },
    { type: 'row', flexbox_alignment: 'between' },
    { type: 'text', content: text('Look things up here while you stand at the feeder.') },
    {
      type: 'media',
      content: { mime_type: 'image/svg+xml', base64: btoa(barn), name: 'Barn' },
      style: 'width: 240px',
    },
    { type: 'row_end' },
    { type: 'title', content: { type: 'h2', ...text('What the lamps mean') } },
    {
      type: 'table',
      content: [
        [text('Lamp'), text('What to do')],
        [text('Green'), text('Nothing: all calves can drink.')],
        [text('Red'), text('Go to the feeder. Its display names the fault.')],
      ],
    },
    {
      type: 'list',
      list_style: 'ordered',
      content: [text('Read the display.'), text('Mend the fault.'), text('Confirm the alarm.')],
    },
    {
      type: 'link',
      content: { url: 'https://example.com/service', ...text('Find a service partner') },
    },
    {
      type: 'media',
      content: { mime_type: 'text/csv', base64: btoa(plan), name: 'feeding-plan.csv' },
    },
  ],
};

/** Null where there is no help: a missing file would look like a fault in the browser's log. */
export function helpDocument(path: string): unknown {
  const [, id = ''] = /^\/assets\/help\/([\w-]+)\.json$/.exec(path) ?? [];
  return id ? (documents[id] ?? null) : undefined;
}
