/*
 * Checks which letters are shown for a name, and "?" for none.
 */
import { expect, test } from 'vitest';
import { initialsOf } from './initials.ts';

test.each([
  ['ada', 'A'],
  ['  mia  van der berg ', 'MB'],
  ["Ben Okafor's pages", 'BO'],
  ['', '?'],
])('%j is shown as %s', (name, letters) => expect(initialsOf(name)).toBe(letters));
