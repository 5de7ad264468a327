/** What a finger moves a selected element by: on the element itself it would scroll the page. A mouse needs none. */
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { chromeElement, chromeStyle } from '../../core/frame/runtime-chrome.ts';
import { flowDragTargetFor } from '../../core/hover/edge-band.ts';
import { countAsDrag } from '../../core/hover/gesture-phase.ts';
import { __liveHandleDrag, setLiveHandleDrag } from '../../core/input/interrupted-gestures.ts';
import { onEscape } from '../../core/input/on-escape.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';
import { SELECTION_COLOR } from '../../core/selection/chrome-look.ts';
import { addSelectionPart, held } from '../../core/selection/selection-chrome.ts';
import { clearChipsOf } from '../../core/tool-kit/action-chip.ts';
import { coordinateOwnerFor } from '../layout/coordinate-owner.ts';
import { createBoxDrag } from './box-drag.ts';

/**
 * The pieces meet in `byFinger`: the pointerdown listener records what kind of pointer pressed
 * last, and the selection part reads it when chrome is built for a selected element. A press on
 * the handle then goes to `follow`, which runs the drag.
 */
export function installMoveHandle(): void {
  let byFinger = false;
  // Both callbacks read `__liveHandleDrag` at the time they are called, so one registration covers
  // every later drag. Ending it from here passes true, which takes the move back.
  countAsDrag(
    () => __liveHandleDrag !== null,
    () => __liveHandleDrag?.finish(true),
  );
  const onPress = ({ isTrusted, pointerType }: PointerEvent) => {
    // A tap is told on as the click of a mouse.
    if (isTrusted) byFinger = pointerType === 'touch';
  };
  // Capturing on the window hears the press before handlers on elements can stop it.
  addEventListener('pointerdown', onPress, true);
  addSelectionPart((target, container, { x, y, w }) => {
    if (!byFinger || __EDITOR_READONLY || textEditing.editingElement()) return;
    // An element that is moved by way of another one, its owner, gets no handle of its own.
    if (!(target instanceof HTMLElement) || movedBy(target) !== target) return;
    chromeStyle('lx-move-handle', 'chrome-css', CSS_TEXT);
    const handle = chromeElement('div', 'drag-handle');
    handle.innerHTML = GLYPH;
    // Stands 8 px right of the element, but stays on the screen: with `innerWidth` 400 and a right
    // edge at 390, 398 is cut to 360, which leaves 4 px beside the 36 px handle.
    handle.style.left = `${Math.max(GAP_PX, Math.min(x + w + 2 * GAP_PX, innerWidth - SIZE_PX - GAP_PX))}px`;
    handle.style.top = `${Math.max(GAP_PX, y)}px`;
    handle.addEventListener('pointerdown', (press) => {
      if (press.button !== 0) return;
      press.preventDefault();
      press.stopPropagation();
      follow(handle, target, press);
    });
    container.append(handle);
    // Beside an object as wide as the screen there is no place but theirs.
    clearChipsOf(container, handle);
  });
}

function movedBy(el: Element): HTMLElement | null {
  return coordinateOwnerFor(el) ?? flowDragTargetFor(el);
}

function follow(handle: HTMLElement, el: HTMLElement, { clientX, clientY, pointerId }: PointerEvent): void {
  const drag = createBoxDrag(el, clientX, clientY, { clamped: true });
  // Without a drag nothing has been held or registered yet, so there is nothing to undo.
  if (!drag) return;
  // A finger belongs to what it has touched, for as long as that is on the page.
  held.add(handle);
  const listening = new AbortController();
  // Listeners go first, so that no later event of the same finger can end the drag twice. A tap
  // without movement is cancelled too, and so commits nothing.
  const finish = (cancelled: boolean) => {
    listening.abort();
    setLiveHandleDrag(null);
    held.delete(handle);
    // What has moved gets new chrome.
    if (drag.moved) handle.remove();
    if (cancelled || !drag.moved) drag.cancel();
    else drag.commit();
  };
  setLiveHandleDrag({ pointerId, finish });

  // Hears only the pointer that began the drag, so a second finger neither moves nor ends it. The
  // shared signal removes all these listeners at once.
  const on = (type: string, heard: (event: PointerEvent) => void) =>
    addEventListener(
      type,
      (event) => (event as PointerEvent).pointerId === pointerId && heard(event as PointerEvent),
      {
        capture: true,
        signal: listening.signal,
      },
    );
  on('pointermove', (event) => drag.move(event.clientX, event.clientY, event));
  on('pointerup', () => finish(false));
  on('pointercancel', () => finish(true));
  onEscape(listening.signal, () => finish(true));
}

/**
 * Used by the clamping and the style alike; `CSS_TEXT` reads it while the module loads, so it must
 * be declared above it.
 */
const SIZE_PX = 36;
const GAP_PX = 4;

const GLYPH =
  '<svg viewBox="0 0 24 24" width="20" height="20" fill="none" stroke="currentColor" stroke-width="2" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true"><path d="M12 3v18M3 12h18M9 6l3-3 3 3M9 18l3 3 3-3M6 9l-3 3 3 3M18 9l3 3-3 3"/></svg>';

/**
 * `all: initial` must come first, as it would reset whatever is declared before it. `touch-action:
 * none` keeps the browser from scrolling with the finger, which would end the drag by a
 * pointercancel.
 */
const CSS_TEXT = `
[data-veskarune-overlay="drag-handle"] {
  all: initial;
  position: fixed;
  display: grid;
  place-items: center;
  box-sizing: border-box;
  width: ${SIZE_PX}px;
  height: ${SIZE_PX}px;
  border-radius: 50%;
  background: #fff;
  color: ${SELECTION_COLOR};
  box-shadow: 0 1px 6px rgba(15,23,42,0.28);
  cursor: grab;
  pointer-events: auto;
  touch-action: none;
}`;
