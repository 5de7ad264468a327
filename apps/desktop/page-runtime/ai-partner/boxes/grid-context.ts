/** The same for a page whose blocks stand in the cells of a grid. */

import { gridLineOffsets } from '../../canvas/grid/grid-lines.ts';
import { readGridPlacement } from '../../canvas/grid/grid-placement.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { type BoxContext, patternsFrom } from './box-context.ts';
import { structure, textLine } from './slots.ts';

/**
 * Used for the height as well as the width of the empty area.
 */
const LEAST_W = 3;
/**
 * The area reaches at most this many rows below the current block.
 */
const ROWS = 8;

export function gridContext(el: Element): BoxContext | null {
  // The caret may be deep inside a block, so this climbs to the nearest element with a placement;
  // its parent is taken as the grid.
  let current = el as HTMLElement | null;
  while (current && !readGridPlacement(current)) current = current.parentElement;
  const grid = current?.parentElement;
  const own = current && readGridPlacement(current);
  if (!current || !grid || !own) return null;
  const placed = [...grid.children]
    .filter((child) => !isOverlayElement(child))
    .flatMap((child) => {
      const at = readGridPlacement(child);
      return at ? [{ el: child as HTMLElement, at }] : [];
    });
  const columns = Math.max(2, gridLineOffsets(grid).cols.length);
  const left = Math.min(...placed.map(({ at }) => at.c1));
  const below = placed.filter(({ el: other, at }) => other !== current && at.r2 > own.r2);
  // A block that starts above the current one's lower edge and ends below it would stand in the
  // new row of boxes.
  if (below.some(({ at }) => at.r1 < own.r2)) return null;
  const next = Math.min(own.r2 + ROWS, ...below.map(({ at }) => at.r1));
  const area = { x: left, y: own.r2, w: columns - left, h: next - own.r2 };
  if (area.w < LEAST_W || area.h < LEAST_W) return null;
  // Blocks are named b1, b2 and so on in the order of the grid's children, the same order in which
  // the candidates are handed on below.
  const lines = placed.map(({ el: box, at }, number) => {
    const caret = box === current ? '⟨CURSOR⟩' : '';
    const size = `(${at.c1},${at.r1} ${at.c2 - at.c1}×${at.r2 - at.r1})`;
    return `b${number + 1} ${size} ${structure(box)}: ${textLine(box)}${caret}`;
  });
  lines.push(`empty area: (${area.x},${area.y} ${area.w}×${area.h})`);
  // Takes the end of the phone rows: 5/9 gives 9, and a block without such a value gives 0. The
  // largest is where the new boxes start.
  const rows = placed.map(({ el: box }) =>
    Number(/\/\s*(\d+)/.exec(box.style.getPropertyValue('--my'))?.[1] ?? 0),
  );
  const mobileEnd = Math.max(1, ...rows);
  const candidates = placed.map(({ el: box }) => box);
  return { kind: 'grid', slide: grid, current, area, mobileEnd, ...patternsFrom(candidates, current, lines) };
}
