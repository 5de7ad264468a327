/** What stands on the page while a block is dragged through it. All of it is the runtime's and never saved. */
import { chromeElement, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { stripElementIds } from '../../core/identity/element-ids.ts';
import { KEEPS_COLOURS, SELECTION_COLOR } from '../../core/selection/chrome-look.ts';
import type { DropPlace } from './drop-target.ts';

export const GHOST_SHADOW = '0 12px 32px rgba(15,23,42,0.24)';
export const GHOST_OUTLINE = `1px solid ${SELECTION_COLOR}`;
export const DROP_LINE_CSS = `background:${SELECTION_COLOR};border-radius:2px;box-shadow:0 0 0 1px rgba(255,255,255,0.7);${KEEPS_COLOURS}`;
export const DROP_CAP_CSS = `width:8px;height:8px;border-radius:50%;background:${SELECTION_COLOR};`;

/** Keeps the room that the block has. */
export function dragPlaceholder(block: Element): HTMLElement {
  // Size and style are read from the block where it stands, so it has to be on the page still.
  const { width, height } = block.getBoundingClientRect();
  const own = getComputedStyle(block);
  const shadow = chromeElement('div', 'drag-placeholder');
  // The placeholder takes the block's part in the layout of its parent, such as its grid area or
  // its order, so the blocks around it stay where they are.
  for (const property of KEPT_PLACE) shadow.style[property] = own[property];
  shadow.style.cssText += `;height:${height}px;background:rgba(15,23,42,0.05);border-radius:6px;box-sizing:border-box;`;
  // An empty box in a line or afloat would shrink to no width. One in the normal flow fills its
  // parent by itself and is given only a height.
  if (/^inline/.test(own.display) || own.float !== 'none')
    shadow.style.cssText += `;display:inline-block;width:${width}px;vertical-align:bottom;`;
  return shadow;
}

/** Looks like the block, and does nothing that the block does. */
export function dragGhost(block: Element): HTMLElement {
  const { left, top, width } = block.getBoundingClientRect();
  const ghost = chromeElement('div', 'drag-ghost');
  ghost.style.cssText = `position:fixed;left:${left}px;top:${top}px;width:${width}px;margin:0;opacity:0.72;backdrop-filter:blur(8px);pointer-events:none;z-index:2147483647;box-shadow:${GHOST_SHADOW};outline:${GHOST_OUTLINE};outline-offset:-1px;border-radius:6px;overflow:hidden;`;
  // It stands outside of what gives the block its letters.
  const own = getComputedStyle(block);
  // Inherited properties come from the parent, and the ghost has another one, so they are written
  // onto it from the block.
  for (const property of INHERITED) ghost.style[property] = own[property];
  const copy = block.cloneNode(true) as HTMLElement;
  // A copied frame would load its page once more, and a copied sound could play beside the first.
  for (const active of copy.querySelectorAll('script, iframe, object, embed, audio')) active.remove();
  // Otherwise a search by element id could find the copy in place of the block.
  stripElementIds(copy);
  // `querySelectorAll` leaves out the element it starts from, so the copy itself is put in front.
  for (const el of [copy, ...copy.querySelectorAll('*')]) {
    // A copied field would take the place of the field in its form.
    for (const name of ['id', 'name', 'for', 'autofocus', 'autoplay']) el.removeAttribute(name);
  }
  // The ghost stands at the block's border box, which has no margin in it; a margin on the copy
  // would push it off that place.
  copy.style.margin = '0';
  ghost.append(copy);
  return ghost;
}

/**
 * Made hidden and without a place; `showDropPlace` gives it both.
 */
export function dropIndicator(): HTMLElement {
  const line = chromeElement('div', 'drop-indicator');
  // As high as the ghost, behind which a caret would never be seen.
  line.style.cssText = `position:fixed;display:none;pointer-events:none;z-index:2147483647;${DROP_LINE_CSS}`;
  for (const side of ['left', 'right']) {
    const cap = document.createElement('span');
    cap.setAttribute('data-qz-drop-cap', '1');
    // Each cap is 8px wide and reaches 3px past its end of the line, centred on the line's
    // thickness.
    cap.style.cssText = `position:absolute;${side}:-3px;top:50%;transform:translateY(-50%);${DROP_CAP_CSS}`;
    line.append(cap);
  }
  return line;
}

/** A line between two blocks, or a caret between two letters. */
export function showDropPlace(line: HTMLElement, place: DropPlace | null, dragged: Element): void {
  line.style.display = place ? 'block' : 'none';
  if (!place) return;
  const { caret, target, insertBefore, axis } = place;
  // A caret goes before any line between blocks. Without a measured rect the place is shown at the
  // target's edge instead.
  if (caret?.rect) {
    const { left, top, height } = caret.rect;
    put(line, { left: left - 1, top, width: 2, height }, false);
    return;
  }
  const box = target.getBoundingClientRect();
  const beside = neighbourOf(target, insertBefore, dragged)?.getBoundingClientRect();
  if (axis === 'x') {
    // In a wrapped row the neighbour may stand on another line. Only one that overlaps the target
    // in height shares a gap with it; otherwise the line goes to the target's own edge.
    const isLevel = beside && beside.top < box.bottom && beside.bottom > box.top;
    // Going in before a target at left 200 whose neighbour ends at 180 gives x 190, and the 3px
    // line runs from 188.5 to 191.5.
    const x = middle(
      insertBefore ? box.left : box.right,
      isLevel && (insertBefore ? beside.right : beside.left),
    );
    put(line, { left: x - 1.5, top: box.top, width: 3, height: box.height }, false);
    return;
  }
  // Measured edges can be fractions, so an overlap of up to 1px still counts as one above the
  // other. A neighbour that stands beside the target, as in columns, doesn't count.
  const isBelow = beside && (insertBefore ? beside.bottom <= box.top + 1 : beside.top >= box.bottom - 1);
  const y = middle(insertBefore ? box.top : box.bottom, isBelow && (insertBefore ? beside.bottom : beside.top));
  put(line, { left: box.left, top: y - 1.5, width: box.width, height: 3 }, true);
}

const INHERITED = ['font', 'color', 'letterSpacing', 'textAlign', 'direction', 'whiteSpace'] as const;
const KEPT_PLACE = ['margin', 'float', 'flex', 'order', 'gridArea', 'alignSelf', 'justifySelf'] as const;

function put(
  line: HTMLElement,
  box: { left: number; top: number; width: number; height: number },
  isCapped: boolean,
): void {
  for (const side of ['left', 'top', 'width', 'height'] as const) line.style[side] = `${box[side]}px`;
  // Only a line that lies flat shows its caps. The empty string takes back an earlier `none`.
  for (const cap of line.children) (cap as HTMLElement).style.display = isCapped ? '' : 'none';
}

/** The block on the side where the dragged one would go in. */
function neighbourOf(target: Element, before: boolean, dragged: Element): Element | null {
  // Steps over the dragged block and the runtime's own elements, but stops at the placeholder,
  // since that takes up room and bounds the gap. Null at the end of the row.
  let at: Element | null = target;
  do at = before ? at.previousElementSibling : at.nextElementSibling;
  while (
    at === dragged ||
    (at && isOverlayElement(at) && !at.matches('[data-veskarune-overlay="drag-placeholder"]'))
  );
  return at;
}

function middle(edge: number, other: number | false | undefined): number {
  // Tests for a number, not for truth: a neighbour's edge at 0 is a real edge, while false and
  // undefined mean that there is none to share the gap with.
  return typeof other === 'number' ? (edge + other) / 2 : edge;
}
