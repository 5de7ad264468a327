/**
 * A step over a whole page is taken by the shell, which sends that page a moment later. Whoever goes through the history
 * quickly asks for the next steps before: they were made on the page that is still to come, and wait for it.
 */

/** A step has asked the shell for a page. */
export function awaitPage(): void {
  clearTimeout(timer);
  timer = setTimeout(goOn, MOST_WAIT_MS);
}

/** Answers whether the step has to wait; it is taken afterwards, in its turn. */
export function waitsForPage(step: () => void): boolean {
  if (timer === undefined) return false;
  waiting.push(step);
  return true;
}

/** The page is shown. */
export function awaitedPageCame(): void {
  if (timer === undefined) return;
  clearTimeout(timer);
  // Whoever hears of a new page besides is done with it first.
  timer = setTimeout(goOn);
}

/** The shell may have no such page any more. */
const MOST_WAIT_MS = 2000;

let timer: ReturnType<typeof setTimeout> | undefined;
const waiting: (() => void)[] = [];

function goOn(): void {
  timer = undefined;
  // One of them can be such a step, too.
  while (timer === undefined && waiting.length) waiting.shift()!();
}
