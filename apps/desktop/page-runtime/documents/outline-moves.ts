/** The plan for an item that leaves its parent, in an outline that is written as the levels of its items. */
import { endOfFamily } from '#shared/documents/document-tabs.ts';

export interface OutlinePlan {
  /** Which item comes where, by its old index. */
  order: number[];
  /** The levels in the new order. */
  levels: number[];
}

/** It goes right behind all of its parent, with whatever stands under it, one level up. */
export function outdentPlan(levels: readonly number[], item: number): OutlinePlan {
  const end = endOfFamily(levels, item);
  const parent = levels.findLastIndex((level, index) => index < item && level < levels[item]!);
  const parentEnd = parent < 0 ? levels.length : endOfFamily(levels, parent);
  const all = [...levels.keys()];
  const order = [...all.slice(0, item), ...all.slice(end, parentEnd), ...all.slice(item, end)];
  order.push(...all.slice(parentEnd));
  const isMoved = (index: number) => index >= item && index < end;
  return { order, levels: normalizeLevels(order.map((index) => levels[index]! - Number(isMoved(index)))) };
}

/** An outline begins at its first level, and no item lies more than one below the one before it. */
function normalizeLevels(levels: readonly number[]): number[] {
  const top = levels[0] ?? 0;
  let above = top - 1;
  return levels.map((level) => {
    above = Math.min(Math.max(top, level), above + 1);
    return above;
  });
}
