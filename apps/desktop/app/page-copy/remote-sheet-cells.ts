// A collaborator's sheet cells arrive twice: at once as an operation, and a moment later inside the whole page's text.
// This remembers the text that the first must lead to, so that the second is known for its echo.
import type { SheetCellsOp } from '#shared/page/edit-operation.ts';
import { applySheetCellOps } from './sheet-cells.ts';

export interface RemoteSheetCells {
  /** Applies a collaborator's operation to the copy; `serialise` writes the copy as it is then. */
  noteOp(op: Partial<SheetCellsOp> | { type: string }, copy: Document | null, serialise: () => string): void;
  /** Whether the copy shows exactly this page already. */
  alreadyShown(pageText: string): boolean;
  /**
   * The copy as it was when all that the person had changed in it was handed over, as long as it holds cells whose text
   * hasn't come: what differs from it is the person's own. Null when the copy is ahead of nobody.
   */
  handedOver(): string | null;
  /** The person's changes up to this text have been handed over. */
  noteHandedOver(pageText: string): void;
  reset(): void;
}

export function createRemoteSheetCells(): RemoteSheetCells {
  let expected: string | null = null;
  let ahead: string | null = null;
  return {
    noteOp(op, copy, serialise) {
      expected = null;
      const { type, tableId, cells, tableAttrs, tail } = op as Partial<SheetCellsOp>;
      if (!copy || type !== 'sheetCells' || typeof tableId !== 'string' || !Array.isArray(cells)) return;
      if (applySheetCellOps(copy, { tableId, cells, tableAttrs, tail }, true).ok)
        expected = ahead = serialise();
    },
    alreadyShown(pageText) {
      ahead = null;
      const isEcho = expected === pageText;
      if (!isEcho) expected = null;
      return isEcho;
    },
    handedOver: () => ahead,
    noteHandedOver(pageText) {
      if (ahead !== null) expected = ahead = pageText;
    },
    reset() {
      expected = null;
      ahead = null;
    },
  };
}
