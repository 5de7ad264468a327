/*
 * Checks where column breaks go when a section is made, reshaped or freed of them, and how many
 * changed elements glow per report. Most column tests write a section as a short string, run one
 * function on real DOM and read the result back in the same notation. Building a section replaces
 * the whole body, so the tests share no elements.
 */
import { expect, test, vi } from 'vitest';
import { glowChanged } from '../glow-changed.ts';
import {
  columnBreakPoints,
  reshapeColumns,
  settleColumnBreak,
  shapeNewColumns,
  unshapeColumns,
} from './column-breaks.ts';

/** A section from its blocks: "|" is a break, "_" an empty line, "*" a paragraph with a picture. */
function section(blocks: string, count = '2'): HTMLElement {
  const markup: Record<string, string> = {
    '|': '<hr data-lx-break="column">',
    _: '<p><br></p>',
    '*': '<p><img></p>',
  };
  document.body.innerHTML = `<div data-lx-doc-columns="${count}">${[...blocks].map((block) => markup[block] ?? `<p>${block}</p>`).join('')}</div>`;
  return document.body.firstElementChild as HTMLElement;
}

function shown(el: HTMLElement): string {
  // Only blocks without text come here, so a paragraph with both words and a picture would read as
  // its words.
  const sign = (block: Element) => (block.localName === 'hr' ? '|' : block.querySelector('img') ? '*' : '_');
  return [...el.children].map((block) => block.textContent || sign(block)).join('');
}

// In the third row, 10 + 10 + 10 stands beside 30, so both columns are 30 high. In the last, any
// cut leaves at least 180 in one column, over the limit of 100, so no break is put in.
test.each([
  ['ab', 3, [10, 10], 100, 'a|b|_', true],
  ['ab', 3, [60, 60], 100, 'ab', false],
  ['abcd', 2, [10, 10, 10, 30], 100, 'abc|d', true],
  ['abcd', 2, [90, 90, 90, 90], 100, 'abcd', false],
])('new columns of "%s" in %d', (blocks, count, heights, highest, expected, could) => {
  const el = section(blocks);
  expect(shapeNewColumns(el, [...el.children] as HTMLElement[], count, heights, highest)).toBe(could);
  expect(shown(el)).toBe(expected);
});

// Fewer columns drop the surplus break and more add one with an empty line after it, but a section
// without breaks gets none.
test.each([
  ['a|b|c', 2, 'a|bc'],
  ['a|b', 3, 'a|b|_'],
  ['ab', 3, 'ab'],
])('"%s" in %d columns is "%s"', (blocks, count, expected) => {
  const el = section(blocks);
  reshapeColumns(el, count);
  expect(shown(el)).toBe(expected);
});

test('without its breaks, a section keeps pictures and its last block', () => {
  const el = section('a|_|*|b');
  unshapeColumns(el);
  expect(shown(el)).toBe('a*b');
  const empty = section('|_');
  unshapeColumns(empty);
  expect(shown(empty)).toBe('_');
});

// Three columns have room for two breaks. The middle one goes, whether the first or the last is
// the one passed in.
test.each([
  ['a|b|c|d', 0, 'a|bc|d'],
  ['a|b|c|d', 2, 'a|bc|d'],
])('a third break in three columns (%s, the one at %d)', (blocks, at, expected) => {
  const el = section(blocks, '3');
  settleColumnBreak(el.querySelectorAll('hr')[at]!);
  expect(shown(el)).toBe(expected);
});

// Breaks after blocks 0 and 3 give columns of 50, 30 and 40. In the second case the 90 stands
// alone and the two small blocks fill one column each.
test('the highest column is as low as it can be, and every column has a block', () => {
  expect(columnBreakPoints([50, 10, 10, 10, 40], 3, 100)).toEqual([0, 3]);
  expect(columnBreakPoints([90, 5, 5], 3, 100)).toEqual([0, 1]);
});

test('what changed glows once for each report, at most 24 elements', () => {
  const ids = Array.from({ length: 30 }, (_, i) => `e${i}`);
  document.body.innerHTML = ids.map((id) => `<p data-lumivex-ele-id="${id}">x</p>`).join('');
  const show = vi.fn();
  // "none" matches no element but uses up one of the 24 places, hence 23. A report that found
  // nothing doesn't count as shown, so "n2" still glows afterwards.
  expect(glowChanged(document, ['none', ...ids], 'n1', show)).toBe(23);
  expect(glowChanged(document, ids, 'n1', show)).toBe(0);
  expect(glowChanged(document, ['none'], 'n2', show)).toBe(0);
  expect(glowChanged(document, ids, 'n2', show)).toBe(24);
});
