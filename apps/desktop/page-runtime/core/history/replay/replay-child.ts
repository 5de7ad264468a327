// Shows one side of an undo entry that has put an element in, or taken one away. What others wrote in it since is kept.
import { authoredChildren, authoredParent } from '#shared/page/dom/authored-tree.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { oneElement } from '#shared/page/dom/one-element.ts';
import type { ElementDeleteEntry, ElementInsertEntry, UndoEntry } from '#shared/page/edit-operation.ts';
import { mergeMarkup, takeBack } from '#shared/text/markup-merge.ts';
import { idOfMarkup } from '../../collaboration/blocks.ts';
import { liveElementsByIds } from '../../identity/live-elements.ts';
import { stripTransientEditorChrome } from '../../operations/clean-markup.ts';
import { emitInsertion, emitOperation } from '../../operations/emit-operation.ts';
import { opOuterHTML } from '../../operations/outer-markup.ts';
import { putInner } from '../../operations/put-inner.ts';
import { noteRemovedPlace, putChildAt } from '../removed-place.ts';
import { recountEntry } from '../undo-budget.ts';
import { putRestAround, takeRestAround, wordsIn } from './kept-in-part.ts';
import { elementOf, type Side, sides } from './wanted-side.ts';
import { hasOthersWords, withRowsWhole } from './whole-rows.ts';
import { withDrawnOf } from './worked-out.ts';

/** An element that came into another one, or went. */
export type ChildEntry = ElementDeleteEntry | ElementInsertEntry;

export function markupIn(entry: ChildEntry): string {
  return entry.type === 'elementDelete' ? entry.deletedOuterHTML : entry.insertedOuterHTML;
}

/** Puts the entry's child into its parent, unless it is on the page already. */
export function putChild(entry: ChildEntry, othersWrote: boolean): boolean {
  const parent = elementOf(entry);
  const markup = entry.type === 'elementDelete' ? entry.deletedOuterHTML : entry.insertedOuterHTML;
  const child = oneElement(document, stripTransientEditorChrome(markup));
  const id = child && elementIdOf(child);
  if (!parent || !child || (id && liveElementsByIds([id]).length)) return false;
  putChildAt(entry, parent, child, othersWrote);
  const { deletedOuterHTML: _, ...place } = entry as ElementDeleteEntry;
  const insertedOuterHTML = stripTransientEditorChrome(opOuterHTML(child));
  emitInsertion({ ...place, type: 'elementInsert', timestamp: Date.now(), insertedOuterHTML }, parent, child);
  return true;
}

/** A step that takes a column out, or joins cells, can only be taken as a whole: answers whether others have written in one that goes. */
export function takesCellOfOthers(operations: readonly UndoEntry[], side: Side): boolean {
  const [taking] = sides(side, 'elementInsert', 'elementDelete');
  return operations.some((operation) => {
    if (operation.type !== taking) return false;
    const was = stripTransientEditorChrome(markupIn(operation as ChildEntry));
    const id = /^<t[dh]\b/.test(was) ? idOfMarkup(was) : null;
    const cell = id ? liveElementsByIds([id])[0] : undefined;
    return cell !== undefined && hasOthersWords({ was, is: stripTransientEditorChrome(opOuterHTML(cell)) });
  });
}

/** Takes the entry's child off the page. What others wrote in it since comes back with it. */
export function takeChild(entry: ChildEntry): boolean {
  const parent = elementOf(entry);
  const isDelete = entry.type === 'elementDelete';
  const written = isDelete ? entry.deletedOuterHTML : entry.insertedOuterHTML;
  const known = oneElement(document, stripTransientEditorChrome(written));
  const id = known && elementIdOf(known);
  if (!parent || !known) return false;
  const child = id ? liveElementsByIds([id])[0] : authoredChildren(parent)[entry.childIndex];
  if (!child || authoredParent(child) !== parent) return false;
  const markup = stripTransientEditorChrome(opOuterHTML(child));
  // The editor's own marks may have come onto it since, or gone.
  if (!id && !oneElement(document, markup)?.isEqualNode(known)) return false;
  if (isDelete) entry.deletedOuterHTML = markup;
  else entry.insertedOuterHTML = markup;
  recountEntry(entry);
  noteRemovedPlace(entry, parent);
  child.remove();
  const { insertedOuterHTML: _, ...place } = entry as ElementInsertEntry;
  emitOperation({ ...place, type: 'elementDelete', timestamp: Date.now(), deletedOuterHTML: markup });
  return true;
}

