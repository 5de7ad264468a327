/*
 * Types into a page whose caret stands behind "one" and reads what was posted on the operation
 * channel. The first test holds back one last letter and expects a key press or beforeunload to
 * send it within the dispatch itself. The second types after beforeunload and expects the words
 * with no further event.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { openPage } from './written-page.ts';

test.each([
  ['a key that may reload the page', new KeyboardEvent('keydown', { key: 'Control', bubbles: true })],
  ['the end of the page', new Event('beforeunload')],
])('%s sends the letters that were just typed, at once', async (_what, event) => {
  const { posted } = openPage('<p data-lumivex-ele-id="p">one^</p>');
  await userEvent.keyboard(' two');
  // Its changes are observed a moment later.
  document.execCommand('insertText', false, '!');
  await Promise.resolve();
  // What stood there before is told, too; the page before this one ended in the same words.
  const sent = () =>
    JSON.stringify(
      posted.filter(({ channel }) => channel === 'operation'),
      (key, value) => (key === 'shownBefore' ? undefined : value),
    );
  // The letter must still be held back here, or the check after the event would prove nothing.
  expect(sent()).not.toContain('one two!');
  (event instanceof KeyboardEvent ? document.body : window).dispatchEvent(event);
  expect(sent()).toContain('one two!');
});

test('what is typed while the next page is on its way goes letter by letter', async () => {
  const { posted } = openPage('<p data-lumivex-ele-id="p">one^</p>');
  dispatchEvent(new Event('beforeunload'));
  await userEvent.keyboard(' two');
  expect(JSON.stringify(posted.filter(({ channel }) => channel === 'operation'))).toContain('one two');
});
