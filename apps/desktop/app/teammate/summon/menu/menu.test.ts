/*
 * Checks the rows of the menu and the rules of picking as plain functions, without a page. Both
 * are written as short strings: `shown` turns a menu into words, and `after` plays clicks and
 * arrows from an empty pick, handing each result to the next step.
 */
import { expect, test } from 'vitest';
import { resultMenu } from './menu-items.ts';
import { click, type Mods, NO_PICK, type Pick, step } from './selection.ts';

/** "|" stands before each new group. */
const shown = (...given: Parameters<typeof resultMenu>) =>
  resultMenu(...given)
    .map(({ id, sep }) => (sep ? `| ${id}` : id))
    .join(' ');

test.each([
  [1, { openWith: true, copy: true, send: true }, 'open openWith | reveal quickLook | copy sendTo'],
  [3, { openWith: true, copy: true, send: true }, 'open | reveal | copy'],
  [1, { send: true }, 'open | reveal quickLook | sendTo'],
])('for %d files and %j the menu has %s', (n, caps, items) => {
  expect(shown(n, caps)).toBe(items);
});

const LIST = [...'abcdef'];
const KEYS: Record<string, Partial<Mods>> = { S: { shift: true }, C: { ctrl: true }, M: { meta: true } };

/** "a Sc Cd": a click on a, one on c with Shift, one on d with Control. "+" and "-" are arrow keys. */
function after(acts: string, mac = false): Pick {
  let pick = NO_PICK;
  for (const act of acts.split(' ')) {
    const mods = { shift: false, ctrl: false, meta: false };
    // All characters before the last are held keys: "CSe" is a click on e with Control and Shift.
    for (const key of act.slice(0, -1)) Object.assign(mods, KEYS[key]);
    const last = act.at(-1)!;
    pick = /[+-]/.test(last)
      ? step(pick, LIST, last === '+' ? 1 : -1, mods.shift)
      : click(pick, LIST, last, mods, mac);
  }
  return pick;
}

// In "a Cc CSe", Control moves the anchor to c, and the run from c to e is then added to a.
test.each([
  ['b Sd', 'bcd', 'b', 'd'],
  ['d Sb', 'bcd', 'd', 'b'],
  ['Sd', 'd', 'd', 'd'],
  ['a Cc CSe', 'acde', 'c', 'e'],
  ['a Cc Ca', 'c', 'c', 'c'],
  ['a Cc Cc', 'a', 'a', 'a'],
  ['a Ca', '', null, null],
  ['a z', 'a', 'a', 'a'],
  ['+', 'a', 'a', 'a'],
  ['-', 'f', 'f', 'f'],
  ['b S+ S+ S-', 'bc', 'b', 'c'],
  ['b S+ +', 'd', 'd', 'd'],
  ['f +', 'f', 'f', 'f'],
])('after %s, %s are picked', (acts, refs, anchor, focus) => {
  expect(after(acts)).toEqual({ refs: [...refs], anchor, focus });
});

test('on a Mac, the Command key picks more', () => {
  // Control doesn't add on a Mac, so "a Cc" ends with c alone.
  expect([after('a Mc', true).refs, after('a Cc', true).refs]).toEqual([['a', 'c'], ['c']]);
});
