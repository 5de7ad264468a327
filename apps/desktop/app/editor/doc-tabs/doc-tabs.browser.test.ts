/*
 * Checks how tabs and headings are read from a page's markup. Strings go in and plain entries come
 * out, so no editor or frame has to run. Sheet tabs have a table of cases; the tests of a document
 * share one page, and cover its outline, its tabs and the reuse of an earlier reading.
 */
import { expect, test } from 'vitest';
import { parseTabs } from './sheet-tabs.ts';
import { headingSignature, parseDocTabs, parseHeadings } from './tab-outline.ts';

// The marker counts only as an attribute of a finished tag: as text, within another attribute's
// value or in a tag that is cut off, it makes no tab. An untitled tab is named by its place,
// counted from 1.
test.each([
  ['<section data-lx-sheet-tab data-lx-sheet-tab-title="Costs">', ['Costs']],
  ['<section data-lx-sheet-tab="">a</section><section data-lx-sheet-tab>', ['Sheet1', 'Sheet2']],
  ['<section data-lx-sheet-tab-title="no tab"><p>data-lx-sheet-tab</p>', []],
  ['<section title="a > b" data-lx-sheet-tab data-lx-sheet-tab-title="x <i> y">', ['x <i> y']],
  [
    '<section data-lx-sheet-tab data-lx-sheet-tab-title="the data-lx-sheet-tab one">',
    ['the data-lx-sheet-tab one'],
  ],
  ['<p title="data-lx-sheet-tab">', []],
  ['<section data-lx-sheet-tab', []],
  [`<section data-lx-sheet-tab data-lx-sheet-tab-title="${'x'.repeat(70)}">`, ['x'.repeat(60)]],
])('%s', (html, titles) => {
  expect(parseTabs(html).map(({ title }) => title)).toEqual(titles);
});

const PAGE = `<article data-lx-doc>
<section data-lx-doc-tab data-lx-doc-tab-title="One"><h1 id="a">First
  <i>part</i></h1><h2 data-lumivex-ele-id="b">Second</h2><h3> </h3><h2>Nameless</h2>
<div data-lx-object><h2>In a box</h2></div></section>
<section data-lx-doc-tab data-lx-doc-tab-level="1"><h2 id="c">${'long '.repeat(30)}</h2></section></article>`;

test('the outline holds the headings of the document itself, by tab', () => {
  expect(parseHeadings(PAGE, 0)).toEqual([
    { id: 'a', text: 'First part', level: 1 },
    { id: 'b', text: 'Second', level: 2 },
    { id: '', text: 'Nameless', level: 2 },
  ]);
  // The markup has 150 letters here, 30 times five; 80 are kept.
  expect(parseHeadings(PAGE, 1)[0]!.text).toHaveLength(80);
  expect(parseHeadings(PAGE, 2)).toEqual([]);
  expect(parseHeadings(`${PAGE}<section data-lx-sheet-tab>`, 0)).toEqual([]);
  expect(parseDocTabs(PAGE)).toEqual([
    { id: '', title: 'One', level: 0 },
    { id: '', title: '', level: 1 },
  ]);
});

test('typing beside the headings does not read the page again; a changed heading does', () => {
  const before = parseHeadings(PAGE, 0);
  // `toBe` asks for the very same array, not for an equal one.
  expect(parseHeadings(PAGE.replace('<h3>', 'more words<h3>'), 0)).toBe(before);
  expect(parseHeadings(PAGE.replace('Second', 'Third'), 0)[1]!.text).toBe('Third');
  expect(headingSignature('<p data-lx-object><p data-lx-objects>')).toBe('0|1|');
});
