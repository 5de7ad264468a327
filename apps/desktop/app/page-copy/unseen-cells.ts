// What others type into a sheet reaches the shell's copy before the page's frame, and a frame that is sorting a long sheet takes it in
// only afterwards. Until then it reports the cells as they were, which is nobody's doing. Each operation has a number, and
// each report names the last one that the frame knew: so it can never take back what it had not heard of.
import { spansOf } from '#shared/page/cell-values.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import type { SheetCellChange, SheetCellsOp, TableTail } from '#shared/page/edit-operation.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { columnsBetween, ROWS_COMPARED } from '#shared/sheets/column-change.ts';
import { areAlike } from '#shared/sheets/formula/alike.ts';
import { GRID_ATTRS, GRID_NUM_ATTR } from '#shared/sheets/grid-attrs.ts';
import { soleHolder } from './id-index.ts';
import { toldCell } from './sheet-cells.ts';
import { beforeChange } from './source-text.ts';

export class UnseenCells {
  #changes: UnseenChange[] = [];

  /** To be called around whatever puts the operation with this number into the copy. */
  note(copy: Document, op: Partial<SheetCellsOp>, seq: number, apply: () => void): void {
    const places = placesOf(copy, op);
    const before = places.map((place) => place.now(copy)?.cloneNode(true) ?? null);
    apply();
    for (const [at, place] of places.entries()) {
      const [was, now] = [before[at]!, place.now(copy)];
      if (isSame(was, now)) continue;
      this.#changes.push({ seq, place, before: was, after: now?.cloneNode(true) ?? null });
    }
  }

  /** The frame has taken in everything up to this number. */
  forget(seq: number): void {
    this.#changes = this.#changes.filter((change) => change.seq > seq);
  }

