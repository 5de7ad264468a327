/*
 * Scrolls a sheet to its far end and back by key, and checks that neither heads nor frozen cells
 * cover the cell arrived at.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { applyToolbarAction } from '../../editing/toolbar/dispatcher.ts';
import { openSheet } from '../opened-sheet.ts';
import { installSheetLook } from './sheet-look.ts';

test.each(['{}', '{"rows":2,"cols":1}'])(
  'whoever goes up and to the left by key sees the cell, with %s frozen',
  async (frozen) => {
    const sheet = openSheet(Array.from({ length: 60 }, () => Array.from({ length: 30 }, () => 'x')));
    installSheetLook();
    applyToolbarAction({ command: 'gridFreeze', value: frozen });
    await userEvent.click(sheet.cell('C4'));
    await userEvent.keyboard('{Control>}{ArrowDown}{ArrowRight}{/Control}');
    expect(scrollX * scrollY).toBeGreaterThan(0);
    // The keys lead from AD60 over AD1 to AD3, then over A3 to B3: the first cells past two frozen
    // rows and one frozen column.
    for (const [key, cell] of [
      ['{Control>}{ArrowUp}{/Control}{ArrowDown}{ArrowDown}', 'AD3'],
      ['{Control>}{ArrowLeft}{/Control}{ArrowRight}', 'B3'],
    ] as const) {
      await userEvent.keyboard(key);
      const { left, top } = sheet.cell(cell).getBoundingClientRect();
      // The topmost element comes first, so a head lying over the cell's corner would be found
      // instead.
      expect(document.elementsFromPoint(left + 3, top + 3).find((el) => el.matches('td, th'))).toBe(
        sheet.cell(cell),
      );
    }
  },
);
