// What an exercise shows for a moment when it has been checked: stars, and how much was right.
import { STAR } from '../icons.ts';

export function burstMarkup(R: string): string {
  return (
    `<div class="lxx-burst" id="${R}-burst" aria-hidden="true" hidden><div class="lxx-burstcard">` +
    `<div class="lxx-stars">${STAR.repeat(3)}</div><div class="lxx-bignum">0</div></div></div>`
  );
}

/** The chip with the result of the last check. */
export function scoreChip(R: string): string {
  return `<span class="lxx-chip lxx-score" id="${R}-score">${STAR}<span>–</span></span>`;
}
