/**
 * Shows one side of an undo entry on the page: the side before it to undo, the side after it to redo. Whatever
 * changes is posted to the shell as it goes, so that its copy follows.
 *
 * What somebody else wrote into an element since is kept: only the difference between the two sides is taken out of
 * what stands there now, or put into it. When that difference has no certain place any more, the page stays as it is.
 */
import { DOC_LOOK_ATTR, wornDocDesign } from '#shared/documents/dom/apply-design.ts';
import { authoredChildren, authoredParent } from '#shared/page/dom/authored-tree.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { oneElement } from '#shared/page/dom/one-element.ts';
import { writeStyle, writtenStyle } from '#shared/page/dom/written-style.ts';
import type {
  AiEditEntry,
  AttributeChangeEntry,
  DeckRecolourEntry,
  DocDesignEntry,
  ElementDeleteEntry,
  ElementInsertEntry,
  ElementReorderEntry,
  ElementReplaceEntry,
  FormatChangeEntry,
  StyleChangeEntry,
  TextEditEntry,
  UndoEntry,
} from '#shared/page/edit-operation.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { movesBetween, withMovesOfBoth } from '#shared/page/moved-elements.ts';
import { mergeMarkup, takeBack } from '#shared/text/markup-merge.ts';
import { mergeWordEdit } from '#shared/text/text-merge-words.ts';
import { stepsOf } from '../ai-edits/ai-edit-entry.ts';
import { idOfMarkup } from '../collaboration/blocks.ts';
import { remoteGeneration } from '../collaboration/report-stamp.ts';
import { sendContentChanged } from '../frame/content-report.ts';
import { postToHost } from '../frame/host-link.ts';
import { generateVeskaruneId } from '../identity/element-ids.ts';
import { buildCssSelector } from '../identity/element-selectors.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';
import { canvas } from '../neighbours/canvas.ts';
import { documents } from '../neighbours/documents.ts';
import { stripTransientEditorChrome } from '../operations/clean-markup.ts';
import { emitInsertion, emitOperation } from '../operations/emit-operation.ts';
import { innerPieces, joinPieces } from '../operations/inner-markup.ts';
import { opOuterHTML } from '../operations/outer-markup.ts';
import { putInner } from '../operations/put-inner.ts';
import { withoutBroughtBack } from './brought-back.ts';
import { withoutDeletedRows } from './deleted-rows.ts';
import { withIdsOnce } from './ids-once.ts';
import { putRestAround, takeRestAround, wordsIn } from './kept-in-part.ts';
import { layers } from './layers.ts';
import {
  type Halves,
  halvesOf,
  isMovedOn,
  joinedBy,
  joinedInto,
  leftBefore,
  splitFrom,
  standsInAnother,
  wordsLeftIn,
} from './moved-words.ts';
import { withLinesOpen } from './open-lines.ts';
import { keepingStage, replaceElementKeepingStage, restoreDocumentFromSnapshot } from './page-snapshot.ts';
import { noteRemovedPlace, putChildAt } from './removed-place.ts';
import { redoTypingRuns, takeBackTypingRuns } from './typing-runs.ts';
import { recountEntry } from './undo-budget.ts';
import { withWordsWhole } from './whole-words.ts';

export type Side = 'before' | 'after';

