/*
 * Checks playEstimateMs against sums worked out by hand, from no deck at all to lists played
 * paragraph by paragraph.
 */
import { expect, it } from 'vitest';
import { type PlayedMotion, playEstimateMs } from './play-estimate.ts';

/**
 * Leaves duration out altogether when none is given, so the default length of 500 comes into play.
 */
const step = (start: 'click' | 'with' | 'after', duration?: number, paragraphs = 1) => ({
  start,
  paragraphs,
  byParagraph: paragraphs > 1,
  ...(duration !== undefined && { duration }),
});

// The 2880 is 600 + 30 for the transition, 250 before the first click, 1300 for the group (500,
// then 800 after it) and 700 at the end.
it.each<[string, PlayedMotion | null, number]>([
  ['no deck', null, 0],
  ['nothing that moves', { transition: null, items: [] }, 700],
  [
    'one click with three things',
    { transition: { duration: 600 }, items: [step('click', 500), step('with', 500), step('after', 800)] },
    2880,
  ],
  ['a first thing that waits for nobody', { transition: null, items: [step('with', 400)] }, 250 + 400 + 700],
  ['two clicks', { transition: null, items: [step('click', 300), step('click')] }, 250 + 300 + 450 + 500 + 700],
  [
    'a list that comes with its title',
    { transition: null, items: [step('click', 100), step('with', 500, 3)] },
    250 + 1500 + 700,
  ],
  ['a list, click by click', { transition: null, items: [step('click', 500, 3)] }, 250 + 3 * 500 + 900 + 700],
])('%s takes its time', (_what, state, ms) => {
  expect(playEstimateMs(state)).toBe(ms);
});
