// What has changed between two texts, place by place, as the shared text tells it of what others have done. Whoever mends that asks here, and
// counts no letters of its own.
import type { TextSplice } from '#shared/text/text-merge.ts';

/** A step from one text to the next, as a shared text tells it. */
export interface TextStep {
  retain?: number;
  insert?: unknown;
  delete?: number;
}

/** Something has gone there, or has come; where one stands in place of the other, that is two changes. */
export interface ChangedPlace {
  /** Where, in the text before. */
  was: number;
  /** Where, in the text now. */
  is: number;
  removed: string;
  arrived: string;
}

export type Changes = readonly ChangedPlace[];

export function changedPlaces(before: string, steps: readonly TextStep[]): Changes {
  const changes: ChangedPlace[] = [];
  let [was, is] = [0, 0];
  for (const { retain = 0, insert, delete: gone = 0 } of steps) {
    was += retain;
    is += retain;
    const arrived = typeof insert === 'string' ? insert : '';
    if (arrived || gone) changes.push({ was, is, removed: before.slice(was, was + gone), arrived });
    was += gone;
    is += arrived.length;
  }
  return changes;
}

/** Whether something like that has gone, or has come. */
export function haveChanged(changes: Changes, what: RegExp): boolean {
  return changes.some(({ removed, arrived }) => what.test(removed || arrived));
}

/** Nothing has stayed between the two. */
export function isRightBehind({ is }: Pick<ChangedPlace, 'is'>, last: ChangedPlace | undefined): boolean {
  return last !== undefined && is === last.is + last.arrived.length;
}

/**
 * The changes as they would be if nobody had ever put in what these splices take away, from the end of the text `now` to its start.
 */
export function changesWithout(now: string, changes: Changes, gone: readonly TextSplice[]): Changes {
  if (gone.length === 0) return changes;
  const left: ChangedPlace[] = [];
  const rest = gone.map(({ index, deleteCount }) => ({ index, end: index + deleteCount }));
  /** What of them begins in front of this place, and up to there. */
  const nextUpTo = (place: number) => {
    const next = rest.at(-1);
    if (!next || next.index >= place) return null;
    rest.pop();
    if (next.end > place) rest.push({ index: place, end: next.end });
    return { index: next.index, end: Math.min(next.end, place) };
  };
  /** How far what stands there now has come forward, and stood elsewhere before. */
  let [taken, moved] = [0, 0];
  for (const change of [...changes, { was: 0, is: now.length, removed: '', arrived: '' }]) {
    const { is, removed } = change;
    for (let one = nextUpTo(is); one; one = nextUpTo(is)) {
      const { index, end } = one;
      left.push({ was: index + moved, is: index - taken, removed: now.slice(index, end), arrived: '' });
      taken += end - index;
    }
    const before = taken;
    let { arrived } = change;
    const last = is + arrived.length;
    for (let one = nextUpTo(last); one; one = nextUpTo(last)) {
      const from = one.index - is - taken + before;
      arrived = arrived.slice(0, from) + arrived.slice(from + one.end - one.index);
      taken += one.end - one.index;
    }
    if (arrived || removed) left.push({ ...change, is: is - before, arrived });
    moved += removed.length - change.arrived.length;
  }
  return left;
}

/** Where a letter stood before; null for one that has only come. */
export function placeBefore(changes: Changes, at: number): number | null {
  const last = changes.findLast(({ is }) => is <= at);
  if (!last) return at;
  const behind = at - last.is - last.arrived.length;
  return behind < 0 ? null : last.was + last.removed.length + behind;
}