/** Answers whether the page changed. `generation` is that of the step which the entry belongs to. */
export function replayEntry(entry: UndoEntry, side: Side, generation = entry.__rg): boolean {
  const othersWrote = generation !== undefined && generation < remoteGeneration();
  switch (entry.type) {
    case 'textEdit':
    case 'elementReplace':
      return showOuter(entry, side, othersWrote);
    case 'formatChange':
    case 'elementReorder':
      return showInner(entry, side, othersWrote);
    case 'styleChange':
      return showStyle(entry, side, othersWrote);
    case 'attributeChange':
      return showAttribute(entry, side, othersWrote);
    case 'elementDelete':
      if (side === 'after') return othersWrote ? takeDeleted(entry) : takeChild(entry);
      if (othersWrote && standsInAnother(entry)) return false;
      return putChild(entry, othersWrote) || (othersWrote && putRestOf(entry));
    case 'elementInsert':
      if (side === 'after') return putChild(entry, othersWrote) || putWordsBack(entry);
      return othersWrote ? takeInserted(entry) : takeChild(entry);
    case 'composite':
      return (
        (othersWrote ? (side === 'before' ? takeBackTypingRuns(entry) : redoTypingRuns(entry)) : null) ??
        showAll(entry.operations, side, generation)
      );
    case 'aiEdit':
      return showAiEdit(entry, side, generation);
    case 'sheetCells':
      return layers.replaySheetCells(entry, side);
    case 'motionStudio': {
      const [wanted, written] = sides(side, entry.inverse, entry.forward);
      return layers.applyMotionOps(wanted, othersWrote ? written : []);
    }
    case 'deckRecolour':
      return showColours(entry, side);
    case 'docDesign':
      return showDesign(entry, side, othersWrote);
    case 'pageDesign':
      postToHost('history:page-design', { stepId: entry.stepId, side });
      return true;
  }
}

function showOuter(entry: TextEditEntry | ElementReplaceEntry, side: Side, othersWrote: boolean): boolean {
  const el = elementOf(entry);
  if (!othersWrote) return el !== null && showOuterIn(el, entry, side, false);
  const [wanted, written] = sides(side, entry.previousOuterHTML, entry.newOuterHTML).map((html) =>
    oneElement(document, stripTransientEditorChrome(html)),
  );
  if (!wanted || !written) return false;
  const joined = !el && entry.elementId ? joinedInto(entry.elementId) : null;
  const moved = el ? splitFrom(el, written, wanted) : joined ? [joined] : [];
  const left = el && leftBefore(el, written, wanted);
  const changed = el !== null && showOuterIn(el, entry, side, true);
  if (left) return putWordsIn(left.el, entry, (now) => now.slice(0, -left.words.length)) || changed;
  return moved.map((place) => showWordsIn(place, entry, written, wanted)).includes(true) || changed;
}

function showOuterIn(
  el: Element,
  entry: TextEditEntry | ElementReplaceEntry,
  side: Side,
  othersWrote: boolean,
): boolean {
  const [wanted, written] = sides(side, entry.previousOuterHTML, entry.newOuterHTML);
  const now = stripTransientEditorChrome(opOuterHTML(el));
  const merged = differenceIn(now, written, wanted, othersWrote);
  const isRedo = othersWrote && side === 'after' && merged !== null;
  const difference = isRedo ? withWordsWhole(merged, now, wanted) : merged;
  if (difference === null || difference === now) return false;
  const html = othersWrote ? withLinesOpen(difference, now) : difference;
  const shown = replaceElementKeepingStage(el, html);
  if (!shown) return false;
  // The side before an edit may be older than the id by which the shell and later steps know the element.
  if (entry.elementId && !elementIdOf(shown)) shown.setAttribute(ELEMENT_ID_ATTR, entry.elementId);
  const newOuterHTML = stripTransientEditorChrome(opOuterHTML(shown));
  emitOperation({ ...entry, timestamp: Date.now(), newOuterHTML }, now);
  if (el instanceof HTMLTableElement && shown instanceof HTMLTableElement)
    layers.noteTableReplaced(entry, side, el, shown);
  return true;
}

/** The step was made in another paragraph, from which others have moved the words to this one. */
function showWordsIn(
  el: Element,
  entry: TextEditEntry | ElementReplaceEntry,
  written: Element,
  wanted: Element,
): boolean {
  return putWordsIn(el, entry, (now) => differenceIn(now, written.innerHTML, wanted.innerHTML, true));
}

function putWordsIn(
  el: Element,
  { domPath, cssSelector }: TextEditEntry | ElementReplaceEntry,
  change: (now: string) => string | null,
): boolean {
  const elementId = elementIdOf(el);
  const pieces = innerPieces(el);
  const now = joinPieces(pieces);
  const html = change(now);
  if (!elementId || html === null || html === now) return false;
  const previousOuterHTML = stripTransientEditorChrome(opOuterHTML(el));
  putInner(el, html, pieces);
  const newOuterHTML = stripTransientEditorChrome(opOuterHTML(el));
  const place = { elementId, domPath, cssSelector };
  emitOperation({ type: 'textEdit', timestamp: Date.now(), ...place, previousOuterHTML, newOuterHTML });
  return true;
}

