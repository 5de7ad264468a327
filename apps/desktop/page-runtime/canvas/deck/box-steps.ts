/**
 * A slide by keyboard: Tab leads from box to box, and out behind the last one. Enter or F2 writes in the one that is selected, as
 * a letter does, and Escape selects it again; a drawing opens. Each box is read out as it is reached.
 */
import { keyOf } from '#shared/frame/key-of.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { onHostMessage } from '../../core/frame/host-link.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { deselectElement, selectElementForEdit } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { tkRoot } from '../../core/tool-kit/tool-elements.ts';
import { typingTargetIn } from '../../editing/caret/typing-target.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { startTextEditing } from '../../editing/session/text-session.ts';
import { containersOf, ON_STAGE_ATTR, resolveDeckShell } from '../deck-shell.ts';
import { enterDrawEdit, selectedDrawing } from '../drawing/drawing-mode.ts';
import { deckTextBodyFor } from './box-text.ts';
import { showSlides } from './start-hold.ts';

export function installBoxSteps(): void {
  onHostMessage('deck:configure', ({ enabled }) => enabled && addEntrance());
  document.addEventListener('keydown', (event) => {
    const isCommand = event.ctrlKey || event.metaKey || event.altKey;
    if (event.defaultPrevented || isCommand || !isForSlide(event.target)) return;
    const key = keyOf(event);
    const isTaken = key === 'Tab' ? step(event.shiftKey ? -1 : 1) : /^(?:Enter|F2)$/.test(key ?? '') && write();
    if (isTaken) event.preventDefault();
  });
}

/** Nothing of a slide takes the focus by itself: Tab from the shell would pass it. */
function addEntrance(): void {
  if (document.querySelector(`[${OVERLAY_ATTR}="${ENTRANCE}"]`)) return;
  const entrance = tkRoot('', ENTRANCE);
  entrance.tabIndex = 0;
  entrance.style.cssText = 'position: fixed; width: 1px; height: 1px; outline: none';
  entrance.addEventListener('focus', () => {
    // The keys are the box's from here on.
    entrance.blur();
    if (!selectedElement) step(1);
  });
  document.body.prepend(entrance);
  spoken = tkRoot('', 'slide-box-spoken');
  spoken.setAttribute('aria-live', 'polite');
  spoken.style.cssText = 'position: fixed; width: 1px; height: 1px; overflow: hidden; clip-path: inset(50%)';
  document.body.append(spoken);
}

let spoken: HTMLElement | null = null;
const SPOKEN_MAX = 80;

function readOut(box: HTMLElement): void {
  const words = oneLine(box.textContent) || box.querySelector('img')?.alt || box.localName;
  if (spoken) spoken.textContent = words.slice(0, SPOKEN_MAX);
}

const ENTRANCE = 'slide-entrance';

function isForSlide(target: EventTarget | null): boolean {
  const el = elementOf(target);
  if (__EDITOR_READONLY || editingElement || multiSelectedElements.length || !el) return false;
  return !isOverlayElement(el) && !el.closest('a, button, input, select, textarea, [tabindex]');
}

/** Answers whether there was a box to go to. */
function step(by: 1 | -1): boolean {
  const boxes = boxesOnStage();
  const at = selectedElement ? boxes.findIndex((box) => box.contains(selectedElement)) : -1;
  const next = at < 0 ? boxes.at(by < 0 ? -1 : 0) : boxes[at + by];
  if (!next) {
    if (selectedElement) deselectElement();
    return false;
  }
  showSlides();
  selectElementForEdit(next);
  readOut(next);
  return true;
}

function write(): boolean {
  if (!selectedElement || !boxesOnStage().length) return false;
  const text = typingTargetIn(selectedElement);
  const drawn = selectedDrawing();
  if (drawn && (!text || drawn.contains(text))) {
    enterDrawEdit(drawn);
    return true;
  }
  if (!text) return false;
  startTextEditing(deckTextBodyFor(text as HTMLElement));
  getSelection()?.selectAllChildren(text);
  getSelection()?.collapseToEnd();
  return true;
}

/** Those of the slide itself, not the boxes within a group. */
function boxesOnStage(): HTMLElement[] {
  const shell = resolveDeckShell();
  if (shell?.shell.unit !== 'slide') return [];
  const slides = containersOf(shell);
  const slide = slides.find((each) => each.hasAttribute(ON_STAGE_ATTR)) ?? slides[0];
  return [...(slide?.querySelectorAll<HTMLElement>('[data-lumivex-box]') ?? [])].filter(
    (box) => !box.parentElement?.closest('[data-lumivex-box]'),
  );
}
