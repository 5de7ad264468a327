/** What Vyr is told when the caret stands in a table's cell. */
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { textOf } from './page-entries.ts';

export interface TableCellContext {
  /** What heads the column. */
  column: string;
  /** How many letters a suggestion may have. */
  room: number;
  /** The rows above and the cells before it, ending with what was typed in the cell. */
  before: string;
}

const ROWS_ABOVE = 8;

export function tableCell(cell: Element, typed: string): TableCellContext | null {
  const row = cell.closest('tr');
  const table = row?.closest('table');
  if (!row || !table) return null;
  const rows = [...table.querySelectorAll('tr')].filter((each) => !isOverlayElement(each));
  const [at, column] = [rows.indexOf(row), [...row.children].indexOf(cell)];
  const above = rows.slice(0, at);
  const head = at > 0 ? rows[0]!.children[column] : undefined;
  const longest = Math.max(0, ...above.map(({ children }) => textLength(children[column])));
  const shown = above.slice(-ROWS_ABOVE).map((each) => [...each.children].map(textOf).join(' | '));
  const lead = [...row.children].slice(0, column).map(textOf);
  return {
    column: head ? textOf(head).slice(0, 60) : '',
    room: Math.min(120, Math.max(24, Math.round(longest * 1.5))),
    before: [...shown, [...lead, typed].join(' | ')].join('\n'),
  };
}

function textLength(cell: Element | undefined): number {
  return cell ? textOf(cell).length : 0;
}
