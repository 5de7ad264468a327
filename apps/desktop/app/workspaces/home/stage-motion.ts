// How the hub's stage and reel move: plain numbers from the pointer and the scroll to poses and shifts. Whatever isn't a
// number counts as 0.

/** The stage at rest is tipped and turned by so many degrees. */
export const REST_TIP = 3;
export const REST_TURN = 4;
/** The easing with which things land on the hub. */
export const EASE_LAND = 'cubic-bezier(.16,1,.3,1)';

export interface StagePose {
  /** Tip and turn, in degrees. */
  rx: number;
  ry: number;
  /** The stage's own shift, and that of what lies behind it, in pixels. */
  y: number;
  gx: number;
  gy: number;
  /** Where the pointer is, as shares of the box. */
  sx: number;
  sy: number;
}

/** `px` and `py`: the pointer's place, from -1 to 1. `sp`: how far the stage has been scrolled away, from 0 to 1. */
export function stagePose(px: number, py: number, sp: number, rtl = false): StagePose {
  const [x, y, s] = [within(px, -1, 1), within(py, -1, 1), within(sp, 0, 1)];
  return {
    rx: tidy(REST_TIP + 3.5 * y + 9 * s),
    ry: tidy((rtl ? -REST_TURN : REST_TURN) - 6 * x),
    y: tidy(-28 * s),
    gx: tidy(-22 * x),
    gy: tidy(-16 * y + 18 * s),
    sx: tidy((x + 1) / 2),
    sy: tidy((y + 1) / 2),
  };
}

type Box = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>;

/** Outside the box, the place is the nearest edge's. */
export function pointerIn(clientX: number, clientY: number, box: Box): { px: number; py: number } {
  if (!(box.width > 0 && box.height > 0)) return { px: 0, py: 0 };
  return {
    px: within(((clientX - box.left) / box.width) * 2 - 1, -1, 1),
    py: within(((clientY - box.top) / box.height) * 2 - 1, -1, 1),
  };
}

export function scrollAway(scrolled: number, span = 420): number {
  return span > 0 ? within(scrolled / span, 0, 1) : 1;
}

/** The reel's sideways shift: against the direction, as far as there is room. */
export function reelGlide(scrolled: number, room: number, direction = 1, rate = 0.3, most = 160): number {
  const reach = within(room, 0, most);
  return tidy(-direction * within((Number.isFinite(scrolled) ? scrolled : 0) * rate, 0, reach));
}

/** How far the content of a scrolling element can still move. */
export function reelRoom(reel: HTMLElement): number {
  const [first, last] = [reel.firstElementChild, reel.lastElementChild] as (HTMLElement | null)[];
  if (!first || !last) return 0;
  const span = Math.abs(last.offsetLeft - first.offsetLeft) + last.offsetWidth;
  return Math.max(0, span + 12 - reel.clientWidth - Math.abs(reel.scrollLeft));
}

/** The share of the way that is left to cover in a frame: the same motion at any frame rate. */
export function follow(frameMs: number, tau = 110): number {
  return frameMs > 0 ? 1 - Math.exp(-frameMs / Math.max(1, tau)) : 0;
}

export function settled(a: number, b: number, tolerance = 0.002): boolean {
  return Math.abs(a - b) < tolerance;
}

/** The words of a headline, each to land by itself; the last piece takes all that are left. */
export function headlinePieces(text: string, most = 8): string[] {
  const words = text.trim().split(/\s+/).filter(Boolean);
  if (words.length <= most) return words;
  return [...words.slice(0, most - 1), words.slice(most - 1).join(' ')];
}

function within(value: number, least: number, most: number): number {
  return Math.min(most, Math.max(least, Number.isFinite(value) ? value : 0));
}

/** Three decimals, and no negative zero. */
function tidy(value: number): number {
  return Math.round(value * 1000) / 1000 + 0;
}
