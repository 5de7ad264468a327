// An edit puts rows and columns into a sheet, or takes some out, as text. Formulas that it has left as they were go on naming their cells,
// and a total counts what was put in above it, as if a person had done the same in the sheet.
import { chartAfterEdit } from '#shared/charts/sheet/follow-lines.ts';
import { readSheetChart, SHEET_CHART_ATTR, sheetChartAttrs } from '#shared/charts/sheet/sheet-chart-spec.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import {
  adjustForEdits,
  MOST_TOTALS,
  type StructuralEdit,
  totalsWithNewLine,
  withNewFirstRows,
} from '#shared/sheets/formula/adjust-references.ts';
import { cameAndWent, carriedWithRows } from '#shared/sheets/formula/carried-formula.ts';
import { formulaRefRects, offsetFormula } from '#shared/sheets/formula/formula-text.ts';
import { parseNumericText } from '#shared/sheets/formula/numeric-text.ts';
import type { CellAddress } from '#shared/sheets/formula/values.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { changedPieces } from '#shared/text/text-pieces.ts';
import { type Element, isEl } from '../source/page-tree.ts';
import { PatchableHtml } from '../source/patchable-html.ts';
import { elementChildren, tableRows } from './tree-grid.ts';

export function carryFormulas(before: string, after: string): string {
  if (before === after || ![before, after].every((text) => text.includes(GRID_ATTRS.grid))) return after;
  const [earlier, page] = [new PatchableHtml(before), new PatchableHtml(after)];
  const [old, now] = [earlier, page].map((one) => one.all(`table[${GRID_ATTRS.grid}]`)) as [
    Element[],
    Element[],
  ];
  const idOf = ({ attribs }: Element) => attribs[ELEMENT_ID_ATTR];
  const byId = new Map(old.flatMap((table) => (idOf(table) ? [[idOf(table), table] as const] : [])));
  const known = new Set(now.map((table) => byId.get(idOf(table))));
  for (const [at, table] of now.entries()) {
    // A new sheet may stand where another one stood that is there still.
    const was = byId.get(idOf(table)) ?? (known.has(old[at]) ? undefined : old[at]);
    if (was) carryIn(earlier, was, page, table);
  }
  return page.serialize();
}

/** A row or a cell, and what tells which one it was. */
interface Piece {
  id: string | undefined;
  text: string;
  name: string;
  /** With the formulas. */
  whole: string;
}

interface KeptFormula {
  cell: Element;
  formula: string;
  /** As the edit has left it. */
  written: string;
  /** Where it stands now, and where it stood. */
  row: number;
  col: number;
  oldRow: number;
  oldCol: number;
}

function carryIn(earlier: PatchableHtml, was: Element, page: PatchableHtml, table: Element): void {
  const [oldRows, newRows] = [rowsOf(earlier, was), rowsOf(page, table)];
  const rows = oldPlaces(oldRows, newRows);
  const isHead = (at: number | null, to: number) => at !== null && oldRows[at]!.isPlain && newRows[to]!.isPlain;
  const head = rows.findIndex(isHead);
  const columns = head < 0 ? [] : oldPlaces(oldRows[rows[head]!]!.cells, newRows[head]!.cells);
  const rowEdits = editsOf('Row', oldRows.length, rows);
  const colEdits = editsOf('Col', head < 0 ? 0 : oldRows[rows[head]!]!.cells.length, columns);
  const isInOrder = rows.filter((at) => at !== null).every((at, i, all) => i === 0 || at > all[i - 1]!);
  if (isInOrder && !rowEdits.length && !colEdits.length) return;

  const kept = newRows.flatMap(({ cells }, row): KeptFormula[] => {
    const oldRow = rows[row] ?? null;
    if (oldRow === null) return [];
    return cells.flatMap(({ element: cell }, col) => {
      const formula = page.attr(cell, GRID_ATTRS.formula);
      const oldCol = colEdits.length ? (columns[col] ?? null) : col;
      const there = oldCol === null ? undefined : oldRows[oldRow]!.cells[oldCol]?.element;
      const isKept = formula !== null && there && earlier.attr(there, GRID_ATTRS.formula) === formula;
      return isKept ? [{ cell, formula, written: formula, row, col, oldRow, oldCol: oldCol! }] : [];
    });
  });
  if (isInOrder) {
    follow(kept, rowEdits, ({ row, oldCol: col }) => ({ row, col }));
    takeInFirstRows(page, kept, newRows, rows);
  } else {
    const now = rows.map((at, place) => (at === null ? `new ${place}` : String(at)));
    const carry = carriedWithRows(Array.from(oldRows.keys(), String), now, false);
    for (const each of kept) each.formula = carry(each.formula, String(each.oldRow));
  }
  follow(kept, colEdits, ({ row, col }) => ({ row, col }));
  for (const { cell, formula, written } of kept)
    if (formula !== written) page.setAttr(cell, GRID_ATTRS.formula, formula);
  for (const [row, { cells }] of newRows.entries()) {
    for (const [col, { element: cell }] of rows[row] === null ? cells.entries() : []) {
      const written = page.attr(cell, GRID_ATTRS.formula);
      const formula = written && copiedFormula(kept, written, row, col);
      if (formula) page.setAttr(cell, GRID_ATTRS.formula, formula);
    }
  }
  if (isInOrder) carryCharts(earlier, was, page, table, [...rowEdits, ...colEdits]);
}

