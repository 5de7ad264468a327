/**
 * Makes what stands in an element what it should be, and leaves alone what already is. A film goes on playing, the
 * caret stays in its word, and a paragraph that nobody touched is not laid out again.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import {
  EDITING_CLASS,
  ENTERING_ATTR,
  FIT_WRAPPER_ATTR,
  isChromeAttrName,
  STRIPPED_ON_SAVE,
} from '#shared/page/editor-marks.ts';
import { SHEET_HEAD_ATTR } from '#shared/sheets/grid-attrs.ts';
import { SHEET_PAD_ATTR, SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';
import { heaviestRising } from '#shared/text/heaviest-rising.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { alignColumns } from './align-columns.ts';
import { nodeMarkup, type Piece, pieceOf, withoutMarks } from './inner-markup.ts';
import { SelectionAside } from './selection-aside.ts';

/**
 * What stands in an element, to be settled at once. Each row of a sheet holds something of the runtime's, and cleaning twenty
 * thousand of them takes seconds: that waits until somebody asks for the markup.
 */
export function piecesToSettle(el: Element): Piece[] {
  return Array.from(el.childNodes, pieceToSettle);
}

export function pieceToSettle(node: ChildNode): Piece {
  const isLate = node instanceof Element && !node.matches(STRIPPED_ON_SAVE) && (isRow(node) || isLong(node));
  return isLate ? new LatePiece(node) : pieceOf(node);
}

class LatePiece implements Piece {
  readonly node: ChildNode;
  #markup: string | null = null;

  constructor(node: ChildNode) {
    this.node = node;
  }

  get markup(): string {
    this.#markup ??= pieceOf(this.node).markup;
    return this.#markup;
  }
}

/** Rather than as a whole, it is compared by what stands in it. */
function isLong(el: Element): boolean {
  return !REPLACED_WHOLE.has(el.localName) && el.getElementsByTagName('*').length > MOST_COMPARED;
}

const MOST_COMPARED = 5000;

/**
 * Turns a run of an element's children into the incoming nodes, which stand before `end` then. The runtime's own
 * elements among them stay where they are.
 */
export function settleChildren(
  parent: Element,
  old: readonly Piece[],
  incoming: readonly ChildNode[],
  end: ChildNode | null,
): void {
  const wrapper = old.length === 1 && isFitWrapper(old[0]!.node) ? old[0]!.node : null;
  if (wrapper) {
    settleChildren(wrapper, piecesToSettle(wrapper), incoming, null);
    return;
  }

  const aside = Math.max(old.length, incoming.length) > MANY ? new SelectionAside(parent) : null;
  const { shown, movedRows } = withoutMoved(
    old.filter((piece) => piece instanceof LatePiece || piece.markup),
    incoming,
  );
  const spares = old.map(({ node }) => node).filter(isSpare);
  const places = new Map<string, number>();
  shown.forEach(({ node }, at) => {
    const key = keyOf(node);
    if (key) places.set(key, at);
  });
  let next = 0;
  const drop = (until: number) => {
    for (; next < until; next++) {
      const { node } = shown[next]!;
      if (isSpare(node)) continue;
      aside?.leave(node);
      node.remove();
    }
  };
  for (const node of incoming) {
    const key = keyOf(node);
    const at = key ? places.get(key) : next;
    const here = at !== undefined && at >= next ? shown[at] : undefined;
    const fits = here && (key ? settleNode(here, node) : !keyOf(here.node) && settleNode(here, node));
    if (key && here && !fits) aside?.leave(here.node);
    const row = key && !fits ? movedRows.get(key) : undefined;
    if (fits) {
      drop(at!);
      next++;
    } else if (row && settleNode(row, node)) {
      parent.insertBefore(row.node, shown[next]?.node ?? end ?? spares[0] ?? null);
    } else {
      const place = shown[next]?.node ?? end;
      // Behind the last row there may be a line break.
      const isAtEnd = !end && shown.length - next < 2 && !(place instanceof Element);
      const spare = isAtEnd ? spares[0] : undefined;
      if (spare && isRow(spare) && isRow(node)) fillRow(spares.shift()!, node);
      else if (spare?.localName === 'td' && (node as Element).localName === 'td')
        fillCell(spares.shift()!, node as Element);
      else parent.insertBefore(node, place ?? spares[0] ?? null);
    }
  }
  if (!end && spares[0] && isRow(spares[0]))
    dropRows(
      shown
        .slice(next)
        .map(({ node }) => node)
        .filter(isRow),
    );
  drop(shown.length);
  aside?.putBack();
}

