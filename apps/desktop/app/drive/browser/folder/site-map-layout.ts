// A folder's pages as a hub and its spokes: the more pages, the smaller each is drawn and the wider they spread.

/** In pixels. */
export interface SiteMapLayout<Page> {
  home: Page | null;
  spokes: Page[];
  n: number;
  spokeW: number;
  hubW: number;
  spokeThumbH: number;
  hubThumbH: number;
  spokeH: number;
  hubH: number;
  edgeW: number;
  W: number;
  H: number;
}

/** A node's centre, from the centre of the canvas, where the hub is. */
export interface Place {
  x: number;
  y: number;
}

/** More than these would touch one another, and be too small to tell apart. */
export const MOST_MAPPED = 60;

export function computeLayout<Page extends { isHome: boolean }>(pages: readonly Page[]): SiteMapLayout<Page> {
  const home = pages.find(({ isHome }) => isHome) ?? pages[0] ?? null;
  const spokes = pages.filter((page) => page !== home);
  const n = spokes.length;
  const spokeW = Math.max(140, Math.min(216, 236 - 11 * n));
  const hubW = Math.round(spokeW * 1.24);
  const spokeThumbH = Math.round(spokeW * 0.62);
  const hubThumbH = Math.round(hubW * 0.6);
  const W = 760 + 58 * n;
  return {
    home,
    spokes,
    n,
    spokeW,
    hubW,
    spokeThumbH,
    hubThumbH,
    spokeH: spokeThumbH + Math.round(spokeW * 0.24) + 18,
    hubH: hubThumbH + Math.round(hubW * 0.24) + 18,
    edgeW: Math.max(5, Math.round(spokeW * 0.052)),
    W,
    H: Math.round(W * 0.54),
  };
}

/** Places for `count` nodes of a spoke's size, clockwise around the hub. None touches another. */
export function placesAround(layout: SiteMapLayout<unknown>, count: number): Place[] {
  const reach = { x: (layout.W - layout.spokeW) / 2, y: (layout.H - layout.spokeH) / 2 };
  // The canvas of a few pages is too low for any to stand above the hub.
  if (layout.n > 5) return onEllipse(reach, layout.spokeW / layout.spokeH, count);
  const threeRows = count > 4 ? layout.spokeH + GAP : 0;
  return inTwoColumns({ x: reach.x, y: Math.max(reach.y, threeRows) }, count);
}

export function lerp(a: number, b: number, t: number): number {
  return a + (b - a) * t;
}

function inTwoColumns(reach: Place, count: number): Place[] {
  const column = (side: 1 | -1, length: number): Place[] =>
    Array.from({ length }, (_, row) => ({
      x: side * reach.x,
      y: length === 1 ? 0 : side * lerp(-reach.y, reach.y, row / (length - 1)),
    }));
  return [...column(1, Math.ceil(count / 2)), ...column(-1, Math.floor(count / 2))];
}

/** Evenly, where a step is measured as boxes clear each other: by the larger of its width and its height. */
function onEllipse(reach: Place, nodeAspect: number, count: number): Place[] {
  const outline = Array.from({ length: OUTLINE_POINTS }, (_, at) => {
    const angle = lerp(0, 2 * Math.PI, at / OUTLINE_POINTS);
    return { x: reach.x * Math.sin(angle), y: -reach.y * Math.cos(angle) };
  });
  let way = 0;
  const ways = outline.map(({ x, y }, at) => {
    const before = outline[at - 1] ?? { x, y };
    way += Math.max(Math.abs(x - before.x) / nodeAspect, Math.abs(y - before.y));
    return way;
  });
  return Array.from(
    { length: count },
    (_, at) => outline[ways.findIndex((gone) => gone >= (way * at) / count)]!,
  );
}

const GAP = 16;
const OUTLINE_POINTS = 2000;
