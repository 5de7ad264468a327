/*
 * Checks two plain functions of the settings: which rows a tab holds, and which tab a key leads
 * to. Neither needs a page to be drawn.
 */
import { expect, test } from 'vitest';
import { tabKeyTarget } from './tab-keys.ts';
import { youRows } from './you-rows.ts';

const REACH = ['findable', 'firms', 'giftBlocks'];

test('who reaches the person stands with what they share, or with their account', () => {
  const computer = { shares: true, shortcuts: true };
  expect(youRows('sharing', computer).slice(-3)).toEqual(REACH);
  expect(youRows('account', computer)).not.toEqual(expect.arrayContaining(REACH));
  const browser = { shares: false, shortcuts: false };
  expect(['sharing', 'shortcuts', 'nothing'].flatMap((tab) => youRows(tab, browser))).toEqual([]);
  // Skips 'me' and 'phone', and shows that the three stand between 'passkeys' and 'learned'.
  expect(youRows('account', browser).slice(2, 7)).toEqual(['passkeys', ...REACH, 'learned']);
});

// Moves wrap around: right from 4 of 5 is (4 + 1) % 5 = 0, and left from 0 is (0 - 1 + 5) % 5 = 4.
// With no tabs even Home leads nowhere.
test.each([
  ['ArrowRight', 4, 5, false, 0],
  ['ArrowLeft', 0, 5, false, 4],
  ['ArrowLeft', 1, 5, true, 2],
  ['ArrowUp', 1, 5, true, 0],
  ['End', 1, 5, false, 4],
  ['Home', 0, 0, false, null],
  ['Tab', 1, 5, false, null],
])('%s from tab %d of %d, right to left: %s, leads to %s', (key, at, count, rtl, target) => {
  expect(tabKeyTarget(key, at, count, rtl)).toBe(target);
});
