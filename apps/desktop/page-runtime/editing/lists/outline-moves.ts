/**
 * Plans for moving items of an outline with all that stands under them. An outline is the list of its items' levels in
 * document order; a plan says which item comes where, by its old index.
 */

/** Moves an item out of its parent, to right behind all of the parent, with its subtree one level up. */
export function outdentPlan(levels: readonly number[], item: number): { order: number[]; levels: number[] } {
  const end = subtreeEnd(levels, item);
  let parent = item - 1;
  while (parent >= 0 && levels[parent]! >= levels[item]!) parent--;
  const parentEnd = parent < 0 ? levels.length : subtreeEnd(levels, parent);
  const order = withSubtreeBefore(levels.length, item, end, (index) => index >= parentEnd);
  const moved = order.map((index) => levels[index]! - (index >= item && index < end ? 1 : 0));
  return { order, levels: normalizeLevels(moved) };
}

/** Moves an item before the target, or behind all of the target when that stands further down. */
export function movePlan(levels: readonly number[], item: number, target: number): number[] {
  const end = subtreeEnd(levels, item);
  if (target >= item && target < end) return levels.map((_, index) => index);
  const before = target > item ? subtreeEnd(levels, target) : target;
  return withSubtreeBefore(levels.length, item, end, (index) => index >= before);
}

/** An outline begins at its first level and never goes down by more than one. */
export function normalizeLevels(levels: readonly number[]): number[] {
  let above = 0;
  return levels.map((level) => {
    above = Math.max(1, Math.min(level, above + 1));
    return above;
  });
}

function subtreeEnd(levels: readonly number[], item: number): number {
  let end = item + 1;
  while (end < levels.length && levels[end]! > levels[item]!) end++;
  return end;
}

function withSubtreeBefore(
  length: number,
  start: number,
  end: number,
  isBehind: (index: number) => boolean,
): number[] {
  const all = Array.from({ length }, (_, index) => index);
  const moving = all.slice(start, end);
  const others = all.filter((index) => index < start || index >= end);
  const at = others.findIndex(isBehind);
  return at < 0 ? [...others, ...moving] : [...others.slice(0, at), ...moving, ...others.slice(at)];
}
