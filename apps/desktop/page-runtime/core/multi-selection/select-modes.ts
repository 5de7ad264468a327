/** Starts the marquee and the lasso when the shell asks for them, and makes what they take the multi-selection. */
import { i18n } from '../frame/frame-strings.ts';
import { onHostMessage, postToHost } from '../frame/host-link.ts';
import { isOverlayElement } from '../frame/runtime-chrome.ts';
import { getOrAssignElementId } from '../identity/element-ids.ts';
import { playingObjectOf } from '../locks/play-objects.ts';
import { canvas } from '../neighbours/canvas.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { deselectElement, isCanvasSurface } from '../selection/element-selection.ts';
import { selectedElement } from '../selection/selected-element.ts';
import type { AreaModeOptions } from './area-mode.ts';
import { startLassoSelect } from './lasso.ts';
import { startMarqueeSelect } from './marquee.ts';
import { clearMultiSelection, resumeWriting, setMultiSelectedElements } from './multi-selection.ts';
import {
  cancelMultiSelectMode,
  multiSelectMarquee,
  type SelectMode,
  setMultiSelectMarquee,
} from './selected-elements.ts';

export function enterMultiSelectMode(): void {
  enterMode(startMarqueeSelect, i18n('multiSelect.marqueeHint'));
}

export function enterLassoSelectMode(): void {
  enterMode(startLassoSelect, i18n('multiSelect.lassoHint'));
}

export function installSelectModes(): void {
  onHostMessage('multi-select:enter', enterMultiSelectMode);
  onHostMessage('lasso-select:enter', enterLassoSelectMode);
  onHostMessage('multi-select:exit', () => {
    const wasDrawing = multiSelectMarquee !== null;
    cancelMultiSelectMode();
    // Told to the shell, too: its bars still show what was selected.
    clearMultiSelection();
    if (wasDrawing) resumeWriting();
  });
}

/**
 * What a drawn area never takes: the runtime's own elements, the page itself, slides and drawings (they hold what can
 * be selected), and the inside of a game.
 */
export function isOutOfArea(el: Element): boolean {
  if (isOverlayElement(el) || el.matches('html, body, main') || isCanvasSurface(el)) return true;
  const object = playingObjectOf(el);
  return object !== null && object !== el;
}

/** On a slide or in a drawing the placed object is picked, not a line in it. */
export function pickedUnitOf(el: Element): Element {
  const profile = canvas.contractProfileFor(el);
  const placed = profile?.selectionUnit === 'element' ? el.closest(profile.element) : null;
  return placed ?? canvas.caretObjectFor(el) ?? el;
}

function enterMode(start: (options: AreaModeOptions) => SelectMode, hint: string): void {
  if (multiSelectMarquee) return;
  if (textEditing.editingElement()) textEditing.stopTextEditing();
  if (selectedElement) deselectElement();
  clearMultiSelection();
  const leave = (reason: 'empty' | 'esc') => {
    postToHost('multi-select:exited', { reason });
    resumeWriting();
  };
  const mode = start({
    excludeFn: isOutOfArea,
    unitOf: pickedUnitOf,
    hint,
    onComplete(survivors) {
      setMultiSelectMarquee(null);
      if (!survivors.length) {
        leave('empty');
        return;
      }
      for (const el of survivors) getOrAssignElementId(el);
      setMultiSelectedElements(survivors);
    },
    onCancel() {
      setMultiSelectMarquee(null);
      leave('esc');
    },
  });
  setMultiSelectMarquee(mode);
}
