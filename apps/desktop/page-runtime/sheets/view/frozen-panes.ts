/** The first rows and columns of a sheet that stay in sight while the rest is scrolled. */
import { FROZEN_ATTR, GRID_VIEW_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { addressMapOf, gridRows } from '../cells/table-views.ts';
import { BAR_PX } from '../entry/formula-bar.ts';
import { headsOf } from './heads.ts';

export interface GridFreeze {
  rows: number;
  cols: number;
}

/**
 * Reads "rows:2,cols:1" as 2 and 1, in either order. A missing name or a null text counts as 0.
 */
export function parseGridFreeze(text: string | null): GridFreeze {
  const count = (name: string) => Number(new RegExp(`(?:^|,)\\s*${name}:(\\d+)`).exec(text ?? '')?.[1] ?? 0);
  return { rows: count('rows'), cols: count('cols') };
}

export function setGridFreeze(table: HTMLTableElement, { rows, cols }: GridFreeze): void {
  // A count of 0 is left out, so one row and no columns give "rows:1". With neither, the attribute
  // goes away.
  const parts = [rows > 0 && `rows:${rows}`, cols > 0 && `cols:${cols}`].filter(Boolean);
  if (parts.length) table.setAttribute(GRID_VIEW_ATTRS.freeze, parts.join(','));
  else table.removeAttribute(GRID_VIEW_ATTRS.freeze);
  applyGridFreeze(table);
}

/** Marks the frozen cells and tells them where to stay. Answers whether any mark changed. */
export function applyGridFreeze(table: HTMLTableElement): boolean {
  const { rows, cols } = parseGridFreeze(table.getAttribute(GRID_VIEW_ATTRS.freeze));
  let hasChanged = false;
  // Old marks go first, or cells that are no longer frozen would keep their offsets. Clearing
  // counts as a change, even if the same marks are set again below.
  for (const cell of table.querySelectorAll<HTMLElement>(`[${FROZEN_ATTR}]`)) {
    cell.removeAttribute(FROZEN_ATTR);
    cell.style.removeProperty('top');
    cell.style.removeProperty('left');
    if (!cell.getAttribute('style')) cell.removeAttribute('style');
    hasChanged = true;
  }
  if (!rows && !cols) return hasChanged;
  const body = gridRows(table);
  const { at: slots, anchor } = addressMapOf(table);
  const { letters, numbers } = headsOf(table);
  // Their numbers and letters stay with them.
  const keep = (head: HTMLElement | undefined, side: 'top' | 'left', at: number) => {
    // A head can be missing, as `headsOf` lists only the numbers that are laid out.
    head?.setAttribute(FROZEN_ATTR, 'head');
    if (head) head.style[side] = `${at}px`;
  };
  // Frozen rows stack up below the formula bar and the letters: with letters 20 high and rows of
  // 24, they stay at `BAR_PX` + 20 and `BAR_PX` + 44.
  let top = BAR_PX + (letters[0]?.offsetHeight ?? 0);
  const tops = body.slice(0, rows).map((cells, row) => {
    const at = top;
    keep(numbers[row], 'top', at);
    top += cells[0]?.offsetHeight ?? 0;
    return at;
  });
  // Columns stack up the same way from the right edge of the numbers: with numbers 46 wide and a
  // first column of 104, the offsets are 46 and 150.
  let left = numbers[0]?.offsetWidth ?? 0;
  const lefts = Array.from({ length: cols }, (_, col) => {
    const at = left;
    keep(letters[col], 'left', at);
    left += (letters[col] ?? slots[0]?.[col])?.offsetWidth ?? 0;
    return at;
  });
  for (const [r, cells] of slots.entries()) {
    // A frozen row is walked in full, any other row only through its frozen columns.
    for (const [c, cell] of cells.slice(0, r < rows ? undefined : cols).entries()) {
      const first = cell && anchor.get(cell);
      // A merged cell fills several slots but is marked once, at its top left slot. Otherwise a
      // later slot would overwrite its offsets.
      if (!cell || first?.row !== r || first.col !== c) continue;
      // With one row and one column frozen, A1 is "both", B1 "row" and A2 "col".
      const kind = r < rows && c < cols ? 'both' : r < rows ? 'row' : 'col';
      cell.setAttribute(FROZEN_ATTR, kind);
      if (r < rows) cell.style.top = `${tops[r]}px`;
      if (c < cols) cell.style.left = `${lefts[c]}px`;
      hasChanged = true;
    }
  }
  return hasChanged;
}
