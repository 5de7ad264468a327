/*
 * Checks both outcomes of `cleanReviewLog`: a copy without foreign properties, or null for the
 * whole log. Refused cases are laid over the valid `LOG`, so a null comes from what the case
 * changes.
 */
import { expect, test } from 'vitest';
import { cleanReviewLog, type ReviewCard, type ReviewLog } from './review-log.ts';

const CARD: ReviewCard = {
  ref: 'a',
  pos: 0,
  basePos: 0,
  answer: 'yes',
  dwell: 1,
  viewed: false,
  guarded: true,
};
const LOG: ReviewLog = { targetId: 't', rev: 1, mode: 'review', end: 'yes', cards: [CARD] };

test('a review is kept with nothing but its own fields', () => {
  const picked = { ...CARD, ref: 'b', pos: -1, answer: 'seen' };
  const given = { ...LOG, text: 'the passport', cards: [{ name: 'Passport.pdf', ...CARD }, picked] };
  expect(cleanReviewLog(given)).toEqual({ ...LOG, cards: [CARD, picked] });
  expect(cleanReviewLog({ ...LOG, cards: [] })).toEqual({ ...LOG, cards: [] });
});

// Cases with several cards break one rule at a time: the 61 have different refs and no yes, the
// repeated file has a single yes, and the two that went have different refs.
test.each<[what: string, log: object | null]>([
  ['none', null],
  ['a target that is a path', { targetId: '../x' }],
  ['half a revision', { rev: 1.5 }],
  ['a revision beyond all', { rev: 1_000_001 }],
  ['an unknown end', { end: 'lost' }],
  ['an unknown mode', { mode: 'swipe' }],
  ['cards that are none', { cards: { length: 0 } }],
  [
    'too many cards',
    { cards: Array.from({ length: 61 }, (_, at) => ({ ...CARD, ref: `r${at}`, answer: 'no' })) },
  ],
  ['a file twice', { cards: [CARD, { ...CARD, answer: 'no' }] }],
  ['two files that went', { cards: [CARD, { ...CARD, ref: 'b' }] }],
  ['a look without an end', { cards: [{ ...CARD, dwell: 4 }] }],
  ['an unknown answer', { cards: [{ ...CARD, answer: 'maybe' }] }],
  ['a word for yes', { cards: [{ ...CARD, viewed: 'yes' }] }],
  ['one card that is nothing', { cards: [CARD, null] }],
])('a review is refused whole: %s', (_, wrong) => {
  // Null is passed on as it is, since spreading it would leave the valid log.
  expect(cleanReviewLog(wrong && { ...LOG, ...wrong })).toBeNull();
});
