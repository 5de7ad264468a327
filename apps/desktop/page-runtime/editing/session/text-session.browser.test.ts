/*
 * Runs each case through a real editing session: the markup is opened, the keys are typed, and the
 * result is compared together with its caret. Then the session is closed and everything undone,
 * which must give back the markup from before the keys. In a start, two ^ mark the ends of a
 * selection.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { openPage } from '../written-page.ts';
import { stopTextEditing } from './text-session.ts';

/** A document, the keys, and the document afterwards. Undoing everything gives the first one back. */
const CASES: [start: string, keys: string, end: string][] = [
  ['<p>one^ <b>two</b></p>', 'x{Enter}y', '<p>onex</p><p>y^&nbsp;<b>two</b></p>'],
  ['<h1>one^</h1>', '{Enter}y', '<h1>one</h1><p>y^</p>'],
  ['<h1>on^e</h1>', '{Enter}y', '<h1>on</h1><h1>y^e</h1>'],
  [
    '<h1>one^</h1><p data-lx-placeholder="Write"><br></p>',
    '{Enter}y',
    '<h1>one</h1><p data-lx-placeholder="Write">y^</p>',
  ],
  ['<h1>one</h1><p>^two <em>x</em></p>', '{Backspace}', '<h1>one^two <em>x</em></h1>'],
  ['<p>one</p><h1>^two <em>x</em></h1>', '{Backspace}', '<p>one^two <em>x</em></p>'],
  ['<p><br></p><h1>^two</h1>', '{Backspace}', '<h1>^two</h1>'],
  ['<p>one^</p><h2>two</h2>', '{Delete}', '<p>one^two</p>'],
  ['<p>on^e</p><p>x</p><h1>t^wo <em>x</em></h1>', 'y', '<p>ony^wo <em>x</em></p>'],
  [
    '<p>on^e</p><ul><li>a</li><li>b^c</li><li>d</li></ul><p>z</p>',
    '{Delete}',
    '<p>on^c</p><ul><li>d</li></ul><p>z</p>',
  ],
  ['<p>a^</p>', '{Backspace}{Backspace}{Backspace}x', '<p>x^</p>'],
];

for (const [start, keys, end] of CASES) {
  test(`${start} ${keys}`, async () => {
    const page = openPage(start);
    const first = page.tab.innerHTML;
    await userEvent.keyboard(keys);
    expect(page.shown()).toBe(end);
    // Closing commits typing that is still open, so the loop below finds it on the undo stack.
    stopTextEditing();
    while (undoManager.undoStack.length) performUndo();
    expect(withoutIds(page.tab.innerHTML)).toBe(withoutIds(first));
  });
}

/**
 * Used on both sides of the comparison, so a block that comes back with another id, or without
 * one, still counts as restored.
 */
function withoutIds(html: string): string {
  return html.replace(/ data-lumivex-ele-id="[^"]*"/g, '');
}