const MANY = 300;

/**
 * Where the elements come in another order, as few as possible make room, and never the one with the caret: they are put in
 * anew at their other place. Rows go there as they are, with all that is drawn in them: somebody may have sorted thousands.
 */
function withoutMoved(
  shown: readonly Piece[],
  incoming: readonly ChildNode[],
): { shown: readonly Piece[]; movedRows: ReadonlyMap<string, Piece> } {
  const movedRows = new Map<string, Piece>();
  // Undoing a format for a whole book asks this of each paragraph.
  if (![shown.map(({ node }) => node), incoming].every(hasSeveralElements)) return { shown, movedRows };
  const order = new Map<string, number>();
  for (const [at, node] of incoming.entries()) {
    const key = keyOf(node);
    if (key) order.set(key, at);
  }
  const both = shown.flatMap((piece, at) => {
    const newAt = order.get(keyOf(piece.node) ?? '');
    return newAt === undefined ? [] : [{ piece, at, newAt }];
  });
  if (both.every(({ newAt }, at) => !at || both[at - 1]!.newAt < newAt)) return { shown, movedRows };
  const caret = [document.getSelection()?.focusNode ?? null, document.activeElement];
  const weightOf = (piece: Piece) => {
    if (caret.some((at) => at && piece.node.contains(at))) return 2 ** 40;
    return isRow(piece.node) ? 1 : piece.markup.length;
  };
  const stay = new Set(
    heaviestRising(both.map(({ piece, at, newAt }) => ({ at, newAt, weight: weightOf(piece) }))).map(
      ([at]) => at,
    ),
  );
  const moved = new Set(both.filter(({ at }) => !stay.has(at)).map(({ piece }) => piece));
  for (const piece of moved) {
    piece.node.remove();
    if (isRow(piece.node)) movedRows.set(keyOf(piece.node)!, piece);
  }
  return { shown: shown.filter((piece) => !moved.has(piece)), movedRows };
}

function hasSeveralElements(nodes: readonly ChildNode[]): boolean {
  const first = nodes.findIndex((node) => node instanceof Element);
  return first >= 0 && nodes.some((node, at) => at > first && node instanceof Element);
}

/** Gives an element the authored attributes of another. What the runtime has written on it stays. */
export function followAttributes(el: Element, next: Element): void {
  const editing = el.classList.contains(EDITING_CLASS);
  for (const name of el.getAttributeNames()) {
    if (!next.hasAttribute(name) && !isChromeAttrName(name)) el.removeAttribute(name);
  }
  for (const { name, value } of next.attributes) {
    if (el.getAttribute(name) !== value) el.setAttribute(name, value);
  }
  if (editing) el.classList.add(EDITING_CLASS);
}

/** Changes a node on the page into another. False when it is of another kind: then it has to make room. */
function settleNode(here: Piece, next: ChildNode): boolean {
  const { node } = here;
  if (isRow(node) && isRow(next) && isSameRow(node, next)) return true;
  const isCompared = !(here instanceof LatePiece) || isRow(node);
  if (isCompared && withoutMarks(nodeMarkup(next)) === here.markup) return true;
  if (node instanceof Text && next instanceof Text) {
    // A change of a part keeps the caret in the rest.
    const edit = computeMinimalEdit(node.data, next.data);
    if (edit) node.replaceData(edit.index, edit.deleteCount, edit.insert);
    return true;
  }
  if (!(node instanceof Element && next instanceof Element) || node.localName !== next.localName) return false;
  if (REPLACED_WHOLE.has(node.localName)) return false;
  followAttributes(node, next);
  if (isBeingFilled(node, next)) return true;
  if (hasSplitText(node)) node.normalize();
  if (node instanceof HTMLTableElement) alignColumns(node, next as HTMLTableElement);
  settleChildren(node, piecesToSettle(node), [...next.childNodes], null);
  return true;
}

/** What these hold is read once, when they come into the page. */
const REPLACED_WHOLE = new Set([
  'script',
  'template',
  'textarea',
  'select',
  'object',
  'video',
  'audio',
  'picture',
]);

/** Typing leaves texts in several nodes, and a parser makes one of them. */
function hasSplitText(el: Element): boolean {
  return [...el.childNodes].some((node) => node instanceof Text && node.nextSibling instanceof Text);
}

