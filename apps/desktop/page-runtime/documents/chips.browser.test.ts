/*
 * Sends the toolbar's insert command into an open paragraph and checks that the choice chip lands
 * directly in it, showing its first option and carrying all three, joined by bars.
 */
import { expect, test } from 'vitest';
import { applyToolbarAction } from '../editing/toolbar/dispatcher.ts';
import { openPage } from '../editing/written-page.ts';
import { installChips } from './chips.ts';

installChips();

test('a chip for a state stands at the caret, with the words to choose from', () => {
  const page = openPage('<p>Harbour: ^</p>');
  applyToolbarAction({ command: 'docInsertChip', value: '{"kind":"choice"}' });
  const chip = page.tab.querySelector('p > [data-lx-chip="choice"]')!;
  expect([chip.textContent, chip.getAttribute('data-lx-options')]).toEqual([
    'Not started',
    'Not started|In progress|Done',
  ]);
});
