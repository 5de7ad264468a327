/**
 * What recording, undoing and merging changes need from the layers beside the core, where `core/neighbours/` has no
 * place for it. Each layer fills its part in at start with `provideToHistory`; until then the answers are neutral.
 */
import type { SheetCellsEntry, UndoEntry } from '#shared/page/edit-operation.ts';

export interface HistoryLayers {
  // Text editing
  /**
   * Closes the typing step, runs a change of the page that the person did not type (a collaborator's, or one that has
   * an undo step of its own), and takes what stands there afterwards as where the next typing step begins.
   */
  besideTyping(change: () => void): void;
  /** What the editing element holds now is on the undo stack: the next typing step begins here. */
  restartTypingStep(): void;
  /** The page was replaced whole: nothing is being edited, and nothing of it is recorded. */
  forgetEditing(): void;
  unwrapFindMarks(root: ParentNode): void;
  unwrapFontPreview(root: ParentNode): void;
  /** The offset of a place in the text of `root`, or null. */
  textOffsetAt(root: Node, node: Node, offset: number): number | null;
  /** A collapsed range at an offset in the text of `root`, or null. */
  rangeAtTextOffset(root: Node, offset: number): Range | null;

  // Documents
  /** Puts column sections that the end of a page parts back together. */
  joinColumnParts(root: ParentNode): void;

  // The AI partner
  /** The person takes something back; the partner counts whether that was its own work. */
  noteEditorUndo(): void;

  // Sheets
  isSheetTab(el: Element): boolean;
  /** Commits what is being entered in a cell. */
  flushSheetEntry(): void;
  /** Puts one side of a cell change back on the page and posts it. False when the table or a cell is gone. */
  replaySheetCells(entry: SheetCellsEntry, side: 'before' | 'after'): boolean;
  /** Brings row caches, heads, grid selection and charts in step with tables that an undo or redo changed. */
  /** `areTheirs`: the content has come from somebody else. */
  repairSheets(areTheirs?: boolean): void;
  refreshSheetChartsSoon(): void;
  /**
   * An undo or redo beside the changes of others is about to put another table in the place of one. What formulas name and show by now is put
   * right; `wanted` is the table as the step alone would have it.
   */
  settleTable(old: HTMLTableElement, table: HTMLTableElement, wanted: string): void;
  /** An undo or redo has put another table in the place of one, and has told the shell. `entry` is the step, or the part of it. */
  noteTableReplaced(
    entry: UndoEntry,
    side: 'before' | 'after',
    old: HTMLTableElement,
    table: HTMLTableElement,
  ): void;

  // Slides and drawings
  /** Takes the step in what the person has open on the page, when that has a history of its own and the keyboard. */
  takeInnerStep(dir: 'undo' | 'redo'): boolean;
  /**
   * Runs motion operations on the page and tells the shell; false when the page refuses them, or no longer says what those
   * in `written` have made of it.
   */
  applyMotionOps(operations: unknown[], written: unknown[]): boolean;
  /** Moves the places that a theme changed to the colours before or after it. Answers how many it moved. */
  swapRecolourPlaces(places: unknown[], side: 'before' | 'after'): number;
}

export const layers: HistoryLayers = {
  besideTyping: (change) => change(),
  restartTypingStep: () => {},
  forgetEditing: () => {},
  unwrapFindMarks: () => {},
  unwrapFontPreview: () => {},
  textOffsetAt: () => null,
  rangeAtTextOffset: () => null,
  joinColumnParts: () => {},
  noteEditorUndo: () => {},
  isSheetTab: (el) => el.hasAttribute('data-lx-sheet-tab'),
  flushSheetEntry: () => {},
  replaySheetCells: () => false,
  repairSheets: () => {},
  refreshSheetChartsSoon: () => {},
  settleTable: () => {},
  noteTableReplaced: () => {},
  takeInnerStep: () => false,
  applyMotionOps: () => false,
  swapRecolourPlaces: () => 0,
};

export function provideToHistory(given: Partial<HistoryLayers>): void {
  Object.assign(layers, given);
}
