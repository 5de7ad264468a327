// Scrolls a thread's rows so that a block of them shows: whole where it fits, else from its first row on.
const EDGE = 8;
const ROOM = 16;

export function bringIntoView(log: HTMLElement, block: Element, first: Element, last: Element): void {
  const { top: above, bottom: below, height } = log.getBoundingClientRect();
  const top = block.getBoundingClientRect().top;
  const end = last.getBoundingClientRect().bottom;
  const start = end - top + ROOM <= height ? top : first.getBoundingClientRect().top;
  const toEnd = Math.max(0, end + EDGE - below);
  const step = start - toEnd < above + EDGE ? start - above - EDGE : toEnd;
  if (step) log.scrollTop += step;
}
