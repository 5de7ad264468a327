/*
 * Checks the name shown for a person, and the personal handle found in an answer of unknown shape,
 * where a missing list gives null and doesn't throw.
 */
import { expect, test } from 'vitest';
import { personalHandleOf, userHandle } from './handle.ts';

// A handle of " @ " is empty once trimmed and stripped, so the name steps in.
test.each([
  [{ handle: '@@ada ' }, '@ada'],
  [{ handle: ' @ ', displayName: ' Ada ' }, 'Ada'],
  [{ displayName: ' ', email: 'ada@lumivex.test' }, 'ada'],
  [{}, ''],
])('%o is shown as "%s"', (person, shown) => {
  expect(userHandle(person)).toBe(shown);
});

test.each([
  [
    [
      { kind: 'STANDARD', slug: 'harbour' },
      { kind: 'PERSONAL', slug: ' ' },
      { kind: 'PERSONAL', slug: 'ada ' },
    ],
    'ada',
  ],
  [{ workspaces: [{ kind: 'PERSONAL', slug: 'ada' }] }, 'ada'],
  [{ workspaces: 3 }, null],
  ['ada', null],
  [null, null],
])('of %o', (answer, handle) => {
  expect(personalHandleOf(answer)).toBe(handle);
});
