/** The handle at the corner of the selection: what the block holds goes on in the cells that it is drawn over. */
import { momentsFrom, momentWriter, type WrittenMoment } from '#shared/sheets/day-series.ts';
import { offsetFormula } from '#shared/sheets/formula/formula-text.ts';
import { numberWithComma, parseNumericText } from '#shared/sheets/formula/numeric-text.ts';
import type { CellAddress, GridRect } from '#shared/sheets/formula/values.ts';
import { isTimeAlone } from '#shared/sheets/formula/written-days.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import {
  amountSigns,
  memberOf,
  plainText,
  seriesOf,
  withoutSigns,
  writtenLike,
} from '#shared/sheets/number-series.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { lookOf } from '../cells/cell-look.ts';
import { effectiveGridFormat, momentIn } from '../cells/commit-cell.ts';
import { domIO } from '../cells/dom-io.ts';
import { cellsBetween, cellsIn, rectOf } from '../cells/ranges.ts';
import { recalcGridTable } from '../cells/recalculate.ts';
import { addressMapOf, shownRowsOf } from '../cells/table-views.ts';
import { cellsBefore, heldBy, markupOf, markupWith, placeInCell, wordsOf } from '../commands/place-cell.ts';
import { changeGrid } from '../edits/transaction.ts';
import { documentCellAt } from '../selection/document-blocks.ts';
import { gridSelectionCells, setGridSelection, sheetCellAt } from '../selection/grid-selection.ts';
import { FILL_HANDLE_ATTR } from '../selection/overlay.ts';
import { gridSelAnchor, setGridSelDragging } from '../selection/selection-state.ts';
import { passOverClick, whenGivenUp } from './passed-click.ts';

/**
 * Listens in the capture phase and stops the event there, so a press on the handle doesn't also
 * reach the handlers that would begin a new selection. The block is read at the press, before the
 * drag changes the selection.
 */
export function installFillHandle(): void {
  document.addEventListener(
    'pointerdown',
    (event) => {
      const block = gridSelectionCells();
      const isHandle = elementOf(event.target)?.hasAttribute(FILL_HANDLE_ATTR);
      if (!isHandle || event.button !== 0 || !block.length || __EDITOR_READONLY) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      followHandle(block);
    },
    true,
  );
}

/** Extends the block down, up, right or left, whichever way the cell lies further off. */
export function performGridFill(block: readonly HTMLTableCellElement[], to: HTMLTableCellElement): void {
  // The block has to be in order, with its two opposite corners first and last.
  const [first, last] = [block[0]!, block.at(-1)!];
  const table = first.closest('table');
  const from = rectOf(first, last);
  const reached = rectOf(to, to);
  // A target inside the block leaves nothing to fill, which is also how a drag that came back ends
  // without a change.
  if (!table || !from || !reached || to.closest('table') !== table || block.includes(to)) return;
  // Signed distance beyond the block, 0 when the target lies level with it. For a block in rows 2
  // to 4, row 7 gives 3 and row 0 gives -2.
  const down = Math.max(reached.r1 - from.r1, 0) || Math.min(reached.r0 - from.r0, 0);
  const right = Math.max(reached.c1 - from.c1, 0) || Math.min(reached.c0 - from.c0, 0);
  // One direction is filled, never both; when the distances are equal, the rows win.
  const isVertical = Math.abs(down) >= Math.abs(right);
  // Rows that a filter hides are passed over.
  const shown = shownRowsOf(table);
  const rows = shown.filter((row) => row >= from.r0 && row <= from.r1);
  const passed = shown.filter((row) =>
    down > 0 ? row > from.r1 && row <= reached.r1 : row < from.r0 && row >= reached.r0,
  );
  // Counts just the shown rows when filling up or down: five rows further with two of them hidden
  // makes 3 steps. Zero means that all the rows passed are hidden.
  const steps = isVertical ? Math.sign(down) * passed.length : right;
  if (!steps || !rows.length) return;
  const columns = from.c1 - from.c0 + 1;
  // Spans the block, the new cells and the hidden rows between them, as the area whose earlier
  // state is kept for the step.
  const filled: GridRect = isVertical
    ? { ...from, r0: Math.min(from.r0, reached.r0), r1: Math.max(from.r1, reached.r1) }
    : { ...from, c0: Math.min(from.c0, reached.c0), c1: Math.max(from.c1, reached.c1) };
  // Has to be taken before `changeGrid` runs the edit, as it holds what the cells were.
  const before = cellsBefore(table, cellsIn(table, filled), furthestFormulas(table, block, filled, isVertical));
  changeGrid(table, 'Fill', before, () => {
    const firstRow = shown.indexOf(rows[0]!);
    for (let line = 0; line < (isVertical ? columns : rows.length); line++) {
      // Turns a step into an address. Steps from 0 up to the block's length are the block itself,
      // higher ones lie behind it and negative ones before it. Outside the shown rows it gives row
      // -1, where `fillLine` finds no cell.
      const at = (step: number): CellAddress =>
        isVertical
          ? { row: shown[firstRow + step] ?? -1, col: from.c0 + line }
          : { row: rows[line]!, col: from.c0 + step };
      // Each column goes on by itself when filling up or down, and each row when filling sideways.
      fillLine(table, at, isVertical ? rows.length : columns, steps);
    }
    // Waits until all lines are filled, since a formula may read a cell of a later line. Tables
    // without the grid mark are left out.
    if (table.hasAttribute(GRID_ATTRS.grid)) recalcGridTable(table);
  });
  // The selection has to cover the block and what was filled. Down or right, it runs from the
  // first cell; filling B2:B4 up to B1, the span from B2 misses B4, so it runs from B4 instead.
  const corner = cellsBetween(first, to).includes(last) ? first : last;
  setGridSelection(corner, to);
}

