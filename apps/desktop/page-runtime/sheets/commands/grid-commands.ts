/** The commands of the sheet's bar and menus. Each is one undo step. */
import type { TableCellMenu } from '#shared/frame/element-selection.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import type { GridFormat } from '#shared/sheets/formats/grid-format.ts';
import { distinctColumnValues, filterValue, parseGridFilter } from '#shared/sheets/grid/sort-and-filter.ts';
import { GRID_ATTRS, GRID_VIEW_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { tellSelector } from '../../core/identity/told-selectors.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { blockSpan, commandCell, selectedGridCells } from '../../editing/tables/table-cells.ts';
import type { ToolbarCommand, ToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { readModel } from '../cells/dom-io.ts';
import { rowZonesOf } from '../cells/row-zones.ts';
import { addressMapOf, anchorOf, isFilteredOut, shownCellFrom } from '../cells/table-views.ts';
import { changeGrid } from '../edits/transaction.ts';
import { gridBlockText } from '../selection/block.ts';
import { setGridSelection, sheetCellAt } from '../selection/grid-selection.ts';
import { arriveAtGridCell } from '../selection/moves.ts';
import { activeGridCell, gridSelAnchor, gridSelFocus } from '../selection/selection-state.ts';
import { type GridFreeze, setGridFreeze } from '../view/frozen-panes.ts';
import { changeDecimals, type MoreDecimals, setGridFormat } from './number-formats.ts';
import { filterGridTable, sortGridTable } from './sort-and-filter.ts';

export const SHEET_COMMANDS: ToolbarCommands = {
  gridSort(action) {
    const backToPlaces = selectedPlaces();
    sortByCell(action);
    backToPlaces();
  },
  gridFilter(action) {
    filterByCell(action);
    leaveHiddenCell();
  },
  gridNumberFormat: onGrid(
    (_, cell, { value, scope }) => {
      const wanted = value ? (JSON.parse(value) as GridFormat | MoreDecimals) : null;
      const cells = selectedGridCells(cell);
      const reach = scope === 'column' ? 'column' : 'cells';
      if (wanted && 'decimalsBy' in wanted) changeDecimals(cells, wanted.decimalsBy, reach);
      else setGridFormat(cells, wanted, reach);
      // Told by themselves, they can be taken back wherever others have typed since. A column's format stands beside its cells.
    },
    ({ scope }, cell) => (scope === 'column' ? null : selectedGridCells(cell)),
  ),
  gridFreeze: onGrid((table, _, { value = '{}' }) => {
    const { rows = 0, cols = 0 } = JSON.parse(value) as Partial<GridFreeze>;
    setGridFreeze(table, { rows, cols });
  }),
};

const sortByCell = onGrid((table, cell, { value }) => {
  const { row, col } = addressMapOf(table).anchor.get(cell) ?? { row: 0, col: 0 };
  sortGridTable(table, col, value === 'desc' ? 'desc' : 'asc', row);
});

/** Rows that are sorted don't take the person along: they go on at the same place, not thousands of rows away. */
function selectedPlaces(): () => void {
  const table = sheetCellAt(activeGridCell)?.closest('table');
  if (!table) return () => {};
  const cells = [activeGridCell, gridSelAnchor, gridSelFocus];
  const places = cells.map((cell) => (cell ? addressMapOf(table).anchor.get(cell) : undefined));
  return () => {
    const now = places.map((place) => place && shownCellFrom(table, place.row, place.col));
    const [active, anchor, focus] = now;
    const hasStayed = cells.every((cell, at) => cell && anchorOf(cell)?.row === places[at]?.row);
    if (!active || hasStayed) return;
    arriveAtGridCell(active);
    if (anchor && focus && anchor !== focus) setGridSelection(anchor, focus);
  };
}

const filterByCell = onGrid((table, cell, { value = '' }) => {
  const col = addressMapOf(table).anchor.get(cell)?.col ?? 0;
  const isFiltered = parseGridFilter(table.getAttribute(GRID_VIEW_ATTRS.filter))?.col === col;
  const keep = value.split(',').map((each) => each.trim());
  filterGridTable(table, value === '' && isFiltered ? null : { col, keep });
});

/** One goes on in the next row that can be seen, not in one that the filter has just hidden. */
function leaveHiddenCell(): void {
  const table = activeGridCell?.closest('table');
  if (!table || !isFilteredOut(activeGridCell)) return;
  const place = anchorOf(activeGridCell!);
  const next = place && shownCellFrom(table, place.row, place.col);
  if (next) arriveAtGridCell(next);
}

/** What a menu over the cell shows: the values of its column, and which of them are kept. */
export function cellMenuFor(cell: HTMLTableCellElement): TableCellMenu | undefined {
  const table = cell.closest('table');
  const place = table && addressMapOf(table).anchor.get(cell);
  if (!table || !place) return undefined;
  const menu: TableCellMenu = { cellSelector: tellSelector(cell), ...blockSpan(selectedGridCells(cell)) };
  if (cell.colSpan > 1 || cell.rowSpan > 1) menu.isMerged = true;
  if (!table.hasAttribute('data-lx-grid')) return menu;
  const filter = parseGridFilter(table.getAttribute(GRID_VIEW_ATTRS.filter));
  if (filter?.col === place.col) menu.gridFilterOnThisCol = filter.keep;
  const model = readModel(table);
  // In a column of a thousand names one finds the row first, and then asks for those like it.
  const kept = menu.gridFilterOnThisCol ?? [];
  const meant = new Set([filterValue(model.text[place.row]![place.col]!), ...kept]);
  const held = distinctColumnValues(model, place.col, rowZonesOf(table, place.col)).filter(
    (value, at) => at < MOST_CHOICES || meant.has(value),
  );
  // A kept value that no row has any more can still be let go of.
  const choices = [...new Set([...held, ...kept])];
  menu.gridColumnChoices = choices;
  menu.gridColumnTexts = textsOfValues(table, place.col, new Set(choices));
  menu.gridText = gridBlockText();
  return menu;
}

/** What the cells of a column show for the values that they hold, where that is something else. */
function textsOfValues(
  table: HTMLTableElement,
  col: number,
  values: ReadonlySet<string>,
): Record<string, string> {
  const texts: Record<string, string> = {};
  for (const slots of addressMapOf(table).at) {
    const text = slots[col]?.textContent?.trim();
    const value = filterValue(slots[col]?.getAttribute(GRID_ATTRS.value) ?? text ?? '');
    if (value && text && text !== value && values.has(value)) texts[value] ??= text;
  }
  return texts;
}

/** More are no list to choose from. */
const MOST_CHOICES = 200;

function onGrid(
  change: (table: HTMLTableElement, cell: HTMLTableCellElement, action: ToolbarAction) => void,
  cellsOf: (action: ToolbarAction, cell: HTMLTableCellElement) => HTMLTableCellElement[] | null = () => null,
): ToolbarCommand {
  return (action) => {
    const cell = commandCell(action.target);
    const table = cell?.closest('table');
    if (cell && table && !blockedByReadOnly())
      changeGrid(table, 'Grid', cellsOf(action, cell), () => change(table, cell, action));
  };
}
