/**
 * Rows of lists: one level in, one level out, or out of the list as a paragraph. The nodes themselves move, so ids stay
 * and the caret keeps its letter.
 */
import { PAIR_ATTR, PAIR_LANGUAGE_ATTR } from '#shared/documents/linked/markup.ts';
import { removeElementIds } from '#shared/page/dom/id-marks.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { besideIt, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { getElementId } from '../../core/identity/element-ids.ts';
import { withSelectionPreserved } from '../blocks/inline-format.ts';
import { textsIn } from '../blocks/range-nodes.ts';
import { selectedBlocks } from '../blocks/selected-blocks.ts';
import { editingElement } from '../session/editing-state.ts';
import { INNER_BLOCKS } from '../session/text-hosts.ts';
import { goOnFrom } from './numbers-going-on.ts';

export type List = HTMLUListElement | HTMLOListElement;

export function isList(el: Element | null | undefined): el is List {
  return el?.localName === 'ul' || el?.localName === 'ol';
}

export function isRow(el: Element | null | undefined): el is HTMLLIElement {
  return el?.localName === 'li' && isList(el.parentElement);
}

/** A row of a list that is below another row, or right in another list, as those of Word files are. */
export function isNested(row: Element): boolean {
  const around = row.parentElement?.parentElement;
  return isRow(row) && (around?.localName === 'li' || isList(around));
}

/** The lists below a row's words. */
export function listsIn(block: Element): HTMLElement[] {
  return isRow(block) ? [...block.children].filter(isList) : [];
}

/**
 * The rows that a command over the selection is about, in document order. Those below a chosen one go along with it. A row of the
 * outermost list goes no further out: those below it then move without it.
 */
export function chosenRows(direction?: 'indent' | 'outdent'): HTMLElement[] {
  const chosen = rowsWithWords();
  const takesAlong = (row: Element) => chosen.has(row) && (direction !== 'outdent' || isNested(row));
  const rows = selectedBlocks().map((block) => {
    let row = block.closest<HTMLElement>('li');
    for (let above = row; above; above = above.parentElement!.closest('li')) if (takesAlong(above)) row = above;
    return row;
  });
  return [...new Set(rows)].filter((row): row is HTMLElement => isRow(row) && row !== editingElement);
}

/** The rows of whose own words some are selected. */
export function rowsWithWords(): ReadonlySet<Element> {
  const selection = getSelection();
  const words = selection?.isCollapsed === false ? textsIn(selection.getRangeAt(0)) : [];
  const isSeen = ({ text, from, to }: (typeof words)[number]) => /\S/.test(text.data.slice(from, to));
  return new Set(words.filter(isSeen).flatMap(({ text }) => text.parentElement!.closest('li') ?? []));
}

/** Lists that stand directly in a list move into the row before them. */
export function normalizeListNesting(root: Element): void {
  try {
    for (const list of root.querySelectorAll<List>('ul > ul, ul > ol, ol > ul, ol > ol')) {
      let row = list.previousElementSibling;
      if (row?.localName !== 'li') {
        row = document.createElement('li');
        list.before(row);
      }
      row.append(list);
    }
  } catch {
    // A list that could not be moved still shows its rows.
  }
}

/** Runs a change that moves nodes, and puts the caret back on its letter, else at the start of the fallback. */
export function keepingCaret(doc: Document, change: () => void, fallback?: () => Element | null): void {
  const selection = doc.getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : null;
  const node = range?.startContainer ?? null;
  const offset = range?.startOffset ?? 0;
  change();
  try {
    if (node?.isConnected) {
      const length = node instanceof CharacterData ? node.length : node.childNodes.length;
      selection?.collapse(node, Math.min(offset, length));
    } else {
      const place = fallback?.();
      if (place?.isConnected) selection?.collapse(place, 0);
    }
  } catch {
    // The browser keeps the selection that it has.
  }
}

/** Moves the rows by one level, and leaves them selected. Answers whether any moved. */
export function moveRows(rows: readonly HTMLElement[], direction: 'indent' | 'outdent'): boolean {
  const move = () =>
    direction === 'indent' ? rows.map(indentListItem) : rows.toReversed().map(outdentListItem);
  return (getSelection()?.isCollapsed ? move() : withSelectionPreserved(move)).includes(true);
}

/** Two lists of one kind that nothing parts any more are one. */
export function takeInListBelow(list: List): void {
  const below = besideIt(list, 'nextElementSibling');
  if (!below || kindOf(below) !== kindOf(list)) return;
  keepingCaret(list.ownerDocument, () => {
    // A page that ended between the two ends between their rows.
    while (list.nextElementSibling !== below) list.append(list.nextElementSibling!);
    list.append(...below.children);
    below.remove();
  });
}

/** A list that stands between two parts of one list was below the row before it, and goes back there. */
export function takeInRowsBelow(list: List): void {
  const between = besideIt(list, 'nextElementSibling');
  const rest = between && besideIt(between, 'nextElementSibling');
  if (!isList(between) || !rest || kindOf(rest) !== kindOf(list)) return;
  const row = [...list.children].findLast(isRow);
  keepingCaret(list.ownerDocument, () => row?.append(between));
}

function kindOf(list: Element): string {
  return [list.localName, list.getAttribute('data-lx-list'), list.getAttribute('dir')].join(' ');
}

