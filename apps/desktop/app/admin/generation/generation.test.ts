// What the staff read of runs and calls.
import { expect, test } from 'vitest';
import { fmtSec } from './durations.ts';
import { parseFailure } from './failure.ts';
import { billedLabel } from './usage.ts';

// Tables of inputs and the exact texts or parts expected for durations, failures and billed
// amounts, mostly at the values where the form changes.
test.each([
  [undefined, '—'],
  [-5, '0s'],
  [59, '59s'],
  [60, '1m'],
  [61, '1m 1s'],
  [3600, '1h'],
  [3661, '1h 1m'],
  [7200, '2h'],
])('%s seconds are %s', (sec, text) => expect(fmtSec(sec)).toBe(text));

// Blank text is no failure at all, hence null, while a code without a message still gives both
// parts. A code that is repeated in front of the message is dropped once more.
test.each([
  [' \n', null],
  ['TIMEOUT', ['TIMEOUT', '']],
  ['no answer came', ['', 'no answer came']],
  [':odd', [':odd', '']],
  [': odd words', ['', ': odd words']],
  ['LIMIT: LIMIT: too many: 429', ['LIMIT', 'too many: 429']],
  ['LIMIT:', ['LIMIT', '']],
])('a run that has failed with “%s”', (lastError, parts) => {
  expect(parseFailure(lastError)).toEqual(parts && { code: parts[0], message: parts[1] });
});

// 119 and 120 sit on either side of the switch from seconds to minutes.
test.each([
  [119, 'seconds', '119 s of audio'],
  [120, 'seconds', '2.0 min of audio'],
  [150, 'seconds', '2.5 min of audio'],
  [1_234_567, 'chars', '1,234,567 characters'],
  [3, 'images', '3 images'],
])('%i %s are billed as %s', (n, unit, text) => expect(billedLabel(n, unit)).toBe(text));
