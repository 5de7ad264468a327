/**
 * Shortcuts for selected objects that the shell caught because it had the keyboard. A key press that the frame has just
 * handled itself comes back this way too, as an echo.
 */
import type { ObjectKey } from '#shared/frame/frame-channels.ts';
import { onHostMessage } from '../../core/frame/host-link.ts';
import { copyMultiElements } from '../../core/multi-selection/multi-copy.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { editingElement } from '../session/editing-state.ts';
import { isBoxKeyEcho, noteBoxKey } from './box-key-echo.ts';
import { applyToolbarAction } from './dispatcher.ts';

export function installObjectKeys(): void {
  for (const type of ['copy', 'cut', 'paste']) {
    document.addEventListener(type, noteBoxKey, true);
  }
  onHostMessage('object-key', hostObjectKey);
}

export function hostObjectKey(which: ObjectKey): void {
  if (isBoxKeyEcho() || editingElement) return;
  switch (which) {
    case 'copy':
      if (multiSelectedElements.length) copyMultiElements(multiSelectedElements);
      else if (selectedElement) applyToolbarAction({ command: 'copyElement' });
      break;
    case 'paste':
      if (selectedElement || canvas.pasteTargetSlide()) applyToolbarAction({ command: 'pasteElement' });
      break;
    case 'group':
      applyToolbarAction({ command: 'groupElements' });
      break;
    case 'ungroup':
      applyToolbarAction({ command: 'ungroupElement' });
      break;
  }
}