function showInner(entry: FormatChangeEntry | ElementReorderEntry, side: Side, othersWrote: boolean): boolean {
  const el = elementOf(entry);
  if (!el) return false;
  const [wanted, written] = sides(side, entry.previousInnerHTML, entry.newInnerHTML).map(
    stripTransientEditorChrome,
  ) as [string, string];
  const pieces = innerPieces(el);
  const now = joinPieces(pieces);
  // What others have written in a moved element goes back with it.
  const isMove = othersWrote && entry.type === 'elementReorder' && movesBetween(written, wanted).length > 0;
  // Others may have moved it there already.
  const html = isMove
    ? withMovesOfBoth(written, wanted, now)[2]
    : differenceIn(now, written, wanted, othersWrote);
  if (html === null || html === now) return false;
  keepingStage(() => putInner(el, html, pieces));
  emitOperation({ ...entry, timestamp: Date.now(), newInnerHTML: html }, now);
  return true;
}

function showStyle(entry: StyleChangeEntry, side: Side, othersWrote: boolean): boolean {
  const el = elementOf(entry);
  if (!(el instanceof HTMLElement || el instanceof SVGElement)) return false;
  const [wanted, written] = sides(side, entry.previousValue, entry.newValue);
  const now = writtenStyle(el, entry.property);
  if (now === wanted || (othersWrote && now !== written)) return false;
  writeStyle(el, entry.property, wanted);
  const { elementId, domPath, cssSelector } = entry;
  const place = { elementId, domPath, cssSelector, timestamp: Date.now() };
  if (el.hasAttribute('style')) emitOperation({ ...entry, ...place, newValue: wanted });
  // An element that had no styles of its own has no empty ones afterwards, in the shell's copy neither.
  else
    emitOperation({ type: 'attributeChange', ...place, attribute: 'style', previousValue: '', newValue: null });
  return true;
}

function showAttribute(entry: AttributeChangeEntry, side: Side, othersWrote: boolean): boolean {
  const el = elementOf(entry);
  if (!el) return false;
  const [wanted, written] = sides(side, entry.previousValue, entry.newValue);
  const now = el.getAttribute(entry.attribute);
  if (now === wanted || (othersWrote && now !== written)) return false;
  if (wanted === null) el.removeAttribute(entry.attribute);
  else el.setAttribute(entry.attribute, wanted);
  emitOperation({ ...entry, timestamp: Date.now(), newValue: wanted });
  return true;
}