function keyOf(node: ChildNode): string | null {
  return node instanceof Element ? elementIdOf(node) : null;
}

/** A sheet goes on past its data with rows and cells that are only drawn: what is new comes before them. */
export function isSpare(node: ChildNode): node is Element {
  return node instanceof Element && [SHEET_PAD_ATTR, SHEET_PADCOL_ATTR].some((name) => node.hasAttribute(name));
}

function isRow(node: ChildNode): node is Element {
  return node instanceof Element && node.localName === 'tr';
}

/** Whether it only has the runtime's own cells and marks besides. */
function isSameRow(row: Element, next: Element): boolean {
  const names = row.getAttributeNames().filter((name) => !isChromeAttrName(name));
  const cells = [...row.childNodes].filter(
    (cell) => !(cell instanceof Element && cell.matches(STRIPPED_ON_SAVE)),
  );
  return (
    names.length === next.attributes.length &&
    names.every((name) => row.getAttribute(name) === next.getAttribute(name)) &&
    cells.length === next.childNodes.length &&
    cells.every((cell, at) => cell.isEqualNode(next.childNodes[at]!))
  );
}

/**
 * Somebody else has written in a row, which may be a spare one here. Whoever is in one of its cells stays there, with what they have typed,
 * and what they have written in others stays, too.
 */
export function fillRow(here: Element, row: Element): void {
  const cells = [...here.children].filter((cell) => !cell.hasAttribute(SHEET_HEAD_ATTR));
  const wasSpare = isSpare(here);
  if (wasSpare) {
    for (const name of [SHEET_PAD_ATTR, EMPTIED_ATTR]) here.removeAttribute(name);
    followAttributes(here, row);
    for (const cell of cells.slice(row.children.length)) cell.setAttribute(SHEET_PADCOL_ATTR, '');
  }
  for (const [at, next] of [...row.children].entries()) {
    const cell = cells[at];
    if (!cell) here.append(next);
    else if (wasSpare || (next.textContent && (!cell.textContent || cell.hasAttribute(ENTERING_ATTR)))) {
      fillCell(cell, next);
    }
  }
}

/** Right of the data, too, a new cell takes the place of a spare one: pushed aside, that would take along whoever is in it. */
function fillCell(cell: Element, next: Element): void {
  cell.removeAttribute(SHEET_PADCOL_ATTR);
  followAttributes(cell, next);
  if (!isBeingFilled(cell, next) && next.textContent) cell.replaceChildren(...next.childNodes);
}

/**
 * Rows below the data that colleagues had begun aren't there yet, or no longer. Whoever is typing in one of them, or below it, goes on in
 * a spare one at the same place.
 */
export function dropRows(rows: readonly Element[]): void {
  const entered = rows.findLastIndex(isWrittenIn);
  for (const [at, row] of rows.entries()) {
    if (at <= entered) emptyRow(row);
    else row.remove();
  }
}

/** The selected cell is open, too: what comes next is typed there. */
function isWrittenIn(row: Element): boolean {
  return [...row.children].some(
    (cell) => cell.hasAttribute(ENTERING_ATTR) || cell.classList.contains(EDITING_CLASS),
  );
}

function emptyRow(row: Element): void {
  row.setAttribute(EMPTIED_ATTR, elementIdOf(row) ?? '');
  followAttributes(row, document.createElement('tr'));
  row.setAttribute(SHEET_PAD_ATTR, '');
  for (const cell of row.children) {
    if (cell.hasAttribute(SHEET_HEAD_ATTR)) continue;
    const empty = document.createElement('td');
    followAttributes(cell, empty);
    cell.removeAttribute(SHEET_PADCOL_ATTR);
    if (!isBeingFilled(cell, empty)) cell.replaceChildren();
  }
}

/** Whether a spare row was this one until a newer version lacked it. */
export function wasRow(spare: Element, row: Element): boolean {
  const id = elementIdOf(row);
  return id !== null && spare.getAttribute(EMPTIED_ATTR) === id;
}

const EMPTIED_ATTR = 'data-lxp-emptied';

/** What somebody is just typing into a cell stays, whatever others have written there. */
function isBeingFilled(cell: Element, next: Element): boolean {
  if (!cell.hasAttribute(ENTERING_ATTR)) return false;
  cell.setAttribute(ENTERING_ATTR, next.innerHTML);
  return true;
}

function isFitWrapper(node: ChildNode): node is Element {
  return node instanceof Element && node.hasAttribute(FIT_WRAPPER_ATTR);
}
