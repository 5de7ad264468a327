/*
 * Compares pairs of file texts, one noted earlier and one found now, and checks when a changed
 * file still passes for the same one.
 */
import { expect, test } from 'vitest';
import { isSameFile } from './same-file.ts';

/**
 * Number, time of change, size and time of birth. The birth ends in 6.25, not in a round ten
 * milliseconds as 1690000000450 does, so it may identify a changed file.
 */
const PAGE = '7 1700000000123.5 900 1690000000456.25';

test.each([
  ['was moved', PAGE, PAGE, true],
  ['was changed, too', PAGE, '7 1700000099000.5 950 1690000000456.25', true],
  ['has its number from a deleted one', PAGE, '7 1700000099000.5 950 1700000098000.75', false],
  ['was noted by an earlier version of the program', '7 1700000000123.5 900', PAGE, true],
  ['was changed since such a note', '7 1700000000123.5 800', PAGE, false],
  [
    'has the number of its neighbour on a stick',
    '7 1690000002000 900 1690000000450',
    '7 1690000002000 950 1690000000450',
    false,
  ],
  [
    'was changed, on a disk that knows no time of birth',
    '7 1700000000123.5 900 0',
    '7 1700000099000.5 950 0',
    false,
  ],
])('knows whether a file is the one that was seen, when it %s', (_, seen, found, isSame) => {
  expect(isSameFile(seen, found)).toBe(isSame);
});
