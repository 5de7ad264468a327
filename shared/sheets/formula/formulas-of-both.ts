// While somebody was cut off, rows or columns have come or gone here and there. Whoever put them in changed the formulas that they knew, and
// none that another was writing meanwhile: such a one would name the cells of other rows.
import { ELEMENT_ID_ATTR } from '../../page/element-id.ts';
import { escapeHtml } from '../../text/escape-html.ts';
import { computeMinimalEdit, type TextSplice } from '../../text/text-merge.ts';
import { withSplices } from '../../text/with-splices.ts';
import { ROWS_COMPARED } from '../column-change.ts';
import { GRID_ATTRS, GRID_VIEW_ATTRS } from '../grid-attrs.ts';
import { adjustFormulaRefs, rowsInRanges, type StructuralEdit } from './adjust-references.ts';
import { areAlike } from './alike.ts';
import { carriedWithRows, columnEdits, rowsOfBoth } from './carried-formula.ts';

/** What makes the formulas of `now`, which holds what both have made of `base`, name the cells that they were written for; from its end. */
export function formulasOfBoth(base: string, mine: string, theirs: string, now: string): TextSplice[] {
  const [before, here, there] = [base, mine, theirs].map(tablesIn) as [Tables, Tables, Tables];
  return Array.from(tablesIn(now).values())
    .flatMap((table) => {
      const [was, my, their] = [before, here, there].map((tables) => tables.get(table.id));
      if (!was || !my || !their) return [];
      if (!areColumnsKnown(was, [my, their, table])) return [];
      const carries = [was, my, their].map((then) => carrier(then, table));
      if (carries.every((carry) => !carry)) return [];
      const writtenIn = writersOf(was, [my, their]);
      const areColumnsSame = haveOneWidth([was, my, their, table]);
      return Array.from(table.formulas).flatMap(([cell, { formula, row, index, length }]) => {
        const old = was.formulas.get(cell)?.formula;
        const sides = [my, their].map((side) => side.formulas.get(cell)?.formula);
        const written = writtenIn(cell, row);
        const isOld = old !== undefined && written.length === 0;
        // Of two, one has stayed. What was only carried along gives way to what one of them has written.
        const writers = written.length === 1 ? written : written.filter((one) => sides[one] === formula);
        if (writers.length === 0 && !isOld) return [];
        const known = [old, ...sides];
        const readers = isOld
          ? [0, 1, 2].filter((then) => known[then] !== undefined)
          : writers.map((one) => one + 1);
        // A new row can stand where a range ends, or where one has ended that is gone: whoever has put it in there knows that it counts.
        const all = readers.map((then) => carries[then]?.(known[then]!, row) ?? known[then]!);
        // A name that is lost can't be found again. Where a row is gone for good, no side names it any more.
        const named = all.filter((text) => !text.includes('#REF!'));
        const carried = named.length > 0 ? named : all;
        // Rows that are being sorted may come before their formulas: what one of them says already stays.
        const isThere = areColumnsSame && carried.includes(formula);
        const wanted = carried.reduce(
          (most, text) => (rowsInRanges(text) > rowsInRanges(most) ? text : most),
          isThere ? formula : carried[0]!,
        );
        return wanted === formula ? [] : [{ index, deleteCount: length, insert: escapeHtml(wanted) }];
      });
    })
    .sort((one, other) => other.index - one.index);
}

/**
 * `base` and `theirs` with the formulas of `mine`, but those that both have written: whoever puts in rows, or takes some out, only carries formulas
 * along, and changes nothing. What both are put together to gets its own from `formulasOfBoth`.
 */
export function withFormulasAlike(base: string, mine: string, theirs: string): [base: string, theirs: string] {
  const [before, here, there] = [base, mine, theirs].map(tablesIn) as [Tables, Tables, Tables];
  const splices: [TextSplice[], TextSplice[]] = [[], []];
  for (const their of there.values()) {
    const [was, my] = [before, here].map((tables) => tables.get(their.id));
    if (!was || !my || !areColumnsKnown(was, [my, their])) continue;
    const writtenIn = writersOf(was, [my, their]);
    for (const [cell, old] of was.formulas) {
      const [own, other] = [my, their].map((table) => table.formulas.get(cell));
      const left = own ?? other;
      const isAnother = [own, other].every((one) => one && one.formula !== old.formula);
      if (!left || writtenIn(cell, old.row).length > (isAnother ? 1 : 0)) continue;
      for (const [at, there] of [old, other].entries())
        if (there)
          splices[at]!.push({
            index: there.index,
            deleteCount: there.length,
            insert: escapeHtml(left.formula),
          });
    }
  }
  return [base, theirs].map((text, at) =>
    withSplices(
      text,
      splices[at]!.sort((one, other) => other.index - one.index),
    ),
  ) as [string, string];
}

