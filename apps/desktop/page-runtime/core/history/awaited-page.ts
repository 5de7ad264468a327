/**
 * A step over a whole page is taken by the shell, which sends that page a moment later. Whoever goes through the history
 * quickly asks for the next steps before: they were made on the page that is still to come, and wait for it. Whoever goes on
 * working before it has come doesn't want them any more: they would take back what was done last.
 */

/** A step has asked the shell for a page. */
export function awaitPage(): void {
  clearTimeout(timer);
  timer = setTimeout(goOn, MOST_WAIT_MS);
}

export function isPageAwaited(): boolean {
  return timer !== undefined;
}

/** Answers whether the step has to wait; it is taken afterwards, in its turn. */
export function waitsForPage(step: () => void): boolean {
  if (timer === undefined) return false;
  waiting.push(step);
  return true;
}

/** The person has done something new. */
export function forgetWaitingSteps(): void {
  waiting.length = 0;
}

/** The page is shown. One that comes before may be a colleague's. */
export function awaitedPageCame(): void {
  if (timer === undefined) return;
  clearTimeout(timer);
  goOn();
}

/** The shell may not answer. */
const MOST_WAIT_MS = 2000;

let timer: ReturnType<typeof setTimeout> | undefined;
const waiting: (() => void)[] = [];

function goOn(): void {
  timer = undefined;
  // One of them can be such a step, too.
  while (timer === undefined && waiting.length) waiting.shift()!();
}
