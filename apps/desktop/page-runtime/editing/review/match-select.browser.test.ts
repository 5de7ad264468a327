/*
 * Runs the selecting and formatting of equal words in a real browser, on small pages where `^`
 * marks the ends of the selection. Each test opens a page, sends the toolbar command that finds
 * the matches, and reads the outcome from the highlight registry, the markup or the undo stack.
 * Key presses go through the browser, while the press and the blur are dispatched by hand.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { SIZE_WHERE_LEFT } from '#shared/frame/toolbar-action.ts';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { openPage } from '../written-page.ts';

const shown = () => [...(CSS.highlights.get('lx-matches') ?? [])].map((range) => range.toString());

test('all places of the selected words take a format in one step, and typing lets them go', async () => {
  // Four places: two in the paragraph, one in the outer item and one inside "concat", as parts of
  // words count too.
  const start = '<p>a cat is a ^cat^</p><ul><li>cat<ul><li>concat</li></ul></li></ul>';
  const page = openPage(start);
  applyToolbarAction({ command: 'docSelectMatching' });
  expect(page.posted.findLast(({ channel }) => channel === 'doc:ui')?.payload).toEqual({ matches: 4 });
  await userEvent.keyboard('{Control>}b{/Control}');
  expect(page.tab.innerHTML.match(/<strong[^>]*>cat<\/strong>/g)?.length).toBe(4);
  expect(undoManager.undoStack.map((step) => 'label' in step && step.label)).toEqual(['Format 4 matches']);
  expect(shown()).toEqual(['cat', 'cat', 'cat', 'cat']);
  expect(page.shown()).toContain('is a <strong>^cat^</strong>');
  applyToolbarAction({ command: 'foreColor', value: '#cc0000' });
  expect(undoManager.undoStack.length).toBe(2);
  // With Shift held, the key is no match format, so the matches are dropped.
  await userEvent.keyboard('{Control>}{Shift>}b{/Shift}{/Control}');
  expect(shown()).toEqual([]);
  performUndo();
  performUndo();
  expect(page.shown().replaceAll('^', '')).toBe(start.replaceAll('^', ''));
});

test('a size that is left by a press into the text is for all places', () => {
  const page = openPage('<p>a ^cat^</p><p>cat, three</p>');
  applyToolbarAction({ command: 'docSelectMatching' });
  dispatchEvent(new Event('blur'));
  const last = page.tab.lastElementChild!;
  last.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  // Offset 8 in "cat, three" is behind "thr". The caret has to stay there although "cat" moves
  // into a span.
  getSelection()!.collapse(last.firstChild, 8);
  applyToolbarAction({ command: SIZE_WHERE_LEFT, value: '20px' });
  const cat = '<span style="font-size: 20px;">cat</span>';
  expect(page.shown()).toBe(`<p>a ${cat}</p><p>${cat}, thr^ee</p>`);
  expect(undoManager.undoStack.length).toBe(1);
});

// Matches don't overlap: after "x x" the search goes on at offset 3, where only " x" is left. 301
// letters are one more than the longest selection that is looked for.
test.each([
  ['<p>^x x^ x</p>', 1],
  [`<p>^${'x'.repeat(301)}^</p>`, 0],
])('%s', (html, count) => {
  openPage(html);
  applyToolbarAction({ command: 'docSelectMatching' });
  expect(shown().length).toBe(count);
});
