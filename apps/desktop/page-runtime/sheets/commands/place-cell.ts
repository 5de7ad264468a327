/** Writes what was pasted or filled into a cell. The table is worked out afterwards, once for all cells. */
import { CHIP } from '#shared/documents/dom/chips.ts';
import { stripIdsInside } from '#shared/page/dom/id-marks.ts';
import type { GridFormat } from '#shared/sheets/formats/grid-format.ts';
import { isCode, numberWithComma, parseNumericText } from '#shared/sheets/formula/numeric-text.ts';
import type { DayOrder } from '#shared/sheets/formula/values.ts';
import { isWrittenFormula } from '#shared/sheets/formula/written-formula.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { retag } from '../../editing/blocks/block-type.ts';
import { isEmptyLine } from '../../editing/caret/landing-caret.ts';
import { pastedFragment } from '../../editing/clipboard/clean-paste.ts';
import { unpackNotes } from '../../editing/clipboard/copied-notes.ts';
import { cleanSelectionHtml } from '../../editing/clipboard/document-copy.ts';
import { isPageObject, normalizePastedForDocument } from '../../editing/clipboard/document-paste.ts';
import { isTextLeafBlock } from '../../editing/session/text-hosts.ts';
import { giveLook } from '../cells/cell-look.ts';
import { effectiveGridFormat, takeCellText } from '../cells/commit-cell.ts';
import { gridLocaleOf, textHolder } from '../cells/dom-io.ts';
import { anchorOf } from '../cells/table-views.ts';
import { isPadCell, makeReal, promoteSheetPadRows, reachOf } from '../view/pads.ts';
import { writeFormat } from './number-formats.ts';

export interface PlacedCell {
  /** Of our own cells the number in full, whatever they showed. */
  text: string;
  formula: string | null;
  /** What it showed for its number where no format of ours says why, as a date of a workbook does. */
  shown?: string;
  /** Only known of our own cells: a date that came without it would be a mere number. */
  format?: GridFormat | null;
  /** Only known of our own cells: all that it held, where that is more than words. */
  markup?: string;
  /** Its colours, borders and alignment, where it has some of its own. */
  look?: string;
  /** It was cut, and no other stands for it: a linked value in it stays one. */
  isMoved?: boolean;
  /** In which order days are written where it comes from, as far as what came along tells. */
  order?: DayOrder | null;
}

/** In a document it keeps a line to write in. */
export function emptyCell(cell: HTMLTableCellElement): void {
  cell.replaceChildren(...(cell.closest('[data-lx-doc-tab]') ? [document.createElement('br')] : []));
}

/** Line by line, as it is read. */
export function pastedCellText(cell: Element): string {
  const copy = cell.cloneNode(true) as Element;
  for (const br of copy.querySelectorAll('br')) br.replaceWith('\n');
  for (const inner of copy.querySelectorAll('td, th')) inner.append(' ');
  for (const block of copy.querySelectorAll(`${LINES}, ul, ol, table`)) {
    const before = block.previousSibling?.textContent;
    if (before?.trim() && !before.endsWith('\n')) block.before('\n');
    if (block.matches(LINES)) block.append('\n');
  }
  const lines = (copy.textContent ?? '').split('\n').map((line) => line.replace(/[ \t\u00A0]+/g, ' ').trim());
  return lines.join('\n').trim();
}

const LINES =
  'p, div, li, h1, h2, h3, h4, h5, h6, blockquote, pre, section, article, header, footer, dt, dd, tr';

/** The number in full, or the words: those of two lines stay apart. */
export function heldBy(cell: Element | null): string {
  return cell?.getAttribute(GRID_ATTRS.value) ?? wordsOf(cell);
}

export function wordsOf(cell: Element | null): string {
  return cell?.querySelector('br, p, div, li') ? pastedCellText(cell) : (cell?.textContent ?? '').trim();
}

/** With its formats, links and pictures; nothing for mere words. A sheet shows a cell on one line, and has no pictures in it. */
export function markupOf(cell: Element | null): { markup?: string } {
  if (!cell?.querySelector(':not(br)') || isEmptyLine(cell)) return {};
  if (!isInDocument(cell) && (!cell.textContent?.trim() || cell.querySelector(NOT_IN_SHEETS))) return {};
  inCell ??= document.createRange();
  inCell.selectNodeContents(cell);
  const markup = cleanSelectionHtml(inCell);
  return markup ? { markup } : {};
}

