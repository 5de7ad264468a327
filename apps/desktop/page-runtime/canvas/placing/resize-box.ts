/** What becomes of a box whose edges are dragged. Worked out from the box as it was at the press, every time anew. */
import type { Box } from './box-units.ts';

/** The side or corner that is dragged, as a point of the compass. */
export type ResizeHandle = 'n' | 'ne' | 'e' | 'se' | 's' | 'sw' | 'w' | 'nw';

export interface Edges {
  left: boolean;
  top: boolean;
  right: boolean;
  bottom: boolean;
}

export interface Sizing {
  /** The room that the box has to stay in. */
  within?: { width: number; height: number } | null;
  keepAspect?: boolean;
}

/** No box gets smaller than it can be taken hold of. */
export const MIN_SIZE_PX = 16;

export function edgesOf(handle: ResizeHandle): Edges {
  const moves = (edge: string) => handle.includes(edge);
  return { left: moves('w'), top: moves('n'), right: moves('e'), bottom: moves('s') };
}

export function resizedBox(
  start: Box,
  handle: ResizeHandle,
  dx: number,
  dy: number,
  { within, keepAspect = false }: Sizing = {},
): Box {
  const edges = edgesOf(handle);
  const isCorner = (edges.left || edges.right) && (edges.top || edges.bottom);
  const free = {
    width: start.width + (edges.right ? dx : edges.left ? -dx : 0),
    height: start.height + (edges.bottom ? dy : edges.top ? -dy : 0),
  };
  const locks = keepAspect && isCorner && start.width > 0 && start.height > 0;
  const wanted = locks ? lockAspect(start, { ...start, ...free }, edges) : free;
  const size = {
    width: edges.left || edges.right ? Math.max(MIN_SIZE_PX, wanted.width) : start.width,
    height: edges.top || edges.bottom ? Math.max(MIN_SIZE_PX, wanted.height) : start.height,
  };
  if (within) {
    const room = {
      width: edges.left ? start.left + start.width : edges.right ? within.width - start.left : size.width,
      height: edges.top ? start.top + start.height : edges.bottom ? within.height - start.top : size.height,
    };
    const fits = Math.min(1, room.width / size.width, room.height / size.height);
    size.width = locks ? size.width * fits : Math.min(size.width, room.width);
    size.height = locks ? size.height * fits : Math.min(size.height, room.height);
  }
  return anchored(start, size, edges);
}

/**
 * The box in the proportions that it had. The side that has changed more leads; the edges that nobody drags stay where they
 * were.
 */
export function lockAspect(start: Box, free: Box, edges: Edges): Box {
  const across = free.width / start.width;
  const down = free.height / start.height;
  const by = Math.abs(across - 1) >= Math.abs(down - 1) ? across : down;
  return anchored(start, { width: start.width * by, height: start.height * by }, edges);
}

function anchored(start: Box, size: Pick<Box, 'width' | 'height'>, edges: Edges): Box {
  return {
    left: edges.left ? start.left + start.width - size.width : start.left,
    top: edges.top ? start.top + start.height - size.height : start.top,
    ...size,
  };
}