export function indentListItem(row: HTMLElement): boolean {
  const above = besideIt(row, 'previousElementSibling');
  const list = row.parentElement;
  if (!isList(list) || !(isList(above) || above?.localName === 'li')) return false;
  keepingCaret(row.ownerDocument, () => {
    const last = isList(above) ? above : above.lastElementChild;
    (isList(last) ? last : above.appendChild(listLike(list))).append(row);
  });
  return true;
}

export function outdentListItem(row: HTMLElement): boolean {
  const list = row.parentElement;
  if (!isList(list) || !isNested(row)) return false;
  const holder = list.closest('li, :is(ul, ol) > :is(ul, ol)')!;
  keepingCaret(row.ownerDocument, () => {
    const following = rowsAfter(row);
    if (following.length) {
      const own = row.lastElementChild;
      (isList(own) ? own : row.appendChild(listLike(list))).append(...following);
    }
    holder.after(row);
    if (!list.firstElementChild) list.remove();
  });
  return true;
}

/** The row as a paragraph in place of the row; null for a nested row, which moves out level by level. */
export function liftListItem(row: HTMLElement): HTMLElement | null {
  if (!isRow(row) || isNested(row)) return null;
  let lifted: HTMLElement | null = null;
  keepingCaret(
    row.ownerDocument,
    () => {
      lifted = liftRows(row.parentElement as List, [row])[0] ?? null;
    },
    () => lifted,
  );
  return lifted;
}

/**
 * Takes rows out of a list, each as a paragraph with its nested lists behind it. The rows around them stay lists, and
 * numbers go on where they stopped. Answers the paragraphs.
 */
export function liftRows(list: List, rows: readonly Element[]): HTMLElement[] {
  const chosen = new Set(rows);
  const paragraphs: HTMLElement[] = [];
  const out: Element[] = [];
  const parts: Element[] = [];
  let segment: Element | null = null;
  const children = [...list.children];
  for (const [at, child] of children.entries()) {
    if (isOverlayElement(child) && !segment) {
      // A page ends before what comes next: a row that stays, or a paragraph.
      const next = children.slice(at).find((one) => !isOverlayElement(one));
      if (!next || chosen.has(next)) {
        out.push(child);
        continue;
      }
    }
    if (chosen.has(child)) {
      const blocks = blocksOfRow(child);
      paragraphs.push(blocks[0]!);
      out.push(...blocks, ...[...child.children].filter(isList));
      segment = null;
      continue;
    }
    if (!segment) {
      segment = parts.length ? continuation(list) : list;
      parts.push(segment);
      out.push(segment);
    }
    if (segment !== list) segment.append(child);
  }
  for (const row of rows) row.remove();
  if (list.localName === 'ol') for (const [at, part] of parts.slice(1).entries()) goOnFrom(part, parts[at]!);
  list.before(...out.slice(0, Math.max(0, out.indexOf(list))));
  if (out.includes(list)) list.after(...out.slice(out.indexOf(list) + 1));
  else list.replaceWith(...out);
  return paragraphs;
}

/** What a row holds beside its nested lists, as blocks; the first takes over the row's ids, and the only one its translation. */
function blocksOfRow(row: Element): HTMLElement[] {
  const blocks: HTMLElement[] = [];
  let line: HTMLElement | null = null;
  for (const node of [...row.childNodes]) {
    if (node instanceof Element && isList(node)) continue;
    if (node instanceof HTMLElement && node.matches(INNER_BLOCKS)) {
      blocks.push(node);
      line = null;
    } else {
      if (!line) blocks.push((line = document.createElement('p')));
      line.append(node);
    }
  }
  const first = blocks[0] ?? document.createElement('p');
  const dir = (row.getAttribute('dir') ?? row.parentElement?.getAttribute('dir')) || null;
  if (dir)
    for (const block of [first, ...blocks]) if (!block.hasAttribute('dir')) block.setAttribute('dir', dir);
  if (!first.firstChild) first.append(document.createElement('br'));
  if (row.id && !first.id) first.id = row.id;
  const elementId = getElementId(row);
  if (elementId && !getElementId(first)) first.setAttribute(ELEMENT_ID_ATTR, elementId);
  if (blocks.length < 2) followTranslation(row, first);
  return blocks.length ? blocks : [first];
}

/** The words of a text in two languages go into another element, and are still followed by the other one. */
export function followTranslation(from: Element, to: Element): void {
  for (const name of [PAIR_ATTR, PAIR_LANGUAGE_ATTR]) {
    const value = from.getAttribute(name);
    if (value !== null) to.setAttribute(name, value);
  }
}

/** An empty list of the same kind, for another level. */
function listLike(list: List): Element {
  const nested = document.createElement(list.localName);
  const kind = list.getAttribute('data-lx-list');
  if (kind) nested.setAttribute('data-lx-list', kind);
  return nested;
}

/** An empty list like this one, for the rows that follow a gap. */
function continuation(list: List): Element {
  const copy = list.cloneNode(false) as Element;
  copy.removeAttribute('id');
  removeElementIds(copy);
  return copy;
}

function rowsAfter(row: Element): Element[] {
  const rows: Element[] = [];
  for (let next = row.nextElementSibling; next; next = next.nextElementSibling) rows.push(next);
  return rows;
}
