// Which formulas depend on a change, directly or through others. Every formula is met once, however long the chain.
import { firstWhere } from '../../values/first-where.ts';
import type { CellAddress, GridRect } from '../formula/values.ts';

/** One number for an address, small enough to be kept as it is. Beyond the widest sheets two addresses may share one. */
export function addressKey(row: number, col: number): number {
  return row * WIDEST + col;
}

export interface FormulaRects extends CellAddress {
  /** What the formula names. */
  rects: readonly GridRect[];
}

/** The keys of the changed cells and of every formula that depends on them. */
export function closeOverFormulas(
  formulas: readonly FormulaRects[],
  changed: readonly CellAddress[],
): Set<number> {
  return changed.length ? new ReaderIndex(formulas).closeOver(changed) : new Set();
}

const WIDEST = 2 ** 14;

/** Who reads a cell. It can be asked again and again for as long as the formulas stay as they are. */
export class ReaderIndex {
  readonly formulas: readonly FormulaRects[];
  /** Whoever names a single cell: the last of its readers, and behind each the one before. */
  readonly #lastOf = new Map<number, number>();
  readonly #before: number[] = [];
  readonly #readers: FormulaRects[] = [];
  readonly #columns = new Map<number, ColumnRanges>();

  constructor(formulas: readonly FormulaRects[]) {
    this.formulas = formulas;
    const inColumn = new Map<number, ColumnRange[]>();
    for (const formula of formulas) {
      for (const { r0, c0, r1, c1 } of formula.rects) {
        if (r0 === r1 && c0 === c1) {
          const key = addressKey(r0, c0);
          this.#before.push(this.#lastOf.get(key) ?? -1);
          this.#lastOf.set(key, this.#readers.length);
          this.#readers.push(formula);
          continue;
        }
        for (let col = c0; col <= Math.min(c1, c0 + MOST_COLUMNS); col++) {
          const ranges = inColumn.get(col) ?? [];
          if (!ranges.length) inColumn.set(col, ranges);
          ranges.push({ top: r0, bottom: r1, formula });
        }
      }
    }
    for (const [col, ranges] of inColumn) this.#columns.set(col, new ColumnRanges(ranges));
  }

  /** The keys of the changed cells and of every formula that depends on them. */
  closeOver(changed: readonly CellAddress[]): Set<number> {
    const dirty = new Set<number>();
    const open = [...changed];
    const give = (formula: FormulaRects) => void open.push(formula);
    for (let next = open.pop(); next; next = open.pop()) {
      const { row, col } = next;
      const key = addressKey(row, col);
      if (dirty.has(key)) continue;
      dirty.add(key);
      for (let at = this.#lastOf.get(key) ?? -1; at >= 0; at = this.#before[at]!) give(this.#readers[at]!);
      this.#columns.get(col)?.take(row, give);
    }
    for (const column of this.#columns.values()) column.putBack();
    return dirty;
  }
}

/** No table has more, though a range may be written so. */
const MOST_COLUMNS = 20_000;

interface ColumnRange {
  top: number;
  bottom: number;
  formula: FormulaRects;
}

/**
 * The ranges over one column, sorted by their top row, under a tree that knows the lowest bottom row of each half. What
 * covers a row is found, and taken out, in a few steps each: its formula is known then, and nobody asks for it again.
 */
class ColumnRanges {
  readonly #ranges: ColumnRange[];
  readonly #size: number;
  readonly #lowest: Float64Array;
  readonly #taken: number[] = [];

  constructor(ranges: ColumnRange[]) {
    this.#ranges = ranges.sort((a, b) => a.top - b.top);
    this.#size = 2 ** Math.ceil(Math.log2(Math.max(1, ranges.length)));
    this.#lowest = new Float64Array(this.#size * 2).fill(-1);
    for (const [at, { bottom }] of ranges.entries()) this.#lowest[this.#size + at] = bottom;
    for (let node = this.#size - 1; node > 0; node--) this.#settle(node);
  }

  take(row: number, give: (formula: FormulaRects) => void): void {
    const behind = this.#countUpTo(row);
    if (behind > 0) this.#takeBelow(1, 0, this.#size, row, behind, give);
  }

  putBack(): void {
    for (const at of this.#taken) {
      let node = this.#size + at;
      this.#lowest[node] = this.#ranges[at]!.bottom;
      for (node >>= 1; node > 0; node >>= 1) this.#settle(node);
    }
    this.#taken.length = 0;
  }

  #takeBelow(
    node: number,
    from: number,
    size: number,
    row: number,
    behind: number,
    give: (formula: FormulaRects) => void,
  ): void {
    if (from >= behind || this.#lowest[node]! < row) return;
    if (size === 1) {
      this.#lowest[node] = -1;
      this.#taken.push(from);
      give(this.#ranges[from]!.formula);
      return;
    }
    const half = size / 2;
    this.#takeBelow(node * 2, from, half, row, behind, give);
    this.#takeBelow(node * 2 + 1, from + half, half, row, behind, give);
    this.#settle(node);
  }

  #settle(node: number): void {
    this.#lowest[node] = Math.max(this.#lowest[node * 2]!, this.#lowest[node * 2 + 1]!);
  }

  /** How many ranges begin at the row or above. */
  #countUpTo(row: number): number {
    return firstWhere(this.#ranges, ({ top }) => top > row);
  }
}
