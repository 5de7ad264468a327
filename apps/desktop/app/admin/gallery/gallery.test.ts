/*
 * Checks the gallery's plain functions without a browser: the wording and order of review signals,
 * moving an item in a list, telling a page's address or id from search words, and the counts after
 * a decision. Most cases are tables of input and expected result, chosen around the edges: missing
 * evidence, unknown codes, and places outside the list.
 */
import { expect, test } from 'vitest';
import { afterDecision } from './decided.ts';
import { looksLikePageRef, moveItem } from './page-order.ts';
import { describeSignal, sortSignals } from './signals.ts';

// Evidence is trimmed, and when blank or missing leaves no quotes behind. "constructor" is there
// because every plain object inherits that name: a careless lookup would find a function instead
// of words. An unknown code is shown as it is.
test.each([
  ['input:credentials', 'log in', 'Asks for a password or code'],
  ['input:home-address', '', 'Asks for home address'],
  ['phrase:money-rate', ' 2% a day ', 'Money claim: “2% a day”'],
  ['phrase:gift-cards', null, 'gift cards wording'],
  ['title:constructor:more', 'x', 'Title is about constructor: “x”'],
  ['dense:gift-cards', 'card', 'Mostly about gift cards (card)'],
  ['mix:banking+earn-money+crypto', undefined, 'Mentions banking, earning money and crypto'],
  ['mix:+banking', 'safe', 'Mentions banking: “safe”'],
  ['links', ' ', 'links'],
  ['links:many', '40', 'links:many: “40”'],
])('%s with %j reads %s', (code, evidence, words) => {
  expect(describeSignal(code, evidence)).toBe(words);
});

// The kind before the colon decides first, an unknown kind comes last, and within a kind the code
// decides: title:b before title:c.
test('what a page asks for comes before what it says', () => {
  const codes = ['odd:a', 'mix:a', 'title:c', 'title:b', 'input:c'].map((code) => ({ code }));
  expect(sortSignals(codes).map(({ code }) => code)).toEqual([
    'input:c',
    'title:b',
    'title:c',
    'mix:a',
    'odd:a',
  ]);
});

// A step past either end, or from a place that the list doesn't have, leaves the order alone.
test.each([
  [0, 1, 'bac'],
  [2, -1, 'acb'],
  [0, -1, 'abc'],
  [2, 1, 'abc'],
  [3, -1, 'abc'],
] as const)('the item at %i moves by %i', (at, step, order) => {
  expect(moveItem([...'abc'], at, step).join('')).toBe(order);
});

// Letters of either case pass in the id with hyphens, but not in the one that begins with c. An
// address counts only at the start of the text.
test.each([
  [' HTTPS://a.test/b ', true],
  ['0b8f1d2e-3c4a-4f5b-8a9b-0c1d2e3f4A5B', true],
  ['c123456789abcdefghijk', true],
  ['c123456789ABCDEFGHIJK', false],
  ['cats', false],
  ['see http://a.test', false],
  [' ', false],
])('%j names a page: %s', (text, isRef) => {
  expect(looksLikePageRef(text)).toBe(isRef);
});

test('a decision moves the page from one count to the other, and only once', () => {
  const page = { pageId: 'a', title: '', handle: '', url: '', picture: '', signals: [] };
  // HELD has no count here. It is taken as 1, so the decision brings it to 0 and not below.
  const before = { status: 'HELD', items: [page], counts: { APPROVED: 2 } } as const;
  const after = afterDecision({ ...before, items: [page] }, 'a', 'approve');
  expect(after).toEqual({ status: 'HELD', items: [], counts: { HELD: 0, APPROVED: 3 } });
  // The very same object comes back, so a repeated decision neither counts twice nor looks like a
  // change.
  expect(afterDecision(after, 'a', 'approve')).toBe(after);
  expect(afterDecision({ ...before, items: [page] }, 'a', 'hide').counts.KEPT_HIDDEN).toBe(1);
});
