/**
 * Drags a block through the flow of a page: it leaves its place to a shadow, a copy follows the pointer, and a line shows
 * between which blocks, or a caret between which letters, it would land.
 */

import { docShellOn } from '../../core/frame/frame-state.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { clearEdgeHoverCursor } from '../../core/hover/edge-band.ts';
import { GROUP_DRAG_THRESHOLD } from '../../core/hover/gesture-phase.ts';
import { assignIdsToDescendants } from '../../core/identity/element-ids.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { type BoxDrag, canvas } from '../../core/neighbours/canvas.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';
import { selectElementForEdit, selectMediaForEdit } from '../../core/selection/element-selection.ts';
import { clearOverlay } from '../../core/selection/selection-chrome.ts';
import { isDocumentStructure } from '../../documents/writing/document-objects.ts';
import {
  clampFlowDropToOwnLine,
  keepInsideDocTab,
  keepStructureValid,
} from '../../editing/drops/drop-guards.ts';
import { CROP_BOX_ATTR } from '../../editing/pictures/crop-box.ts';
import { DOC_TAB, ownsInlineText } from '../../editing/session/text-hosts.ts';
import { writeCoordsFromRect } from '../grid/place-at-rectangle.ts';
import { isSoleBoxContent } from '../layout/placement-tests.ts';
import { layoutContextFor } from '../layout-contexts.ts';
import { recordGesture } from '../placing/gesture-step.ts';
import { dragGhost, dragPlaceholder, dropIndicator, showDropPlace } from './drag-marks.ts';
import { type DropPlace, findDropTarget } from './drop-target.ts';
import { beginDragMode, endDragMode, takeFromFlow } from './lift.ts';
import { attributeSteps, moveBefore, movedBetween } from './moved-between.ts';

/**
 * The place it came from is kept as parent and next node, both read before the shadow goes in; the
 * next node is null for a last child.
 */
export interface FlowDrag {
  element: HTMLElement;
  placeholder: HTMLElement;
  ghost: HTMLElement;
  dropIndicator: HTMLElement;
  startY: number;
  originalNextSibling: Node | null;
  originalParent: Element;
}

/** The block that is on its way; there is never more than one. */
export let dragState: FlowDrag | null = null;

/**
 * Nothing on the page changes until the pointer has gone far enough on one axis; until then move
 * gives false, and commit and cancel do nothing. Gives null while editing is blocked.
 */
export function createFlowReorderDrag(pressed: HTMLElement, startX: number, startY: number): BoxDrag | null {
  if (blockedByReadOnly()) return null;
  let started = false;
  let last = { x: startX, y: startY };
  return {
    get moved() {
      return started;
    },
    move(x, y) {
      if (!started) {
        if (Math.abs(x - startX) < GROUP_DRAG_THRESHOLD && Math.abs(y - startY) < GROUP_DRAG_THRESHOLD)
          return false;
        // Editing has to end first, as the unit to drag and its copy are taken from the element
        // just below.
        if (textEditing.editingElement()) textEditing.stopTextEditing();
        clearOverlay();
        clearEdgeHoverCursor();
        // An element without a parent cannot be dragged. The drag then stays unstarted, and the
        // next move tries again.
        if (!installFlowDragState(docDragUnit(pressed), startY)) return false;
        beginDragMode();
        started = true;
      }
      last = { x, y };
      if (dragState) followPointer(dragState, x - startX, y - startY, placeAt(dragState, x, y));
      return true;
    },
    commit() {
      if (!started) return;
      const drag = dragState;
      // Place and ghost are read before end(), which removes the ghost and the shadow that placeAt
      // compares with. After end() the element is back at home, and drop() moves it from there.
      const place = drag && placeAt(drag, last.x, last.y);
      const drawn = drag?.ghost.getBoundingClientRect();
      end();
      if (!drag?.element.isConnected) return;
      if (place) drop(drag.element, place, drawn!);
      takeInHand(drag.element);
    },
    cancel() {
      if (!started) return;
      const element = dragState?.element;
      end();
      if (element?.isConnected) takeInHand(element);
    },
  };

  /** A picture is still what the tools are for, not the line that went along. */
  function takeInHand(moved: HTMLElement): void {
    if (pressed.matches('img, video') && moved.contains(pressed)) selectMediaForEdit(pressed);
    else selectElementForEdit(moved);
  }
}

/** Puts a block's shadow, its copy and the drop line on the page. False for an element that stands nowhere. */
export function installFlowDragState(element: HTMLElement, startY: number): boolean {
  const originalParent = element.parentElement;
  if (!originalParent) return false;
  assignIdsToDescendants(originalParent);
  const placeholder = dragPlaceholder(element);
  const ghost = dragGhost(element);
  const line = dropIndicator();
  dragState = {
    element,
    placeholder,
    ghost,
    dropIndicator: line,
    startY,
    originalNextSibling: element.nextSibling,
    originalParent,
  };
  // The shadow goes in while the element still marks the spot. What takeFromFlow gives back is
  // kept for end(), which has to call it to return the element to the flow.
  element.before(placeholder);
  putBack = takeFromFlow(element);
  document.body.append(ghost, line);
  return true;
}

