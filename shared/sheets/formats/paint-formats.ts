import { isCode, parseNumericText } from '../formula/numeric-text.ts';
import type { CellAddress } from '../formula/values.ts';
import type { GridAddressMap } from '../grid/address-map.ts';
import type { GridIO } from '../grid/grid-io.ts';
import { gridLocaleForLang } from '../grid/grid-locale.ts';
import { GRID_ATTRS } from '../grid-attrs.ts';
import { formatGridDisplay } from './format-display.ts';
import { formatsIn } from './grid-format.ts';

export interface WriteOptions<Cell> {
  /** Cells that are left alone. */
  skip?(cell: Cell): boolean;
  /** Takes every cell that was written. */
  touched?: Set<Cell>;
}

/**
 * Shows the numbers of formatted cells by their format, and keeps the number itself beside it. A text in such a cell
 * stays as it was typed, and so does a cell whose format is "text". Answers whether anything changed.
 */
export function paintGridFormats<Table, Cell, Column>(
  io: GridIO<Table, Cell, Column>,
  table: Table,
  map: GridAddressMap<Cell>,
  { skip, touched, only }: WriteOptions<Cell> & { only?: Iterable<Cell> } = {},
): boolean {
  const locale = gridLocaleForLang(io.lang(table));
  const formatAt = formatsIn(io, table);
  let hasChanged = false;
  for (const [cell, { col }] of only ? anchored(map, only) : map.anchor) {
    if (skip?.(cell)) continue;
    const format = formatAt(cell, col);
    if (!format || format.kind === 'text') continue;
    const stored = io.attr(cell, GRID_ATTRS.value);
    const number = parseNumericText(stored ?? io.text(cell));
    // Whoever formats a whole table means its amounts: a telephone number would lose its digits.
    if (number === null || (stored === null && isCode(io.text(cell).trim()))) continue;
    if (stored === null) io.setAttr(cell, GRID_ATTRS.value, String(number));
    const isNewText = io.writeText(cell, formatGridDisplay(number, format, locale));
    if (stored !== null && !isNewText) continue;
    touched?.add(cell);
    hasChanged = true;
  }
  return hasChanged;
}

function* anchored<Cell>(
  { anchor }: GridAddressMap<Cell>,
  cells: Iterable<Cell>,
): Generator<[Cell, CellAddress]> {
  for (const cell of cells) {
    const address = anchor.get(cell);
    if (address) yield [cell, address];
  }
}