/** The newest comes first in many a list. A person who puts a row in there says by its place whether the total counts it. */
function takeInFirstRows(
  page: PatchableHtml,
  kept: readonly KeptFormula[],
  newRows: readonly Row[],
  oldPlaces: readonly (number | null)[],
): void {
  const isFigure = ({ row, col }: CellAddress) => {
    const cell = newRows[row]?.cells[col];
    return (
      !!cell && parseNumericText(cell.text) !== null && page.attr(cell.element, GRID_ATTRS.formula) === null
    );
  };
  const isHeading = (row: number) => newRows[row]!.cells.every((_, col) => !isFigure({ row, col }));
  for (const [first, at] of oldPlaces.entries()) {
    if (at !== null || first === 0 || oldPlaces[first - 1] === null || !isHeading(first - 1)) continue;
    const next = oldPlaces.findIndex((place, row) => row > first && place !== null);
    if (next < 0) return;
    for (const each of kept)
      each.formula = withNewFirstRows(each.formula, { first, count: next - first }, isFigure);
  }
}

/** A new row that was written as a copy of another one means its own cells, not those of the other. Undefined for all other formulas. */
function copiedFormula(
  kept: readonly KeptFormula[],
  written: string,
  row: number,
  col: number,
): string | undefined {
  const like = kept.find(
    (each) =>
      each.written === written &&
      each.col === col &&
      formulaRefRects(written).some(({ r0, r1 }) => r0 === each.oldRow && r1 === each.oldRow),
  );
  return like && offsetFormula(like.formula, row - like.row, 0);
}

type LineEdit = Exclude<StructuralEdit, { kind: 'moveRow' }>;

/**
 * `edits` are made one after the other: first those that take lines out, then the new ones from the first to the last. A formula is read
 * once for all of them, unless it is a total right behind a new line.
 */
function follow(
  kept: readonly KeptFormula[],
  edits: readonly LineEdit[],
  placeOf: (each: KeptFormula) => CellAddress,
): void {
  if (edits.length === 0) return;
  const along = edits[0]!.kind.endsWith('Row') ? 'row' : 'col';
  const come = edits.filter(({ kind }) => kind.startsWith('insert'));
  const gone = edits.length - come.length;
  const formulas = kept.map((each) => {
    const place = placeOf(each);
    return { each, place, before: come.filter(({ index }) => index <= place[along]).length, made: 0 };
  });
  const make = (one: (typeof formulas)[number], upTo: number) => {
    one.each.formula = adjustForEdits(one.each.formula, edits.slice(one.made, upTo));
    one.made = upTo;
  };
  for (const [at, edit] of come.entries()) {
    const behind = formulas.flatMap((one) => {
      // The new lines behind this one haven't moved anything yet.
      const line = one.place[along] - Math.max(0, one.before - at - 1);
      if (line <= edit.index || line > edit.index + MOST_TOTALS) return [];
      make(one, gone + at + 1);
      return { one, formula: one.each.formula, place: { ...one.place, [along]: line } };
    });
    for (const [n, formula] of totalsWithNewLine(edit, behind).entries()) behind[n]!.one.each.formula = formula;
  }
  for (const one of formulas) make(one, edits.length);
}

function carryCharts(
  earlier: PatchableHtml,
  was: Element,
  page: PatchableHtml,
  table: Element,
  edits: readonly LineEdit[],
): void {
  const chartsBeside = (one: PatchableHtml, { parent }: Element) =>
    (parent && isEl(parent) ? elementChildren(parent) : []).flatMap((figure) => {
      const isChart = one.attr(figure, SHEET_CHART_ATTR) !== null;
      const spec = isChart ? readSheetChart((name) => one.attr(figure, name)) : null;
      return spec ? [{ figure, spec }] : [];
    });
  const known = new Set(chartsBeside(earlier, was).map(({ spec }) => JSON.stringify(spec)));
  for (const { figure, spec } of chartsBeside(page, table)) {
    // One that the edit has changed was written for the new rows.
    if (!known.has(JSON.stringify(spec))) continue;
    for (const [name, value] of sheetChartAttrs(edits.reduce(chartAfterEdit, spec)))
      if (page.attr(figure, name) !== value) page.setAttr(figure, name, value);
  }
}

