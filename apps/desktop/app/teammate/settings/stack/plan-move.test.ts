/*
 * Checks the two pure rules beneath the sheet stack: which move of the history leads from one list
 * of open sheets to another, and which names count as steps. No real history is touched, as the
 * number of pushed entries is simply handed in.
 */
import { expect, test } from 'vitest';
import { planMove } from './plan-move.ts';
import { validStep } from './step-names.ts';

/** "people person:b": two open sheets. */
const stack = (text: string): string[] => text.split(' ').filter(Boolean);

// A number stands for the delta of a "go". Closing two sheets with only one entry pushed gives
// "replace", because going back by 2 would leave the entries that the app has added.
test.each([
  ['', 'people', 0, 'push'],
  ['people', 'people person:b', 1, 'push'],
  ['people person:b', 'people', 2, -1],
  ['people person:b', '', 2, -2],
  // It came with the address.
  ['people person:b', 'people', 0, 'replace'],
  ['people person:b', '', 1, 'replace'],
  ['people person:a', 'people person:b', 2, 'replace'],
  ['people person:a', 'teams', 2, 'replace'],
  ['', 'people person:b', 0, 'replace'],
  ['people', 'people', 1, 'none'],
])('from "%s" to "%s", after %d steps: %s', (from, to, pushed, planned) => {
  const move = planMove(stack(from), stack(to), pushed);
  expect('delta' in move ? move.delta : move.kind).toBe(planned);
});

test('only known names are steps', () => {
  const known = ['people', 'settings:labs', 'settings:alerts', 'confirm-block:b.1:c', 'photo-person:7'];
  // "settings:constructor" would pass if inherited keys of an object counted as sections.
  // "person:a~b" fails because "~" parts the names in the address.
  const others = ['', 'person', 'settings:', 'settings:constructor', 'people:b', 'person:a~b', 'delete:a'];
  expect([...known, ...others].filter(validStep)).toEqual(known);
});
