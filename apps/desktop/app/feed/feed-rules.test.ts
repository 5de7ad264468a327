// What the feed decides without a screen.
import { expect, test } from 'vitest';
import { formatCount } from './cards/count-text.ts';
import { withShowcaseLead } from './lead-order.ts';
import { captureWorkspaceIds, splitPinned } from './pinned.ts';
import { type HomeKind, kindChips, pickedKind } from './start/kind-chips.ts';

// Counts are cut, not rounded: 1999 stays at 1.9k, and 999,999 never turns into 1000k. A zero
// after the point is dropped, so 1049 is 1k. Negative numbers, NaN and strings give 0.
test.each([
  [-1, '0'],
  ['7', '0'],
  [Number.NaN, '0'],
  [999, '999'],
  [1049, '1k'],
  [1100, '1.1k'],
  [1999, '1.9k'],
  [999_999, '999.9k'],
  [1_250_000, '1.2M'],
  [999_999_999, '999.9M'],
  [2_500_000_000, '2.5B'],
])('%s is shown as %s', (count, text) => expect(formatCount(count)).toBe(text));

// One item moves to the front and the others keep their order. The two spaces in the third case
// make an empty category, which has to survive at its place.
test.each([
  ['a class before a showcase', 'teams business teaching', 'teaching teams business'],
  ['a showcase before others', 'culture events teaching2', 'events culture teaching2'],
  ['others before those that never lead', 'teams  culture', 'culture teams '],
  ['nothing that fits', 'teams teams', 'teams teams'],
  ['the first one fits', 'teaching events', 'teaching events'],
])('the feed begins with %s', (_, before, after) => {
  const items = before.split(' ').map((category) => ({ category }));
  expect(withShowcaseLead(items).map(({ category }) => category)).toEqual(after.split(' '));
});

// Brackets, quotes, repeated IDs and IDs with a slash are dropped, and of 25 IDs the first 20 are
// kept. The array in the template is joined by commas.
test.each([
  [`?ws_ids=["ws-ada", 'ws-ben',ws-ada,a/b]`, ['ws-ada', 'ws-ben']],
  [
    `?ws_ids=${Array.from({ length: 25 }, (_, at) => `ws-${at}`)}`,
    Array.from({ length: 20 }, (_, at) => `ws-${at}`),
  ],
  ['?q=ws_ids', []],
])('the workspaces in %s', (search, ids) => expect(captureWorkspaceIds(search)).toEqual(ids));

// The picked index is cut to a whole number and kept within the list: 7.9 takes the last of three,
// -3 and NaN the first.
test.each([
  [7.9, 'c', 'ab'],
  [Number.NaN, 'a', 'bc'],
  [-3, 'a', 'bc'],
])('of three pinned pages, %s picks %s', (picked, lead, rest) => {
  const pinned = splitPinned([...'abc'], () => picked);
  expect([pinned.lead, pinned.rest.join('')]).toEqual([lead, rest]);
  expect(splitPinned([])).toEqual({ lead: null, rest: [], leadIndex: 0 });
});

test.each([
  ['with a chat', true, ['video', 'video-slides', null]],
  ['without one', false, ['video', null, 'video']],
])('the chip for videos goes round, %s', (_, hasChat, kinds) => {
  // Carried from one press to the next, as each choice depends on the one before. kinds only sets
  // the number of presses here.
  let kind: HomeKind = null;
  const presses = kinds.map(() => {
    const next = pickedKind('explainer', { chips: kindChips(true), kind, hasChat });
    kind = next.kind;
    return next;
  });
  expect(presses.map((one) => one.kind)).toEqual(kinds);
  // The press that takes the choice back leaves the words.
  expect(presses.every((one) => (one.kind === null) === (one.promptKey === null))).toBe(true);
});
