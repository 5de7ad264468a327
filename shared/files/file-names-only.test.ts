import { expect, test } from 'vitest';
import { holdsNamesOnly } from './file-names-only.ts';

test.each([
  ['', true],
  ['Plan 1.pdf', true],
  ['Cafe\u0301.png\rPlan 1.pdf', true],
  ['/home/ada/Plan 1.pdf\n', true],
  ['file:///home/ada/Plan%201.pdf', true],
  ['Plan 1.pdf is late', false],
  ['Item\tCost', false],
  ['file:///100%', false],
])('beside Plan 1.pdf and Café.png, %j names files only: %s', (text, isSo) => {
  expect(holdsNamesOnly(text, [{ name: 'Plan 1.pdf' }, { name: 'Café.png' }])).toBe(isSo);
});
