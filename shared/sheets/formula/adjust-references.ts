// How a formula reads after rows or columns of its table were inserted, deleted or moved: references follow their cells,
// anchored ones too, since "$" only matters where a formula itself goes elsewhere.

import {
  offsetFormula,
  readWritten,
  replaceOutsideStrings,
  type WrittenReference,
  writeReference,
} from './formula-text.ts';
import { isInRect } from './references.ts';
import type { CellAddress, GridRect } from './values.ts';

/** Indexes count places of the grid, from 0; `to` is where the row stands afterwards. */
export type StructuralEdit = LineEdit | { kind: 'moveRow'; from: number; to: number };

/** The index is that of the new row or column, or of the one that goes. */
export interface LineEdit {
  kind: 'insertRow' | 'deleteRow' | 'insertCol' | 'deleteCol';
  index: number;
}

/** What was wholly deleted becomes "#REF!"; a range grows and shrinks with what lies in it. */
export function adjustFormulaRefs(formula: string, edit: StructuralEdit): string {
  return adjustForEdits(formula, [edit]);
}

/** The same for one edit after the other. However many there are, the formula is read once. */
export function adjustForEdits(formula: string, edits: readonly StructuralEdit[]): string {
  return replaceOutsideStrings(formula, (stretch) =>
    stretch.replace(REFERENCE_OR_RANGE, (text, first: string, second: string | undefined) => {
      const from = readWritten(first);
      const to = second === undefined ? from : readWritten(second);
      return from && to ? adjusted(from, to, second !== undefined, edits) : text;
    }),
  );
}

export interface PlacedFormula {
  formula: string;
  place: CellAddress;
}

/**
 * How the formulas read after a line was put in right above their total, or beside it, to hold one more of what they add up. Where one of the
 * formulas that stand there together is such a total, the others count the new line, too: how many there are, the average, the highest.
 */
export function totalsWithNewLine({ kind, index }: LineEdit, formulas: readonly PlacedFormula[]): string[] {
  const [along, across] = kind === 'insertRow' ? (['row', 'col'] as const) : (['col', 'row'] as const);
  const lines = new Set(formulas.map(({ place }) => place[along]));
  let last = index;
  while (kind.startsWith('insert') && last < index + MOST_TOTALS && lines.has(last + 1)) last++;
  let hasTotal = false;
  const longer = formulas.map(({ formula, place }) => {
    if (place[along] <= index || place[along] > last) return formula;
    // What it compares with the cells that it adds up has as many of them.
    return replaceOutsideStrings(formula, (stretch) =>
      stretch.replace(REFERENCE_OR_RANGE, (text, first: string, second: string | undefined) => {
        const [from, to] = [readWritten(first), second === undefined ? null : readWritten(second)];
        if (!from || to?.[along] !== index - 1) return text;
        hasTotal ||= from[across] <= place[across] && place[across] <= to[across];
        return `${first}:${writeReference(to, { ...to, [along]: index })}`;
      }),
    );
  });
  return hasTotal ? longer : formulas.map(({ formula }) => formula);
}

/**
 * How a formula reads after somebody else has put `count` rows in right below the heading of a list, from the row `first` on: what goes over
 * all of the list begins with them. `isFigure` tells where figures stand that nothing works out.
 */
export function withNewFirstRows(
  formula: string,
  { first, count }: { first: number; count: number },
  isFigure: (place: CellAddress) => boolean,
): string {
  return replaceOutsideStrings(formula, (stretch) =>
    stretch.replace(REFERENCE_OR_RANGE, (text, one: string, other: string | undefined) => {
      const [from, to] = [readWritten(one), other === undefined ? null : readWritten(other)];
      const isOfRows = from && to && from.row === first + count && to.row > from.row;
      // An average of the first three rows stays one of three.
      if (!isOfRows || isFigure({ row: to.row + 1, col: to.col })) return text;
      return `${writeReference(from, { ...from, row: first })}:${other}`;
    }),
  );
}

/** Nobody has more lines of them below a list. */
export const MOST_TOTALS = 20;

