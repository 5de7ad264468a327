/** Boxes that are only offered: faint, and no part of the page until the person takes them. */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { prefersReducedMotion } from '../../core/frame/reduced-motion.ts';
import type { SpecialMaker } from '../placing/line-nodes.ts';
import type { BoxContext } from './box-context.ts';
import { type OfferedBox, oneLook, parseBoxes } from './boxes-reply.ts';
import { fillBox, shallowCopy } from './fill-pattern.ts';
import { GAP, placeAt, rectOf, SLIDE } from './geometry.ts';

/**
 * These two values of the overlay attribute are how ghostsOn and clearHints find their elements
 * again.
 */
export const GHOST_BOX = 'ac-box';
export const BOX_HINT = 'ac-box-hint';

/**
 * Boxes beyond this number in a reply are ignored.
 */
const MOST_BOXES = 4;
const FAINT = 0.45;
/**
 * acceptGhostBoxes removes these properties by name, so what is added here is taken off again
 * there.
 */
const GHOST_LOOK: [string, string][] = [
  ['opacity', String(FAINT)],
  ['pointer-events', 'none'],
  ['user-select', 'none'],
];
/**
 * A pattern with one of these tags can be copied as a box in the grid; for others gridBoxes makes
 * a div.
 */
const CONTAINER_TAGS = 'div, section, article, aside, header, footer, figure, li';

/**
 * Builds the boxes without putting them on the page; showGhostBoxes does that. The list is empty
 * when the reply holds no box yet.
 */
export function ghostBoxes(context: BoxContext, reply: string, make: SpecialMaker): HTMLElement[] {
  const offered = oneLook(parseBoxes(reply).slice(0, MOST_BOXES), context.patterns);
  if (!offered.length) return [];
  if (context.kind === 'grid') return gridBoxes(context, offered, make);
  const { area } = context;
  // Boxes share the width side by side: three in an area 90 wide, with two gaps of 2, get 86 / 3,
  // about 28.7 each.
  const width = (area.w - GAP * (offered.length - 1)) / offered.length;
  // Boxes offered together share one fresh group name. A single box gets none, and the one it may
  // have copied from its pattern is removed below.
  const group = offered.length > 1 ? `r${Date.now().toString(36)}` : null;
  return offered.map((box, at) => {
    const pattern = patternOf(context, box);
    const copy = shallowCopy(pattern);
    const slide = pattern.closest(SLIDE);
    const own = slide ? rectOf(pattern, slide).h : 0;
    // A pattern of fair height sets the height, but not below 60 percent of the area. In an area
    // 50 high, a pattern of 20 gives 30 and one of 40 gives 40, while one of 5 or 60 gives the
    // full 50.
    const height = own > 8 && own < area.h ? Math.max(own, area.h * 0.6) : area.h;
    placeAt(copy, { x: area.x + at * (width + GAP), y: area.y, w: width, h: height });
    if (group) copy.setAttribute('data-lx-fit-group', group);
    else copy.removeAttribute('data-lx-fit-group');
    fillBox(copy, pattern, box.lines, make);
    return copy;
  });
}

/** `shown` of the boxes were there already, while the answer was shorter. */
export function showGhostBoxes(
  { slide }: Pick<BoxContext, 'slide'>,
  boxes: readonly HTMLElement[],
  shown = 0,
): void {
  boxes.forEach((box, at) => {
    box.setAttribute(OVERLAY_ATTR, GHOST_BOX);
    box.setAttribute('aria-hidden', 'true');
    // Marked important so that ordinary rules of the page cannot make an offered box solid or
    // clickable.
    for (const [name, value] of GHOST_LOOK) box.style.setProperty(name, value, 'important');
    slide.append(box);
    // A growing reply brings the earlier boxes in again, newly built, and those must not move in a
    // second time. The return ends the work for this box alone.
    if (at < shown || prefersReducedMotion()) return;
    const from = { opacity: 0, transform: 'translateY(8px)' };
    // The delay counts from the first new box: with one box shown before, the second starts at
    // once and the third after 70 ms.
    animate(box, [from, { opacity: FAINT, transform: 'none' }], {
      duration: 320,
      delay: 70 * (at - shown),
      easing: 'cubic-bezier(.22,1,.36,1)',
      fill: 'backwards',
    });
  });
}

