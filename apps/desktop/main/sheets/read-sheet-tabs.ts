// The tabs of a saved sheet page, cell by cell.
import { type Element, isTag, isText, type ParentNode } from 'domhandler';
import { parseDocument } from 'htmlparser2';
import { type GridFormat, parseGridFormat } from '#shared/sheets/formats/grid-format.ts';
import { looksLikeFormula } from '#shared/sheets/formula/formula-text.ts';
import { spanIn } from '#shared/sheets/grid/address-map.ts';
import { GRID_ATTRS, GRID_CHROME_ATTR, GRID_VIEW_ATTRS, SHEET_HEAD_ATTR } from '#shared/sheets/grid-attrs.ts';
import { raisedFigures } from '#shared/text/raised-figures.ts';

export interface SheetTab {
  title: string;
  /** The tab is not hidden. */
  staged: boolean;
  rows: SheetRow[];
}

export interface SheetRow {
  cells: SheetCell[];
  hidden: boolean;
}

export interface SheetCell {
  text: string;
  /**
   * The value attribute as it stands, an empty one included; absent when the cell has no such
   * attribute.
   */
  raw?: string;
  /**
   * Trimmed, and set only for text that looks like a formula; anything else in that attribute is
   * dropped.
   */
  formula?: string;
  /** The cell's own; that of its column is not looked at. */
  format?: GridFormat;
  header: boolean;
  colspan: number;
  rowspan: number;
}

/** In page order; none for a page without tabs. */
export function readSheetTabs(html = ''): SheetTab[] {
  const tabs = elementsIn(parseDocument(html), (el) => 'data-lx-sheet-tab' in el.attribs);
  return [...tabs].map((tab, at) => ({
    title: tab.attribs['data-lx-sheet-tab-title']?.trim() || `Sheet${at + 1}`,
    staged: !('hidden' in tab.attribs),
    rows: rowsOf(tab),
  }));
}

/** Blocks and breaks begin new lines; the editor's controls are no content. */
export function cellText(cell: Element): string {
  // No-break spaces become plain ones first, so that they too go before a line break. The
  // lookbehind lets a run of blanks match only from its start; without it a long run would be
  // tried again from each of its blanks.
  return textIn(cell)
    .replaceAll('\u00a0', ' ')
    .replace(/(?<![ \t])[ \t]+(?=\n)/g, '')
    .trim();
}

const BLOCKS = new Set(['p', 'div', 'li']);

function textIn(parent: ParentNode): string {
  let text = '';
  for (const node of parent.children) {
    if (isText(node)) text += node.data;
    if (!isTag(node) || SHEET_HEAD_ATTR in node.attribs || GRID_CHROME_ATTR in node.attribs) continue;
    const words = node.name === 'br' ? '\n' : textIn(node);
    // 10 with a raised 6 is no 106.
    const isRaised = node.name === 'sup' && /\d\s*$/.test(text);
    text += (isRaised && raisedFigures(words.trim())) || words;
    if (BLOCKS.has(node.name)) text += '\n';
  }
  return text;
}

function rowsOf(tab: Element): SheetRow[] {
  // Only the first grid of a tab counts; a tab without one has no rows.
  const [grid] = elementsIn(tab, (el) => el.name === 'table' && GRID_ATTRS.grid in el.attribs);
  if (!grid) return [];
  const rows: SheetRow[] = [];
  // Tables inside the grid are closed to the search, so the rows of a table within a cell are not
  // taken for rows of the sheet.
  for (const row of elementsIn(grid, (el) => el.name === 'tr', 'table')) {
    if (SHEET_HEAD_ATTR in row.attribs) continue;
    const cells = row.children.filter(
      (el): el is Element =>
        isTag(el) && (el.name === 'td' || el.name === 'th') && !(SHEET_HEAD_ATTR in el.attribs),
    );
    rows.push({ cells: cells.map(readCell), hidden: 'hidden' in row.attribs });
  }
  return rows;
}

function readCell(cell: Element): SheetCell {
  const { attribs } = cell;
  const read: SheetCell = {
    text: cellText(cell),
    header: cell.name === 'th',
    colspan: spanIn(attribs.colspan ?? null, 200),
    rowspan: spanIn(attribs.rowspan ?? null, 5000),
  };
  const formula = attribs[GRID_ATTRS.formula]?.trim();
  if (looksLikeFormula(formula)) read.formula = formula;
  const raw = attribs[GRID_ATTRS.value];
  if (raw !== undefined) read.raw = raw;
  // The three attributes together make the format; a cell for which nothing comes back has no
  // format at all.
  const format = parseGridFormat(
    attribs[GRID_VIEW_ATTRS.format] ?? null,
    attribs[GRID_VIEW_ATTRS.currency] ?? null,
    attribs[GRID_VIEW_ATTRS.decimals] ?? null,
  );
  if (format) read.format = format;
  return read;
}

/** In document order; what lies inside an element named `closed` is passed over. */
function* elementsIn(
  parent: ParentNode,
  isWanted: (el: Element) => boolean,
  closed?: string,
): Generator<Element> {
  // A wanted element is handed out before what lies in it and is still searched itself, unless its
  // name is the closed one. As a generator it goes no further than its caller asks, which is why
  // taking the first grid ends the search there.
  for (const node of parent.children) {
    if (!isTag(node)) continue;
    if (isWanted(node)) yield node;
    if (node.name !== closed) yield* elementsIn(node, isWanted, closed);
  }
}