/**
 * A picture takes along what it has to itself: its link, and in a document its line, or the figure with its caption.
 */
export function docDragUnit(pressed: HTMLElement): HTMLElement {
  if (!pressed.matches('img, video, picture, svg')) return pressed;
  const el = wholePicture(pressed);
  // Outside a document a picture takes along only its crop and its link.
  if (!docShellOn) return el;
  const figure = el.parentElement?.closest('figure');
  if (!figure?.closest(DOC_TAB)) return lineOf(el) ?? el;
  if (isDocumentStructure(figure)) return el;
  // What lies inside the picture, or around it, is not another one: an img in its picture element
  // still counts as alone. With a second picture in the figure only the pressed one moves.
  const others = [...figure.querySelectorAll('img, video, picture, svg, iframe, canvas')].filter(
    (other) => !el.contains(other) && !other.contains(el),
  );
  return others.length ? el : figure;
}

/** The picture with its crop and its link. */
export function wholePicture(el: HTMLElement): HTMLElement {
  // Climbs one parent at a time: from an img to its picture element, on to the crop box, on to a
  // link. A link that also holds words is left where it is.
  const around = el.parentElement;
  const isPart =
    around?.matches(`picture, [${CROP_BOX_ATTR}]`) || (around?.matches('a') && isAlone(el, around));
  return isPart ? wholePicture(around!) : el;
}

function lineOf(picture: Element): HTMLElement | null {
  // Only a line that stands directly in the tab counts, so a picture in a deeper block moves
  // without it.
  const line = picture.closest<HTMLElement>(`${DOC_TAB} > :is(p, div)`);
  return line && isAlone(picture, line) ? line : null;
}

function isAlone(el: Element, around: Element): boolean {
  return !/\S/.test(around.textContent) && isSoleBoxContent(el, around);
}

let putBack: (() => void) | null = null;

/**
 * Ends the drag alike for a drop and for a cancel. The marks are reached through dragState, so it
 * is cleared only after they are gone.
 */
function end(): void {
  putBack?.();
  putBack = null;
  dragState?.placeholder.remove();
  dragState?.ghost.remove();
  dragState?.dropIndicator.remove();
  dragState = null;
  endDragMode();
}

function followPointer(drag: FlowDrag, dx: number, dy: number, place: DropPlace | null): void {
  drag.ghost.style.translate = `${dx}px ${dy}px`;
  showDropPlace(drag.dropIndicator, place, drag.element);
}

/** Null: the block stays where it is. */
function placeAt({ element, placeholder, originalParent }: FlowDrag, x: number, y: number): DropPlace | null {
  // The found place passes three guards, each working on the result of the one before: inside the
  // document tab, valid for the structure around it, and on a line of its own.
  const found = findDropTarget(x, y, element, placeholder);
  const valid = keepStructureValid(keepInsideDocTab(found), element);
  const place: DropPlace | null = clampFlowDropToOwnLine(valid, element, originalParent);
  // The shadow marks the block's own place, so landing beside it is no move.
  return place?.target === placeholder ? null : place;
}

function drop(element: HTMLElement, place: DropPlace, drawn: DOMRect): void {
  const { parent, target, insertBefore, caret } = place;
  const home = element.parentElement!;
  // An element cannot be put into itself; the browser would throw.
  if (element.contains(parent)) return;
  // Null stands for the parent's end.
  const next = target === parent ? null : insertBefore ? target : elementBehind(target, element);
  // With A, X and B in a row, dropping X behind A gives B as the next element, and B is also what
  // follows X now, so nothing would change.
  const staysHere = !caret && parent === home && next === elementBehind(element, element);
  // Where the home holds text, equal neighbours prove nothing: there may be letters between them
  // that the element has to pass.
  if (staysHere && !ownsInlineText(home)) return;
  const steps = movedBetween(home, parent, () => {
    if (caret) {
      const { node, offset } = caret;
      // At offset 2 of "bbbb" the text is cut into "bb" and "bb" with the element between them; at
      // the end there is nothing to cut.
      node.parentNode!.insertBefore(element, offset < node.length ? node.splitText(offset) : node.nextSibling);
      // Joins the pieces of text that the element had kept apart at its old place.
      home.normalize();
      return;
    }
    moveBefore(element, parent, next);
  });
  const context = home === parent ? null : layoutContextFor(element);
  // In a container with coordinates the element is written to where its ghost was last drawn.
  // These steps join the same list, so move and coordinates are recorded as one gesture.
  if (context && canvas.isCoordinateContainer(parent))
    steps.push(...attributeSteps([parent, element], () => writeCoordsFromRect(element, drawn, context)));
  recordGesture(steps, 'move-block', [home, parent]);
}

/** The next element of the page's own, the dragged one not counted. */
function elementBehind(el: Element, dragged: Element): Element | null {
  let at = el.nextElementSibling;
  while (at && (at === dragged || isOverlayElement(at))) at = at.nextElementSibling;
  return at;
}
