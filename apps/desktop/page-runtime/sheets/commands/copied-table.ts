/** The table as which copied cells go to other pages and programs. */
import { parseNumericText } from '#shared/sheets/formula/numeric-text.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { pastedFragment } from '../../editing/clipboard/clean-paste.ts';
import type { CopiedCell, GridCopyPayload } from '../selection/block.ts';

/** What the cells show, with the number beside it as spreadsheet programs write it. */
export function asTable({ rows }: GridCopyPayload): string {
  const cellOf = ({ text, shown, look, markup = escapeHtml(shown) }: CopiedCell) => {
    const isPlain = text === shown || parseNumericText(text) === null;
    const value = isPlain ? '' : ` sdval="${escapeHtml(text)}"`;
    return `<td${value}${look && ` style="${escapeHtml(look)}"`}>${markup}</td>`;
  };
  const row = (cells: readonly CopiedCell[]) => `<tr>${cells.map(cellOf).join('')}</tr>`;
  return `${OWN}<table><tbody>${rows.map(row).join('')}</tbody></table>`;
}

/** The content of such a table, safe to put into the page; null when it comes from elsewhere. */
export function ownTable(html: string): DocumentFragment | null {
  return isOwnTable(html) ? pastedFragment(html, true) : null;
}

export function isOwnTable(html: string): boolean {
  return html.includes(OWN);
}

const OWN = '<meta name="generator" content="Lumivex cells">';
