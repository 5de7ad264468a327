// The shared text knows each of its letters. Whoever puts what others have changed beside what a person is typing is told which of them
// are still there, as "s" that became "s s" doesn't say which one is new.
import type { KeptLetters } from '#shared/text/kept-letters.ts';
import type { TextStep } from './mending/changed-places.ts';

/** Those of the letters that the steps leave, in the order in which they stand there. */
export function keptAfter(letters: readonly KeptLetters[], steps: readonly TextStep[]): KeptLetters[] {
  const kept: KeptLetters[] = [];
  let [was, is, next] = [0, 0, 0];
  // Behind the last step, the rest of the text has stayed.
  for (const { retain = 0, insert, delete: gone = 0 } of [...steps, { retain: Infinity }]) {
    const end = was + retain;
    for (let run = letters[next]; run && run.is < end; run = letters[++next]) {
      const first = Math.max(run.is, was);
      const length = Math.min(run.is + run.length, end) - first;
      if (length > 0) keep(kept, { was: run.was + first - run.is, is: is + first - was, length });
      if (run.is + run.length > end) break;
    }
    is += retain + (typeof insert === 'string' ? insert.length : 0);
    was = end + gone;
  }
  return kept;
}

function keep(kept: KeptLetters[], run: KeptLetters): void {
  const last = kept.at(-1);
  if (last && last.was + last.length === run.was && last.is + last.length === run.is) last.length += run.length;
  else kept.push(run);
}