/** How a formula reads after a block of cells was taken elsewhere: what names only cells of the block goes along. */
export function followMovedBlock(formula: string, block: GridRect, rows: number, cols: number): string {
  return replaceOutsideStrings(formula, (stretch) =>
    stretch.replace(REFERENCE_OR_RANGE, (text, first: string, second: string | undefined) => {
      const ends = [first, second ?? first].map(readWritten);
      if (!ends.every((end) => end && isInRect(block, end.row, end.col))) return text;
      const moved = ends.map((end) => writeReference(end!, { row: end!.row + rows, col: end!.col + cols }));
      return second === undefined ? moved[0]! : moved.join(':');
    }),
  );
}

/**
 * How a formula reads after a sort has moved its row: it goes on naming the cells of its own row. A range over all rows from the first
 * to the last that were sorted holds the same cells as before.
 */
export function followSortedRow(formula: string, rows: number, first: number, last: number): string {
  return replaceOutsideStrings(formula, (stretch) =>
    stretch.replace(REFERENCE_OR_RANGE, (text, one: string, other: string | undefined) => {
      const [from, to] = [readWritten(one), other === undefined ? null : readWritten(other)];
      const isLoose = from && to && !from.isRowFixed && !to.isRowFixed;
      const holdsAll = isLoose && Math.min(from.row, to.row) <= first && Math.max(from.row, to.row) >= last;
      return holdsAll ? text : offsetFormula(`=${text}`, rows, 0).slice(1);
    }),
  );
}

/** How many rows its ranges hold. */
export function rowsInRanges(formula: string): number {
  let rows = 0;
  replaceOutsideStrings(formula, (stretch) => {
    for (const [, first, second] of stretch.matchAll(REFERENCE_OR_RANGE)) {
      const [from, to] = [readWritten(first!), second === undefined ? null : readWritten(second)];
      if (from && to) rows += Math.abs(to.row - from.row) + 1;
    }
    return stretch;
  });
  return rows;
}

const REFERENCE_OR_RANGE = /(\$?[a-z]+\$?\d+)(?::(\$?[a-z]+\$?\d+))?(?!\d|\s*\()/gi;

function adjusted(
  from: WrittenReference,
  to: WrittenReference,
  isRange: boolean,
  edits: readonly StructuralEdit[],
): string {
  const [first, last] = [
    { row: from.row, col: from.col },
    { row: to.row, col: to.col },
  ];
  for (const edit of edits) {
    const axis = edit.kind !== 'insertCol' && edit.kind !== 'deleteCol' ? 'row' : 'col';
    const ends = moved(first[axis], last[axis], edit);
    if (!ends) return '#REF!';
    [first[axis], last[axis]] = ends;
  }
  const text = writeReference(from, first);
  return isRange ? `${text}:${writeReference(to, last)}` : text;
}

/** Both ends along the edited axis, in their order; null when nothing of what they span is left. */
function moved(a: number, b: number, edit: StructuralEdit): [number, number] | null {
  const [first, last] = [Math.min(a, b), Math.max(a, b)];
  const inOrder = (start: number, end: number): [number, number] => (a <= b ? [start, end] : [end, start]);
  if (edit.kind === 'moveRow') {
    if (first !== last) return rangeAfterMove(a, b, edit);
    const row = rowAfterMove(first, edit);
    return [row, row];
  }
  const { kind, index } = edit;
  if (kind === 'insertRow' || kind === 'insertCol') {
    return inOrder(first >= index ? first + 1 : first, last >= index ? last + 1 : last);
  }
  if (first === index && last === index) return null;
  return inOrder(first > index ? first - 1 : first, last >= index ? last - 1 : last);
}

/** It goes along with its rows: what is carried out of it is left out, and what is carried among them counts. */
function rangeAfterMove(a: number, b: number, { from, to }: { from: number; to: number }): [number, number] {
  const [first, last] = [Math.min(a, b), Math.max(a, b)];
  if ([from, to].every((row) => first <= row && row <= last)) return [a, b];
  const left = moved(a, b, { kind: 'deleteRow', index: from })!;
  return moved(...left, { kind: 'insertRow', index: to })!;
}

function rowAfterMove(row: number, { from, to }: { from: number; to: number }): number {
  if (row === from) return to;
  if (from < row && row <= to) return row - 1;
  return to <= row && row < from ? row + 1 : row;
}
