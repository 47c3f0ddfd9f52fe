/** Files that spreadsheets open: what the farm server makes when somebody wants his data elsewhere. */
import { strToU8, zipSync } from 'fflate';
import { inUnitOf, unitFor } from '../settings/settings.ts';
import type { UnitKind } from '../settings/settings.ts';
import { sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';

/**
 * Numbers and text take different paths in both file kinds: a number gets the user's decimal mark
 * or a numeric cell, while text is quoted or escaped.
 */
export type Cell = string | number;

/** 2026-06-10, for a day since 1970. */
export const isoDay = (day: number): string =>
  new Date(day * 86_400_000).toISOString().slice(0, 10);

/** Writes amounts and days in the way that the user has set for his exports. */
export class ExportFormat {
  private readonly settings: Message;

  constructor(settings: Message) {
    this.settings = settings;
  }

  /**
   * Remains a number, so that a workbook cell stays numeric; the user's decimal separator is
   * applied later, in csv().
   */
  amount = (kind: UnitKind, value: number): number => inUnitOf(this.settings, kind, value);

  /**
   * Cuts the prefix off the label, so unit_xyz becomes xyz. A kind for which no unit is found
   * gives empty text.
   */
  unit = (kind: UnitKind): string =>
    unitFor(this.settings, kind)?.einheiten_label.replace('unit_', '') ?? '';

  /** Days since 1970. */
  day(day: number): string {
    const [year = '', month = '', date = ''] = isoDay(day).split('-');
    const parts: Record<string, string> = { d: date, m: month, y: year };
    // Each letter stands for a whole part, zeros included: day 2026-06-10 becomes 10.06.2026 with
    // d.m.y, which also serves when no format is set.
    return (sentText(this.settings['dateformat']) || 'd.m.y').replace(
      /[dmy]/g,
      (part) => parts[part] ?? '',
    );
  }

  /** The file as base64 text, and how its name ends. */
  file(rows: readonly (readonly Cell[])[]): { base64: string; ending: 'csv' | 'xlsx' } {
    // Just the exact text CSV chooses the text file; any other value, or none, gives a workbook.
    const isCsv = this.settings['export_type'] === 'CSV';
    const bytes = isCsv ? strToU8(this.csv(rows)) : workbook(rows);
    return { base64: Buffer.from(bytes).toString('base64'), ending: isCsv ? 'csv' : 'xlsx' };
  }

  private csv(rows: readonly (readonly Cell[])[]): string {
    const { export_csv_separator, export_decimal_separator } = this.settings;
    // The fallback is a semicolon because the fallback decimal mark below is a comma: 2.5 is
    // written 2,5 and still fills one cell.
    const separator = sentText(export_csv_separator) || ';';
    const write = (cell: Cell) => {
      if (typeof cell === 'number') {
        return `${cell}`.replace('.', sentText(export_decimal_separator) || ',');
      }
      // Text that holds the separator, a quote or a line feed would break the columns, so it is
      // wrapped and its quotes doubled: a;"b" becomes "a;""b""".
      const isPlain = ![separator, '"', '\n'].some((mark) => cell.includes(mark));
      return isPlain ? cell : `"${cell.replaceAll('"', '""')}"`;
    };
    // The mark at the beginning tells spreadsheets which letters these are.
    return `\uFEFF${rows.map((row) => row.map(write).join(separator)).join('\r\n')}\r\n`;
  }
}

/**
 * Needs an entry for every letter in the pattern below, since a letter without one would be
 * dropped. The replacement runs in one pass, so the & of an inserted &lt; is not escaped again.
 */
const letters: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };
const escaped = (text: string) => text.replace(/[&<>"]/g, (letter) => letters[letter] ?? '');

const head = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';
const schemas = 'http://schemas.openxmlformats.org';
const main = `${schemas}/spreadsheetml/2006/main`;
const relations = `${schemas}/officeDocument/2006/relationships`;
const packages = `${schemas}/package/2006`;
const kind = 'application/vnd.openxmlformats-officedocument.spreadsheetml';

/** One sheet in the smallest form that spreadsheets take. */
function workbook(rows: readonly (readonly Cell[])[]): Uint8Array {
  // Cells carry no reference, so their place follows from their order. A row must therefore hold
  // an empty text where it has no value, or later cells move left. Inline text spares the workbook
  // a separate table of strings.
  const cells = (row: readonly Cell[]) =>
    row
      .map((cell) =>
        typeof cell === 'number'
          ? `<c><v>${cell}</v></c>`
          : `<c t="inlineStr"><is><t>${escaped(cell)}</t></is></c>`,
      )
      .join('');
  const sheet = rows.map((row) => `<row>${cells(row)}</row>`).join('');
  // The parts find each other by path and id: _rels/.rels leads to the workbook, whose rId1 leads
  // through its own relationships to sheet1.xml. Renaming a part means changing its key, its
  // content type and the relationship that points to it.
  const files = {
    '[Content_Types].xml': `<Types xmlns="${packages}/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Override PartName="/xl/workbook.xml" ContentType="${kind}.sheet.main+xml"/><Override PartName="/xl/worksheets/sheet1.xml" ContentType="${kind}.worksheet+xml"/></Types>`,
    '_rels/.rels': `<Relationships xmlns="${packages}/relationships"><Relationship Id="rId1" Type="${relations}/officeDocument" Target="xl/workbook.xml"/></Relationships>`,
    'xl/workbook.xml': `<workbook xmlns="${main}" xmlns:r="${relations}"><sheets><sheet name="Export" sheetId="1" r:id="rId1"/></sheets></workbook>`,
    'xl/_rels/workbook.xml.rels': `<Relationships xmlns="${packages}/relationships"><Relationship Id="rId1" Type="${relations}/worksheet" Target="worksheets/sheet1.xml"/></Relationships>`,
    'xl/worksheets/sheet1.xml': `<worksheet xmlns="${main}"><sheetData>${sheet}</sheetData></worksheet>`,
  };
  return zipSync(
    Object.fromEntries(Object.entries(files).map(([name, text]) => [name, strToU8(head + text)])),
  );
}
