/*
 * Turns short words into cards and runs them through applyDelta and tabbed. A deck row folds its
 * first list into the empty deck, then applies the news and compares places, overflow and next
 * place. A tab row compares ids in the order in which they were taken.
 */
import { expect, test } from 'vitest';
import type { FirstBoxCard } from '#shared/teammate/records/understood.ts';
import { applyDelta, EMPTY_DECK, tabbed } from './deck.ts';

/** "a" is a paper, "A" a private one; "a2" is "a" with other words. */
const cards = (line: string): FirstBoxCard[] =>
  line
    .split(' ')
    .filter(Boolean)
    .map((word) => {
      const id = word[0]!.toLowerCase();
      if (word[0] !== id) return { id, kind: 'doc', private: true };
      return { id, kind: 'doc', folder: 'Letters', name: word, why: 'content', seen: word };
    });

// In the last row "a" goes and comes back in one delta; it is removed first, so it gets the new
// place 2 instead of its old 0.
test.each<[before: string, news: string, gone: string[], after: string, overflow: number, next: number]>([
  ['', 'a b c', [], 'a0 b1 c2', 0, 3],
  ['a b', 'c d e F', [], 'a0 b1 c2', 2, 3],
  ['a b c', 'b2 D', ['a'], 'b1 c2 d3', 0, 4],
  ['a b', 'a', ['a'], 'b1 a2', 0, 3],
])('%s, then %s without %j', (before, news, gone, after, overflow, next) => {
  const deck = applyDelta(EMPTY_DECK, { cards: cards(before), gone: [] }, 3);
  const kept = structuredClone(deck);
  const now = applyDelta(deck, { cards: cards(news), gone }, 3);
  expect([now.cards.map(({ id, at }) => `${id}${at}`).join(' '), now.overflow, now.next]).toEqual([
    after,
    overflow,
    next,
  ]);
  expect(deck).toEqual(kept);
});

// In the fifth row eight candidates share three tabs, a pace of 8/3: both ends are taken first,
// then "d" at place 3.
test.each<[order: string, max: number, tabs: string]>([
  ['', 6, ''],
  ['a b c', 0, ''],
  ['a b', 6, 'a'],
  ['a b c', 6, 'a c'],
  ['a B c d e f g h i', 3, 'a i d'],
  ['A B c D E', 6, 'c'],
])('%s has at most %i tabs: %s', (order, max, tabs) => {
  expect([...tabbed(cards(order), max)].join(' ')).toBe(tabs);
});
