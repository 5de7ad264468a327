/**
 * A press on a dropdown opens its picker only after a short wait, so that a double press can mean "edit this" without
 * the picker flashing up first.
 */

import { frameLog } from '../frame/frame-log.ts';
import { __EDITOR_MODE_DETECT__, waitsForTouchEditing } from '../frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../frame/runtime-chrome.ts';
import { playOwns } from '../locks/play-objects.ts';

export const SELECT_PICKER_DEFER_MS = 260;

export const SELECT_PICKER_SUPPORTED =
  typeof HTMLSelectElement !== 'undefined' && 'showPicker' in HTMLSelectElement.prototype;

export function selectPickerPress(event: MouseEvent): void {
  __maybeCancelDeferredSelectPicker(event);
  if (!__EDITOR_MODE_DETECT__ || playOwns(event) || waitsForTouchEditing()) return;
  const target = elementOf(event.target);
  if (!target || isOverlayElement(target)) return;
  const select = target.closest('select');
  if (!select || select.disabled || !opensPicker(select) || select.closest('.veska-rune-card-body')) return;
  if (event.button === 2) event.preventDefault();
  if (event.button !== 0 || !SELECT_PICKER_SUPPORTED) return;
  event.preventDefault();
  if (event.shiftKey) return;
  if (event.detail >= 2) cancelDeferral();
  else __deferSelectPickerOpen(select);
}

export function __deferSelectPickerOpen(select: HTMLSelectElement): void {
  cancelDeferral();
  const timer = window.setTimeout(() => {
    __deferredSelectPicker = null;
    if (!select.isConnected || select.disabled) return;
    try {
      select.focus({ preventScroll: true });
      select.showPicker();
    } catch (error) {
      frameLog.warn('[select-picker] deferred showPicker failed:', error);
    }
  }, SELECT_PICKER_DEFER_MS);
  __deferredSelectPicker = { select, timer };
}

let __deferredSelectPicker: { select: HTMLSelectElement; timer: number } | null = null;

/** A press anywhere else means that the person has turned to something else. */
function __maybeCancelDeferredSelectPicker(event: MouseEvent): void {
  const waiting = __deferredSelectPicker?.select;
  if (waiting && !waiting.contains(elementOf(event.target))) cancelDeferral();
}

function cancelDeferral(): void {
  if (__deferredSelectPicker) clearTimeout(__deferredSelectPicker.timer);
  __deferredSelectPicker = null;
}

/** A select with several rows shows them as a list in the page. */
export function opensPicker(select: HTMLSelectElement): boolean {
  return !select.multiple && select.size <= 1;
}
