/*
 * Writes into pages through the browser's keyboard and checks where the selection stands after
 * undo and redo. A caret sign in the markup stands for an end of the selection, so one string
 * states both the words and the places. The tests share one installed history, and each opens a
 * page of its own before it types.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { editingElement } from '../../editing/session/editing-state.ts';
import { holdTypingSteps } from '../../editing/session/live-typing.ts';
import { startTextEditing, stopTextEditing } from '../../editing/session/text-session.ts';
import { openPage } from '../../editing/written-page.ts';
import { noteDocumentApplied } from '../collaboration/report-stamp.ts';
import { deselectElement } from '../selection/element-selection.ts';
import { openFrame } from '../test-frame.ts';
import { installUndoHistory, performRedo, performUndo } from './undo-history.ts';

installUndoHistory();

test.each([
  ['<h1>one</h1><p>^two</p>', '{Backspace}'],
  ['<p>one ^two</p>', '{Delete}'],
  ['<p>one ^two three</p>', '{Control>}{Delete}{/Control}'],
  ['<p>one ^two^ three</p>', '{Delete}'],
  ['<p>one ^two^ three</p>', 'four'],
  ['<p>o^ne</p><ul><li>two</li><li>th^ree</li></ul>', 'x'],
  ['<p>one^</p>', ' two{Enter}three'],
  ['<p>one^ two</p>', '{Enter}'],
])(
  'what was selected before somebody wrote is so again when they take it back, and what was behind it when they do it again: %s, %s',
  async (inner, keys) => {
    let ids = 0;
    // Only opening tags match, so the first row gets an h1 with id 0 and a p with id 1. Places are
    // kept by these ids; a line without one couldn't be found again.
    const page = openPage(inner.replace(/<\w+/g, (tag) => `${tag} data-lumivex-ele-id="${ids++}"`));
    await userEvent.keyboard(keys);
    const written = page.shown();
    performUndo();
    expect(page.shown()).toBe(inner);
    performRedo();
    expect(page.shown()).toBe(written);
    // Going forward must not use up the kept places, so the way back is tried twice.
    performUndo();
    expect(page.shown()).toBe(inner);
  },
);

test('not where somebody else has written there since', async () => {
  const page = openPage('<p data-lumivex-ele-id="a">one ^two^ three</p><p data-lumivex-ele-id="b">four</p>');
  holdTypingSteps(() => false);
  await userEvent.keyboard('{Delete}{ArrowDown}');
  noteDocumentApplied(1, null);
  // The kept line reads "one two three", but after the undo it reads "not one two three". So
  // neither kept end counts, and a lone caret behind "two" is expected.
  (page.tab.querySelector('p')!.firstChild as Text).insertData(0, 'not ');
  performUndo();
  expect(page.shown()).toBe('<p>not one two^ three</p><p>four</p>');
});

test('what was written and deleted again leaves no place behind', async () => {
  const page = openPage('<p data-lumivex-ele-id="a">one^</p><p data-lumivex-ele-id="b">two</p>');
  holdTypingSteps(() => false);
  // The x and its deletion cancel out, so a single undo must take back "more" and leave the caret
  // behind "two", not in the first line.
  await userEvent.keyboard('x{Backspace}{ArrowDown}{End}more');
  performUndo();
  expect(page.shown()).toBe('<p>one</p><p>two^</p>');
});

test('whoever has written in one link of a menu goes on there, and not in all of the menu; whoever has left it isn’t led back', async () => {
  openPage('');
  const frame = openFrame('<nav><div><a href="/">Home</a> <a href="/us">About</a></div></nav>');
  startTextEditing(frame.at('a'));
  await userEvent.keyboard('x');
  for (const step of [performUndo, performRedo]) {
    step();
    expect(editingElement).toBe(frame.at('a'));
  }
  stopTextEditing();
  deselectElement();
  // The loop ended with a redo, so the x is in the link again and there is something to take back.
  performUndo();
  expect(frame.at('a').textContent).toBe('Home');
  expect(editingElement).toBeNull();
});
