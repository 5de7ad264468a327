/*
 * Holds the file header's rules to their edges: which values are read, how sizes are padded, how
 * long an encoded header is and how names are cleaned. Most cases are rows of a table in which one
 * value lies just inside or just outside a limit. Header cases start from one valid object and
 * change only what they test.
 */
import { expect, test } from 'vitest';
import { headerBytes, paddedSizeFor, parseFileHeader } from './file-header.ts';
import { FILE_HEADER_PLAIN_BYTES } from './format.ts';
import { sanitizeFileName } from './safe-file-name.ts';

const valid = { v: 2, kind: 'file', name: 'a', type: '', size: 1, sha256: 'a'.repeat(64) };

// The version 1 row passes with a nonsense kind because that version returns before the kind is
// looked at.
test.each<[object, boolean]>([
  [{}, true],
  [{ name: 'n'.repeat(1000) }, true],
  [{ name: 'n'.repeat(1001) }, false],
  [{ name: '' }, false],
  [{ type: 't'.repeat(256) }, false],
  [{ askId: '' }, false],
  [{ targetId: 't'.repeat(65) }, false],
  [{ pad: ' x' }, false],
  [{ sha256: 'A'.repeat(64) }, false],
  [{ v: 1, kind: 'nonsense' }, true],
  [{ kind: 'bundle' }, false],
  [{ size: -1 }, false],
])('a header with %o is read: %s', (change, isRead) => {
  expect(Boolean(parseFileHeader({ ...valid, ...change }))).toBe(isRead);
});

test('a reader of the first version alone refuses the second, and drops what it does not know', () => {
  expect(parseFileHeader(valid, { accept: 1 })).toBeNull();
  expect(parseFileHeader({ ...valid, v: 1 })).toEqual({
    v: 1,
    name: 'a',
    type: '',
    size: 1,
    sha256: valid.sha256,
  });
});

// 1,048,577 is one byte above the largest bucket, so it rounds up to the next whole MiB,
// 2,097,152.
test.each([
  [0, 4096],
  [4096, 4096],
  [4097, 16_384],
  [1_048_577, 2_097_152],
  [-1, 0],
  [Number.NaN, 0],
])('%d bytes travel as %i', (size, padded) => {
  expect(paddedSizeFor(size)).toBe(padded);
});

test('a header has one length, and a name that is too long for it is shortened', () => {
  const header = { ...valid, v: 2 as const, kind: 'file' as const };
  // Each ü takes two bytes in UTF-8, so the second name needs over 1800 bytes where the header has
  // 1024; its ending must survive the shortening.
  for (const name of ['a', `${'ü'.repeat(900)}.html`]) {
    const bytes = headerBytes({ ...header, name });
    expect(bytes.length).toBe(FILE_HEADER_PLAIN_BYTES);
    expect(JSON.parse(new TextDecoder().decode(bytes)).name.endsWith(name.slice(-5))).toBe(true);
  }
  // Only the name can shrink, so a type this long leaves no room even for the shortest one.
  expect(() => headerBytes({ ...header, type: 't'.repeat(1000) })).toThrow('header too long to pad');
});

// In the last row a cut at 255 would split the emoji's surrogate pair, so the name ends at 254.
test.each([
  ['C:\\work\\Plan?.html', 'Plan_.html'],
  [' . .', 'file'],
  [null, 'file'],
  ['con.txt', '_con.txt'],
  ['a\u200bb\u202egnp.exe', 'abgnp.exe'],
  [`${'n'.repeat(300)}.jpeg`, `${'n'.repeat(250)}.jpeg`],
  [`${'n'.repeat(300)}.${'x'.repeat(16)}`, 'n'.repeat(255)],
  [`${'n'.repeat(254)}😀`, 'n'.repeat(254)],
])('%j becomes %j', (given, safe) => {
  expect(sanitizeFileName(given)).toBe(safe);
});
