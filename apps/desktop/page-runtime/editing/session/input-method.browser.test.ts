/*
 * Composes words through the browser's own input method commands and checks what becomes of them:
 * text in the page, posted operations, undo steps. A caret in the opened markup is written ^, and
 * two of them mark a selection. While a word is being composed, live typing starts no checkpoint,
 * and it tidies the text only once the word is done.
 */
import { expect, test } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { performUndo } from '../../core/history/undo-history.ts';
import { getElementId } from '../../core/identity/element-ids.ts';
import { openPage } from '../written-page.ts';
import { flushWritingNow } from './editing-state.ts';
import { CHECKPOINT_MS, holdTypingSteps } from './live-typing.ts';
import { stopTextEditing } from './text-session.ts';

interface InputMethod {
  send(
    method: 'Input.imeSetComposition',
    at: { text: string; selectionStart: number; selectionEnd: number },
  ): Promise<void>;
  send(method: 'Input.insertText', at: { text: string }): Promise<void>;
}

/** Somebody looks for the right word in the list. */
const PAUSE = '…';

/** Types the stages of a word as an input method does, and takes the last. */
async function compose(...stages: string[]): Promise<void> {
  const method = cdp() as unknown as InputMethod;
  for (const text of stages) {
    if (text === PAUSE) {
      await pause();
      continue;
    }
    await method.send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    });
  }
  // Ends the composition with the last stage, so 日本 replaces にほん. A PAUSE at the end would be
  // inserted as text.
  await method.send('Input.insertText', { text: stages.at(-1)! });
}

/**
 * 1,100 ms against a checkpoint of 1,000, so a step that a pause can make has been made by then.
 */
const pause = () => new Promise((resolve) => setTimeout(resolve, CHECKPOINT_MS + 100));

test('composed words are posted and undone like typed ones', async () => {
  const page = openPage('<p data-lumivex-ele-id="a">one^</p>');
  await compose('に', 'にほ', 'にほん', '日本');
  expect(page.shown()).toBe('<p>one日本^</p>');
  flushWritingNow!();
  const last = page.posted.findLast(({ channel }) => channel === 'operation');
  expect(last?.payload).toMatchObject({
    type: 'textEdit',
    elementId: 'a',
    newOuterHTML: expect.stringContaining('日本'),
  });
  stopTextEditing();
  performUndo();
  expect(page.tab.textContent).toBe('one');
});

test('composing over several blocks joins them', async () => {
  // The selection covers "e" and "t", and what is left of the heading moves into the paragraph.
  const page = openPage('<p>on^e</p><h1>t^wo</h1>');
  await compose('に', '日');
  expect(page.shown()).toBe('<p>on日^wo</p>');
});

test('composing between two blocks makes a line there', async () => {
  const table = '<table><tbody><tr><td>a</td></tr></tbody></table>';
  const page = openPage(`${table}^${table}`);
  await compose('に', '日');
  expect(page.shown()).toBe(`${table}<p>日^</p>${table}`);
});

test('a word is one step, however long somebody looks for it', async () => {
  const page = openPage('<p>one^</p>');
  // The hold is kept in the module. With it off, a timer left running during composition would cut
  // the word into several steps, and one undo would not reach "one".
  holdTypingSteps(() => false);
  await compose('に', PAUSE, 'にほ', PAUSE, '日本');
  performUndo();
  expect(page.tab.textContent).toBe('one');
});

test('what the browser copied around a composed word is put right behind it', async () => {
  const page = openPage('<p data-lumivex-ele-id="a">one^</p>');
  await userEvent.keyboard('{Control>}b{/Control}two{Control>}b{/Control}');
  flushWritingNow!();
  await compose('に', '日');
  expect(page.shown()).toBe('<p>one<strong>two</strong>日^</p>');
  const ids = [...page.tab.querySelectorAll('[data-lumivex-ele-id]')].map((el) => getElementId(el));
  // A copied id would make the set smaller than the list.
  expect(new Set(ids).size).toBe(ids.length);
});
