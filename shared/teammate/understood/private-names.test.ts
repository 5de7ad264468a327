import { expect, test } from 'vitest';
import { HARMLESS_NAMES, PRIVATE_NAMES } from './private-names.fixture.ts';
import { privateName, privatePath, wordsOf } from './private-names.ts';

const namesOf = (lines: string): string[] => lines.trim().split('\n');

test('names that may be private are known as such, in many languages', () => {
  expect(namesOf(PRIVATE_NAMES).filter((name) => !privateName(name))).toEqual([]);
});

test('harmless names are shown, also those that look like others', () => {
  expect(namesOf(HARMLESS_NAMES).filter(privateName)).toEqual([]);
});

test.each([
  ['HarbourLease2024_v2', 'harbour lease 2024 v 2'],
  ['PDFReport', 'pdf report'],
  ["Anna's été.jpg", "anna's ete jpg"],
])('the words of %s', (name, words) => {
  expect(wordsOf(name)).toBe(words);
});

test.each([
  ['Documents/Private', true],
  ['Documents/Taxes/2023', true],
  ['Documents/Recipes/Cakes', false],
  ['Desktop', false],
])('whether the folder %s is private: %s', (folder, isIt) => {
  expect(privatePath(folder)).toBe(isIt);
});
