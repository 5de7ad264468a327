/** Joins lines and shapes to the page: lines follow their shapes, can be picked, and show their ends when selected. */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { selectorForElementId } from '#shared/page/element-id.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { addUndoFollowers } from '../../core/history/undo-history.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildElementReplaceOp } from '../../core/identity/element-operations.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { emitOperation } from '../../core/operations/emit-operation.ts';
import { addSelectionPart } from '../../core/selection/selection-chrome.ts';
import { registerToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { refusesGesture } from '../placing/gesture-step.ts';
import { armConnectors, isConnector } from './connector-box.ts';
import { installConnectorEndDrag } from './end-drag.ts';
import { clearEndHandles, followEndHandles, lineOfLayer, paintEndHandles } from './end-handles.ts';
import { followAttached, SLIDE } from './following.ts';
import { opTargets } from './op-targets.ts';
import { recordConnector } from './restyle.ts';
import { SHAPE_LOOK_COMMANDS } from './shape-look.ts';

export function installLines(): void {
  registerToolbarCommands(SHAPE_LOOK_COMMANDS);
  addUndoFollowers((entry) => {
    const shapes = new Map<Element, Map<string, Element>>();
    return followAttached(entry, {
      targetsOf: opTargets,
      byId(slide, id) {
        const known = shapes.get(slide) ?? childrenById(slide);
        shapes.set(slide, known);
        return known.get(id) ?? slide.querySelector(selectorForElementId(id));
      },
      replaceOp: (box, previous) => buildElementReplaceOp(box, previous),
      emit: emitOperation,
      persist: ([first]) => sendContentChanged(buildCssSelector(first!.parentElement!), { attributeOps: [] }),
    });
  });
  installConnectorEndDrag({
    idOf: getOrAssignElementId,
    refuses: (box) => refusesGesture(box),
    commit: (_slide, box, previous) => recordConnector(box, previous),
  });
  addSelectionPart((target, chrome) => {
    clearEndHandles();
    const slide = isConnector(target) ? target.closest<HTMLElement>(SLIDE) : null;
    if (!slide) return;
    paintEndHandles(slide, target as HTMLElement);
    // A line is shown by its ends, not by the box around it.
    const frame = chrome.querySelector<HTMLElement>(`[${OVERLAY_ATTR}="selection-frame"]`);
    if (frame) frame.style.visibility = 'hidden';
  });
  // Its writer sees of its words what all others see.
  document.addEventListener('focusout', ({ target }) => {
    if (target instanceof Element && target.matches('[data-lx-shape-text]')) target.scrollTo(0, 0);
  });
  document.addEventListener('pointerover', armSlide, { capture: true, passive: true });
  document.addEventListener('pointermove', followMove, { capture: true, passive: true });
}

function childrenById(slide: Element): Map<string, Element> {
  return new Map([...slide.children].map((el) => [elementIdOf(el) ?? '', el]));
}

/** Lines that came with the page, or came back with an undo, get their hit paths when the pointer comes near. */
function armSlide({ target }: Event): void {
  const slide = elementOf(target)?.closest(SLIDE);
  if (slide) armConnectors(slide);
}

/** The handles go with a line that is being moved. */
function followMove({ buttons }: PointerEvent): void {
  const line = buttons ? lineOfLayer() : null;
  if (line) requestAnimationFrame(() => followEndHandles(line.slide, line.box));
}
