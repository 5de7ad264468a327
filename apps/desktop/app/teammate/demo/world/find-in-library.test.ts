/*
 * Searches the sample library as one owner at a time and compares only the ref of the best-ranked
 * file, so the order of the rest is free to change. A row with undefined expects that no file
 * clears the least score.
 */
import { expect, test } from 'vitest';
import { sampleLibrary } from '../library/sample-library.ts';
import { findInLibrary } from './find-in-library.ts';

const NOW = Date.parse('2026-12-28T12:00:00Z');

test.each([
  ['ben', 'the wifi password', 'photo-6'],
  ['ben', 'rent contract', 'lease-signed'],
  ['ben', 'the contract with the landlord', 'lease-signed'],
  ['ben', 'the internet contract', 'internet-studio'],
  ['ben', 'the lease from 2019', 'lease-old'],
  ['ben', 'the electricity bill for 2025', 'electricity-studio'],
  ['ben', 'the latest invoice', 'invoice-print'],
  ['ben', 'the invoice from last month', undefined],
  ['ben', 'a photo of the whiteboard', 'photo-2'],
  ['emil', 'photos of the new plates', undefined],
  ['dana', 'my contract', 'contract-ada'],
])('%s, asked for “%s”, has %s', (who, text, ref) => {
  // The search itself never looks at owners, so the files are narrowed beforehand.
  const files = sampleLibrary(NOW).filter(({ owner }) => owner === who);
  expect(findInLibrary(text, files, NOW)[0]?.file.ref).toBe(ref);
});
