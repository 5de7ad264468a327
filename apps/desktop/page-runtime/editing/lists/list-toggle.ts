/**
 * Turns blocks into rows of a list and back, without the browser's own list commands: those lose ids. None of this is
 * recorded here; whoever calls it makes the undo step.
 */
import { FOOTNOTE_NOTE_ATTR } from '#shared/documents/document-markup.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { besideIt, elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { getElementId, getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { breakLines } from '../blocks/block-type.ts';
import { withSelectionPreserved } from '../blocks/inline-format.ts';
import { selectedLines } from '../blocks/selected-blocks.ts';
import { isBlank, isCaretTextHost } from '../session/text-hosts.ts';
import { rangeAtTextOffset, textOffsetAt } from '../session/text-offsets.ts';
import {
  followTranslation,
  isList,
  isRow,
  type List,
  liftRows,
  outdentListItem,
  rowsWithWords,
  takeInListBelow,
} from './list-rows.ts';

export type ListTag = 'ul' | 'ol';

/** Toggles one block. A row of the other kind of list turns the whole list into the wanted kind. */
export function manualListToggle(block: HTMLElement, tag: ListTag): boolean {
  if (!isListable(block)) return false;
  if (isList(block)) {
    if (block.localName === tag) return unlistItems(block, [...block.children].filter(isRow));
    changeListTag(block, tag);
    return true;
  }
  const row = block.closest<HTMLElement>('li');
  const list = row?.parentElement;
  if (row && isList(list)) {
    if (list.localName === tag) return unlistItems(list, [row]);
    changeListTag(list, tag);
    return true;
  }
  const caret = caretIn(block);
  putIntoList([block], tag);
  if (caret) caret();
  return true;
}

/**
 * Toggles several blocks: together when all are rows of such lists, each run of plain neighbours as a list of its own. Where only some
 * are in a list, the others come into it. Rows of the other kind change with their lists.
 */
export function manualListToggleRun(blocks: readonly HTMLElement[], tag: ListTag): boolean {
  const there = blocks.filter((block) => block.isConnected && isListable(block));
  const first = there[0];
  if (!first) return false;
  if (there.length > 1) {
    const list = first.parentElement;
    if (
      isRow(first) &&
      isList(list) &&
      list.localName === tag &&
      there.every((el) => el.parentElement === list)
    ) {
      return unlistItems(list, there);
    }
    if (
      there.every(
        (block) => !block.closest('li') && block.parentElement === list && !STAYS.has(block.localName),
      )
    ) {
      for (const run of neighbourRuns(there)) putIntoList(run, tag);
      return true;
    }
    const listed = there.filter((block) => listOf(block));
    if (listed.length < there.length) {
      gatherInLists(there, tag);
      return true;
    }
    if (listOf(first)!.localName === tag) return unlist(rowsWith(there));
    changeListTags(there, tag);
    return true;
  }
  return manualListToggle(first, tag);
}

/** The rows of these blocks in document order, with those above them whose words are selected, too. */
function rowsWith(blocks: readonly HTMLElement[]): HTMLElement[] {
  const chosen = rowsWithWords();
  const rows = blocks.flatMap((block) => {
    const around: HTMLElement[] = [];
    for (let row = block.closest('li'); row; row = row.parentElement!.closest('li')) around.unshift(row);
    return around.filter((row) => row === around.at(-1) || chosen.has(row));
  });
  return [...new Set(rows)];
}

/** Neighbours that are rows of one kind now are in one list. */
function gatherInLists(blocks: readonly HTMLElement[], tag: ListTag): void {
  const lists = new Set<List>();
  const isCheck = blocks.some((block) => outermostList(block)?.getAttribute('data-lx-list') === 'check');
  const add = (run: readonly HTMLElement[]) => {
    const list = putIntoList(run, tag);
    if (isCheck) markAsChecklist(list);
    lists.add(list);
  };
  for (const run of neighbourRuns(blocks)) {
    const [first] = run as [HTMLElement];
    const known = outermostList(first);
    if (known) lists.add(known.localName === tag ? known : changeListTag(known, tag));
    else if (STAYS.has(first.localName)) for (const block of run) add([block]);
    else add(run);
  }
  for (const list of [...lists].reverse())
    if (lists.has(besideIt(list, 'nextElementSibling') as List)) takeInListBelow(list);
}

function outermostList(block: Element): List | null {
  let outermost = listOf(block);
  for (let list = outermost; list; list = isList(list.parentElement) ? list.parentElement : listOf(list))
    outermost = list;
  return outermost;
}

/** Toggles elements that were selected one by one, neighbours together. Answers how many changed. */
export function toggleChosenLines(blocks: readonly HTMLElement[], kind: ListTag | 'check'): number {
  let changed = 0;
  const isListed = (block: Element) => {
    const list = listOf(block);
    return kind === 'check' ? list?.getAttribute('data-lx-list') === kind : list?.localName === kind;
  };
  const takesOut = blocks.every(isListed);
  // A row changes with its whole list, which another one of them may have done already.
  const toggle = (run: HTMLElement[]) =>
    (!takesOut && run.every(isListed)) ||
    (kind === 'check' ? toggleChecklist(run) : manualListToggleRun(run, kind));
  for (const run of neighbourRuns(blocks)) {
    const isPlain = run.every((block) => !block.closest('li') && !STAYS.has(block.localName));
    for (const together of isPlain ? [run] : run.map((block) => [block]))
      if (together[0]!.isConnected && toggle(together)) changed += together.length;
  }
  return changed;
}

