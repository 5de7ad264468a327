/**
 * Lines that are cut and pasted in one page are to stand in one place. Where somebody was writing in one as it was cut, it may have come
 * back whole, with their words: then the paste takes it from there, and its writer goes along.
 */

import { innerOf, withAllBack, withWordsBack } from '#shared/page/carried-line.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { IDENTIFIED_SELECTOR } from '#shared/page/element-id.ts';
import { elementAt, ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { withSplices } from '#shared/text/with-splices.ts';
import { isElementLockedByAI } from '../../core/ai-edits/ai-locks.ts';
import { idOfMarkup } from '../../core/collaboration/blocks.ts';
import { noteChangedElement } from '../../core/collaboration/own-changes.ts';
import { isCommented } from '../../core/comments/comment-marks.ts';
import { onHostMessage, postToHost } from '../../core/frame/host-link.ts';
import { endTypingNow } from '../../core/history/cut-typing.ts';
import { afterHistoryStep, undoManager } from '../../core/history/undo-history.ts';
import { getElementId } from '../../core/identity/element-ids.ts';
import { buildElementDeleteOp } from '../../core/identity/element-operations.ts';
import { liveElementsByIds } from '../../core/identity/live-elements.ts';
import { lowestCommonAncestor } from '../../core/multi-selection/multi-edit.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { withoutMarks } from '../../core/operations/inner-markup.ts';
import { putInner } from '../../core/operations/put-inner.ts';
import { recordSteps } from '../../core/operations/record-edit.ts';
import { isEmptyLine } from '../caret/landing-caret.ts';
import { removeEmptied } from '../keys/emptied-blocks.ts';
import { caretContextFor } from '../session/text-hosts.ts';

/** Whatever is copied takes the place of what was cut before. `html` is what goes to the clipboard. */
export function noteCopied(html: string, host: Element): void {
  const template = document.createElement('template');
  template.innerHTML = html;
  const live = new Map(
    Array.from(host.querySelectorAll(IDENTIFIED_SELECTOR), (el) => [elementIdOf(el), el] as const),
  );
  // Of a line that was copied in part, the other part stays the line.
  const lines = [...template.content.querySelectorAll(IDENTIFIED_SELECTOR)].filter((line) => {
    const there = live.get(elementIdOf(line));
    return there?.matches(`${LINES}, ${BOX}, table, ul, ol`) && lettersIn(line) === lettersIn(there);
  });
  const all = lines.flatMap((line) => [line, ...line.querySelectorAll(IDENTIFIED_SELECTOR)]);
  copied = new Set(all.map((el) => elementIdOf(el)!));
  copiedIn = getElementId(host);
  cut.clear();
}

/** What was copied last has just been taken away. */
export function noteCut(): void {
  for (const id of copied) if (liveElementsByIds([id]).length === 0) cut.add(id);
}

/** The last step has taken it away. */
export function noteCutStep(): void {
  cutStep = cut.size > 0 ? undoManager.undoStack.at(-1) : undefined;
}

/** Once it is pasted, it is what stands there: what is pasted again is a copy. */
export function notePasted(): void {
  const last = undoManager.undoStack.at(-1);
  pasted = [...carrying].filter((id) => liveElementsByIds([id]).length > 0);
  const areTwo = pasted.length > 0 && cutStep && last && last !== cutStep;
  carried = areTwo ? { ids: pasted, taken: cutStep!, put: last } : null;
  // Others have written in them already.
  if (wereBack.size > 0) followOthers();
  // The colleague's letters stand at the caret now. They are no word that this person is writing, and may go to their place.
  if (pasted.length > 0) endTypingNow();
  const [from, to] = liveElementsByIds([copiedIn ?? '', pasted[0] ?? '']);
  // Until the shell has heard of it, the one place belongs to the other.
  if (from && to && !from.contains(to)) noteChangedElement(lowestCommonAncestor(from, to) ?? document.body);
  cutStep = undefined;
  cut.clear();
  carrying = new Set();
}

/** The last step has taken it away and put it elsewhere. */
export function noteMovedStep(): void {
  const put = undoManager.undoStack.at(-1);
  carried = pasted.length > 0 && put ? { ids: pasted, taken: null, put } : null;
}

/**
 * Others have written since, and perhaps in these very lines: neither half of the way could be taken back alone without parting their
 * words from the others. So both are one step from then on, which moves the lines with all that stands in them.
 */
function followOthers(): void {
  if (!carried) return;
  const { undoStack, redoStack } = undoManager;
  const { taken, put, ids } = carried;
  if (taken) {
    if (undoStack.at(-1) !== put || !undoStack.includes(taken)) {
      carried = null;
      return;
    }
    const cutting = operationsOf(taken).filter((one) => !wereBack.has(idOfDeleted(one) ?? idOfEdited(one)));
    // Of a list, only the point may have been back in which somebody is writing.
    const gone = new Set(cutting.map(idOfDeleted).filter(Boolean));
    const operations = [...cutting, ...operationsOf(put).filter((one) => !gone.has(idOfDeleted(one)))];
    // Its first half was made on the page of that time: some of the lines have come back since.
    const step = { ...put, type: 'composite', operations, __rg: taken.__rg } as UndoEntry;
    undoManager.undoStack = [...undoStack.filter((one) => one !== taken && one !== put), step];
    carried = { ids, taken: null, put: step };
  } else if (![undoStack, redoStack].some((stack) => stack.includes(put))) carried = null;
  followWords();
}

/** A whole chapter may have been carried, and each letter of a colleague asks for all of it: the page is looked through once. */
function linesThere(ids: Iterable<string>): Map<string, Element> {
  const wanted = new Set(ids);
  const lines = new Map<string, Element>();
  for (const el of document.querySelectorAll(IDENTIFIED_SELECTOR)) {
    const id = elementIdOf(el);
    if (id && wanted.has(id) && !lines.has(id)) lines.set(id, el);
  }
  return lines;
}

/** Wherever the step knows one of the lines, it knows it as it is now. */
function followWords(): void {
  if (!carried || carried.taken) return;
  const lines = linesThere(carried.ids);
  for (const operation of operationsOf(carried.put)) takeWordsIn(operation, lines);
}

function operationsOf(step: UndoEntry): readonly UndoEntry[] {
  return step.type === 'composite' ? step.operations : [step];
}

function idOfDeleted(operation: UndoEntry): string | null {
  return operation.type === 'elementDelete' ? idOfMarkup(operation.deletedOuterHTML) : null;
}

function idOfEdited(operation: UndoEntry): string | null {
  const isEdit = operation.type === 'textEdit' || operation.type === 'elementReplace';
  return isEdit ? (operation.elementId ?? null) : null;
}

function takeWordsIn(operation: UndoEntry, lines: ReadonlyMap<string, Element>): void {
  const known = operation as unknown as Record<string, unknown>;
  for (const [name, markup] of Object.entries(known))
    if (/HTML$/.test(name) && typeof markup === 'string') known[name] = withWordsOf(markup, lines);
}

function withWordsOf(markup: string, lines: ReadonlyMap<string, Element>): string {
  const splices: TextSplice[] = [];
  let end = 0;
  for (const { 1: id, index } of markup.matchAll(ID_IN_TAG)) {
    // What stands in another one has come with that.
    const el = index < end ? undefined : lines.get(id!);
    const start = markup.lastIndexOf('<', index);
    const old = el ? elementAt(markup, start) : null;
    if (!old) continue;
    end = start + old.length;
    const from = old.indexOf('>') + 1;
    splices.push({
      index: start + from,
      deleteCount: old.lastIndexOf('<') - from,
      insert: writtenIn(el!),
    });
  }
  return withSplices(markup, splices.reverse());
}

/**
 * To be called while the pasted lines have the ids of their originals. Answers how to make them the very lines that were cut, with all that
 * others have written in these meanwhile. They are pasted into `host`, which tells of itself what changes in it, at the caret or behind `goal`,
 * which stays.
 */
export function asLinesThatWereCut(
  content: ParentNode,
  host: Element | null,
  goal: Node | null = null,
): () => void {
  const caret = getSelection()?.anchorNode ?? null;
  const isCut = (el: Element) => cut.has(elementIdOf(el) ?? '');
  const there = (el: Element) => liveElementsByIds([elementIdOf(el)!])[0] ?? null;
  const all = [...content.querySelectorAll(`${LINES}, ${BOX}, table, span`)].filter(isCut).filter((line) => {
    const now = there(line);
    const isFree = !now || (!now.contains(caret) && !now.contains(goal) && !isElementLockedByAI(now));
    return isFree && (!now || withAllBack(line.innerHTML, writtenIn(now)) !== null);
  });
  // What stands in one of them, or in a table, goes with it.
  const isInside = (line: Element) => all.some((one) => one !== line && one.contains(line));
  const outer = all.filter((line) => !line.parentElement?.closest('table') && !isInside(line));
  const lists = [...content.querySelectorAll('ul, ol')].filter((list) => isCut(list) && !there(list));
  const ids = outer.map((line) => elementIdOf(line)!);
  wereBack = new Set(outer.filter(there).map(elementIdOf));
  const inside = outer.flatMap((line) => [...line.querySelectorAll('*')].filter(isCut));
  carrying = new Set([...ids, ...[...lists, ...inside].map((el) => elementIdOf(el)!)]);
  if (ids.length > 0) postToHost('change:begins');
  return () => {
    for (const line of outer) {
      // A link to it goes along, unless something is written in its old place.
      const left = document.getElementById(elementIdOf(line)!);
      if (left && host?.contains(left) && isEmptyLine(left)) left.removeAttribute('id');
      const old = there(line);
      if (!old || old === line) continue;
      const holder = old.parentElement;
      const text = caretContextFor(holder)?.container ?? host ?? document.body;
      const gone: UndoEntry[] = [];
      const isHere = host?.contains(old) === true;
      const tell = (el: Element) => isHere || gone.push(buildElementDeleteOp(el));
      tell(old);
      takeIn(line, old);
      old.remove();
      removeEmptied(holder, text, tell);
      recordSteps(gone);
    }
  };
}

/** Others are writing in the old one, and perhaps nothing but their words has come back. */
function takeIn(line: Element, old: Element): void {
  putInner(line, withWordsBack(line.innerHTML, writtenIn(old)));
}

function writtenIn(el: Element): string {
  return innerOf(stripTransientEditorChrome(el.outerHTML));
}

/** The lines that were carried last, until the shell has told that it knows where they are now. */
export function linesOnTheirWay(): readonly string[] {
  return carried && !carried.isHeard && undoManager.undoStack.includes(carried.put) ? carried.ids : [];
}

export function noteHeardOfCarried(): void {
  if (carried) carried.isHeard = true;
}

/** It was cut, and is just being pasted. */
export function isCarried(el: Element): boolean {
  return carrying.has(elementIdOf(el) ?? '');
}

/** The words of a pasted line keep its id wherever they go: comments find them by it, and so does whoever else is writing among them. */
export function isFollowed(line: Element): boolean {
  return isCommented(line) || isCarried(line);
}

export function installCutLines(): void {
  // Once it is shown.
  onHostMessage('set-content', () => queueMicrotask(followOthers));
  // Whoever takes the cut back, and then pastes, wants both.
  afterHistoryStep(() => {
    for (const id of cut) if (liveElementsByIds([id]).length > 0) cut.delete(id);
    // They may have gone back, or forth again.
    if (carried) carried.isHeard = false;
    followWords();
  });
}

const BOX = '[data-lumivex-box]';
const LINES = 'p, h1, h2, h3, h4, h5, h6, li, blockquote, pre';

let copied: ReadonlySet<string> = new Set();
/** The id of the text, or the element, that held it. */
let copiedIn: string | null = null;
let carrying: ReadonlySet<string> = new Set();
/** The ids of those that were carried last. */
let pasted: readonly string[] = [];
/** The ids of lines, and of what stands in them, that have left the page with the last copy. */
const cut = new Set<string>();
let cutStep: UndoEntry | undefined;
/** What stood in the page again as it was pasted: the paste alone has moved it. */
let wereBack: ReadonlySet<string | null> = new Set();
/** The lines that were carried last, and the steps that have taken them away and put them elsewhere. */
let carried: {
  ids: readonly string[];
  taken: UndoEntry | null;
  put: UndoEntry;
  isHeard?: boolean;
} | null = null;

function lettersIn(el: Element | undefined): string | undefined {
  return el && withoutMarks(el.textContent).replace(/[\s\u200b]/g, '');
}
