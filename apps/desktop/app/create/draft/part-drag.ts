// Where a part that is dragged would land, and how the list scrolls under it.

export interface PartDrag {
  from: number;
  to: number;
  /** How far the row has been pulled. */
  dy: number;
  /** The height of the row. */
  h: number;
}

export const EDGE_PX = 64;
export const EDGE_SPEED = 14;

/** `middles` are those of the rows when the drag began. */
export function dropPlace(middles: readonly number[], from: number, dy: number): number {
  const dragged = middles[from]! + dy;
  let to = from;
  for (const [at, middle] of middles.entries()) {
    if (at < from && middle > dragged) to = Math.min(to, at);
    if (at > from && middle < dragged) to = Math.max(to, at);
  }
  return to;
}

/** Pixels in a frame: towards the edge that the pointer is near. */
export function edgeSpeed(y: number, top: number, bottom: number): number {
  if (y < top + EDGE_PX) return -Math.ceil(((top + EDGE_PX - y) / EDGE_PX) * EDGE_SPEED);
  if (y > bottom - EDGE_PX) return Math.ceil(((y - (bottom - EDGE_PX)) / EDGE_PX) * EDGE_SPEED);
  return 0;
}

interface Begun {
  middles: number[];
  startY: number;
  scroller: Element;
  startScroll: number;
  lastY: number;
}

/** Follows one drag over a list whose rows carry `data-key`. `show` hears each step, and null at the end. */
export function followDrag(
  list: HTMLElement,
  from: number,
  start: PointerEvent,
  { show, onMove }: { show(drag: PartDrag | null): void; onMove(from: number, to: number): void },
): void {
  const rows = [...list.querySelectorAll<HTMLElement>(':scope > [data-key]')].map((row) =>
    row.getBoundingClientRect(),
  );
  const scroller = scrollerOf(list);
  const begun: Begun = {
    middles: rows.map(({ top, height }) => top + height / 2),
    startY: start.clientY,
    lastY: start.clientY,
    scroller,
    startScroll: scroller.scrollTop,
  };
  const handle = start.currentTarget as HTMLElement;
  const drag: PartDrag = { from, to: from, dy: 0, h: rows[from]!.height };
  let frame = 0;
  const step = (y: number) => {
    begun.lastY = y;
    drag.dy = y - begun.startY + scroller.scrollTop - begun.startScroll;
    drag.to = dropPlace(begun.middles, from, drag.dy);
    show({ ...drag });
  };
  const scroll = () => {
    const before = scroller.scrollTop;
    const { top, bottom } = bandOf(scroller);
    scroller.scrollTop += edgeSpeed(begun.lastY, top, bottom);
    if (scroller.scrollTop !== before) step(begun.lastY);
    frame = requestAnimationFrame(scroll);
  };
  const listening = new AbortController();
  const end = (isDropped: boolean) => {
    cancelAnimationFrame(frame);
    listening.abort();
    show(null);
    if (isDropped && drag.to !== from) onMove(from, drag.to);
  };
  handle.setPointerCapture(start.pointerId);
  const { signal } = listening;
  handle.addEventListener('pointermove', (event) => step(event.clientY), { signal });
  handle.addEventListener('pointerup', () => end(true), { signal });
  handle.addEventListener('pointercancel', () => end(false), { signal });
  show({ ...drag });
  frame = requestAnimationFrame(scroll);
}

function scrollerOf(el: HTMLElement): Element {
  for (let above = el.parentElement; above; above = above.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(above).overflowY)) return above;
  }
  return document.scrollingElement ?? document.documentElement;
}

/** The dock floats over the foot of the list. */
function bandOf(scroller: Element): { top: number; bottom: number } {
  const isPage = scroller === document.scrollingElement;
  const { top, bottom } = isPage ? { top: 0, bottom: innerHeight } : scroller.getBoundingClientRect();
  const dock = document.querySelector('.dbd-dock.gs-dock-float')?.getBoundingClientRect();
  return { top, bottom: dock?.height ? Math.min(bottom, dock.top) : bottom };
}
