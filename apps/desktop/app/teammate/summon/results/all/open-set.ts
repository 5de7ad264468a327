import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { WholeSet } from '#shared/teammate/records/mine.ts';

/** Everything of a kind, but for what the person has taken out. */
export interface OpenSet extends WholeSet {
  out: readonly FindRow[];
}

/** Takes a file out, or puts it back. */
export function toggled<Set extends OpenSet>(set: Set, row: FindRow): Set {
  const others = set.out.filter(({ ref }) => ref !== row.ref);
  return { ...set, out: others.length < set.out.length ? others : [...others, row] };
}

export function isIn({ out }: OpenSet, { ref }: FindRow): boolean {
  return out.every((one) => one.ref !== ref);
}

export function countOf({ sure, out }: OpenSet): number {
  return sure - out.length;
}

export function bytesOf({ bytes, out }: OpenSet): number {
  return out.reduce((left, { sizeBytes = 0 }) => left - sizeBytes, bytes);
}
