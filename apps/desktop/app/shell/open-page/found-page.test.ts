/*
 * Checks how words found by a search are cut down to a run that stands within one line, first on
 * plain text and then on the text of HTML.
 */
import { expect, test } from 'vitest';
import { visibleText } from '../../publishing/publish/leftover-text.ts';
import { apart, inOneLine } from './found-page.ts';

const TEXT = 'Stall\nSize\nFee\nThe next spring fair is in May.\nBring a tent';

// “in May. Bring a” has two matching pairs of seven characters, “in May.” and “Bring a”; the first
// is kept.
test.each([
  ['Spring Fair', 'Spring Fair'],
  ['Stall Size', 'Stall'],
  ['in May. Bring a', 'in May.'],
  ['a Size, a Fee', 'Fee'],
  ['xylophone', 'xylophone'],
])('“%s” is looked for as “%s”', (found, asked) => expect(inOneLine(found, TEXT)).toBe(asked));

test.each([
  ['the <b>stall</b> fee', 'stall fee', 'stall'],
  ['the stall fee', 'stall fee', 'stall fee'],
  ['some 10&nbsp;km away', '10 km away', 'km away'],
])('in “%s”, “%s” is looked for as “%s”', (html, found, asked) =>
  expect(inOneLine(found, visibleText(apart(html)))).toBe(asked),
);
