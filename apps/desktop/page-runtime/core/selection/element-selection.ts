/**
 * The one selected element of the frame: what may be selected, and what a selection does. When to select is decided by
 * whoever listens to the person. Several selected elements are a multi-selection, which takes this one's place.
 */
import { __EDITOR_READONLY } from '../frame/frame-state.ts';
import { onHostMessage, postToHost, postToHostOr } from '../frame/host-link.ts';
import { isRuntimeWrapper } from '../frame/runtime-chrome.ts';
import { setGesturePhase } from '../hover/gesture-phase.ts';
import { __pinHoverFor } from '../hygiene/hover-rules.ts';
import { getOrAssignElementId } from '../identity/element-ids.ts';
import { toldElement } from '../identity/told-selectors.ts';
import { clearMultiSelection } from '../multi-selection/multi-selection.ts';
import { cancelMultiSelectMode, multiSelectedElements } from '../multi-selection/selected-elements.ts';
import { aiPartner } from '../neighbours/ai-partner.ts';
import { canvas } from '../neighbours/canvas.ts';
import { documents } from '../neighbours/documents.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { flyCaptureBaseline } from '../operations/element-edit-events.ts';
import { selectedElement, setSelectedElement } from './selected-element.ts';
import { clearOverlay, showSelectionOverlay, whenSelectedIsGone } from './selection-chrome.ts';
import { buildElementSelectionDTO, describeMedia, describeSelected } from './selection-description.ts';
import { __stopTrackingSelected, resetChromeEntrance } from './selection-tracking.ts';

/** Selects an element of the page and reports it. Slides, drawings and what nobody may edit are refused. */
export function selectElementForEdit(pointedAt: Element): void {
  const el = authoredElementFor(pointedAt);
  aiPartner.scheduleAiTarget();
  if (isDataViewPage()) return;
  if (isCanvasSurface(el)) {
    clearOverlay();
    return;
  }
  if (__EDITOR_READONLY || documents.lxOwnsMedia(el)) return;

  setSelectedElement(el);
  textEditing.dropSavedRange();
  flyCaptureBaseline(el);
  setGesturePhase('selected', el);
  showSelectionOverlay(el);
  const elementId = getOrAssignElementId(el);
  postToHostOr(
    (error) => console.error('[webview] selectElementForEdit IPC failed:', error),
    'element-selected',
    describeSelected(el),
  );
  postToHost('cursor-position', { elementId });
}

/** Selects media by the wrapper that stands for it. Answers the element that is selected then. */
export function selectMediaForEdit(mediaEl: Element): Element {
  if (documents.lxOwnsMedia(mediaEl)) return mediaEl;
  const target = mediaEl.closest(EMBED) ?? mediaEl.closest(AUDIO) ?? mediaEl.closest(MOTION_EMBED) ?? mediaEl;
  if (multiSelectedElements.length && !multiSelectedElements.some((el) => related(el, target))) {
    clearMultiSelection();
  }
  if (target === selectedElement) return target;
  if (selectedElement) deselectElement();

  setSelectedElement(target);
  textEditing.dropSavedRange();
  setGesturePhase('selected', target);
  showSelectionOverlay(target);
  postToHostOr(
    (error) => console.error('[webview] selectMediaForEdit IPC failed:', error),
    'element-selected',
    describeMedia(target),
  );
  return target;
}

export function deselectElement(): void {
  setGesturePhase('idle', null);
  aiPartner.scheduleAiTarget();
  resetChromeEntrance();
  if (!selectedElement) return;
  if (selectedElement instanceof HTMLIFrameElement) selectedElement.classList.remove('veskarune-interactive');
  setSelectedElement(null);
  textEditing.dropSavedRange();
  clearOverlay();
  try {
    canvas.clearEndHandles();
  } catch {
    // The deselection stands without it.
  }
  __pinHoverFor(null);
  __stopTrackingSelected();
  postToHost('element-deselected');
}

/** A slide, a drawing, a whole page of a known kind: it holds what can be selected and is never selected itself. */
export function isCanvasSurface(el: Node | null): boolean {
  if (!(el instanceof Element)) return false;
  if (el.hasAttribute('data-lx-visual') || el.hasAttribute('data-lumivex-presentation')) return true;
  const container = canvas.contractProfileFor(el)?.container;
  if (!container) return false;
  try {
    return el.matches(container);
  } catch {
    return false;
  }
}

/** What the shell asks about the selection. */
export function installSelectionMessages(): void {
  whenSelectedIsGone(deselectElement);
  onHostMessage('selection:clear', () => {
    cancelMultiSelectMode();
    if (multiSelectedElements.length) clearMultiSelection();
    deselectElement();
  });
  onHostMessage('get-fresh-context', ({ selector, requestId }) => {
    const el = elementAt(selector);
    postToHost('fresh-context', { requestId, context: el && buildElementSelectionDTO(el) });
  });
}

const EMBED = '[data-veskarune-embed]';
const AUDIO = '[data-veskarune-audio]';
const MOTION_EMBED = '[data-lx-motion-page]';

/** A wrapper of the runtime stands for what is around it. */
function authoredElementFor(el: Element): Element {
  let authored = el;
  while (isRuntimeWrapper(authored) && authored.parentElement) authored = authored.parentElement;
  return authored;
}

/** A page that shows the answers of another one is looked at, never edited. */
function isDataViewPage(): boolean {
  return document.querySelector('meta[name="veska-rune-data-view"]') !== null;
}

function related(a: Element, b: Element): boolean {
  return a.contains(b) || b.contains(a);
}

function elementAt(selector: string): Element | null {
  try {
    return toldElement(selector);
  } catch {
    return null;
  }
}
