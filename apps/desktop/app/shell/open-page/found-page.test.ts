import { expect, test } from 'vitest';
import { inOneLine } from './found-page.ts';

const TEXT = 'Stall\nSize\nFee\nThe next spring fair is in May.\nBring a tent';

test.each([
  ['Spring Fair', 'Spring Fair'],
  ['Stall Size', 'Stall'],
  ['in May. Bring a', 'in May.'],
  ['xylophone', 'xylophone'],
])('“%s” is looked for as “%s”', (found, asked) => expect(inOneLine(found, TEXT)).toBe(asked));
