/*
 * Asks for marks with isAgain set, which picks the seats without a failure or a step off, so
 * earned is the middle of three equal votes and not null.
 */
import { expect, test } from 'vitest';
import { panelMarks } from './panel.ts';

test.each([
  ['whole points', 4, 'A word', 0],
  ['more points than could be listed, as anybody may send', 5_000_000_000, 'w'.repeat(80), 5_000_000_000],
  ['a single point', 1, 'w'.repeat(80), 1],
  ['less than one', 0.5, 'w'.repeat(80), 0.5],
  ['no words', 3, ' ', 0],
])('the panel gives what a question is worth: %s', (_what, of, text, earned) => {
  // Without levels, 0.5 points make one step, and 1 * 0.5 is earned.
  const criteria = [{ name: 'answer', criterion: 'Why?', of, earned: null }];
  expect(panelMarks({ rowId: 'r', text, criteria, isAgain: true }).criteria[0]!.earned).toBe(earned);
});
