// The stretches of a text that one of two has changed, or both: what changes meet there is brought together.
import type { PieceChange } from './text-pieces.ts';

/** The changes of both, in the order of the old text. */
export interface ChangesOfBoth {
  mine: PieceChange[];
  theirs: PieceChange[];
}

/** From one piece of the old text to another, with the changes in between. */
export interface ChangedRegion extends ChangesOfBoth {
  from: number;
  to: number;
}

/** Takes the next change off its list, with all that share its place. `isShared` is asked about one that only touches them. */
export function takeRegion(
  changes: ChangesOfBoth,
  isShared: (from: number, to: number) => boolean = () => false,
): ChangedRegion {
  const from = Math.min(...[changes.mine[0], changes.theirs[0]].map((change) => change?.from ?? Infinity));
  const region: ChangedRegion = { from, to: from, mine: [], theirs: [] };
  const belongs = (change: PieceChange | undefined): change is PieceChange => {
    if (!change || change.from > region.to) return false;
    return change.from < region.to || change.from === from || isShared(from, Math.max(region.to, change.to));
  };
  const take = (side: 'mine' | 'theirs'): boolean => {
    const next = changes[side][0];
    if (!belongs(next)) return false;
    region[side].push(next);
    changes[side].shift();
    region.to = Math.max(region.to, next.to);
    return true;
  };
  while (take('mine') || take('theirs'));
  return region;
}

/** By how many pieces the changes have made a text longer. */
export function growth(changes: readonly PieceChange[]): number {
  return changes.reduce((sum, { from, to, newFrom, newTo }) => sum + newTo - newFrom - (to - from), 0);
}
