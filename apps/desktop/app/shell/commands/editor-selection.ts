// How the person picks things in the open page: one by one, several at once, or with a loop around them. On a touch
// screen the page stays a page until they ask to edit it.

import { createStore } from '../../core/store.ts';
import { toEditorFrame } from '../../editor/frame/frame-target.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';
import { isTouchDevice } from '../open-page/preview/full-screen.ts';

export type MultiSelectMode = 'pick' | 'lasso';

export const multiSelectMode = createStore<MultiSelectMode | null>(null);
export const mobileEditing = createStore(false);

let hasSelection = false;

export function isTouchPreview(): boolean {
  return isTouchDevice() && !mobileEditing.get();
}

export function setMobileEditing(engaged: boolean): void {
  if (!engaged) clearEditorSelection();
  mobileEditing.set(engaged);
  toEditorFrame('mobile-editing:set', { engaged });
}

export function beginMultiSelect(mode: MultiSelectMode = 'pick'): void {
  multiSelectMode.set(mode);
  toEditorFrame(mode === 'lasso' ? 'lasso-select:enter' : 'multi-select:enter');
}

export function clearEditorSelection(): void {
  if (multiSelectMode.get()) toEditorFrame('multi-select:exit');
  toEditorFrame('selection:clear');
  multiSelectMode.set(null);
  hasSelection = false;
}

export function isAnythingSelected(): boolean {
  return hasSelection;
}

/** For one opening of a page: follows its frame until the function that it answers is called. */
export function followSelection(): () => void {
  let hasSeveral = false;
  const ends = [
    onFrameReport('element-selected', () => (hasSelection = true)),
    onFrameReport('elements-selected', (elements) => {
      // Taking the last element out of the selection ends picking.
      if (elements.length === 0 && hasSeveral && multiSelectMode.get()) clearEditorSelection();
      hasSelection = hasSeveral = elements.length > 0;
    }),
    onFrameReport('element-deselected', () => (hasSelection = false)),
    onFrameReport('multi-select:exited', () => multiSelectMode.set(null)),
    // A frame that has loaded anew knows nothing of what the person was doing.
    onFrameReport('frame:ready', () => {
      multiSelectMode.set(null);
      if (mobileEditing.get()) toEditorFrame('mobile-editing:set', { engaged: true });
    }),
  ];
  return () => {
    for (const end of ends) end();
    hasSelection = false;
    multiSelectMode.set(null);
    mobileEditing.set(false);
  };
}
