/*
 * Types into the same page twice, once with Enter handled by `installPlainLines` and once with the
 * browser's own, and expects the same markup after every key. The handler is installed once for
 * `[data-long]`, so that attribute alone decides which of the two a page gets. In the page
 * strings, `^` is the caret.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { installUndoHistory, performUndo } from '../../core/history/undo-history.ts';
import { applyToolbarAction } from '../../editing/toolbar/dispatcher.ts';
import { openPage } from '../../editing/written-page.ts';
import { installPlainLines } from './plain-lines.ts';

installUndoHistory();
installPlainLines('[data-long]');

/** What stands there after each of these steps, with or without the browser's own Enter. */
async function write(html: string, isLong: boolean, format?: string): Promise<string[]> {
  const { tab, shown } = openPage(html);
  tab.toggleAttribute('data-long', isLong);
  const first = shown();
  if (format) applyToolbarAction({ command: format as CommandName, value: '#ff0000' });
  const steps: string[] = [];
  // The second Enter can meet the empty line that the first one left, and the letters show where
  // the caret really stands.
  for (const keys of ['{Enter}', '{Enter}', 'x', '{Enter}', 'y']) {
    await userEvent.keyboard(keys);
    steps.push(shown());
  }
  performUndo();
  // A single undo has to take back all five steps; only the caret may end up elsewhere.
  expect(shown().replace('^', '')).toBe(first.replace('^', ''));
  return steps;
}

test.each([
  '<p>one tw^o</p>',
  '<p>one^ two</p>',
  '<p>one ^two</p>',
  '<p>^one</p><p>two</p>',
  '<p>one^</p><p>two</p>',
  '<p>one&nbsp;^</p>',
  '<p>one <strong>two</strong> th^ree <em>four</em></p>',
  '<p><strong>two</strong>^ three</p>',
  '<p>\n  ^one\n</p>',
  '<p>\n  one^\n</p>',
  '<p>o^ne<br>two</p>',
  '<p id="part" class="lead" style="text-align: center" data-lx-placeholder="Write">o^ne</p>',
  '<h2>on^e</h2>',
])('Enter writes what the browser would write: %s', async (html) => {
  expect(await write(html, true)).toEqual(await write(html, false));
});

test('and leaves the browser nothing to do', async () => {
  openPage('<p>one tw^o</p>').tab.toggleAttribute('data-long');
  const taken: boolean[] = [];
  const note = ({ defaultPrevented }: Event) => taken.push(defaultPrevented);
  // Added after the handler above, so it hears each event once that one has decided.
  addEventListener('beforeinput', note);
  await userEvent.keyboard('{Enter}{Enter}x{Enter}');
  removeEventListener('beforeinput', note);
  expect(taken).toEqual([true, true, false, true]);
});

test.each(['bold', 'foreColor'])('a format that was chosen at the caret goes along: %s', async (format) => {
  const lines = await write('<p>one^</p>', true, format);
  expect(lines).toEqual(await write('<p>one^</p>', false, format));
  // Two results that both lost the format would be equal as well.
  expect(lines.at(-1)).toMatch(/<(strong|span)/);
});

test('and so does the look of words that were just deleted', async () => {
  const lines: string[] = [];
  for (const isLong of [true, false]) {
    const { tab, shown } = openPage('<p>one <strong>tw^</strong></p>');
    tab.toggleAttribute('data-long', isLong);
    // Both letters of the `strong` go, and the `x` still has to look bold in the new line.
    await userEvent.keyboard('{Backspace}{Backspace}{Enter}x');
    lines.push(shown());
  }
  expect(lines[0]).toBe(lines[1]);
  expect(lines[0]).toMatch(/font-weight[^>]*>x/);
});