export function showBoxHint(slide: HTMLElement, last: HTMLElement, hint: HTMLElement): void {
  clearHints(slide);
  const around = slide.getBoundingClientRect();
  // The last box is measured where it stands, so it has to be on the slide already.
  const box = last.getBoundingClientRect();
  if (!around.width || !around.height) return;
  const left = ((box.left - around.left) / around.width) * 100;
  const bottom = ((box.bottom - around.top) / around.height) * 100 + 1.2;
  hint.setAttribute(OVERLAY_ATTR, BOX_HINT);
  // The hint stands 1.2 percent under the box, but no lower than 96: under a box that ends at 98
  // it is held at 96.
  const look = {
    position: 'absolute',
    left: `${left.toFixed(2)}%`,
    top: `${Math.min(96, bottom).toFixed(2)}%`,
    'z-index': '5',
    'white-space': 'nowrap',
    font: '12px/1.4 Inter, system-ui, sans-serif',
    color: '#6b7280',
  };
  for (const [name, value] of Object.entries(look)) hint.style.setProperty(name, value, 'important');
  slide.append(hint);
}

/** They are ordinary boxes from now on. */
export function acceptGhostBoxes(doc: Document): HTMLElement[] {
  clearHints(doc);
  // Collected before the loop, which takes away the very attribute the boxes are found by.
  const boxes = ghostsOn(doc);
  for (const box of boxes) {
    // An entrance that is still running is stopped, so it does not mix with the fade below.
    for (const animation of box.getAnimations()) animation.cancel();
    box.removeAttribute(OVERLAY_ATTR);
    box.removeAttribute('aria-hidden');
    // This has to come before the fade: an important opacity outranks an animated one.
    for (const [name] of GHOST_LOOK) box.style.removeProperty(name);
    if (!prefersReducedMotion())
      animate(box, [{ opacity: FAINT }, { opacity: 1 }], { duration: 220, easing: 'ease-out' });
  }
  return boxes;
}

export function clearGhostBoxes(root: ParentNode): void {
  clearHints(root);
  for (const box of ghostsOn(root)) box.remove();
}

export function ghostsOn(root: ParentNode): HTMLElement[] {
  return [...root.querySelectorAll<HTMLElement>(`[${OVERLAY_ATTR}="${GHOST_BOX}"]`)];
}

function gridBoxes(context: BoxContext, offered: readonly OfferedBox[], make: SpecialMaker): HTMLElement[] {
  const { area } = context;
  const count = offered.length;
  // One column is left between boxes if each can still have four. Three boxes need 3 × 4 + 2 = 14
  // columns for that; with 12 they stand without a gap, 4 wide.
  const gap = area.w >= 4 * count + (count - 1) ? 1 : 0;
  const width = Math.max(1, Math.floor((area.w - gap * (count - 1)) / count));
  // On the phone the boxes stand below one another, from the last row in use. The counter grows by
  // each box's height, so the boxes must be built in order.
  let phoneRow = context.mobileEnd ?? 1;
  return offered.map((box, at) => {
    const pattern = patternOf(context, box);
    const isContainer = pattern.matches(CONTAINER_TAGS);
    const copy = isContainer ? shallowCopy(pattern) : pattern.ownerDocument.createElement('div');
    // A value such as 3/7 gives 4 rows for the pattern. If it does not read like that, both
    // numbers are undefined and the height counts as 0.
    const [from, to] = (/(\d+)\s*\/\s*(\d+)/.exec(pattern.style.getPropertyValue('--dy')) ?? [])
      .slice(1)
      .map(Number);
    const own = from && to ? to - from : 0;
    // The pattern's height is taken if it fits the area, else 4 rows. The result is held to the
    // area's height, and then to no less than 3.
    const height = Math.max(3, Math.min(area.h, own && own <= area.h ? own : 4));
    const x = area.x + at * (width + gap);
    const lines = {
      '--dx': [x, x + width],
      '--dy': [area.y, area.y + height],
      '--mx': [1, 9],
      '--my': [phoneRow, phoneRow + height],
    };
    for (const [name, pair] of Object.entries(lines)) copy.style.setProperty(name, pair.join('/'));
    phoneRow += height;
    // A div made here is its own pattern. It is still empty and has no slots, so the lines are
    // rendered as plain blocks.
    fillBox(copy, isContainer ? pattern : copy, box.lines, make);
    return copy;
  });
}

/**
 * A name that is not among the patterns falls back to the first one. The map must hold at least
 * one pattern.
 */
function patternOf({ patterns }: BoxContext, { like }: OfferedBox): HTMLElement {
  return patterns.get(like) ?? patterns.values().next().value!;
}

function clearHints(root: ParentNode): void {
  for (const hint of root.querySelectorAll(`[${OVERLAY_ATTR}="${BOX_HINT}"]`)) hint.remove();
}

function animate(el: HTMLElement, frames: Keyframe[], options: KeyframeAnimationOptions): void {
  try {
    el.animate(frames, options);
  } catch {
    // The box shows without it.
  }
}
