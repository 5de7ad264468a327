// How long it takes to play a slide's motion, with somebody clicking who doesn't wait.
import type { DeckMotionState } from '#shared/motion/deck-motion.ts';
import { MOTION_DEFAULT_ANIM_MS } from '#shared/motion/words.ts';

const BEFORE_TRANSITION_MS = 30;
const BEFORE_FIRST_CLICK_MS = 250;
const BETWEEN_CLICKS_MS = 450;
const AFTERWARDS_MS = 700;

type Played = Pick<DeckMotionState['items'][number], 'start' | 'byParagraph' | 'paragraphs'> & {
  duration?: number;
};

export interface PlayedMotion {
  transition: Pick<NonNullable<DeckMotionState['transition']>, 'duration'> | null;
  items: readonly Played[];
}

/** In milliseconds. */
export function playEstimateMs(state: PlayedMotion | null | undefined): number {
  if (!state) return 0;
  // The transition plays before the first step, so its time is added once, ahead of the loop.
  let total = state.transition ? state.transition.duration + BEFORE_TRANSITION_MS : 0;
  /** What one click has set going. */
  let group = 0;
  // Start and end of the previous step, counted from its click.
  let last = { start: 0, end: 0 };
  const steps = state.items.flatMap(eachParagraph);
  for (const [index, { start, length }] of steps.entries()) {
    if (index === 0 || start === 'click') {
      // A new click closes the group before it. The first step opens a group whatever its start
      // is, since nothing precedes it.
      total += group + (index === 0 ? BEFORE_FIRST_CLICK_MS : BETWEEN_CLICKS_MS);
      group = 0;
      last = { start: 0, end: length };
    } else {
      const begins = start === 'with' ? last.start : last.end;
      last = { start: begins, end: begins + length };
    }
    // The longest counts, not the latest: 500 on click and 100 with it make a group of 500.
    group = Math.max(group, last.end);
  }
  return total + group + AFTERWARDS_MS;
}

function eachParagraph({ start, duration, byParagraph, paragraphs }: Played) {
  const length = duration ?? MOTION_DEFAULT_ANIM_MS;
  const more = byParagraph ? Math.max(0, paragraphs - 1) : 0;
  // Further paragraphs of a clicked list each take a click; in other lists they follow one
  // another, so three of 500 last 1500.
  const next = { start: start === 'click' ? start : ('after' as const), length };
  return [{ start, length }, ...Array.from({ length: more }, () => next)];
}
