/**
 * Where the control of a multi-selection floats: at a corner of the group where it covers nothing that somebody may want
 * to read or press. It stays at that corner while the page scrolls and while the group moves.
 */

import { pageElementAt } from '../hover/hover-target.ts';
import { isPointOnText } from '../hover/words-at-point.ts';
import { tkCss, toolSize } from '../tool-kit/tool-styles.ts';
import { groupDragState } from './group-drag-state.ts';
import type { Box } from './page-place.ts';

export function placeGroupControl(control: HTMLElement, group: Box): void {
  const size = toolSize(control);
  const corners = CORNERS.map(([side, end]) => {
    const { left, top, width, height } = group;
    return {
      x: end === 'left' ? left - EDGE_PX : left + width + EDGE_PX - size.width,
      y: side === 'above' ? top - GAP_PX - size.height : top + height + GAP_PX,
    };
  });
  const fits = corners.map(({ y }) => y >= EDGE_PX && y + size.height + EDGE_PX <= innerHeight);
  const standsAt = [group.left + scrollX, group.top + scrollY, group.width, group.height]
    .map(Math.round)
    .join();
  if (standsAt !== chosenFor && !groupDragState) {
    chosenFor = standsAt;
    // The control itself must not count as something on the page.
    control.style.visibility = 'hidden';
    const covered = corners.map((corner, i) => (fits[i] ? coveredAt(within(corner, size), size) : 99));
    chosen = covered.indexOf(Math.min(...covered));
  }
  const { x, y } = within(corners[fits[chosen] ? chosen : Math.max(0, fits.indexOf(true))]!, size);
  tkCss(control, { left: `${x}px`, top: `${y}px` });
  const isGroupInSight = group.top + group.height > 0 && group.top < innerHeight;
  control.style.visibility = isGroupInSight ? 'visible' : 'hidden';
}

interface Place {
  x: number;
  y: number;
}

type Size = Pick<Box, 'width' | 'height'>;

/** In the order in which they are liked. */
const CORNERS = [
  ['above', 'left'],
  ['above', 'right'],
  ['below', 'left'],
  ['below', 'right'],
] as const;

/** From the group, and from the edge of the window. */
const GAP_PX = 12;
const EDGE_PX = 6;
const PRESSED = 'a, button, input, select, textarea, img, video, audio, iframe, canvas, [role="button"]';

let chosenFor = '';
let chosen = 0;

/** Moves a place into the window. */
function within({ x, y }: Place, { width, height }: Size): Place {
  return {
    x: Math.max(EDGE_PX, Math.min(x, innerWidth - width - EDGE_PX)),
    y: Math.max(EDGE_PX, Math.min(y, innerHeight - height - EDGE_PX)),
  };
}

/** At how many of nine points the control would lie on words or on something to press. */
function coveredAt({ x, y }: Place, { width, height }: Size): number {
  let covered = 0;
  for (const across of [0.05, 0.5, 0.95]) {
    for (const down of [0.1, 0.5, 0.9]) {
      const px = x + width * across;
      const py = y + height * down;
      if (isPointOnText(px, py) || pageElementAt(px, py)?.closest(PRESSED)) covered++;
    }
  }
  return covered;
}
