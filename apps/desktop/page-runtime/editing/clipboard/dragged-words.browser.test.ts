/*
 * Drives a drag and a drop with made-up events on a real page and compares the markup afterwards,
 * with a caret sign for each end of the selection.
 */
import { expect, test } from 'vitest';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { openPage } from '../written-page.ts';

/** Drags what is selected to the end of the element with the id "to", as the browser announces it. */
function drag(tab: HTMLElement, keys: DragEventInit = {}): void {
  // Both events share one object, since the drop reads what the start of the drag wrote into it.
  const dataTransfer = new DataTransfer();
  const announce = (type: string, at: Element, place: DragEventInit = {}) =>
    at.dispatchEvent(new DragEvent(type, { ...keys, ...place, dataTransfer, bubbles: true, cancelable: true }));
  announce('dragstart', getSelection()!.anchorNode!.parentElement!);
  const line = tab.querySelector('#to')!;
  const words = document.createRange();
  words.selectNodeContents(line);
  const { right, top, height } = words.getBoundingClientRect();
  // One pixel inside the right edge, at half height, the point falls on the end of the line's
  // text.
  announce('drop', line, { clientX: right - 1, clientY: top + height / 2 });
}

// In the third row the selection spans two blocks: "On" and " b" join in the heading, while "e"
// and "two" land as blocks of their own.
test.each([
  [
    '<p>a <strong>^bold^</strong> b</p><p id="to">there</p>',
    '<p>a  b</p><p id="to">there<strong>bold^</strong></p>',
  ],
  ['<h1 id="to">There</h1><p>a ^word^</p>', '<h1 id="to">Thereword^</h1><p>a </p>'],
  ['<h1>On^e</h1><p>two^ b</p><p id="to">there</p>', '<h1>On b</h1><p id="to">there</p><h1>e</h1><p>two^</p>'],
])('%s: dragged words keep what their author chose, and nothing else', (start, end) => {
  const page = openPage(start);
  // Were this look copied along, it would show up as inline styles in the result.
  page.tab.style.cssText = 'font: 650 20px serif; letter-spacing: 1px';
  drag(page.tab);
  expect(page.shown().replaceAll('&nbsp;', ' ')).toBe(end);
  // Taking the words away and pasting them must share one step, or a single undo would restore
  // only half.
  expect(undoManager.undoStack).toHaveLength(1);
  performUndo();
  expect(page.shown().replaceAll('^', '')).toBe(start.replaceAll('^', ''));
});

test('with Control they stay where they were, too', () => {
  const page = openPage('<p>^one^ two</p><p id="to">there</p>');
  drag(page.tab, { ctrlKey: true });
  expect(page.shown()).toBe('<p>one two</p><p id="to">thereone^</p>');
});