/** How each formula of the block would read at the end of what is filled. None that it makes names a cell further on. */
function furthestFormulas(
  table: HTMLTableElement,
  block: readonly HTMLTableCellElement[],
  { r1, c1 }: GridRect,
  isVertical: boolean,
): string[] {
  const { anchor } = addressMapOf(table);
  return block.flatMap((cell) => {
    const formula = cell.getAttribute(GRID_ATTRS.formula);
    const at = anchor.get(cell);
    if (!formula || !at) return [];
    // A formula "=A1" in row 0 of a fill that ends in row 9 is moved by 9 and names A10.
    return offsetFormula(formula, isVertical ? r1 - at.row : 0, isVertical ? 0 : c1 - at.col);
  });
}

/**
 * Fills one column or row. `length` is the number of source cells, and the sign of `steps` is the
 * direction. A line goes on by the first rule that fits: formulas are moved, a series of moments
 * or numbers is continued, and anything else is repeated.
 */
function fillLine(
  table: HTMLTableElement,
  at: (step: number) => CellAddress,
  length: number,
  steps: number,
): void {
  // A merged cell is filled, and fills others, once.
  const cellAt = ({ row, col }: CellAddress) => {
    // A merged cell takes several slots but has one anchor, so the slots it merely covers give
    // null.
    const { at: slots, anchor } = addressMapOf(table);
    const cell = slots[row]?.[col];
    const first = cell && anchor.get(cell);
    return first?.row === row && first.col === col ? cell! : null;
  };
  const sources = Array.from({ length }, (_, step) => cellAt(at(step)));
  const formats = sources.map((cell) => cell && effectiveGridFormat(cell));
  const markups = sources.map((cell) => markupOf(cell).markup);
  // Days and hours are tried first; the cells are read as numbers when they make no such series.
  const next = momentsBehind(table, sources) ?? numbersBehind(sources);
  for (let n = 0; n < Math.abs(steps); n++) {
    // With three sources, two steps forward are 3 and 4, and two steps back are -1 and -2.
    const step = steps > 0 ? length + n : -1 - n;
    // The added `length` keeps the remainder from being negative: of three sources, step 4 takes
    // the look of source 1, and step -1 that of source 2.
    const source = ((step % length) + length) % length;
    const [from, to] = [at(source), at(step)];
    const target = cellAt(to);
    if (!target || !sources[source]) continue;
    const format = formats[source]!;
    const markup = markups[source];
    const look = lookOf(sources[source]!);
    const formula = sources[source]?.getAttribute(GRID_ATTRS.formula);
    if (formula) {
      // Moved by the distance between the addresses, so hidden rows count here although `steps`
      // leaves them out.
      const moved = offsetFormula(formula, to.row - from.row, to.col - from.col);
      placeInCell(target, { text: moved, formula: moved, format, look, ...(markup && { markup }) });
    } else if (next) {
      // Counts from the first source cell, not from the cell that lends its look.
      const words = next(step);
      const counted = markupWith(markup, words.shown);
      placeInCell(target, { ...words, formula: null, format, look, ...(counted && { markup: counted }) });
    } else {
      // Without a formula or series the block repeats: "a", "b" goes on as "a", "b", "a".
      const words = { text: heldBy(sources[source]!), shown: wordsOf(sources[source]!), formula: null, format };
      placeInCell(target, { ...words, look, ...(markup && { markup }) });
    }
  }
}

/** What a cell so many steps from the first one holds. Null where the cells don't go on. */
type Series = (step: number) => { text: string; shown: string };

