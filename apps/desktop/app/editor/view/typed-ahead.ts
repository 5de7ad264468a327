// A key in the page has opened something of the shell. What is typed until that has the keyboard is meant for it: the page keeps the
// letters, and tells of them as soon as the keyboard has left it (`page-runtime/documents/typed-ahead.ts`). A page's own scripts can
// say so as well. So it is heard once after such a key, and never otherwise.
import { flushSync } from 'react-dom';
import { onFrameReport } from '../reports/frame-reports.ts';
import { ESCAPE } from './page-presses.ts';

/** A page that is busy longer is waited for no more. */
const TOLD_WITHIN_MS = 3000;
/** Nobody types more before a field is there. */
const MOST_LETTERS = 100;

let endHearing: (() => void) | null = null;
let waiting: { act(): void; drop(): void } | null = null;

/** `take` is given the letters, or the Escape that they ended with. */
export function hearTypedAhead(take: (typed: string) => void): void {
  endHearing?.();
  const endReports = onFrameReport('doc:typed-ahead', ({ letters, isLeft }) => {
    end();
    const isTyped = typeof letters === 'string' && letters.length <= MOST_LETTERS && !/\p{C}/u.test(letters);
    take(isLeft ? ESCAPE : isTyped ? letters : '');
  });
  const end = () => {
    endReports();
    clearTimeout(timer);
    endHearing = null;
    // The letters are drawn by then.
    setTimeout(goOn);
  };
  const timer = setTimeout(end, TOLD_WITHIN_MS);
  endHearing = end;
}

/**
 * For an Enter: letters that were typed before it may still be on their way. `drop` is called when the field has gone before they came.
 * Nothing is done any more once the function is called that this answers.
 */
export function afterTypedAhead(act: () => void, drop: () => void): () => void {
  if (!endHearing) {
    act();
    return () => {};
  }
  const enter = { act, drop };
  waiting = enter;
  return () => {
    if (waiting === enter) waiting = null;
  };
}

/** What had the keyboard has closed, and with it the field in which Enter was pressed. */
export function dropWaitingEnter(): void {
  const { drop } = waiting ?? {};
  waiting = null;
  drop?.();
}

function goOn(): void {
  // Something else has been opened meanwhile.
  if (endHearing) return;
  const enter = waiting;
  waiting = null;
  // As after a key: what it leads to is drawn before anybody looks where the keyboard is.
  if (enter) flushSync(enter.act);
}
