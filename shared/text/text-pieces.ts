// Which pieces of a list were changed, compared with another: the longest runs that both have stay, guided by the
// pieces that occur once on each side, as a reader would pair them.
import { heaviestRising } from './heaviest-rising.ts';

/** The pieces `from` to `to` of the old list became the pieces `newFrom` to `newTo` of the new one. */
export interface PieceChange {
  from: number;
  to: number;
  newFrom: number;
  newTo: number;
}

export function changedPieces(old: readonly string[], now: readonly string[]): PieceChange[] {
  const changes: PieceChange[] = [];
  compare(old, now, { from: 0, to: old.length, newFrom: 0, newTo: now.length }, changes);
  for (const [place, change] of changes.entries()) slideBack(old, now, change, changes[place - 1]?.to ?? 0);
  return changes;
}

/**
 * "a b" became "a x b": the new piece may be "x " or " x". Of all such places the first one counts, so that one change
 * is found in the same place whatever else was changed around it.
 */
function slideBack(old: readonly string[], now: readonly string[], change: PieceChange, floor: number): void {
  const isInsertion = change.from === change.to;
  if (!isInsertion && change.newFrom !== change.newTo) return;
  const last = () => (isInsertion ? now[change.newTo - 1] : old[change.to - 1]);
  while (change.from > floor && old[change.from - 1] === last()) {
    change.from--;
    change.to--;
    change.newFrom--;
    change.newTo--;
  }
}

function compare(old: readonly string[], now: readonly string[], within: PieceChange, changes: PieceChange[]) {
  let { from, to, newFrom, newTo } = within;
  while (from < to && newFrom < newTo && old[from] === now[newFrom]) {
    from++;
    newFrom++;
  }
  while (to > from && newTo > newFrom && old[to - 1] === now[newTo - 1]) {
    to--;
    newTo--;
  }
  if (from === to && newFrom === newTo) return;
  const pairs = from < to && newFrom < newTo ? anchors(old, now, { from, to, newFrom, newTo }) : [];
  if (pairs.length === 0) {
    changes.push({ from, to, newFrom, newTo });
    return;
  }
  for (const [at, newAt] of [...pairs, [to, newTo] as const]) {
    compare(old, now, { from, to: at, newFrom, newTo: newAt }, changes);
    from = at + 1;
    newFrom = newAt + 1;
  }
}

/** Pieces that occur once on each side, those of them that keep the same order on both. */
function anchors(old: readonly string[], now: readonly string[], within: PieceChange): [number, number][] {
  const places = new Map<string, { at: number; newAt: number }>();
  const note = (list: readonly string[], from: number, to: number, side: 'at' | 'newAt') => {
    for (let i = from; i < to; i++) {
      const place = places.get(list[i]!) ?? { at: -1, newAt: -1 };
      place[side] = place[side] === -1 ? i : -2;
      places.set(list[i]!, place);
    }
  };
  note(old, within.from, within.to, 'at');
  note(now, within.newFrom, within.newTo, 'newAt');
  const once = [...places]
    .filter(([, { at, newAt }]) => at >= 0 && newAt >= 0)
    .map(([piece, place]) => ({ ...place, weight: weightOf(piece) }));
  return heaviestRising(once.sort((a, b) => a.at - b.at));
}

/** What a piece counts for: a person's words stay, whatever that does to the tags around them. */
function weightOf(piece: string): number {
  return /^[<\s&]/.test(piece) ? 1 : 3;
}
