// Of things that stand in another order than before: which of them stay, so that as little as possible has moved.

/** A thing with its place before and now. */
export interface Anchor {
  at: number;
  newAt: number;
  weight: number;
}

/** The heaviest selection of anchors whose new places rise as well. They are given by their old places. */
export function heaviestRising(anchors: readonly Anchor[]): [number, number][] {
  const ranks = new Map(
    [...anchors].sort((a, b) => a.newAt - b.newAt).map((anchor, rank) => [anchor, rank + 1]),
  );
  /** For each rank, the best selection that ends at or before it, in the manner of a Fenwick tree. */
  const best: (Run | undefined)[] = [];
  let heaviest: Run | undefined;
  for (const anchor of anchors) {
    let before: Run | undefined;
    for (let rank = ranks.get(anchor)! - 1; rank > 0; rank -= rank & -rank)
      before = heavier(before, best[rank]);
    const run = { anchor, before, weight: anchor.weight + (before?.weight ?? 0) };
    for (let rank = ranks.get(anchor)!; rank <= anchors.length; rank += rank & -rank)
      best[rank] = heavier(best[rank], run);
    heaviest = heavier(heaviest, run);
  }
  const pairs: [number, number][] = [];
  for (let run = heaviest; run; run = run.before) pairs.push([run.anchor.at, run.anchor.newAt]);
  return pairs.reverse();
}

interface Run {
  anchor: Anchor;
  before: Run | undefined;
  weight: number;
}

function heavier(one: Run | undefined, other: Run | undefined): Run | undefined {
  return other && (!one || other.weight > one.weight) ? other : one;
}
