/** Prints the boxes from a window of their own, which closes afterwards. */
import { inject } from '@angular/core';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { inTime } from '../../../core/in-time';
import type { BoxRow } from '../rows/box-row';
import { BoxRows } from '../rows/box-rows';

const features =
  'popup,scrollbars=no,menubar=no,toolbar=no,location=no,status=no,titlebar=no,top=50';

/** Milliseconds. */
const patience = 1000;

const styles = `
  body { font-family: arial, sans-serif; }
  img { float: right; width: 100px; height: 37px; }
  h1 { margin: 0 0 16px; padding-bottom: 16px; border-bottom: 1px solid; font: 20px arial, sans-serif; }
  table { width: 100%; border-collapse: collapse; }
  th, td { width: 15%; padding: 8px; border: 1px solid #dddddd; text-align: left; }
  th:last-child { width: 25%; }
`;

const heads = ['nr', 'age_curve', 'curve', 'count', 'buckets', 'earmarkers'] as const;

export function injectPrintBoxes(): () => Promise<void> {
  const config = inject(Config);
  const converters = inject(Converters);
  const { rows } = inject(BoxRows);

  /** The ear tags are entered by hand. */
  const cellsOf = ({ box_number, taxi, age, curve, number, buckets }: BoxRow) => [
    // Two taxis may both have a box 3.
    rows().every((other) => other.taxi === taxi) ? box_number : `${box_number} (${taxi})`,
    age,
    curve,
    number,
    buckets,
    '',
  ];

  return async () => {
    const boxes = converters.orderArray([...rows()], 'box_number', true);
    if (boxes.length === 0) return;
    const sheet = open('', '_blank', features);
    if (!sheet) {
      config.openModal({
        type: 'info_dialog',
        header: 'printButtonTittle',
        content: 'print_blocked',
      });
      return;
    }
    const title = converters.getLabel('ur_boxes');
    const table = [heads.map((head) => converters.getLabel(head)), ...boxes.map(cellsOf)];
    const logo = fill(sheet as Window & typeof globalThis, title, table);
    // The boxes are known without a connection, the picture comes over one.
    await inTime(new Promise((resolve) => (logo.onload = logo.onerror = resolve)), patience);
    sheet.addEventListener('afterprint', () => sheet.close());
    sheet.print();
  };
}

type Cell = string | number | undefined;

/** All that people have entered goes in as text. */
function fill(
  { document: page, CSSStyleSheet }: Window & typeof globalThis,
  title: string,
  [names = [], ...rows]: readonly (readonly Cell[])[],
): HTMLImageElement {
  // A strict content policy refuses styles that are written into the page.
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(styles);
  page.adoptedStyleSheets = [sheet];

  const rowOf = (tag: 'th' | 'td', cells: readonly Cell[]) => {
    const row = page.createElement('tr');
    row.append(
      ...cells.map((text) => {
        const cell = page.createElement(tag);
        cell.textContent = String(text ?? '');
        return cell;
      }),
    );
    return row;
  };
  page.title = title;
  const logo = page.createElement('img');
  logo.src = new URL('logo.svg', document.baseURI).href;
  logo.alt = '';
  const heading = page.createElement('h1');
  heading.textContent = title;
  const table = page.createElement('table');
  table.append(rowOf('th', names), ...rows.map((cells) => rowOf('td', cells)));
  page.body.append(logo, heading, table);
  return logo;
}