/** Days and hours, also where they are texts. */
function momentsBehind(
  table: HTMLTableElement,
  cells: readonly (HTMLTableCellElement | null)[],
): Series | null {
  // One cell that holds no moment, or a covered slot, makes this list shorter than `cells`, and
  // then the whole line is no series of moments.
  const begun = cells.flatMap((cell) => (cell && momentHeld(table, cell)) ?? []);
  const next = begun.length === cells.length ? momentsFrom(begun.map(({ number }) => number)) : null;
  if (!next) return null;
  const isNumber = cells[0]!.hasAttribute(GRID_ATTRS.value);
  // With a format, the number is enough, since the format decides how it looks. Without one, the
  // words are written after those of the sources, and if that can't be done the result is null and
  // the numbers get their turn.
  const write = effectiveGridFormat(cells[0]!) ? String : momentWriter(begun, domIO.lang(table));
  return (
    write &&
    ((step) => {
      const shown = write(next(step));
      // Whether the new cells hold a number or the words themselves follows the first source.
      return { text: isNumber ? String(next(step)) : shown, shown };
    })
  );
}

function momentHeld(table: HTMLTableElement, cell: HTMLTableCellElement): WrittenMoment | null {
  const text = wordsOf(cell);
  const stored = cell.getAttribute(GRID_ATTRS.value);
  const format = effectiveGridFormat(cell);
  // A format of another kind, such as one for amounts, settles that the number is no moment.
  if (format && !['date', 'time', 'datetime'].includes(format.kind)) return null;
  const written = format ? null : momentIn(table, cell, text, { kind: isTimeAlone(text) ? 'time' : 'date' });
  // A stored number without a format counts only if the words also read as a day or an hour, so
  // bare numbers are left to `numbersBehind`. With a day format but no stored value the result is
  // null.
  const number = stored === null || (!format && written === null) ? written : Number(stored);
  return number === null ? null : { text, number };
}

function numbersBehind(cells: readonly (HTMLTableCellElement | null)[]): Series | null {
  const [texts, looks] = [cells.map(heldBy), cells.map(wordsOf)];
  const hasFormat = cells.some((cell) => cell && effectiveGridFormat(cell));
  // Signs around the figure are taken from the words shown, and just where no cell has a format,
  // as a format adds its own.
  const signs = hasFormat ? { before: '', behind: '' } : amountSigns(looks);
  // Counted on, what a workbook shows otherwise would be a bare number.
  const isCounted = (cell: HTMLTableCellElement | null, n: number) =>
    (cell && effectiveGridFormat(cell)) ||
    [parseNumericText(looks[n]!), numberWithComma(looks[n]!)].includes(parseNumericText(texts[n]!));
  if (!cells.every(isCounted)) return null;
  // Both forms lose their signs: the plain one yields the series, the shown one is the pattern for
  // writing the next members.
  const begun = texts.map((text, n) => ({
    plain: plainText(withoutSigns(text, signs)),
    shown: withoutSigns(looks[n]!, signs),
  }));
  const series = seriesOf(begun.map(({ plain }) => plain));
  if (!series) return null;
  return (step) => {
    const text = memberOf(series, step);
    if (hasFormat) return { text, shown: text };
    const isShare = /[%٪％]/.test(signs.behind);
    const shown = signs.before + writtenLike(begun, text) + signs.behind;
    // A share is held as a fraction: the member 30 before a "%" is shown with the sign and held as
    // 0.3.
    return { text: isShare ? String(Number(text) / 100) : text, shown };
  };
}

function followHandle(block: readonly HTMLTableCellElement[]): void {
  const end = new AbortController();
  const { signal } = end;
  // Serves to keep the drag within the table where it began.
  const anchor = gridSelAnchor ?? block[0]!;
  let to: HTMLTableCellElement | null = null;
  setGridSelDragging(true);
  document.addEventListener(
    'pointermove',
    ({ clientX, clientY }) => {
      const under = document.elementFromPoint(clientX, clientY);
      const cell = sheetCellAt(under) ?? documentCellAt(under);
      // Whatever is no cell of this table leaves `to` as it was, so letting go outside fills up to
      // the last cell passed.
      if (!cell || cell === to || cell.closest('table') !== anchor.closest('table')) return;
      to = cell;
      // Previews the reach by the selection alone; no cell is written until the button is let go.
      setGridSelection(block[0]!, cell);
    },
    { signal, capture: true },
  );
  // The selection goes back to the block before the fill, which then sets its own. If no cell was
  // reached, the block simply stays selected.
  const stop = () => {
    end.abort();
    passOverClick();
    setGridSelDragging(false);
    setGridSelection(block[0]!, block.at(-1)!);
    if (to) performGridFill(block, to);
  };
  whenGivenUp(signal, () => {
    // Cleared first, so that `stop` tidies up without filling.
    to = null;
    stop();
  });
  addEventListener('pointerup', stop, { signal });
}
