/**
 * Several selected elements, in the order in which they were chosen. They take the place of the single selection, and
 * the shell is told of every change.
 */
import type { ElementSelectionDTO } from '#shared/frame/element-selection.ts';
import { __IS_TOUCH } from '../frame/frame-state.ts';
import { postToHostOr } from '../frame/host-link.ts';
import { isOverlayElement } from '../frame/runtime-chrome.ts';
import { getOrAssignElementId } from '../identity/element-ids.ts';
import { documents } from '../neighbours/documents.ts';
import { sheets } from '../neighbours/sheets.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { selectedElement, setSelectedElement } from '../selection/selected-element.ts';
import { clearOverlay } from '../selection/selection-chrome.ts';
import { buildElementSelectionDTO } from '../selection/selection-description.ts';
import { __stopTrackingSelected } from '../selection/selection-tracking.ts';
import { reportCommonFormatting } from './common-formatting.ts';
import { ensureMultiUnionListeners, positionMultiHighlights } from './multi-highlights.ts';
import { keepMultiSelected, multiSelectedElements, multiSelectMarquee } from './selected-elements.ts';

/** Calls the listener whenever other elements are selected, or none any more. */
export function onMultiSelectionChange(changed: () => void): void {
  listeners.push(changed);
}

export function setMultiSelectedElements(els: readonly Element[]): void {
  if (selectedElement) {
    clearOverlay();
    __stopTrackingSelected();
    setSelectedElement(null);
  }
  // Commands for text must not fall back on words that were selected before.
  textEditing.dropSavedRange();
  keepMultiSelected([...els]);
  ensureMultiUnionListeners();
  showMembers();
  report();
}

/** Adds the element or takes it away. A single selected element becomes the first of the several. */
export function toggleMultiSelectedElement(el: Element | null): void {
  if (!el || isOverlayElement(el) || el === document.body || el === document.documentElement) return;
  const single = selectedElement;
  const joins = single && single !== el && single.isConnected && !multiSelectedElements.includes(single);
  const chosen = joins ? [single, ...multiSelectedElements] : multiSelectedElements;
  if (chosen.includes(el)) {
    setMultiSelectedElements(chosen.filter((other) => other !== el));
    return;
  }
  getOrAssignElementId(el);
  setMultiSelectedElements([...chosen, el]);
}

/**
 * Ends the multi-selection. The shell hears of it when nothing takes its place, unless something is just about to
 * (`quiet`).
 */
export function clearMultiSelection(quiet = false): void {
  const had = multiSelectedElements.length > 0;
  keepMultiSelected([]);
  showMembers();
  if (!had) return;
  queueMicrotask(() => {
    if (multiSelectedElements.length || selectedElement || multiSelectMarquee) return;
    if (!quiet) report();
    resumeWriting();
  });
}

/** In a document the caret comes back when nothing is selected any more, and in a sheet the cell in hand takes the keys. */
export function resumeWriting(): void {
  documents.armDocumentWritingSurface();
  if (__IS_TOUCH) return;
  textEditing.ensureDocumentCaret();
  if (document.hasFocus()) sheets.typeOnInCell();
}

/** What the shell is told: a description of each element, in the order in which they were chosen. */
export function buildMultiSelectionPayload(els: readonly Element[]): ElementSelectionDTO[] {
  return els.map(buildElementSelectionDTO);
}

const listeners: (() => void)[] = [];

function showMembers(): void {
  positionMultiHighlights();
  for (const changed of listeners) changed();
}

function report(): void {
  postToHostOr(
    (error) => console.error('[webview] elements-selected IPC failed:', error),
    'elements-selected',
    buildMultiSelectionPayload(multiSelectedElements),
  );
  if (multiSelectedElements.length) reportCommonFormatting();
}