/** Formulas that somebody has written, or taken out. */
export interface WrittenFormulas {
  /** The rows of their cells, by the names of these. */
  cells: Map<string, string>;
  /** As they stood then. */
  tables: Tables;
}

/** What `next` has of them that `before` hasn't. Whoever moves rows or columns only carries formulas along. */
export function formulasWritten(before: string, next: string): WrittenFormulas {
  const edit = computeMinimalEdit(before, next);
  const [old, tables] = [before, next].map((text) => {
    const from = text.lastIndexOf('<tr', edit?.index ?? 0);
    const to = edit ? edit.index + (text === next ? edit.insert.length : edit.deleteCount) : 0;
    return readTables(text, (_, at, index) => at < ROWS_COMPARED || (index >= from && index <= to));
  }) as [Tables, Tables];
  const cells = Array.from(tables.values()).flatMap((table) => {
    const was = old.get(table.id);
    if (!was || carrier(was, table)) return [];
    return [...was.formulas, ...table.formulas].flatMap(([cell, { row }]): [string, string][] =>
      was.formulas.get(cell)?.formula === table.formulas.get(cell)?.formula ? [] : [[cell, row]],
    );
  });
  return { cells: new Map(cells), tables };
}

/** The tables of a page, as far as it takes to find these formulas in them. */
export function tablesAround(page: string, written: readonly WrittenFormulas[]): Tables {
  const rows = new Set(
    written.flatMap(({ cells, tables }) => [
      ...cells.values(),
      ...Array.from(tables.values()).flatMap((table) => table.rows.slice(0, ROWS_COMPARED)),
    ]),
  );
  return readTables(page, (row) => rows.has(row));
}

/**
 * Those that name other cells now than they did when they were written, as the splices that put them right; those that are gone as the text
 * alone.
 */
export function formulasLeftBehind(
  { cells, tables }: WrittenFormulas,
  now: Tables,
): Map<string, TextSplice | string> {
  const wrong = new Map<string, TextSplice | string>();
  for (const was of tables.values()) {
    const table = now.get(was.id);
    if (!table || !areColumnsKnown(was, [table])) continue;
    const carry = carrier(was, table);
    for (const cell of cells.keys()) {
      const [written, there] = [was.formulas.get(cell), table.formulas.get(cell)];
      if (!written || (there && !areAlike(written.formula, there.formula))) continue;
      const wanted = carry?.(written.formula, written.row) ?? written.formula;
      if (!there) wrong.set(cell, escapeHtml(wanted));
      else if (wanted !== there.formula)
        wrong.set(cell, { index: there.index, deleteCount: there.length, insert: escapeHtml(wanted) });
    }
  }
  return wrong;
}

/** In a long sheet, only its rows have ids: nobody knows which of its columns are new. */
function areColumnsKnown(was: Table, others: readonly Table[]): boolean {
  return was.areCellsNamed || haveOneWidth([was, ...others]);
}

function haveOneWidth(tables: readonly Table[]): boolean {
  const first = tables[0]!.rows[0]!;
  return new Set(tables.map(({ cells }) => cells.get(first)?.length)).size === 1;
}

/** Tells which of the two have written a cell's formula, and not only carried it along with their rows and columns. */
function writersOf(was: Table, sides: readonly Table[]): (cell: string, row: string) => number[] {
  const changes = sides.map((then) => carrier(was, then));
  // Rows that are being sorted may come before their formulas.
  const areSorted = sides.map(({ rows }, side) => {
    const [before, now] = changes[side] ? rowsOfBoth(was.rows, rows) : [[], []];
    return before.some((row, at) => row !== now[at]);
  });
  return (cell, row) => {
    const old = was.formulas.get(cell)?.formula;
    return [...sides.keys()].filter((side) => {
      const formula = sides[side]!.formulas.get(cell)?.formula;
      if (formula === undefined || (formula === old && areSorted[side])) return false;
      return formula !== (old && (changes[side]?.(old, row) ?? old));
    });
  };
}