/** The person deletes it a second time. What others have written in it since they first did so stays. */
export function takeDeleted(entry: ElementDeleteEntry): boolean {
  const deleted = oneElement(document, stripTransientEditorChrome(entry.deletedOuterHTML));
  const id = deleted && elementIdOf(deleted);
  const now = id ? liveElementsByIds([id])[0] : undefined;
  const known = new Set(deleted ? wordsIn(deleted) : []);
  const isSame = !now || wordsIn(now).every((word) => known.has(word));
  return isSame ? takeChild(entry) : takeRestAround(deleted!);
}

/** Others have kept some of a deleted element's words: the rest comes back around these. */
export function putRestOf({ deletedOuterHTML }: ElementDeleteEntry): boolean {
  const deleted = oneElement(document, stripTransientEditorChrome(deletedOuterHTML));
  return deleted !== null && putRestAround(deleted);
}

/** A deleted paragraph comes back without the words that stand elsewhere, and not at all when all of them do. */
export function putRestBack(entry: ElementDeleteEntry, left: ReadonlySet<string>): boolean {
  const child = oneElement(document, stripTransientEditorChrome(entry.deletedOuterHTML));
  if (!child) return false;
  const texts = document.createTreeWalker(child, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    text.data = text.data.replace(/[^\s\u200b]+[\s\u200b]*/g, (word) => (left.has(word.trim()) ? '' : word));
  }
  if (!child.textContent.trim()) return false;
  entry.deletedOuterHTML = child.outerHTML;
  recountEntry(entry);
  return putChild(entry, true);
}

/** What others wrote in it since stays, with as much of it as holds their words. */
export function takeInserted(entry: ElementInsertEntry): boolean {
  const id = idOfMarkup(entry.insertedOuterHTML);
  const child = id ? liveElementsByIds([id])[0] : undefined;
  const now = child && stripTransientEditorChrome(opOuterHTML(child));
  const inserted = stripTransientEditorChrome(entry.insertedOuterHTML);
  const written = now ? withDrawnOf(now, inserted, '') : inserted;
  const left = now && now !== written ? takeBack(withRowsWhole(written, '', now) ?? written, '', now) : '';
  // The contents of a document follow its headings by themselves: nobody wrote in them.
  const isText = child?.getAttribute('contenteditable') !== 'false';
  // Others have changed the very words.
  if (left === null && isText) return false;
  if (!child || !left || !isText || !left.replace(/<[^>]*>/g, '').trim()) return takeChild(entry);
  shared.set(entry, { left, whole: now! });
  return showShared(entry, child, left);
}

/** The words come back into what was left of the element for the sake of others' words. */
export function putWordsBack(entry: ElementInsertEntry): boolean {
  const known = shared.get(entry);
  const id = idOfMarkup(entry.insertedOuterHTML);
  const child = id ? liveElementsByIds([id])[0] : undefined;
  if (!known || !child) return false;
  const now = stripTransientEditorChrome(opOuterHTML(child));
  const merged = mergeMarkup(known.left, known.whole, now);
  return merged !== null && showShared(entry, child, merged.html);
}

/** Insertions that were taken back in part, because others had written in them. */
const shared = new WeakMap<ElementInsertEntry, { left: string; whole: string }>();

function showShared({ timestamp: _, ...entry }: ElementInsertEntry, child: Element, html: string): boolean {
  const previousOuterHTML = stripTransientEditorChrome(opOuterHTML(child));
  const elementId = elementIdOf(child)!;
  const next = oneElement(document, html);
  if (!next) return false;
  putInner(child, next.innerHTML);
  emitOperation({
    type: 'textEdit',
    timestamp: Date.now(),
    elementId,
    domPath: entry.parentDomPath,
    cssSelector: entry.parentCssSelector,
    previousOuterHTML,
    newOuterHTML: stripTransientEditorChrome(opOuterHTML(child)),
  });
  return true;
}
