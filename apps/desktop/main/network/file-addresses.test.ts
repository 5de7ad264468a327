/*
 * Checks how a file address is taken apart, and when a request of the app is redirected to the
 * service or into the app's own folder. A function of the path answers for the disk, so the tables
 * need no real files.
 */
import { expect, test } from 'vitest';
import { assetRedirectFor, fileUrlPath } from './file-addresses.ts';

// A letter and colon count as a drive only when a slash or the end follows, so `/c:x` stays a
// path. `%ff` parses in an address but can't be decoded, which gives null.
test.each<[address: string, drive: string | null, path?: string, encoded?: string]>([
  ['file:///C:/work/notes.txt', 'C', '/work/notes.txt', '/work/notes.txt'],
  ['file:///c:', 'C', '/', '/'],
  ['file:///home/a%20b?x#y', '', '/home/a b', '/home/a%20b'],
  ['file:///c:x', '', '/c:x', '/c:x'],
  ['file:///a%ff', null],
  ['file://server/share', null],
  ['http:///a', null],
])('%s is drive %s and path %s', (address, drive, path, encoded) => {
  const parts = fileUrlPath(address);
  expect(parts && { drive: parts.drive, path: parts.path, encoded: parts.encoded }).toEqual(
    drive === null ? null : { drive, path, encoded },
  );
});

// The folder's drive wins: an address on D: is looked up below the folder on C:, even where its
// path alone would lie inside. `%2f` and `%5c` become separators once decoded, so the `..` before
// them is refused.
test.each<[address: string, folder: string, redirect: string | null]>([
  ['file:///static/logo.svg?v=1', '/app/renderer', 'http://api/static/logo.svg?v=1'],
  ['file:///assets/logo.png?v=1', '/app/renderer', 'file:///app/renderer/assets/logo.png?v=1'],
  ['file:///assets/a%23b%3Fc%20d.png', '/app/renderer', 'file:///app/renderer/assets/a%23b%3Fc%20d.png'],
  ['file:///D:/assets/logo.png', 'C:\\app\\renderer', 'file:///C:/app/renderer/assets/logo.png'],
  ['file:///missing.png', '/app/renderer', null],
  ['file:///app/renderer/assets/logo.png', '/app/renderer', null],
  [
    'file:///D:/app/renderer/assets/logo.png',
    'C:/app/renderer',
    'file:///C:/app/renderer/app/renderer/assets/logo.png',
  ],
  ['file:///..%2fassets/logo.png', '/app/renderer', null],
  ['file:///..%5cassets/logo.png', 'C:/app/renderer', null],
  ['file:///assets/%00.png', '/app/renderer', null],
  ['https://web/assets/logo.png', '/app/renderer', null],
])('%s from %s is found at %s', (address, folder, redirect) => {
  const exists = (path: string) => !path.includes('missing');
  expect(assetRedirectFor(address, folder, exists, 'http://api')).toBe(redirect);
});
