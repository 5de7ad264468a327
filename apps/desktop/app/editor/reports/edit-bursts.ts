// Adds what the frame tells of its undo history and of changed elements to the count of edits at the open place.
import type { FrameToHost } from '#shared/frame/frame-channels.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import type { EditKind } from '../../core/engagement/edit-burst.ts';
import {
  noteAiEdit,
  noteEditKind,
  noteElementChanged,
  noteElementsOnPage,
  noteUndo,
} from '../../core/engagement/segments.ts';

/** While an AI writes the page, what is pushed is not the person's. */
export function noteBurstUndoState(state: Partial<FrameToHost['undo-state']>, isAiWriting: boolean): void {
  const { lastOp, opType, undoDepth = 1, elementsOnPage } = state ?? {};
  if (typeof elementsOnPage === 'number') noteElementsOnPage(elementsOnPage);
  if (lastOp === 'undo') noteUndo({ ai: opType === 'aiEdit', depth: undoDepth });
  if (lastOp !== 'push') return;
  const kind = KINDS[opType as UndoEntry['type']];
  if (opType === 'aiEdit') noteAiEdit();
  else if (!isAiWriting && kind) noteEditKind(kind);
}

export function noteBurstElementEdit(
  payload: Partial<FrameToHost['element-edit-event']>,
  isAiWriting: boolean,
): void {
  const { source, eleId, beforeLen, afterLen } = payload ?? {};
  if (isAiWriting || source !== 'MANUAL') return;
  noteElementChanged({
    eleId: typeof eleId === 'string' ? eleId : null,
    beforeLen: typeof beforeLen === 'number' ? beforeLen : 0,
    afterLen: typeof afterLen === 'number' ? afterLen : 0,
  });
}

const KINDS: Partial<Record<UndoEntry['type'], EditKind>> = {
  textEdit: 'text',
  sheetCells: 'text',
  formatChange: 'format',
  styleChange: 'format',
  deckRecolour: 'format',
  docDesign: 'format',
  pageDesign: 'format',
  attributeChange: 'structure',
  elementReorder: 'structure',
  elementReplace: 'structure',
  composite: 'structure',
  motionStudio: 'structure',
  elementDelete: 'delete',
  elementInsert: 'insert',
};
