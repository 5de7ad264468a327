// Cuts a long page into panes that fit a screen, at the places that hurt least and with panes as full as they can be.

export interface ScoredCut {
  y: number;
  /** Lower is a better place to cut. */
  penalty: number;
}

export interface PaneOptions {
  paneHeight: number;
  docHeight: number;
  maxPanes?: number;
}

/** The best way to reach a place: what it costs, from where, and in how many panes. */
interface Reached {
  cost: number;
  from: number;
  panes: number;
}

/** Where each pane begins; the first at 0, and the last one reaches to the end of the page. */
export function planPanes(
  candidates: readonly ScoredCut[],
  { paneHeight, docHeight, maxPanes = Number.POSITIVE_INFINITY }: PaneOptions,
): number[] {
  if (!(paneHeight > 0) || !(docHeight > 0) || docHeight <= paneHeight) return [0];
  const places = placesOf(candidates, docHeight);
  const end = places.length - 1;
  const best: Reached[] = [{ cost: 0, from: -1, panes: 0 }];
  // No place before this one is near enough to the place at hand, or to a later one.
  let nearest = 0;
  for (let at = 1; at <= end; at++) {
    const here: Reached = { cost: Number.POSITIVE_INFINITY, from: -1, panes: 0 };
    const { y, penalty } = places[at]!;
    while (y - places[nearest]!.y > paneHeight) nearest++;
    for (let from = nearest; from < at; from++) {
      const before = best[from]!;
      const height = y - places[from]!.y;
      const panes = before.panes + 1;
      if (before.cost === Number.POSITIVE_INFINITY || height <= 0 || panes > maxPanes) continue;
      const cost = before.cost + penalty + (at === end ? 0 : badness(height / paneHeight));
      if (cost < here.cost || (cost === here.cost && panes < here.panes))
        Object.assign(here, { cost, from, panes });
    }
    best.push(here);
  }
  if (best[end]!.from < 0) return hardSlice(docHeight, paneHeight, maxPanes);
  const starts: number[] = [];
  for (let at = best[end]!.from; at >= 0; at = best[at]!.from) starts.unshift(places[at]!.y);
  return starts;
}

/** The places to cut at, from the top, between the two ends of the page; of two at one height the better one. */
function placesOf(candidates: readonly ScoredCut[], docHeight: number): ScoredCut[] {
  const inside = candidates
    .filter(({ y, penalty }) => Number.isFinite(penalty) && y > 0 && y < docHeight)
    .sort((one, other) => one.y - other.y);
  const places: ScoredCut[] = [{ y: 0, penalty: 0 }];
  for (const { y, penalty } of inside) {
    const last = places.at(-1)!;
    if (last.y === y) last.penalty = Math.min(last.penalty, penalty);
    else places.push({ y, penalty });
  }
  return [...places, { y: docHeight, penalty: 0 }];
}

/** What it costs that a pane is only filled in part. */
function badness(fill: number): number {
  return 100 * (1 - fill) ** 2;
}

/** Every pane full, whatever is cut apart. */
function hardSlice(docHeight: number, paneHeight: number, maxPanes: number): number[] {
  const panes = Math.min(Math.ceil(docHeight / paneHeight), Math.max(maxPanes, 1));
  return Array.from({ length: panes }, (_, pane) => pane * paneHeight);
}
