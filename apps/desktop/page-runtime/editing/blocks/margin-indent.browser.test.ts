/*
 * Indents one paragraph fifteen times in a tab 600px wide: the first steps are 48px each, and the
 * later ones stop before the words run out of room.
 */
import { expect, test } from 'vitest';
import { openPage } from '../written-page.ts';
import { indentBlocksByMargin } from './margin-indent.ts';

test('however often a paragraph is indented, its words stay on the page', () => {
  const { tab } = openPage('<p>Some words^</p>');
  const line = tab.querySelector('p')!;
  tab.style.width = '600px';
  const margins = Array.from({ length: 15 }, () => {
    indentBlocksByMargin([line], 'indent');
    return line.offsetLeft - tab.offsetLeft;
  });
  expect(margins.slice(0, 3)).toEqual([48, 96, 144]);
  expect(line.offsetWidth).toBeGreaterThan(100);
  expect(line.getBoundingClientRect().right).toBeLessThanOrEqual(tab.getBoundingClientRect().right);
  indentBlocksByMargin([line], 'outdent');
  // Steps that were refused leave nothing behind, so one outdent shows at once.
  expect(line.offsetLeft - tab.offsetLeft).toBe(margins.at(-1)! - 48);
});
