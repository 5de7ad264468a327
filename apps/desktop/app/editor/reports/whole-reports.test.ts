/*
 * Runs `isWholeReport` over a table of channels, each with one payload that has to pass and any
 * number that have to be refused.
 */
import { expect, test } from 'vitest';
import { isWholeReport } from './whole-reports.ts';

const rect = { left: 1, top: 2, width: 3, height: 4 };
const element = {
  tagName: 'p',
  cssSelector: 'p',
  boundingRect: rect,
  isStatic: true,
  attributes: {},
  outerHTML: '<p>',
  veskaruneId: null,
};
const spec = { type: 'bar', range: 'A1:B2', x: -1, series: [1], headers: true, title: '', legend: 'none' };

// A channel without an entry among the drawn ones passes with anything, even undefined.
// "constructor" is such a row: plain objects inherit that name, so it passes only because the
// lookup asks for own keys.
test.each<[channel: string, whole: unknown, ...others: unknown[]]>([
  [
    'element-selected',
    element,
    undefined,
    {},
    { ...element, attributes: null },
    { ...element, docObject: 'x' },
  ],
  ['elements-selected', [element, element], element, [element, null]],
  ['context-menu', { ...element, mouseX: 1, mouseY: 1 }, {}, { mouseX: 1, mouseY: 1, multi: true }],
  ['context-menu', { multi: true, count: 2, elements: [element], mouseX: 1, mouseY: 1 }, [], 'menu'],
  ['sheet-chart:edit', { selector: '#c', spec, columns: [] }, {}, { selector: '#c', spec: {}, columns: [] }],
  ['deck:state', null, { unit: 'slide' }],
  ['content-changed', undefined],
  ['constructor', undefined],
])('what a page tells on “%s” counts only with all that is drawn of it', (channel, whole, ...others) => {
  expect(isWholeReport(channel, whole)).toBe(true);
  // Comparing the list of wrongly accepted payloads with an empty one makes a failure show which
  // they are.
  expect(others.filter((other) => isWholeReport(channel, other))).toEqual([]);
});