  /** Whether this markup of a table lacks a cell with words that the frame hasn't seen, or has merged it with others. */
  areMissingIn(markup: string): boolean {
    return this.#changes.some(({ place: { tableId, id }, before, after }) => {
      const isResult = formulaIn(after) !== null && areAlike(formulaIn(after), formulaIn(before));
      const isWritten = after?.textContent && after.textContent !== before?.textContent && !isResult;
      if (!id || !isWritten || !tagIn(markup, tableId)) return false;
      const tag = tagIn(markup, id);
      return (
        !tag || (after instanceof HTMLTableCellElement && spansOf(tag) !== spansOf(tagIn(after.outerHTML, id)))
      );
    });
  }

  /** Makes the copy what the frame has seen of it. Answers what makes it whole again. */
  takeOut(copy: Document): () => void {
    const changes = [...this.#changes];
    beforeChange(copy);
    for (const { place, before } of changes.toReversed()) place.put(copy, before?.cloneNode(true) ?? null);
    return () => {
      beforeChange(copy);
      for (const { place, after } of changes) place.put(copy, after?.cloneNode(true) ?? null);
    };
  }

  /** After a report has come into the copy. `seen` is the last number that the frame knew when it made it. */
  putBack(copy: Document, seen: number): void {
    this.forget(seen);
    const overtaken = new Set<UnseenChange>();
    for (const changes of Map.groupBy(this.#changes, ({ place }) => place.key).values()) {
      const { place, after } = changes.at(-1)!;
      const now = place.now(copy);
      if (isSame(now, after)) continue;
      if (isAsBefore(now, changes[0]!.before)) {
        beforeChange(copy);
        const next = after?.cloneNode(true) ?? null;
        // They have only told another result, and the person has moved its row.
        if (next instanceof Element && formulaIn(now) && formulaIn(next) === formulaIn(changes[0]!.before))
          next.setAttribute(GRID_ATTRS.formula, formulaIn(now)!);
        place.put(copy, next);
      } else for (const change of changes) overtaken.add(change);
    }
    // There, the person has written something themselves.
    if (overtaken.size) this.#changes = this.#changes.filter((change) => !overtaken.has(change));
  }
}

interface UnseenChange {
  seq: number;
  place: Place;
  before: Node | null;
  after: Node | null;
}

/** A cell, an attribute of its table, or a row at the table's end. The person may have deleted the table. */
interface Place {
  key: string;
  tableId: string;
  /** Of the cell, or else of its row. */
  id?: string | undefined;
  now(copy: Document): Node | null;
  put(copy: Document, next: Node | null): void;
}

function placesOf(copy: Document, { tableId = '', cells, tableAttrs, tail }: Partial<SheetCellsOp>): Place[] {
  const table = tableOf(copy, tableId);
  if (!table) return [];
  const list = <T>(some: readonly T[] | undefined) => (Array.isArray(some) ? some.filter(Boolean) : []);
  const columnNow = list(cells).some(({ inRow }) => inRow) ? columnsFrom(table) : undefined;
  return [
    ...(tail ? placesOfTail(table, tableId, tail) : []),
    ...list(cells).map((cell) => placeOfCell(tableId, cell, columnNow)),
    ...list(tableAttrs).map(({ name }) => placeOfAttribute(tableId, name)),
  ];
}

function placesOfTail(table: HTMLTableElement, tableId: string, { from, gone, html }: TableTail): Place[] {
  const template = table.ownerDocument.createElement('template');
  template.innerHTML = html;
  const come = [...template.content.children].filter((row) => row instanceof HTMLTableRowElement);
  return [...(gone ? [...table.rows].slice(from) : []), ...come].flatMap((row, at) => {
    const rowId = elementIdOf(row);
    if (!rowId) return [];
    const cells = [...row.cells].map((cell, c) => ({ r: from + at, c, rowId, html: cell.outerHTML }));
    return [placeOfRow(tableId, rowId), ...cells.map((cell) => placeOfCell(tableId, cell))];
  });
}

function placeOfRow(tableId: string, id: string): Place {
  const now = (copy: Document) => soleHolder(copy, id);
  return {
    key: id,
    tableId,
    now,
    put: (copy, next) =>
      next ? [...(tableOf(copy, tableId)?.rows ?? [])].at(-1)?.after(next) : now(copy)?.remove(),
  };
}

function placeOfCell(tableId: string, cell: SheetCellChange, columnNow?: ColumnNow): Place {
  const id = CELL_ID.exec(cell.html)?.[1];
  const now = (copy: Document) => {
    const table = tableOf(copy, tableId);
    return table && toldCell(table, columnNow ? { ...cell, c: columnNow(table, cell) } : cell, id);
  };
  return {
    key: id ?? `${tableId} ${cell.rowId ?? cell.r} ${cell.c}`,
    tableId,
    id: id ?? cell.rowId,
    now,
    put: (copy, next) => next && now(copy)?.replaceWith(next),
  };
}

/** Where a cell of a long sheet stands in its row by now; -1 when its column is gone. */
type ColumnNow = (table: HTMLTableElement, cell: SheetCellChange) => number;

/** The person may put in columns, or take some out, before they have heard of the cells. */
function columnsFrom(before: HTMLTableElement): ColumnNow {
  const textsOf = (row: HTMLTableRowElement) => Array.from(row.cells, ({ textContent }) => textContent);
  const then = new Map([...before.rows].slice(0, ROWS_COMPARED).map((row) => [elementIdOf(row), textsOf(row)]));
  /** By the number of columns. */
  const changes = new Map<number, (column: number) => number>();
  return (table, { c, rowId, inRow }) => {
    const row = rowId ? soleHolder(table.ownerDocument, rowId) : null;
    const columns = row instanceof HTMLTableRowElement ? row.cells.length : inRow;
    if (!inRow || columns === undefined || columns === inRow) return c;
    if (!changes.has(columns)) {
      const rows = [...table.rows].slice(0, ROWS_COMPARED).flatMap((one): [string[], string[]][] => {
        const old = then.get(elementIdOf(one));
        return old ? [[old, textsOf(one)]] : [];
      });
      changes.set(columns, columnsBetween(rows));
    }
    return changes.get(columns)!(c);
  };
}

/** Empty when no element has that id. */
function tagIn(markup: string, id: string): string {
  const at = markup.indexOf(` ${ELEMENT_ID_ATTR}="${id}"`);
  return at < 0 ? '' : markup.slice(markup.lastIndexOf('<', at), markup.indexOf('>', at));
}

const CELL_ID = new RegExp(`^<[^>]* ${ELEMENT_ID_ATTR}="([^"]*)"`);

function placeOfAttribute(tableId: string, name: string): Place {
  return {
    key: `${tableId} ${name}`,
    tableId,
    now: (copy) => tableOf(copy, tableId)?.getAttributeNode(name) ?? null,
    put(copy, next) {
      const table = tableOf(copy, tableId);
      if (next) table?.setAttributeNode(next as Attr);
      else table?.removeAttribute(name);
    },
  };
}

function tableOf(copy: Document, id: string): HTMLTableElement | null {
  const table = soleHolder(copy, id);
  return table instanceof HTMLTableElement ? table : null;
}

/** What a row holds is told cell by cell. */
function isSame(one: Node | null, other: Node | null): boolean {
  if (one instanceof HTMLTableRowElement && other) return true;
  return one === other || one?.isEqualNode(other) === true;
}

/** A formula may show another result by now, and name other cells. In a row that both have begun, the other's cells are empty. */
function isAsBefore(now: Node | null, before: Node | null): boolean {
  if (isSame(now, before)) return true;
  if (!(now instanceof HTMLTableCellElement)) return false;
  if (!before) return !now.textContent;
  const areCarried = areAlike(formulaIn(now), formulaIn(before));
  return areCarried && withoutResult(now).isEqualNode(withoutResult(before));
}

function withoutResult(cell: Node): Node {
  const bare = cell.cloneNode(false) as Element;
  for (const name of [GRID_ATTRS.formula, GRID_ATTRS.value, GRID_ATTRS.error, GRID_NUM_ATTR])
    bare.removeAttribute(name);
  return bare;
}

function formulaIn(cell: Node | null): string | null {
  return cell instanceof Element ? cell.getAttribute(GRID_ATTRS.formula) : null;
}
