/** Joins drawings to the frame: how they are opened, and who hears the pointer and the keys while one is. */

import { onEveryHostMessage } from '../../core/frame/host-link.ts';
import { provideToHistory } from '../../core/history/layers.ts';
import { afterHistoryStep } from '../../core/history/undo-history.ts';
import { onElementsAdded } from '../../core/hygiene/page-watch.ts';
import { registerToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { armDrawingsOnLoad } from './closed-drawings.ts';
import { onDrawDoubleClick } from './drawing-mode.ts';
import { onDrawKeyDown, onLabelInput, onLabelPaste } from './keys.ts';
import { drawing, isInDrawing } from './open-drawing.ts';
import { insertImage } from './pictures.ts';
import { onDrawMouseEvent, onDrawPointerDown, onDrawPointerMove, onDrawPointerUp } from './pointer.ts';
import {
  adoptDrawCanvas,
  bringBackDrawn,
  flushLabel,
  reacquireDrawCanvas,
  takeInnerStep,
} from './reporting.ts';

export function installDrawings(): void {
  armDrawingsOnLoad();
  registerToolbarCommands({ insertImage });
  provideToHistory({ takeInnerStep });
  afterHistoryStep(bringBackDrawn);
  // On the window: whatever else hears of presses and keys stands on the document.
  const hear = <K extends keyof WindowEventMap>(
    types: readonly K[],
    rule: (event: WindowEventMap[K]) => void,
  ) => {
    for (const type of types) addEventListener(type, rule, true);
  };
  hear(['dblclick'], onDrawDoubleClick);
  hear(['pointerdown'], onDrawPointerDown);
  hear(['pointermove'], onDrawPointerMove);
  hear(['pointerup', 'pointercancel'], (event) => onDrawPointerUp(event));
  hear(
    ['mousedown', 'mouseup', 'mousemove', 'click', 'dblclick', 'contextmenu', 'dragstart'],
    onDrawMouseEvent,
  );
  hear(['touchstart', 'touchmove', 'touchend'], (event) => {
    if (isInDrawing(event.target)) event.stopImmediatePropagation();
  });
  hear(['keydown'], onDrawKeyDown);
  hear(['beforeinput', 'input'], onLabelInput);
  hear(['copy', 'cut', 'paste'], onLabelPaste);

  onElementsAdded((el) => {
    if (!drawing.canvas || drawing.canvas.isConnected) return;
    const again = el.matches('[data-lx-draw]') ? el : el.querySelector('[data-lx-draw]');
    if (again instanceof HTMLElement) adoptDrawCanvas(again);
    else reacquireDrawCanvas();
  });
  // The shell asks for the last words before it saves or goes elsewhere.
  onEveryHostMessage((channel) => channel === 'typing:flush' && flushLabel());
  addEventListener('beforeunload', flushLabel);
}
