/*
 * Takes byte arrays of several lengths through both alphabets and back, compares the text with
 * what Node's Buffer writes, and expects null for text that isn't exactly the wanted form.
 */
import { expect, test } from 'vitest';
import { b64ToBytes, bytesToB64, fromBase64Url, toBase64Url } from './base64.ts';

test('every length is read back as it was written', () => {
  // 8191 and 8192 end just before and on the edge of the 8192-byte chunks; 20_000 needs three.
  for (const length of [0, 1, 2, 3, 32, 8191, 8192, 20_000]) {
    const bytes = Uint8Array.from({ length }, (_, at) => (at * 7 + length) % 256);
    expect(b64ToBytes(bytesToB64(bytes))).toEqual(bytes);
    expect(fromBase64Url(toBase64Url(bytes))).toEqual(bytes);
    expect(bytesToB64(bytes)).toBe(Buffer.from(bytes).toString('base64'));
    expect(toBase64Url(bytes)).toBe(Buffer.from(bytes).toString('base64url'));
  }
});

test.each([['a'], ['ab=='.repeat(2)], ['ab-_'], ['ab c'], ['====='], [null], [12]])(
  '%j is not base64',
  (text) => {
    expect(b64ToBytes(text)).toBeNull();
  },
);

test.each([['a'], ['abcde'], ['ab=='], ['ab+/'], ['ab\n'], [undefined]])(
  '%j is not the form of addresses',
  (text) => {
    expect(fromBase64Url(text)).toBeNull();
  },
);
