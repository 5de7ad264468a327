/**
 * The builders that describe a change in the page as one edit operation. Each records the operation as one
 * undo step first and then posts it to the shell; `pushComposite` and `elementInsertOp` say where they differ.
 */

import type { ElementInsertEntry, UndoEntry } from '#shared/page/edit-operation.ts';

/** The new side is read from the element, so that ids given here are in it; nothing happens when it equals the old. */
export function pushTextEdit(_el: Element, _previousOuterHTML: string, _newOuterHTML?: string): void {}

export function pushElementReplace(
  _el: Element,
  _previousOuterHTML: string,
  _newOuterHTML?: string,
  _label?: string,
): void {}

export function pushFormatChange(
  _el: Element,
  _previousInnerHTML: string,
  _newInnerHTML?: string,
  _label?: string,
): void {}

export function pushElementReorder(
  _parent: Element,
  _previousInnerHTML: string,
  _newInnerHTML?: string,
): void {}

/** `childIndex` counts the parent's children without runtime elements. */
export function pushElementDelete(_parent: Element, _childIndex: number, _deletedOuterHTML: string): void {}

/** `childIndex` counts the parent's children without runtime elements. */
export function pushElementInsert(_parent: Element, _childIndex: number, _insertedOuterHTML: string): void {}

/** Builds the insertion only; the caller records and posts it. */
export function elementInsertOp(
  _parent: Element,
  _childIndex: number,
  _insertedOuterHTML: string,
): ElementInsertEntry {
  throw new Error('elementInsertOp is being written');
}

/** Records the operations as one undo step. It posts nothing: the caller posts each operation with `emitOperation`. */
export function pushComposite(_operations: UndoEntry[], _label?: string): void {}

/** An entry of older editing code, which names its element by a selector. */
export interface SelectorEntry {
  elementSelector: string;
  /** Outer markup, or inner markup when it begins with "<PARENT_INNER>". */
  previousHTML: string;
  newHTML: string;
}

export function pushUndo(_entry: SelectorEntry): void {}