/** The same formats for other words, as of a result or the next day; nothing where only some of the words have them. */
export function markupWith(markup: string | undefined, words: string, isMoved = false): string | undefined {
  if (!markup) return undefined;
  const all = document.createElement('template').content.ownerDocument.createElement('div');
  all.innerHTML = markup;
  // Another number is no place of a linked value: the others would follow it.
  if (!isMoved) for (const chip of all.querySelectorAll(CHIP)) chip.replaceWith(...chip.childNodes);
  const holder = textHolder(all);
  if (holder === all) return undefined;
  holder.textContent = words;
  return all.innerHTML;
}

/** One for all cells: each further range slows down every later change of the page. */
let inCell: Range | null = null;

const NOT_IN_SHEETS = 'br, p, div, li, img, video, audio';
/** The same in markup that comes from a document. */
const BLOCKS = new RegExp(`<(?:${NOT_IN_SHEETS.replaceAll(', ', '|')})\\b`, 'i');

function placeMarkup(cell: HTMLTableCellElement, markup: string): void {
  // Thousands of bold cells may come into a sheet, and nothing in them names anything else.
  if (!isInDocument(cell)) {
    if (BLOCKS.test(markup)) return;
    cell.innerHTML = markup;
    stripIdsInside(cell);
    return;
  }
  const content = pastedFragment(markup, true);
  unpackNotes(content);
  // Lines that are mere divisions would run into each other.
  for (const line of content.querySelectorAll<HTMLElement>('div'))
    if (isTextLeafBlock(line) && !isPageObject(line) && !line.closest('form, [data-lx-object]'))
      retag(line, 'p');
  normalizePastedForDocument(content, cell, true);
  cell.replaceChildren(content);
}

function isInDocument(cell: Element): boolean {
  return cell.closest('[data-lx-doc-tab]') !== null;
}

/** A sheet shows a cell on one line; in a document each has its own. */
function writeLines(cell: HTMLTableCellElement, text: string): void {
  const lines = cell.closest('[data-lx-doc-tab]') ? text.split('\n') : [text];
  cell.replaceChildren(...lines.flatMap((line, at) => (at ? [document.createElement('br'), line] : [line])));
}

/**
 * The cells that a change of all these begins with. Null where the table is going to grow: one of them is a spare cell, or isn't there
 * yet, or one of the formulas names such a cell.
 */
export function cellsBefore(
  table: HTMLTableElement,
  cells: readonly (HTMLTableCellElement | null | undefined)[],
  formulas: readonly string[],
): HTMLTableCellElement[] | null {
  const there = cells.filter((cell) => cell != null && !isPadCell(cell)) as HTMLTableCellElement[];
  return there.length < cells.length || reachOf(table, formulas) ? null : there;
}

export function placeInCell(
  cell: HTMLTableCellElement,
  { text, formula, format, markup, look, isMoved, order, shown = text }: PlacedCell,
): void {
  const table = cell.closest('table')!;
  const isAmount = formula === null && format !== undefined && !isCode(text);
  const number = isAmount ? parseNumericText(text) : null;
  // On a page in another language, "1,200" would be 1.2.
  const isOtherwiseRead = () =>
    table.hasAttribute(GRID_ATTRS.grid) &&
    gridLocaleOf(table).decimal === ',' &&
    numberWithComma(shown) !== null;
  const hasOwnLook =
    number !== null && !format && shown !== '' && (parseNumericText(shown) !== number || isOtherwiseRead());
  for (const name of [GRID_ATTRS.formula, GRID_ATTRS.value, GRID_ATTRS.error]) cell.removeAttribute(name);
  // "19%" stays so, also where it came with its 0.19.
  writeLines(cell, formula ?? (number !== null && !format && shown !== '' ? shown : text));
  const held = formula === null ? markup : markupWith(markup, formula, isMoved);
  if (held) placeMarkup(cell, held);
  if (format) writeFormat(cell, format);
  if (look && !isInDocument(cell)) {
    giveLook(cell, look);
    const place = isPadCell(cell) && anchorOf(cell);
    if (place) makeReal(table, { rows: place.row + 1, cols: place.col + 1 });
  }
  if (!cell.textContent) {
    if (isEmptyLine(cell)) emptyCell(cell);
    return;
  }
  promoteSheetPadRows(cell);
  const reach = isWrittenFormula(cell.textContent) ? reachOf(table, cell.textContent) : null;
  if (reach) makeReal(table, reach);
  // A percentage that is typed counts in hundredths, one that is copied is the fraction already.
  if (number !== null && (hasOwnLook || effectiveGridFormat(cell)))
    cell.setAttribute(GRID_ATTRS.value, String(number));
  else takeCellText(table, cell, cell, order);
}
