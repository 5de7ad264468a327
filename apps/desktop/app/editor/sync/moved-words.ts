// A move of a tab, slide or paragraph travels as its deletion and its insertion elsewhere. What somebody was just writing in
// it is left behind, and belongs where the element stands now.
import { elementAt, ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import type { TextStep } from './homeless-words.ts';
import { smallestEdit } from './smallest-edit.ts';

/** What was written in a moved element, tags included: where it stands and where it belongs in the new text. */
export interface LeftBehind {
  is: number;
  length: number;
  belongsAt: number;
}

/** `steps` have led from the text `before` to the one of `now`. */
export function leftByMoves(before: string, now: string, steps: readonly TextStep[]): LeftBehind[] {
  const [kept, gone, arrived] = stretchesOf(steps);
  const isGone = (at: number) => gone.some(({ was, length }) => was <= at && at < was + length);
  const left: LeftBehind[] = [];
  for (const { is, length } of arrived) {
    let passed = 0;
    for (const { 0: mark, index } of now.slice(is, is + length).matchAll(ID_IN_TAG)) {
      const place = before.indexOf(mark);
      if (index < passed || place < 0) continue;
      const [from, to] = [before.lastIndexOf('<', place), now.lastIndexOf('<', is + index)];
      const [old, moved] = [elementAt(before, from), elementAt(now, to)];
      if (!isGone(from) || !old || !moved) continue;
      passed = to - is + moved.length;
      const within = (stretches: readonly Stretch[], end = from + old.length) =>
        stretches.flatMap(({ was, is, length }) => {
          const start = Math.max(was, from);
          const rest = Math.min(was + length, end) - start;
          return rest > 0 ? [{ was: start, is: is + start - was, length: rest }] : [];
        });
      const known = within(gone).map(({ was, length }) => before.slice(was, was + length));
      const edit = smallestEdit(known.join(''), moved);
      for (const run of within(kept)) {
        const words = before.slice(run.was, run.was + run.length);
        // Whoever has moved it had seen these.
        if (edit?.insert.includes(words)) continue;
        const offset = within(gone, run.was).reduce((all, { length }) => all + length, 0);
        const more = edit && edit.index < offset ? edit.insert.length - edit.deleteCount : 0;
        left.push({ is: run.is, length: run.length, belongsAt: to + offset + more });
      }
    }
  }
  return left;
}

interface Stretch {
  was: number;
  is: number;
  length: number;
}

function stretchesOf(steps: readonly TextStep[]): [kept: Stretch[], gone: Stretch[], arrived: Stretch[]] {
  const all: [Stretch[], Stretch[], Stretch[]] = [[], [], []];
  let [was, is] = [0, 0];
  for (const step of steps) {
    const [kept, gone] = [step.retain ?? 0, step.delete ?? 0];
    const arrived = typeof step.insert === 'string' ? step.insert.length : 0;
    for (const [at, length] of [kept, gone, arrived].entries()) if (length) all[at]!.push({ was, is, length });
    was += kept + gone;
    is += kept + arrived;
  }
  return all;
}
