/*
 * Expects the ids in lower case, once each and in order of first appearance, and the very same set
 * object when asked again about one text.
 */
import { expect, test } from 'vitest';
import { visualContractsIn } from './declared-contracts.ts';

test.each([
  ['<article data-lx-visual="DOC@v1"><div data-lx-visual = \'doc@v1\'>', ['doc@v1']],
  ['<div data-lx-visual="draw@v1"></div><div data-lx-visual="fluid@v1">', ['draw@v1', 'fluid@v1']],
  ['<div data-lx-visual-note="doc@v1" data-lx-visual>', []],
  ['', []],
])('%s', (html, ids) => {
  const found = visualContractsIn(html);
  expect([...found]).toEqual(ids);
  expect(visualContractsIn(html)).toBe(found);
});
