// Where the tiles of the filmstrip stand, and what dragging one of them, or its end, means.

/** Between two tiles, in pixels. */
export const GAP = 6;
export const MIN_TILE = 76;
/** A press that moves less is a click. */
export const DRAG_PX = 5;
export const HOLD_STEP = 0.25;
export const MAX_HOLD = 6;

/** Whole pixels for each scene: by its length, but wide enough to be recognised. */
export function tileWidths(
  durations: readonly number[],
  available: number,
  gap = GAP,
  minimum = MIN_TILE,
): number[] {
  const count = durations.length;
  if (!count) return [];
  const room = Math.max(count * minimum, available - (count - 1) * gap);
  const lengths = durations.map((seconds) => Math.max(0.1, seconds));
  const all = sum(lengths);
  let widths = lengths.map((length) => (room * length) / all);
  for (let pass = 0; pass < 4; pass++) {
    const isSmall = widths.map((width) => width < minimum);
    if (!isSmall.includes(true)) break;
    const small = isSmall.filter(Boolean).length;
    const left = Math.max(0, room - small * minimum);
    const others = sum(widths.filter((_, at) => !isSmall[at]));
    widths = widths.map((width, at) => (isSmall[at] || !others ? minimum : (left * width) / others));
  }
  return widths.map((width) => Math.max(minimum, Math.floor(width)));
}

export function leftEdges(widths: readonly number[], gap = GAP): number[] {
  let left = 0;
  return widths.map((width) => {
    const edge = left;
    left += width + gap;
    return edge;
  });
}

export interface PlannedScene {
  id: string;
  start: number;
  dur: number;
  lead: number;
  speech: number;
}

export interface PlacedTile {
  id: string;
  left: number;
  width: number;
}

/** Where the playhead stands at this time; 0 while its scene has no tile. */
export function headX(plan: readonly PlannedScene[], tiles: readonly PlacedTile[], seconds: number): number {
  const scene = plan.find(({ start, dur }) => seconds >= start && seconds < start + dur) ?? plan.at(-1) ?? null;
  const tile = scene && tiles.find(({ id }) => id === scene.id);
  if (!tile) return 0;
  const played = (seconds - scene.start) / Math.max(0.1, scene.dur);
  return tile.left + tile.width * Math.min(1, Math.max(0, played));
}

/**
 * Where among the other tiles one comes to lie that is dragged so far, also beyond the strip's ends: a wide tile could never
 * pass a narrow one at the end otherwise. `centres` are those at the press.
 */
export function target(centres: readonly number[], from: number, dx: number): number {
  const centre = centres[from]! + dx;
  return centres.filter((other, at) => at !== from && other < centre).length;
}

/** How far a tile at `at` makes room for the one that is dragged from `from` to `to`. */
export function shiftOf(at: number, from: number, to: number, step: number): number {
  const among = at > from ? at - 1 : at;
  if (from < at && among < to) return -step;
  return from > at && among >= to ? step : 0;
}

/** The tile's end follows the pointer: as many seconds as there are pixels on its scale. */
export function holdFromDrag(hold: number, dx: number, dur: number, width: number): number {
  const moved = hold + (dx * dur) / Math.max(1, width);
  const stepped = Math.round(moved / HOLD_STEP) * HOLD_STEP;
  return Math.min(Math.max(MAX_HOLD, hold), Math.max(0, stepped));
}

export function ownHold({ dur, lead, speech }: PlannedScene, hold: number | undefined): number {
  return hold ?? Math.max(0, dur - lead - speech);
}

function sum(numbers: readonly number[]): number {
  return numbers.reduce((total, number) => total + number, 0);
}
