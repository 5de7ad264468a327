/*
 * Checks the pure functions behind the document bar without drawing anything: which kind of bar a
 * selection gets, which tools that kind offers, what an object is called, and how typed sizes and
 * block names are read. The inputs are small partial objects holding just the fields a case is
 * about. Several rows pair near-identical inputs, to pin down which rule wins.
 */
import { expect, test } from 'vitest';
import { clampFontSize } from '../../editor/popup/font-size-box.tsx';
import { docBarKind, docToolsFor } from './bar-kind.ts';
import { docObjectKindKey } from './object-name.ts';
import { halfPoints } from './spacing-form.tsx';
import { styleLabel } from './style-menu.tsx';

const cell = { cell: {} } as never;

// The picked page wins over a caret in a cell, as the first row shows. A figure counts as an image
// with a picture alone, but as an object once a video stands beside it.
test.each([
  [null, cell, true, 'page'],
  [{ tagName: 'IMG' }, null, true, 'image'],
  [{ tagName: 'figure', outerHTML: '<figure><img></figure>' }, null, false, 'image'],
  [{ tagName: 'figure', outerHTML: '<figure><img><video></video></figure>' }, null, false, 'object'],
  [{ tagName: 'div', docObject: { selector: 'x', flow: '', inColumns: false } }, null, true, 'object'],
  [{ tagName: 'p' }, cell, false, 'table'],
  [null, null, false, 'text'],
])('%j is %s', (selection, caret, page, kind) => {
  expect(docBarKind(selection, caret, { page })).toBe(kind);
});

// A picture without the wrap flag gets no wrap tool, and text tools for whole paragraphs stay out
// of table cells.
test('the tools suit what they are for', () => {
  expect(docToolsFor('page')).toEqual(['pageMode', 'margins', 'pageSetup']);
  expect(docToolsFor('image', { align: true })).toEqual(['objAlign', 'crop', 'caption', 'delete']);
  expect(docToolsFor('object', { wrap: true, signature: true })).toEqual(['sign', 'wrap', 'delete']);
  const inCells = docToolsFor('table');
  expect(inCells).toEqual(expect.arrayContaining(['font', 'table', 'cellFill']));
  for (const tool of ['style', 'spacing', 'indent'] as const) expect(inCells).not.toContain(tool);
});

// The padding pushes the word Narrated past the first 2000 characters, where it is no longer
// looked for, so the name falls back to audio.
test.each([
  [{ attributes: { 'data-lx-element': 'audio' }, outerHTML: '<div>Narrated</div>' }, 'narration'],
  [
    { attributes: { 'data-lx-element': 'audio' }, outerHTML: `<div>${' '.repeat(2000)}Narrated</div>` },
    'audio',
  ],
  [{ attributes: { 'data-lx-element': 'chart' } }, 'chart'],
  [{ tagName: 'DIV', outerHTML: '<div><TABLE></TABLE></div>' }, 'table'],
  [
    { tagName: 'DIV', outerHTML: '<div><table></table><canvas></canvas><input type="range"></div>' },
    'simulation',
  ],
  [{ tagName: 'DIV', outerHTML: '<div><form><table></table></form></div>' }, 'form'],
])('%j is called a %s', (selection, kind) => {
  expect(docObjectKindKey(selection as never)).toBe(`toolDialogs.pending.kind.${kind}`);
});

// 12.3 doubles to 24.6, rounds to 25 and gives 12.5. The name toString must not be found as an
// inherited property.
test('sizes that were typed are held', () => {
  expect(['12.3', '200', 'x', '-4'].map(halfPoints)).toEqual([12.5, 96, 0, 0]);
  expect([undefined, 'H4', 'toString'].map(styleLabel)).toEqual([
    { key: 'docbar.normal' },
    { key: 'docbar.heading', level: 4 },
    { key: 'docbar.normal' },
  ]);
});

// A decimal comma and a trailing unit are accepted; text without a number gives null, not 0.
test.each([
  ['10.5', 10.5],
  ['10,5 pt', 10.5],
  ['11', 11],
  ['a', null],
])('%s typed as a size in points is %s', (typed, size) => {
  expect(clampFontSize(typed, true)).toBe(size);
});
