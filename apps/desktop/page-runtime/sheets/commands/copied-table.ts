/** The table as which copied cells go to other pages and programs. */
import { numberWithComma, parseNumericText } from '#shared/sheets/formula/numeric-text.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { pastedFragment } from '../../editing/clipboard/clean-paste.ts';
import { gridLocaleOf } from '../cells/dom-io.ts';
import type { CopiedCell, GridCopyPayload } from '../selection/block.ts';

/** What the cells show, with the number beside it as spreadsheet programs write it. */
export function asTable({ rows, corners }: GridCopyPayload): string {
  const hasPoints = gridLocaleOf(corners[0].closest('table')!).decimal === '.';
  const cellOf = (cell: CopiedCell) => {
    const { shown, look, markup = escapeHtml(shown) } = cell;
    const number = numberBehind(cell, hasPoints);
    const value = number === null ? '' : ` sdval="${escapeHtml(number)}"`;
    return `<td${value}${look && ` style="${escapeHtml(look)}"`}>${markup}</td>`;
  };
  const row = (cells: readonly CopiedCell[]) => `<tr>${cells.map(cellOf).join('')}</tr>`;
  return `${OWN}<table><tbody>${rows.map(row).join('')}</tbody></table>`;
}

/** Null where the cell says it itself. "1.200" would be another number in a German sheet. */
function numberBehind({ text, shown, format }: CopiedCell, hasPoints: boolean): string | null {
  const number = parseNumericText(text);
  if (number === null) return null;
  if (text !== shown) return text;
  const isOtherwiseRead = hasPoints && format !== undefined && numberWithComma(text) !== null;
  return isOtherwiseRead ? String(number) : null;
}

/**
 * The cells of such a table that hold more than words, each with a copy that is safe to put into the page. The numbers beside the words
 * are not in the copies. Those of other programs have none.
 */
export function formattedCells(html: string, cells: readonly Element[]): ReadonlyMap<Element, Element> {
  const formatted = isOwnTable(html)
    ? cells.filter((cell) => cell.firstElementChild || cell.hasAttribute('style'))
    : [];
  if (!formatted.length) return new Map();
  const row = formatted.map(({ outerHTML }) => outerHTML).join('');
  const table = pastedFragment(`<table><tbody><tr>${row}</tr></tbody></table>`, true).querySelector('table');
  const safe = [...(table?.rows[0]?.cells ?? [])];
  return new Map(safe.length === formatted.length ? safe.map((copy, at) => [formatted[at]!, copy]) : []);
}

export function isOwnTable(html: string): boolean {
  return html.includes(OWN);
}

const OWN = '<meta name="generator" content="Lumivex cells">';
