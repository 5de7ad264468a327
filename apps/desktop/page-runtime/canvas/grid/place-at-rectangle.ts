import { writeStyle } from '#shared/page/dom/written-style.ts';
import type { LayoutContext } from '../../core/neighbours/canvas.ts';
import { gridLineOffsets, gridOrigin, nearestGridLine } from './grid-lines.ts';
import {
  applyGridPlacement,
  type GridChannel,
  type GridPlacement,
  gridChannelFor,
  readGridPlacement,
} from './grid-placement.ts';

/** A rectangle in the window. */
export type ViewportRect = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>;

/**
 * Places an element of the context's container where the rectangle is: in the cells that it covers, or in percent of the
 * container. The channel is that of the objects around, for an element that stands on no lines yet.
 */
export function writeCoordsFromRect(
  el: HTMLElement,
  rect: ViewportRect,
  { profile, container }: LayoutContext,
  inherited?: GridChannel,
): void {
  const around = container.getBoundingClientRect();
  if (!around.width || !around.height) return;
  if (profile.coordinate === 'grid-cells') {
    const placement = cellsUnder(rect, container);
    const now = readGridPlacement(el);
    const channel = now ? gridChannelFor(el, now) : (inherited ?? gridChannelFor(el, placement));
    applyGridPlacement(el, placement, channel);
  } else {
    if (getComputedStyle(container).position === 'static') writeStyle(container, 'position', 'relative');
    const across = (pixels: number) => `${((pixels / container.clientWidth) * 100).toFixed(3)}%`;
    const down = (pixels: number) => `${((pixels / container.clientHeight) * 100).toFixed(3)}%`;
    writeStyle(el, 'position', 'absolute');
    writeStyle(el, 'left', across(rect.left - around.left - container.clientLeft));
    writeStyle(el, 'top', down(rect.top - around.top - container.clientTop));
    writeStyle(el, 'width', across(rect.width));
    writeStyle(el, 'height', down(rect.height));
  }
  writeStyle(el, 'margin', '0');
}

function cellsUnder({ left, top, width, height }: ViewportRect, container: Element): GridPlacement {
  const { cols, rows, colPitch, rowPitch } = gridLineOffsets(container);
  const { x, y } = gridOrigin(container);
  const c1 = nearestGridLine(cols, left - x, colPitch);
  const r1 = nearestGridLine(rows, top - y, rowPitch);
  return {
    c1,
    c2: Math.max(c1 + 1, nearestGridLine(cols, left + width - x, colPitch)),
    r1,
    r2: Math.max(r1 + 1, nearestGridLine(rows, top + height - y, rowPitch)),
  };
}
