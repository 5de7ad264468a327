/*
 * Runs font previews through the toolbar on a real page and checks that they come and go without a
 * trace in markup, undo steps or selection. The carets in the markup passed to openPage mark the
 * selection. One test follows a selection across bold text through preview, choice, undo and
 * taking back; the other types while a preview still stands.
 */
import { expect, test } from 'vitest';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { openPage } from '../written-page.ts';
import { FONT_PREVIEW_ATTR, revertFontPreview } from './font-preview.ts';

const preview = (value: string) => applyToolbarAction({ command: 'previewFont', value });

test('a font is shown on the selected words, leaves no trace, and lands on exactly those words', () => {
  const page = openPage('<p>one ^two <b>three</b> fo^ur</p>');
  const before = page.shown();
  const nodes = page.tab.firstElementChild!.childNodes.length;
  preview('Georgia');
  // One span for each text node, split at the selection's edges.
  expect([...page.tab.querySelectorAll(`[${FONT_PREVIEW_ATTR}]`)].map((span) => span.textContent)).toEqual([
    'two ',
    'three',
    ' fo',
  ]);
  expect(stripTransientEditorChrome(page.tab.innerHTML)).toBe('<p>one two <b>three</b> four</p>');
  // The second preview takes the first away and reuses its range.
  preview('Arial');
  expect(getComputedStyle(page.tab.querySelector('b span')!).fontFamily).toBe('Arial');

  // The shell may send the choice alone, without taking the preview back first.
  page.hear('toolbar:action', { command: 'fontName', value: 'Georgia' });
  // Neither preview left an undo step, only the choice did.
  expect(undoManager.undoStack).toHaveLength(1);
  expect(page.tab.innerHTML).not.toContain(FONT_PREVIEW_ATTR);
  expect(getSelection()!.toString()).toBe('two three fo');
  performUndo();
  expect(page.shown().replaceAll('^', '')).toBe(before.replaceAll('^', ''));

  getSelection()!.setBaseAndExtent(
    page.tab.firstElementChild!.firstChild!,
    4,
    page.tab.querySelector('b')!.firstChild!,
    2,
  );
  preview('Georgia');
  expect(revertFontPreview()?.toString()).toBe('two th');
  // The texts split for the spans are joined again.
  expect(page.tab.firstElementChild!.childNodes).toHaveLength(nodes);
  expect(revertFontPreview()).toBe(null);
  preview('Georgia');
  // The previewed paragraph has left the page, so there is no range to answer.
  page.tab.replaceChildren();
  expect(revertFontPreview()).toBe(null);
});

test.each([
  ['beside the words', (text: HTMLElement) => getSelection()!.collapse(text, 0), 'xyone two three'],
  ['over them', () => {}, 'one xy three'],
])('who types %s before a preview is taken back types on there', (_where, turnTo, written) => {
  const page = openPage('<p>one ^two^ three</p>');
  const text = page.tab.firstElementChild as HTMLElement;
  preview('Georgia');
  // Putting the old selection back at 4 to 7 would cover " tw" in "xone two three", and the "y"
  // would overwrite it.
  turnTo(text);
  document.execCommand('insertText', false, 'x');
  preview('');
  document.execCommand('insertText', false, 'y');
  expect(text.textContent).toBe(written);
});