interface Table {
  id: string;
  sort: string | undefined;
  rows: string[];
  /** The cells of each row that has no merged ones. */
  cells: Map<string, string[]>;
  areCellsNamed: boolean;
  /** By the ids of their cells, or else by their places. */
  formulas: Map<string, { formula: string; row: string; index: number; length: number }>;
}

export type Tables = ReadonlyMap<string, Table>;

/** Older browsers write the ">" of a formula as it is. */
const TAG = /<(?:table|tr|t[dh])\b(?:[^<>"']|"[^"]*"|'[^']*')*>/gi;
const ID = new RegExp(` ${ELEMENT_ID_ATTR}="([^"]*)"`);
const SORT = new RegExp(` ${GRID_VIEW_ATTRS.sort}="([^"]*)"`);
const FORMULA = new RegExp(` ${GRID_ATTRS.formula}="([^"]*)"`);

function tablesIn(text: string): Tables {
  return readTables(text, () => true);
}

/** `isRead` tells whose cells are asked for: of thousands of rows, a few may be enough. */
function readTables(text: string, isRead: (row: string, at: number, index: number) => boolean): Tables {
  const tables = new Map<string, Table>();
  let table: Table | null = null;
  let row = '';
  let place = 0;
  let isPassed = false;
  for (const { 0: tag, index } of text.matchAll(TAG)) {
    if (isPassed && /^<t[dh]/i.test(tag)) continue;
    const id = ID.exec(tag)?.[1] ?? '';
    if (/^<table/i.test(tag)) {
      table = {
        id,
        sort: SORT.exec(tag)?.[1],
        rows: [],
        cells: new Map(),
        formulas: new Map(),
        areCellsNamed: true,
      };
      if (id) tables.set(id, table);
    } else if (/^<tr/i.test(tag)) {
      row = id;
      place = 0;
      // Two people may have brought it back, and are about to join both.
      if (!id || !table?.cells.has(id)) table?.rows.push(id);
      isPassed = !isRead(id, (table?.rows.length ?? 0) - 1, index);
      table?.cells.set(id, isPassed ? NONE : []);
    } else if (table) {
      if (/ (?:col|row)span=/i.test(tag)) table.cells.delete(row);
      const cell = id || `${row} ${place}`;
      table.areCellsNamed &&= id !== '';
      table.cells.get(row)?.push(cell);
      place++;
      const formula = FORMULA.exec(tag);
      const start = index + (formula?.index ?? 0) + ` ${GRID_ATTRS.formula}="`.length;
      if (formula)
        table.formulas.set(cell, {
          formula: asText(formula[1]!),
          row,
          index: start,
          length: formula[1]!.length,
        });
    }
  }
  return tables;
}

const NONE: string[] = [];

/** Answers how a formula of that row reads now that was written when the table was like `then`; null when that is the same. */
function carrier(then: Table, now: Table): ((formula: string, row: string) => string) | null {
  // Rows that somebody has moved meanwhile may not have heard of a new column yet.
  const edits = then.rows.reduce<StructuralEdit[]>((most, row) => {
    const [old, next] = [then.cells.get(row), now.cells.get(row)];
    if (!old || !next || String(old) === String(next) || !tellOfColumns(old, next)) return most;
    const own = columnEdits(old, next);
    return own.length > most.length ? own : most;
  }, []);
  // Whoever writes below the last row moves none.
  const areRowsSame = then.rows.every((row, at) => row === now.rows[at]);
  if (areRowsSame && edits.length === 0) return null;
  const withRow = areRowsSame
    ? (formula: string) => formula
    : carriedWithRows(then.rows, now.rows, now.sort !== then.sort);
  return (formula, row) => withRow(edits.reduce(adjustFormulaRefs, formula), row);
}

/**
 * Whether the cells that a row had and those that it has now say which columns have come or gone. A row that was deleted comes back with
 * cells that have no ids, in the places of the old ones.
 */
function tellOfColumns(old: readonly string[], next: readonly string[]): boolean {
  if (old.length === 0 || next.length === 0) return false;
  const [wereNamed, areNamed] = [old, next].map((cells) => cells.every((cell) => !cell.includes(' ')));
  if (wereNamed) return areNamed || old.every((cell) => next.includes(cell));
  return areNamed! && next.every((cell) => old.includes(cell));
}

/** As it is, and as it stands in its attribute. */
function asText(value: string): string {
  return value
    .replaceAll('&quot;', '"')
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>')
    .replaceAll('&amp;', '&');
}
