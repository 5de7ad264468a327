/*
 * Checks which file name comes out of what people type, and how many bytes a long one may take.
 */
import { expect, test } from 'vitest';
import { fileNameFrom } from './item-name.ts';

test.each([
  ['Budget 2024/25?', 'Budget 2024-25'],
  ['Plan: the start', 'Plan - the start'],
  ['  a\\b:c  ', 'a-b-c'],
  ['..hidden.', 'hidden'],
  ['con', 'con_'],
  ['?*', ''],
  ['50% off', '50% off'],
])('what is typed as "%s" is called "%s"', (typed, name) => {
  expect(fileNameFrom(typed)).toBe(name);
});

test('a long name leaves room for its ending', () => {
  // Bytes count here, not letters: 300 times é is 600 bytes in UTF-8.
  expect(new TextEncoder().encode(`${fileNameFrom('é'.repeat(300))} (2).html`).length).toBeLessThan(200);
});
