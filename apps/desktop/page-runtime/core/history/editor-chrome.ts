/** Brings what the runtime shows over the page in step with a page that an undo or a redo has just changed. */
import { __lxHidePencil } from '../hover/edit-pencil.ts';
import { positionMultiHighlights } from '../multi-selection/multi-highlights.ts';
import { clearMultiSelection } from '../multi-selection/multi-selection.ts';
import { multiSelectedElements } from '../multi-selection/selected-elements.ts';
import { canvas } from '../neighbours/canvas.ts';
import { documents } from '../neighbours/documents.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { deselectElement } from '../selection/element-selection.ts';
import { selectedElement } from '../selection/selected-element.ts';
import { updateOverlayPosition } from '../selection/selection-chrome.ts';
import { __hideDiscoverHint } from '../teaching/discover-hint.ts';
import { layers } from './layers.ts';
import { afterHistoryStep } from './undo-history.ts';

export function installHistoryChrome(): void {
  afterHistoryStep(reconcileEditorChromeAfterHistory);
}

export function reconcileEditorChromeAfterHistory(): void {
  quietly(__hideDiscoverHint);
  quietly(__lxHidePencil);
  documents.armDocumentWritingSurface();
  textEditing.ensureDocumentCaret();
  if (document.querySelector('[data-lx-sheet-tab]')) quietly(layers.repairSheets);
  quietly(canvas.keepDrawingOpen);
  if (selectedElement?.isConnected) updateOverlayPosition();
  else if (selectedElement) deselectElement();
  if (multiSelectedElements.some((el) => !el.isConnected)) clearMultiSelection();
  else if (multiSelectedElements.length) positionMultiHighlights();
}

function quietly(step: () => void): void {
  try {
    step();
  } catch {
    // The page is right; what is shown over it catches up with the next change.
  }
}
