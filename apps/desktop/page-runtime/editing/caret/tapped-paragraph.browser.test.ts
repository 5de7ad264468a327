import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { __mobileEditTextAt, __mobileSelectAt } from '../../core/touch/tap-actions.ts';
import { stopTextEditing } from '../session/text-session.ts';
import { openPage } from '../written-page.ts';

test('after two taps in a document, Escape and Backspace take a letter, not the paragraph', async () => {
  const page = openPage('<p>one</p><p>two</p>');
  const second = page.tab.lastElementChild!;
  __mobileSelectAt(second);
  const { right, top } = second.getBoundingClientRect();
  __mobileEditTextAt(second, right - 5, top + 5);
  await expect.poll(page.shown).toBe('<p>one</p><p>two^</p>');
  await userEvent.keyboard('{Escape}{Backspace}');
  expect([page.shown(), selectedElement]).toEqual(['<p>one</p><p>tw^</p>', null]);
});

test('whoever types after one tap in a document writes at the end of that paragraph', async () => {
  const page = openPage('<p>one</p><p>two^</p>');
  __mobileSelectAt(page.tab.firstElementChild);
  await userEvent.keyboard('ly');
  expect([page.shown(), selectedElement]).toEqual(['<p>onely^</p><p>two</p>', null]);
});

test('two taps beside the words of a paragraph write at its end, not at that of the document', async () => {
  const page = openPage('<p>one</p><p>two</p>');
  stopTextEditing();
  getSelection()!.removeAllRanges();
  __mobileEditTextAt(page.tab.firstElementChild, -10, -10);
  await expect.poll(page.shown).toBe('<p>one^</p><p>two</p>');
});