/** The blocks by runs between which nothing else of the page stands. They come in document order. */
function neighbourRuns(blocks: readonly HTMLElement[]): HTMLElement[][] {
  const runs: HTMLElement[][] = [];
  for (const block of blocks) {
    const run = runs.at(-1);
    if (run && nextOnPage(run.at(-1)!) === block) run.push(block);
    else runs.push([block]);
  }
  return runs;
}

function nextOnPage(block: Element): Node | null {
  let next = block.nextSibling;
  while (next && (isOverlayElement(next) || next instanceof Comment || (next instanceof Text && isBlank(next))))
    next = next.nextSibling;
  return next;
}

/** Makes the chosen blocks a checklist, or plain blocks when they are one. */
export function toggleChecklist(chosen: readonly HTMLElement[] = selectedLines()): boolean {
  // Of a list that is selected itself, its rows are meant.
  const blocks = chosen.flatMap((block) =>
    isList(block) ? ([...block.children].filter(isRow) as HTMLElement[]) : [block],
  );
  return withSelectionPreserved(() => {
    const first = blocks[0];
    if (!first) return false;
    const list = listOf(first);
    if (list?.getAttribute('data-lx-list') === 'check') return manualListToggleRun(blocks, 'ul');
    if (list) {
      changeListTags(blocks, 'ul');
      for (const block of blocks) markAsChecklist(listOf(block));
      return true;
    }
    const [content, ...others] = blocks.map(({ firstChild }) => firstChild);
    if (!manualListToggleRun(blocks, 'ul')) return false;
    const place = content ?? blocks.find((block) => block.isConnected) ?? getSelection()?.anchorNode;
    for (const each of [place, ...others]) markAsChecklist(listOf(elementOf(each)));
    return true;
  });
}

/** Turns rows back into plain blocks; a nested row first leaves the rows around it. Answers whether anything changed. */
export function unlistItems(list: List, rows: readonly HTMLElement[]): boolean {
  const own = rows.filter((row) => row.parentElement === list);
  return own.length > 0 && unlist(own);
}

function unlist(rows: readonly HTMLElement[]): true {
  withSelectionPreserved(() => {
    for (const row of rows) while (outdentListItem(row));
    for (const [list, own] of Map.groupBy(rows, (row) => row.parentElement as List)) liftRows(list, own);
  });
  return true;
}

/** The list that holds an element's row. */
export function listOf(el: Element | null): List | null {
  const list = el?.closest('li')?.parentElement;
  return isList(list) ? list : null;
}

/** Blocks that a list goes into, because something else depends on the block itself. */
const STAYS = new Set('td th caption dt dd figcaption'.split(' '));

/** As a row, a footnote would no longer be the one that its mark leads to. */
export function isListable(block: Element): boolean {
  return !isCaretTextHost(block) && !block.hasAttribute(FOOTNOTE_NOTE_ATTR);
}

/** Of all lists that these blocks are rows of. */
function changeListTags(blocks: readonly HTMLElement[], tag: ListTag): void {
  const lists = new Set(blocks.flatMap((block) => listOf(block) ?? []));
  for (const list of lists) if (list.localName !== tag) changeListTag(list, tag);
}

function changeListTag(list: List, tag: ListTag): List {
  const changed = document.createElement(tag);
  if (list.id) changed.id = list.id;
  const elementId = getElementId(list);
  if (elementId) changed.setAttribute(ELEMENT_ID_ATTR, elementId);
  for (const name of ['style', 'dir']) {
    const value = list.getAttribute(name);
    if (value) changed.setAttribute(name, value);
  }
  withSelectionPreserved(() => {
    changed.append(...list.childNodes);
    list.replaceWith(changed);
  });
  return changed;
}

/** One list in place of neighbouring blocks, with a row for each that takes over its ids and its translation. */
function putIntoList(blocks: readonly HTMLElement[], tag: ListTag): List {
  const list = document.createElement(tag);
  getOrAssignElementId(list);
  const first = blocks[0]!;
  // Outside of code, its line breaks would be mere spaces.
  for (const block of blocks) if (block.localName === 'pre') breakLines(block);
  const dir = first.getAttribute('dir');
  if (dir && blocks.every((block) => block.getAttribute('dir') === dir)) list.setAttribute('dir', dir);
  if (STAYS.has(first.localName)) {
    const row = document.createElement('li');
    row.append(...first.childNodes);
    list.append(row);
    first.append(list);
    return list;
  }
  for (const block of blocks) {
    const row = document.createElement('li');
    if (block.id) {
      row.id = block.id;
      block.removeAttribute('id');
    }
    const elementId = getElementId(block);
    if (elementId) row.setAttribute(ELEMENT_ID_ATTR, elementId);
    followTranslation(block, row);
    row.append(...block.childNodes);
    list.append(row);
  }
  first.replaceWith(list);
  for (const block of blocks) block.remove();
  return list;
}

/** How to put a bare caret back that stands in the block, by its place in the text. */
function caretIn(block: HTMLElement): (() => void) | null {
  const selection = getSelection();
  const { anchorNode } = selection ?? {};
  if (!selection?.isCollapsed || !anchorNode || !block.contains(anchorNode)) return null;
  const offset = textOffsetAt(block, anchorNode, selection.anchorOffset) ?? 0;
  const content = block.firstChild;
  return () => {
    const row = content?.parentElement?.closest('li') ?? null;
    const place = row && rangeAtTextOffset(row, offset);
    if (place) selection.collapse(place.startContainer, place.startOffset);
  };
}

function markAsChecklist(list: List | null): boolean {
  if (list?.localName !== 'ul') return false;
  list.setAttribute('data-lx-list', 'check');
  return true;
}
