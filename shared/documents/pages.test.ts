/*
 * Checks page numbers as they are written, lengths turned into inches and the paper setup read
 * from markup, each as a table of inputs and results, with the fallbacks beside the ordinary
 * cases.
 */
import { expect, test } from 'vitest';
import { docPageLabel } from './page-label.ts';
import { lengthToInches, readDocPageSetup } from './page-setup.ts';

test.each([
  [4, 'roman', 'iv'],
  [1994, 'roman', 'mcmxciv'],
  [4000, 'roman', '4000'],
  [26, 'alpha', 'z'],
  [27, 'alpha', 'aa'],
  [703, 'alpha', 'aaa'],
  [0, 'alpha', '0'],
  [7, null, '7'],
])('page %d as %s is "%s"', (page, format, label) => {
  expect(docPageLabel(page, format)).toBe(label);
});

// "1.2.3in" passes the pattern and fails only as a number.
test.each([
  ['2 cm', 2 / 2.54],
  ['72pt', 1],
  ['96', 1],
  ['-1in', -1],
  ['1.2.3in', null],
  ['in', null],
  ['5em', null],
])('the length "%s"', (text, inches) => {
  expect(lengthToInches(text)).toBe(inches);
});

// Values match by exact case, so "A4" falls back to letter, and the unquoted 2cm is ignored.
// "auto" is kept as written but counts as 1 inch.
test.each([
  ['<p><article data-lx-visual="sheet@v1">', null],
  [`<article title="a > b" data-lx-visual='doc@v1' data-lx-page-size="a4">`, { size: 'a4', margin: '1in' }],
  [
    '<article data-lx-visual="doc@v1" data-lx-page-size="A4" data-lx-page-margin=2cm>',
    { size: 'letter', marginIn: 1 },
  ],
  [
    '<article data-lx-visual="doc@v1" data-lx-doc-mode="paged" data-lx-page-margin="auto">',
    { mode: 'paged', margin: 'auto', marginIn: 1 },
  ],
])('the page setup of %s', (html, setup) => {
  if (setup) expect(readDocPageSetup(html)).toMatchObject(setup);
  else expect(readDocPageSetup(html)).toBeNull();
});