/** Puts the entry's child into its parent, unless it is on the page already. */
function putChild(entry: ElementDeleteEntry | ElementInsertEntry, othersWrote: boolean): boolean {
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

/** The person deletes it a second time. What others have written in it since they first did so stays. */
function takeDeleted(entry: ElementDeleteEntry): boolean {
  const deleted = oneElement(document, stripTransientEditorChrome(entry.deletedOuterHTML));
  const id = deleted && elementIdOf(deleted);
  const now = id ? liveElementsByIds([id])[0] : undefined;
  const known = new Set(deleted ? wordsIn(deleted) : []);
  const isSame = !now || wordsIn(now).every((word) => known.has(word));
  return isSame ? takeChild(entry) : takeRestAround(deleted!);
}

function putRestOf({ deletedOuterHTML }: ElementDeleteEntry): boolean {
  const deleted = oneElement(document, stripTransientEditorChrome(deletedOuterHTML));
  return deleted !== null && putRestAround(deleted);
}

/** Takes the entry's child off the page. What others wrote in it since comes back with it. */
function takeChild(entry: ElementDeleteEntry | ElementInsertEntry): boolean {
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

/** What others wrote in it since stays, with as much of it as holds their words. */
function takeInserted(entry: ElementInsertEntry): boolean {
  const id = idOfMarkup(entry.insertedOuterHTML);
  const child = id ? liveElementsByIds([id])[0] : undefined;
  const now = child && stripTransientEditorChrome(opOuterHTML(child));
  const written = stripTransientEditorChrome(entry.insertedOuterHTML);
  const left = now && now !== written ? takeBack(written, '', now) : '';
  // The contents of a document follow its headings by themselves: nobody wrote in them.
  const isText = child?.getAttribute('contenteditable') !== 'false';
  // Others have changed the very words.
  if (left === null && isText) return false;
  if (!child || !left || !isText || !left.replace(/<[^>]*>/g, '').trim()) return takeChild(entry);
  shared.set(entry, { left, whole: now! });
  return showShared(entry, child, left);
}

function putWordsBack(entry: ElementInsertEntry): boolean {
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

/** Members are taken back last to first: each was made on the page that the one before it had left. */
function showAll(operations: readonly UndoEntry[], side: Side, generation: number | undefined): boolean {
  const settled = new Set<UndoEntry>();
  /** Null when the operation is no part of a move. */
  const takeMoved = (operation: UndoEntry) => {
    const place = placeMovedTo(operation, operations, side);
    if (!place) return null;
    const isTaken = takeAlong(operation as ChildEntry, place);
    // Others have taken it away since, or the place where it belongs.
    if (!isTaken) settled.add(place);
    return isTaken;
  };
  if (side === 'after') {
    const othersWrote = generation !== undefined && generation < remoteGeneration();
    return operations
      .map((operation) => {
        const joined = othersWrote ? joinedBy(operation, operations) : null;
        if (joined && joinAsTheyAre(operation as TextEditEntry, joined)) {
          settled.add(joined);
          return true;
        }
        return takeMoved(operation) ?? (!settled.has(operation) && replayEntry(operation, side, generation));
      })
      .includes(true);
  }
  return operations
    .toReversed()
    .map((operation) => {
      const isTaken = takeMoved(operation);
      if (isTaken !== null) return isTaken;
      if (generation === undefined || generation >= remoteGeneration())
        return replayEntry(operation, side, generation);
      const joined = joinedBy(operation, operations);
      const isMoved = joined !== null && isMovedOn(operation, joined);
      if (joined && (isMoved || splitAgain(operation as TextEditEntry, joined))) {
        settled.add(joined);
        return !isMoved;
      }
      // The paragraph would bring back what can't be taken out of the other one.
      if (joined && !standsWhole(operation as TextEditEntry, joined)) {
        settled.add(joined);
        return false;
      }
      if (operation.type === 'elementDelete' && !settled.has(operation)) {
        const left = wordsLeftIn(operation, operations);
        if (left.size) return putRestBack(operation, left);
      }
      const halves = halvesOf(operation, operations);
      if (halves) for (const half of halves.operations) settled.add(half);
      return halves ? joinAgain(halves) : !settled.has(operation) && replayEntry(operation, side, generation);
    })
    .includes(true);
}

/** A deleted paragraph comes back without the words that stand elsewhere, and not at all when all of them do. */
function putRestBack(entry: ElementDeleteEntry, left: ReadonlySet<string>): boolean {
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

type ChildEntry = ElementDeleteEntry | ElementInsertEntry;

/** A step that takes an element out and puts it in elsewhere has moved it. Answers the half that puts it in now. */
function placeMovedTo(taking: UndoEntry, operations: readonly UndoEntry[], side: Side): ChildEntry | null {
  const [from, to] = sides(side, 'elementDelete', 'elementInsert').toReversed();
  if (taking.type !== from) return null;
  const id = idOfMarkup(markupIn(taking as ChildEntry));
  const isPlace = (other: UndoEntry): other is ChildEntry =>
    other.type === to && idOfMarkup(markupIn(other as ChildEntry)) === id;
  return (id && operations.find(isPlace)) || null;
}

/** Takes a moved element off the page, to be put in at its other place as it is now, with all that others wrote in it. */
function takeAlong(taking: ChildEntry, place: ChildEntry): boolean {
  const [written, wanted] = [taking, place].map((entry) => stripTransientEditorChrome(markupIn(entry)));
  if (!elementOf(place) || !takeChild(taking)) return false;
  const now = markupIn(taking);
  const markup = written === wanted ? now : (differenceIn(now, written!, wanted!, true) ?? now);
  if (place.type === 'elementDelete') place.deletedOuterHTML = markup;
  else place.insertedOuterHTML = markup;
  recountEntry(place);
  return true;
}

function markupIn(entry: ChildEntry): string {
  return entry.type === 'elementDelete' ? entry.deletedOuterHTML : entry.insertedOuterHTML;
}

/** Others have gone on writing in the second of two paragraphs that the person has joined: it is theirs as it is now. */
function splitAgain(join: TextEditEntry, paragraph: ElementDeleteEntry): boolean {
  const first = elementOf(join);
  const second = oneElement(document, stripTransientEditorChrome(paragraph.deletedOuterHTML));
  const id = second && elementIdOf(second);
  if (!first || !id || liveElementsByIds([id]).length) return false;
  const pieces = innerPieces(first);
  const now = joinPieces(pieces);
  const known = second.innerHTML;
  const [beginning, at] = beginningsOf(known)
    .map((beginning) => [beginning, now.indexOf(beginning)] as const)
    .find(([beginning, at]) => at > 0 && now.lastIndexOf(beginning) === at) ?? ['', -1];
  second.innerHTML = now.slice(at);
  if (!beginning || now.slice(at) === known || second.innerHTML !== now.slice(at)) return false;
  const previousOuterHTML = stripTransientEditorChrome(opOuterHTML(first));
  putInner(first, now.slice(0, at), pieces);
  const newOuterHTML = stripTransientEditorChrome(opOuterHTML(first));
  emitOperation({ ...join, timestamp: Date.now(), previousOuterHTML, newOuterHTML });
  paragraph.deletedOuterHTML = second.outerHTML;
  recountEntry(paragraph);
  return putChild(paragraph, true);
}

/** What tells where a paragraph begins among other words: so many letters, or else its first word. */
function beginningsOf(html: string): string[] {
  const [word = ''] = /^(?:\s|&nbsp;|<[^<>]*>)*[^\s<>&]{2,}/.exec(html) ?? [];
  return [html.slice(0, ENOUGH), word].filter(Boolean);
}

const ENOUGH = 12;

/** Nobody has changed the words of the second of two paragraphs since the person has joined them. */
function standsWhole(join: TextEditEntry, paragraph: ElementDeleteEntry): boolean {
  const first = elementOf(join);
  const second = oneElement(document, stripTransientEditorChrome(paragraph.deletedOuterHTML));
  return !first || !second || joinPieces(innerPieces(first)).includes(second.innerHTML);
}

/**
 * The person joins two paragraphs once more, and others have written in the second since. False when the step has done more than join
 * them.
 */
function joinAsTheyAre(join: TextEditEntry, paragraph: ElementDeleteEntry): boolean {
  const [before, after, deleted] = [join.previousOuterHTML, join.newOuterHTML, paragraph.deletedOuterHTML].map(
    (html) => oneElement(document, stripTransientEditorChrome(html)),
  );
  const id = deleted && elementIdOf(deleted);
  const [first, second] = [elementOf(join), id ? liveElementsByIds([id])[0] : undefined];
  if (!first || !second || after?.innerHTML !== `${before?.innerHTML}${deleted?.innerHTML}`) return false;
  const previousOuterHTML = stripTransientEditorChrome(opOuterHTML(first));
  if (!joinNow(first, second, paragraph, join)) return false;
  // The next undo parts them there.
  Object.assign(join, { previousOuterHTML, newOuterHTML: stripTransientEditorChrome(opOuterHTML(first)) });
  recountEntry(join);
  return true;
}

function joinNow(first: Element, second: Element, taking: ChildEntry, step: TextEditEntry): boolean {
  const previousOuterHTML = stripTransientEditorChrome(opOuterHTML(first));
  const pieces = innerPieces(first);
  const html = joinPieces(pieces) + joinPieces(innerPieces(second));
  if (!takeChild(taking)) return false;
  putInner(first, html, pieces);
  const newOuterHTML = stripTransientEditorChrome(opOuterHTML(first));
  emitOperation({ ...step, timestamp: Date.now(), previousOuterHTML, newOuterHTML });
  return true;
}

/** All that stands in them now becomes one paragraph again. */
function joinAgain({ operations: [split, insertion], first, second }: Halves): boolean {
  const moved = oneElement(document, insertion.insertedOuterHTML)?.innerHTML ?? '';
  if (!joinNow(first, second, insertion, split)) return false;
  // What was typed in the first half along with it.
  const unsplit = split.newOuterHTML.replace(/(?=<\/[^<>]*>$)/, () => moved);
  if (unsplit !== split.previousOuterHTML) showOuter({ ...split, newOuterHTML: unsplit }, 'before', true);
  return true;
}

/** An AI edit is a list of changed elements, or the whole page before and after it. */
function showAiEdit(entry: AiEditEntry, side: Side, generation: number | undefined): boolean {
  const { fullSnapshotBefore: before, fullSnapshotAfter: after } = entry;
  if (before === undefined || after === undefined) return showAll(stepsOf(entry), side, generation);
  const [wanted, written] = sides(side, before, after);
  const othersWrote = generation !== undefined && generation < remoteGeneration();
  const now = stripTransientEditorChrome(document.documentElement.outerHTML);
  const page = differenceIn(now, written, wanted, othersWrote);
  if (page === null || page === now) return false;
  restoreDocumentFromSnapshot(page);
  sendContentChanged('body');
  return true;
}

function showDesign({ before, after, look }: DocDesignEntry, side: Side, othersWrote: boolean): boolean {
  const [design, written] = sides(side, before, after);
  // Others have chosen another one since.
  if (othersWrote && (wornDocDesign(document)?.slug ?? '') !== (written?.slug ?? '')) return false;
  if (!documents.applyDocDesign(document, design)) return false;
  sendContentChanged('body', { machine: true, docDesign: design });
  documents.schedulePagination();
  const root = document.querySelector('[data-lx-doc]');
  const [elementId, previousValue] = [root && elementIdOf(root), root?.getAttribute(DOC_LOOK_ATTR) ?? null];
  if (design || !elementId || previousValue === look) return true;
  // Without a design it has the look again that it had.
  const place = { elementId, attribute: DOC_LOOK_ATTR, cssSelector: '', domPath: [] };
  const timestamp = Date.now();
  showAttribute(
    { type: 'attributeChange', timestamp, ...place, previousValue, newValue: look },
    'after',
    false,
  );
  return true;
}

function showColours(entry: DeckRecolourEntry, side: Side): boolean {
  if (!layers.swapRecolourPlaces(entry.places, side)) return false;
  const deck = canvas.resolveDeckShell()?.root ?? document.body;
  sendContentChanged(buildCssSelector(deck), {
    machine: true,
    recolour: side === 'before' ? null : entry.rot,
    recolourId: entry.journalId,
  });
  return true;
}

/** The side to show, and the one that the page should show now. */
function sides<T>(side: Side, before: T, after: T): [wanted: T, written: T] {
  return side === 'before' ? [before, after] : [after, before];
}

/** The markup to show. Null when others have changed what the step is about. */
function differenceIn(now: string, written: string, wanted: string, othersWrote: boolean): string | null {
  if (now === written) return wanted;
  if (!othersWrote) return mergeWordEdit(written, wanted, now) ?? wanted;
  const [known, back] = withoutDeletedRows([written, wanted], now);
  const missing = withoutBroughtBack(back, known, now);
  const html = mergeWordEdit(known, missing, now) ?? takeBack(known, missing, now);
  return html && withIdsOnce(html, now, generateVeskaruneId);
}

/** An older entry may know its element by a selector only. */
function elementOf(entry: UndoEntry): Element | null {
  if ('elementId' in entry && entry.elementId) return liveElementsByIds([entry.elementId])[0] ?? null;
  const selector = 'cssSelector' in entry ? entry.cssSelector : null;
  try {
    return selector ? document.querySelector(selector) : null;
  } catch {
    return null;
  }
}
