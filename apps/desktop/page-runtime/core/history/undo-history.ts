/** The undo history of the page in this frame: one list of steps to take back and one to do again. */

import type { UndoEntry } from '#shared/page/edit-operation.ts';

export class UndoManager {
  /** Oldest first; the last entry is undone next. */
  undoStack: UndoEntry[] = [];
  /** The last entry is redone next. */
  redoStack: UndoEntry[] = [];
  maxSize = 200;
  /** How many undos were made in a row. */
  undoChain = 0;

  /** Records the entry as one undo step. It posts nothing to the shell but the state of the history. */
  push(_entry: UndoEntry): void {}

  undo(): void {}

  redo(): void {}
}

export const undoManager = new UndoManager();

/** One undo as the person asks for it: typing is closed first, and the caret goes back to where it was. */
export function performUndo(): void {}

export function performRedo(): void {}
