/**
 * The builders that describe a change in the page as one edit operation. Each records the operation as one undo step
 * first and then posts it to the shell; `recordSteps`, `pushComposite` and `elementInsertOp` say where they differ. The
 * new side is always read from the page, so that ids given on the way are in it. The old side is what `outerHTML` or
 * `innerHTML` gave before the change.
 */
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import type { ElementInsertEntry, ElementReorderEntry, UndoEntry } from '#shared/page/edit-operation.ts';
import { keepLeadingLineFeeds } from '#shared/page/markup-tags.ts';
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { layers } from '../history/layers.ts';
import { noteRemovedPlace } from '../history/removed-place.ts';
import { undoManager } from '../history/undo-history.ts';
import { assignIdsToDescendants, getOrAssignElementId } from '../identity/element-ids.ts';
import { buildElementReplaceOp, buildFormatChangeOp } from '../identity/element-operations.ts';
import { buildCssSelector, buildDomPath } from '../identity/element-selectors.ts';
import { stripTransientEditorChrome } from './clean-markup.ts';
import { emitInsertion, emitOperation, emitOperations } from './emit-operation.ts';
import { opInnerHTML } from './inner-markup.ts';
import { opOuterHTML } from './outer-markup.ts';

/** Does nothing for an element that has left the page, or when nothing but editor chrome differs. */
export function pushTextEdit(el: Element, previousOuterHTML: string, _newOuterHTML?: string): void {
  if (!document.body?.contains(el)) return;
  const elementId = getOrAssignElementId(el);
  assignIdsToDescendants(el);
  const before = stripTransientEditorChrome(keepLeadingLineFeeds(previousOuterHTML));
  const after = stripTransientEditorChrome(opOuterHTML(el));
  if (before === after) return;
  const step: UndoEntry = {
    type: 'textEdit',
    timestamp: Date.now(),
    elementId,
    domPath: buildDomPath(el),
    cssSelector: buildCssSelector(el),
    previousOuterHTML: before,
    newOuterHTML: after,
  };
  // The shell is to know an id that has just been given, but nobody could see it go.
  const [was, is] = [before, after].map((markup) => markup.replace(ID_IN_TAG, ''));
  if (was === is) emitOperation(step);
  else record(step);
}

export function pushElementReplace(
  el: Element,
  previousOuterHTML: string,
  _newOuterHTML?: string,
  label?: string,
): void {
  record(buildElementReplaceOp(el, keepLeadingLineFeeds(previousOuterHTML), label));
  if (el.closest('[data-lx-sheet]') && !el.matches('figure[data-lx-sheet-chart]')) {
    try {
      layers.refreshSheetChartsSoon();
    } catch {
      // The charts catch up with the next change of the sheet.
    }
  }
}

export function pushFormatChange(
  el: Element,
  previousInnerHTML: string,
  _newInnerHTML?: string,
  label?: string,
): void {
  const entry = buildFormatChangeOp(el, keepLeadingLineFeeds(previousInnerHTML), label);
  record({ ...entry, newInnerHTML: opInnerHTML(el) });
}

/** Builds the step only; the caller records and posts it. */
export function elementReorderOp(parent: Element, previousInnerHTML: string): ElementReorderEntry {
  return reorder(parent, getOrAssignElementId(parent), buildCssSelector(parent), previousInnerHTML);
}

/** `childIndex` counts the parent's children without runtime elements. The child may have gone already or not. */
export function pushElementDelete(parent: Element, childIndex: number, deletedOuterHTML: string): void {
  const entry: UndoEntry = {
    type: 'elementDelete',
    timestamp: Date.now(),
    ...parentPlace(parent),
    childIndex,
    deletedOuterHTML: keepLeadingLineFeeds(deletedOuterHTML),
  };
  noteRemovedPlace(entry, parent);
  record(entry);
}

/** `childIndex` counts the parent's children without runtime elements. */
export function pushElementInsert(parent: Element, childIndex: number, insertedOuterHTML: string): void {
  const entry = elementInsertOp(parent, childIndex, insertedOuterHTML);
  undoManager.push(entry);
  emitInsertion(entry, parent, authoredChildren(parent)[childIndex]);
}

/** Builds the insertion only; the caller records and posts it. */
export function elementInsertOp(
  parent: Element,
  childIndex: number,
  insertedOuterHTML: string,
): ElementInsertEntry {
  const child = authoredChildren(parent)[childIndex];
  if (child) {
    getOrAssignElementId(child);
    assignIdsToDescendants(child);
  }
  return {
    type: 'elementInsert',
    timestamp: Date.now(),
    ...parentPlace(parent),
    childIndex,
    insertedOuterHTML: child ? opOuterHTML(child) : insertedOuterHTML,
  };
}

/**
 * Posts the changes and keeps them as one undo step; none at all are no step. What follows from that step is added to it
 * and posts itself: the list that was given stays as it is.
 */
export function recordSteps(steps: readonly UndoEntry[], label?: string): void {
  emitOperations(steps);
  if (steps.length === 1) undoManager.push(steps[0]!);
  else if (steps.length) pushComposite([...steps], label);
}

/** Records the operations as one undo step and posts nothing, for typing, which the shell has heard of long before. */
export function pushComposite(operations: UndoEntry[], label?: string): void {
  undoManager.push({
    type: 'composite',
    timestamp: Date.now(),
    ...(label === undefined ? {} : { label }),
    operations,
  });
}

/** An entry of older editing code, which names its element by a selector. */
export interface SelectorEntry {
  elementSelector: string;
  /** Outer markup, or inner markup when it begins with "<PARENT_INNER>". */
  previousHTML: string;
  newHTML: string;
}

export function pushUndo({ elementSelector, previousHTML, newHTML }: SelectorEntry): void {
  const el = elementAt(elementSelector);
  const elementId = el && getOrAssignElementId(el);
  if (previousHTML.startsWith(PARENT_INNER)) {
    const entry = reorder(el, elementId, elementSelector, previousHTML.replace(PARENT_INNER, ''));
    record(el ? entry : { ...entry, newInnerHTML: newHTML.replace(PARENT_INNER, '') });
    return;
  }
  if (el) assignIdsToDescendants(el);
  record({
    type: 'elementReplace',
    timestamp: Date.now(),
    ...(elementId ? { elementId } : {}),
    domPath: el ? buildDomPath(el) : [],
    cssSelector: elementSelector,
    previousOuterHTML: keepLeadingLineFeeds(previousHTML),
    newOuterHTML: el ? opOuterHTML(el) : newHTML,
  });
}

const PARENT_INNER = '<PARENT_INNER>';

function record(entry: UndoEntry): void {
  undoManager.push(entry);
  emitOperation(entry);
}

function elementAt(selector: string): Element | null {
  try {
    return document.querySelector(selector);
  } catch {
    return null;
  }
}

function reorder(
  parent: Element | null,
  elementId: string | null,
  cssSelector: string,
  previousInnerHTML: string,
): ElementReorderEntry {
  if (parent) assignIdsToDescendants(parent);
  return {
    type: 'elementReorder',
    timestamp: Date.now(),
    ...(elementId ? { elementId } : {}),
    domPath: parent ? buildDomPath(parent) : [],
    cssSelector,
    previousInnerHTML: keepLeadingLineFeeds(previousInnerHTML),
    newInnerHTML: parent ? opInnerHTML(parent) : '',
  };
}

function parentPlace(parent: Element) {
  return {
    elementId: getOrAssignElementId(parent),
    parentDomPath: buildDomPath(parent),
    parentCssSelector: buildCssSelector(parent),
  };
}
