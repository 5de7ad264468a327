/*
 * Writes into, styles and leaves the prompts of slide boxes, and checks the page, the undo stack
 * and the operations that the shell is told. `openSlide` builds the slide, fills in the prompts
 * and then empties the history and the messages, so that a test counts only what it causes itself.
 * Most tests then open a box, type, and end the session before looking, since some leftovers are
 * tidied away only when writing stops.
 */
import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { setDeckShellOn } from '../../core/frame/frame-state.ts';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { assignIdsToDescendants } from '../../core/identity/element-ids.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { returnCaret } from '../../editing/caret/caret-return.ts';
import { editingElement, setSavedRange } from '../../editing/session/editing-state.ts';
import { startTextEditing, stopTextEditing } from '../../editing/session/text-session.ts';
import { openTextAt } from '../../editing/session/word-press.ts';
import { applyToolbarAction } from '../../editing/toolbar/dispatcher.ts';
import { openPage, type WrittenPage } from '../../editing/written-page.ts';
import { refreshDeckShell } from '../deck-shell.ts';
import { hydratePlaceholderBoxes } from './placeholders.ts';

let page: WrittenPage;
beforeEach(() => {
  page = openPage('');
});

/** A slide with a box for each of them, and its prompts. */
function openSlide(...boxes: string[]): HTMLElement[] {
  // The editing session lives in a module and outlasts a test, so one that is still open is ended
  // before its elements are replaced.
  stopTextEditing();
  setDeckShellOn(true);
  const inner = boxes.map((box) => `<div data-lumivex-box>${box}</div>`).join('');
  document.body.innerHTML = `<main data-lx-visual="presentation@v1"><section data-lumivex-slide data-lumivex-canvas>${inner}</section></main>`;
  assignIdsToDescendants(document.body);
  refreshDeckShell();
  page.hear('deck:configure', { enabled: true });
  hydratePlaceholderBoxes(document.querySelector('section')!);
  // This has to follow the prompts: filling them in may itself report a change, for instance when
  // a body box without a height is given one.
  undoManager.undoStack = [];
  undoManager.redoStack = [];
  page.posted.length = 0;
  return [...document.querySelectorAll<HTMLElement>('[data-lumivex-box]')];
}

function press(box: HTMLElement): void {
  const { left, top } = box.getBoundingClientRect();
  openTextAt(box, left + 5, top + 5);
}

const told = () => page.posted.filter(({ channel }) => channel === 'operation').map(({ payload }) => payload);

// The last case has no line at all, so it gets no prompt, and pressing into it must be just as
// harmless.
test.each([['<h1></h1>'], ['<ul><li></li></ul>'], ['<p></p><p></p>'], ['']])(
  'a press into an empty prompt, %s, and away again is no step',
  (inner) => {
    const [box] = openSlide(inner);
    press(box!);
    stopTextEditing();
    expect(undoManager.undoStack).toEqual([]);
    expect(told()).toEqual([]);
  },
);

test('letters that were taken back at once are no step either', async () => {
  const [box] = openSlide('<h1></h1>');
  press(box!);
  await userEvent.keyboard('x{Backspace}');
  stopTextEditing();
  expect(undoManager.undoStack).toEqual([]);
  // The heading must be truly empty, without a line break or a wrapper left over. This is read in
  // the same turn, before a later frame could bring the prompt back.
  expect(box!.querySelector('h1')!.childNodes).toHaveLength(0);
});

test('a row whose words were taken back shows no bullet to the class', async () => {
  const [box] = openSlide('<ul><li></li></ul>');
  press(box!);
  await userEvent.keyboard('one{Enter}x{Backspace}');
  stopTextEditing();
  // The first row keeps its one text node and the second keeps nothing, not even the line break
  // that editing may leave in an empty row.
  expect([...box!.querySelectorAll('li')].map((row) => row.childNodes.length)).toEqual([1, 0]);
  const last = told().findLast((op) =>
    String(op.newOuterHTML ?? op.newInnerHTML ?? op.insertedOuterHTML).includes('<li'),
  );
  expect(JSON.stringify(last)).not.toContain('<br');
});

// The format is given while the prompt still stands there, and must pass to the words that replace
// it. In the pattern for bold, the character after the name keeps "<br>" from passing as "<b>".
test.each([
  ['fontSize', '44px', '<h1></h1>', 'font-size'],
  ['bold', undefined, '<p></p>', '<(strong|b)[ >]'],
  ['fontSize', '44px', '<ul><li></li></ul>', 'font-size'],
])('%s of a prompt is that of the words that are written there', async (command, value, inner, look) => {
  const [box] = openSlide(inner);
  selectElementForEdit(box!);
  applyToolbarAction({ command: command as CommandName, ...(value && { value }) });
  press(box!);
  await userEvent.keyboard('one');
  stopTextEditing();
  // An exact match shows that the prompt was replaced, not written into.
  expect(box!.textContent).toBe('one');
  expect(box!.innerHTML).toMatch(new RegExp(look));
  // The shell has no other elements than the page.
  expect(JSON.stringify(told().at(-1))).toMatch(new RegExp(look.replaceAll('"', '.')));
  performUndo();
  expect(box!.textContent).not.toContain('one');
});

test('a size for a box is for all its words, also when those that were selected in it are gone', () => {
  const [box] = openSlide('<ul><li>one</li><li>two three</li></ul>');
  startTextEditing(box!);
  const words = box!.querySelectorAll('li')[1]!.firstChild as Text;
  // Offsets 3 to 9 of "two three" are " three", with the space.
  getSelection()!.setBaseAndExtent(words, 3, words, 9);
  // The browser sends this event later by itself; sending it by hand lets the editor hear of the
  // selection before the session ends.
  document.dispatchEvent(new Event('selectionchange'));
  const kept = getSelection()!.getRangeAt(0).cloneRange();
  stopTextEditing();
  selectElementForEdit(box!);
  setSavedRange(kept);
  // Taking out these six characters shrinks the kept range to a bare caret behind "two". It still
  // lies in the page but holds no words, so the size has to go to the whole box.
  words.deleteData(3, 6);
  getSelection()!.removeAllRanges();
  applyToolbarAction({ command: 'fontSize', value: '40px' });
  expect(box!.textContent).toBe('onetwo');
  const sized = [...box!.querySelectorAll('[style*="font-size"]')].map((el) => el.textContent);
  // Joining the sized elements checks two things: a word without the size would be missing, and
  // one that was sized twice, in nested elements, would appear twice.
  expect(sized.join('')).toBe('onetwo');
});

test('who has pressed elsewhere since does not go on writing where they were', () => {
  const [first, second] = openSlide('<p>one</p>', '<p>two</p>');
  const text = first!.querySelector('p')!;
  const leave = () => {
    startTextEditing(text);
    getSelection()!.collapse(text.firstChild, 1);
    text.dispatchEvent(new FocusEvent('blur'));
    stopTextEditing();
    (document.activeElement as HTMLElement | null)?.blur();
  };
  leave();
  returnCaret();
  // `editingElement` is a live binding of its module, so each reading gives the present value.
  expect(editingElement).toBe(text);
  leave();
  // The press alone, without a new session, must be enough to drop the remembered place.
  second!.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  returnCaret();
  expect(editingElement).toBeNull();
});
