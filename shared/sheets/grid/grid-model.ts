// A grid as plain data: what its cells hold and which formulas they carry, by place.
import { formatsIn, type GridFormat } from '../formats/grid-format.ts';
import type { GridLocale } from '../formula/values.ts';
import { GRID_ATTRS } from '../grid-attrs.ts';
import { type GridAddressMap, gridAddressMapOf } from './address-map.ts';
import { type GridIO, gridCellText } from './grid-io.ts';
import { gridLocaleForLang } from './grid-locale.ts';

/** A merged cell stands at its top left place; the others that it covers are empty. */
export interface GridModel {
  text: string[][];
  formula: (string | undefined)[][];
  locale: GridLocale;
  /** The rows that a filter hides, when there are some. */
  hidden?: ReadonlySet<number>;
  /** What a cell shows where it holds a number. */
  shown?(row: number, col: number): string;
  /** The format that a cell has, by itself or with its column. */
  format?(row: number, col: number): GridFormat | null;
}

/** What the evaluator reads: a model, or a live table. */
export interface GridSource {
  rows: number;
  /** How many columns a row has. */
  cols(row: number): number;
  text(row: number, col: number): string;
  formula(row: number, col: number): string | undefined;
  locale: GridLocale;
  hidden?(row: number): boolean;
  shown?(row: number, col: number): string;
  format?(row: number, col: number): GridFormat | null;
}

export function readGridModel<Table, Cell>(
  io: GridIO<Table, Cell>,
  table: Table,
  map: GridAddressMap<Cell> = gridAddressMapOf(io, table),
): GridModel {
  const text = map.at.map((slots) => slots.map(() => ''));
  const formula: (string | undefined)[][] = map.at.map((slots) => slots.map(() => undefined));
  for (const [cell, { row, col }] of map.anchor) {
    text[row]![col] = gridCellText(io, cell);
    formula[row]![col] = io.attr(cell, GRID_ATTRS.formula) ?? undefined;
  }
  const formatAt = formatsIn(io, table);
  const model: GridModel = {
    text,
    formula,
    locale: gridLocaleForLang(io.lang(table)),
    shown(row, col) {
      const cell = map.at[row]?.[col];
      return cell ? io.text(cell).trim() : '';
    },
    format(row, col) {
      const cell = map.at[row]?.[col];
      return cell ? formatAt(cell, col) : null;
    },
  };
  const hidden = io.hiddenRows(table);
  if (hidden.size) model.hidden = hidden;
  return model;
}

export function gridSourceOfModel({ text, formula, locale, hidden, shown, format }: GridModel): GridSource {
  const source: GridSource = {
    rows: text.length,
    cols: (row) => text[row]?.length ?? 0,
    text: (row, col) => text[row]?.[col] ?? '',
    formula: (row, col) => formula[row]?.[col],
    locale,
    ...(shown && { shown }),
    ...(format && { format }),
  };
  if (hidden) source.hidden = (row) => hidden.has(row);
  return source;
}

/** One past the last row and column that hold something; at least one of each. */
export function usedGridRange({ text, formula }: GridModel): { rows: number; cols: number } {
  let [rows, cols] = [1, 1];
  for (const [row, texts] of text.entries()) {
    for (let col = texts.length - 1; col >= 0; col--) {
      if (texts[col] === '' && formula[row]?.[col] === undefined) continue;
      rows = row + 1;
      cols = Math.max(cols, col + 1);
      break;
    }
  }
  return { rows, cols };
}
