/**
 * Shortcuts for selected objects that the shell caught because it had the keyboard. A key press that the frame has just
 * handled itself comes back this way too, as an echo.
 */
import { pasteAgain } from '#shared/frame/dom/pasted-again.ts';
import type { ObjectKey } from '#shared/frame/frame-channels.ts';
import type { Pasted } from '#shared/frame/pasted.ts';
import { __EDITOR_MODE_DETECT__ } from '../../core/frame/frame-state.ts';
import { onHostMessage } from '../../core/frame/host-link.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { isForTool } from '../../core/input/clipboard-target.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import {
  copyMultiElements,
  cutMultiElements,
  keepCopies,
  wasCopiedSince,
} from '../../core/multi-selection/multi-copy.ts';
import { setMultiSelectedElements } from '../../core/multi-selection/multi-selection.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { editingElement } from '../session/editing-state.ts';
import { isBoxKeyEcho, noteBoxKey } from './box-key-echo.ts';
import { applyToolbarAction } from './dispatcher.ts';

export function installObjectKeys(): void {
  for (const type of ['copy', 'cut', 'paste']) {
    // What is pasted here for the shell is no press of its own.
    document.addEventListener(type, ({ isTrusted }) => isTrusted && noteBoxKey(), true);
  }
  onHostMessage('object-key', hostObjectKey);
  // On the window: behind whoever knows more of the place.
  addEventListener('copy', (event) => void takeObjects(event));
  addEventListener('cut', (event) => {
    if (!isForObjects(event) || blockedByReadOnly()) return;
    const elements = takeObjects(event);
    if (!elements.length) return;
    setMultiSelectedElements(elements);
    cutMultiElements('Cut');
  });
  addEventListener('paste', (event) => {
    if (!isForObjects(event)) return;
    const data = event.clipboardData!;
    const texts = Object.fromEntries(['text/html', 'text/plain'].map((type) => [type, data.getData(type)]));
    if (wasCopiedSince({ texts, files: [...data.files] })) return;
    applyToolbarAction({ command: 'pasteElement' });
    event.preventDefault();
  });
}

/** Answers what is on the clipboard then. */
function takeObjects(event: ClipboardEvent): Element[] {
  const selected = multiSelectedElements.length ? multiSelectedElements : [selectedElement];
  const elements = isForObjects(event) ? selected.filter((el) => el !== null) : [];
  if (!elements.length) return [];
  event.clipboardData!.setData('text/html', keepCopies(elements));
  event.preventDefault();
  return elements;
}

/** Nobody else has answered it, and no words are selected or written. */
function isForObjects(event: ClipboardEvent): boolean {
  if (!__EDITOR_MODE_DETECT__ || event.defaultPrevented || editingElement || isForTool(event)) return false;
  const isInField = elementOf(event.target)?.closest('input, textarea, select');
  return !isInField && getSelection()?.isCollapsed !== false && event.clipboardData !== null;
}

/** `pasted` is what the clipboard holds. */
export function hostObjectKey(which: ObjectKey, pasted?: Pasted): void {
  if (isBoxKeyEcho() || editingElement) return;
  switch (which) {
    case 'copy':
      if (multiSelectedElements.length) copyMultiElements(multiSelectedElements);
      else if (selectedElement) applyToolbarAction({ command: 'copyElement' });
      break;
    case 'paste':
      if (!selectedElement && !canvas.pasteTargetSlide()) break;
      if (pasted && wasCopiedSince(pasted)) pasteAgain(document.body, pasted);
      else applyToolbarAction({ command: 'pasteElement' });
      break;
    case 'group':
      applyToolbarAction({ command: 'groupElements' });
      break;
    case 'ungroup':
      applyToolbarAction({ command: 'ungroupElement' });
      break;
  }
}