interface Row extends Piece {
  cells: (Piece & { element: Element })[];
  /** Without merged cells. */
  isPlain: boolean;
}

function rowsOf(page: PatchableHtml, table: Element): Row[] {
  return tableRows(table).map((row) => {
    const cells = elementChildren(row)
      .filter(({ name }) => name === 'td' || name === 'th')
      .map((element) => {
        const text = page.text(element).trim();
        const whole = `${text} ${page.attr(element, GRID_ATTRS.formula) ?? ''}`;
        return { element, id: element.attribs[ELEMENT_ID_ATTR], text, name: text, whole };
      });
    const isPlain = cells.every(({ element: { attribs } }) => !attribs.colspan && !attribs.rowspan);
    const text = cells.map((cell) => cell.text).join('\t');
    const whole = cells.map((cell) => cell.whole).join('\t');
    return { id: row.attribs[ELEMENT_ID_ATTR], text, name: cells[0]?.name ?? '', whole, cells, isPlain };
  });
}

/** For each piece its place among the old ones; null for a new one. One without an id is known by its words, or by what stands around it. */
function oldPlaces(old: readonly Piece[], now: readonly Piece[]): (number | null)[] {
  const known = new Set(old.map(({ whole }) => whole));
  // Only sorted ones bring their formulas. Behind a new row, each may read as that of the next one did.
  const isSorted = old.length === now.length && now.every(({ whole }) => known.has(whole));
  const wordsOf = ({ text, whole }: Piece) => (isSorted ? whole : text);
  const keyOf = (piece: Piece) => piece.id ?? `=${wordsOf(piece)}`;
  const byId = new Map(old.flatMap(({ id }, at) => (id ? [[id, at] as const] : [])));
  const [oldOnes, newOnes] = [onlyOnes(old, wordsOf), onlyOnes(now, wordsOf)];
  const places = now.map((piece) => {
    if (piece.id !== undefined) return byId.get(piece.id) ?? null;
    const words = wordsOf(piece);
    return newOnes.has(words) ? (oldOnes.get(words) ?? null) : null;
  });
  const taken = new Set(places);
  let [next, shift] = [0, 0];
  const keepUpTo = (end: number) => {
    for (; next < end; next++) places[next] = next - shift;
  };
  for (const { from, to, newFrom, newTo } of changedPieces(old.map(keyOf), now.map(keyOf))) {
    keepUpTo(newFrom);
    [next, shift] = [newTo, newTo - to];
    const left = new Set(
      Array.from({ length: to - from }, (_, at) => from + at).filter((at) => !taken.has(at)),
    );
    const byName = Map.groupBy(left, (at) => old[at]!.name);
    const fill = (choose: (piece: Piece) => number | undefined) => {
      for (let place = newFrom; place < newTo; place++) {
        places[place] ??= choose(now[place]!) ?? null;
        left.delete(places[place] ?? -1);
      }
    };
    fill(({ name }) => (name ? byName.get(name)?.shift() : undefined));
    fill(() => left.values().next().value);
  }
  keepUpTo(now.length);
  return places;
}

/** The places of those without an id that are like no other. Wherever they stand now, they are the same. */
function onlyOnes(pieces: readonly Piece[], wordsOf: (piece: Piece) => string): Map<string, number> {
  const places = new Map<string, number>();
  const repeated = new Set<string>();
  for (const [at, piece] of pieces.entries()) {
    const words = wordsOf(piece);
    if (places.has(words)) repeated.add(words);
    else if (piece.id === undefined) places.set(words, at);
  }
  for (const words of repeated) places.delete(words);
  return places;
}

/** Those that are gone from the last to the first, then the new ones: one after the other, they make the new order. */
function editsOf(lines: 'Row' | 'Col', count: number, places: readonly (number | null)[]): LineEdit[] {
  const now = places.map((at, place) => (at === null ? `new ${place}` : String(at)));
  const { gone, come } = cameAndWent(
    Array.from({ length: count }, (_, at) => String(at)),
    now,
  );
  return [
    ...gone.map((index) => ({ kind: `delete${lines}`, index }) as const),
    ...come.map((index) => ({ kind: `insert${lines}`, index }) as const),
  ];
}
