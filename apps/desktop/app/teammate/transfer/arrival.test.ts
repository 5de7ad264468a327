/*
 * Checks that the header of a delivery shows cleaned file names, alone or in a bundle.
 */
import { expect, test } from 'vitest';
import { arrivalHeader } from './arrival.ts';

/**
 * U+202E turns the reading direction, so this name would be displayed as if it ended in "pdf".
 */
const sent = { name: 'lease\u202efdp.exe', type: 'application/pdf' };

test('a file is called the same on its way as it is once it has come', () => {
  const name = 'leasefdp.exe';
  expect(arrivalHeader({ f: 2, kind: 'file', ...sent })).toMatchObject({ name, entries: [{ name }] });
  const manifest = { entries: [{ role: 'file', ...sent }] };
  expect(arrivalHeader({ f: 2, kind: 'bundle', ...sent, manifest })).toMatchObject({
    name,
    entries: [{ name }],
  });
  expect(arrivalHeader({ f: 2, kind: 'answer', name: '', type: '' }).name).toBe('');
});
