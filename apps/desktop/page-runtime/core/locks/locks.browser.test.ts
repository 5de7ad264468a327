/*
 * Plays the shell and the person: the tests open a small frame, then send host messages, dispatch
 * DOM events or call the lock functions, and check attributes, posted messages and toasts. The
 * installers run once for the whole file, so the read-only flag, the remembered press, the edited
 * object and the time of the last toast are module state that outlasts a single test. Time is
 * faked and moved by hand where a limit counts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { documents } from '../neighbours/documents.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { selectElementForEdit } from '../selection/element-selection.ts';
import { selectedElement } from '../selection/selected-element.ts';
import { clickOn, openFrame } from '../test-frame.ts';
import { installGenerationLock, installGenLockBlockers } from './generation-lock.ts';
import { installPlayObjects, pickUpPlayObject, setPlayEdit } from './play-edit.ts';
import { enterPlayEdit, focusForPlay, leavePlayEdit, playOwns } from './play-objects.ts';
import { blockedByReadOnly } from './read-only.ts';
import { installReadOnly } from './read-only-mode.ts';

installPlayObjects();
installReadOnly();
installGenerationLock();
installGenLockBlockers();

beforeEach(() => {
  // performance is faked because blockedByReadOnly and playOwns measure with performance.now();
  // Date stays real.
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout', 'clearTimeout'], now: Date.now() + 60_000 });
});
afterEach(() => {
  vi.useRealTimers();
});

const toasts = () => document.querySelectorAll('[data-veskarune-overlay="toast"]').length;

test('a blocked edit is told every time and explained at most every second and a half, whatever the reason', () => {
  const { hear, channels } = openFrame('<p>x</p>');
  vi.advanceTimersByTime(10_000);
  expect(blockedByReadOnly()).toBe(false);
  // A reason other than 'deck-view' is taken as 'offline', hence the first channel in the list
  // below.
  hear('set-editor-readonly', { readOnly: true, reason: 'deck' });
  blockedByReadOnly();
  vi.advanceTimersByTime(1000);
  hear('set-editor-readonly', { readOnly: true, reason: 'deck-view' });
  blockedByReadOnly();
  expect(toasts()).toBe(1);
  // 1000 + 600 = 1600 ms since the toast, over the limit of 1500. The blocked attempt in between
  // showed none, so it did not restart the wait.
  vi.advanceTimersByTime(600);
  blockedByReadOnly();
  expect(toasts()).toBe(2);
  expect(channels()).toEqual(['offline-edit-blocked', 'deck-edit-blocked', 'deck-edit-blocked']);
});

test('a frame that turns read-only lets go of everything, and is armed again when it is editable', () => {
  // Spied before the message, because setReadOnly looks the function up while it builds its steps.
  // The spy still calls through.
  const arm = vi.spyOn(documents, 'armDocumentWritingSurface');
  const { hear, at } = openFrame('<p style="cursor: move">x</p>');
  selectElementForEdit(at('p'));
  hear('set-editor-readonly', { readOnly: true, reason: 'deck-view' });
  expect(selectedElement).toBeNull();
  expect(at('p').hasAttribute('style')).toBe(false);
  expect(document.documentElement.hasAttribute('data-lx-readonly')).toBe(true);
  hear('set-editor-readonly', { readOnly: false });
  expect(document.documentElement.hasAttribute('data-lx-readonly')).toBe(false);
  expect(arm).toHaveBeenCalledOnce();
  arm.mockRestore();
});

test('what is being typed into a box is a part of the page before that turns read-only', () => {
  const { hear, at } = openFrame('<p>x</p>');
  vi.spyOn(textEditing, 'editingElement').mockReturnValueOnce(at('p'));
  // Starts false, so the test fails when typing is never stopped, and also when it is stopped
  // after the flag is set, as blockedByReadOnly would then answer true.
  let couldWrite = false;
  vi.spyOn(textEditing, 'stopTextEditing').mockImplementationOnce(() => {
    couldWrite = !blockedByReadOnly();
  });
  hear('set-editor-readonly', { readOnly: true, reason: 'offline' });
  expect(couldWrite).toBe(true);
  // pickUpPlayObject gives up in a read-only frame, so the flag must not last into the tests that
  // use it.
  hear('set-editor-readonly', { readOnly: false });
});

test('while a generation writes the page, its buttons do nothing, no key writes, and the pointer is told why', () => {
  const { hear, at } = openFrame('<button>Go</button><p tabindex="0">x</p>');
  const pressed = vi.fn();
  at('button').addEventListener('click', pressed);
  hear('gen-lock:set', { locked: true, message: 'Vyr is writing' });
  hear('gen-lock:set', { locked: true, message: '' });
  clickOn(at('button'));
  expect(pressed).not.toHaveBeenCalled();
  expect(at('[data-veskarune-overlay="gen-lock-hint"]').textContent).toBe('Vyr is writing');

  // dispatchEvent answers false when a listener called preventDefault: false means the key was
  // absorbed, true that it went through.
  const press = (key: string, el: Element) =>
    el.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  expect(press('Enter', at('button'))).toBe(false);
  expect(press('Enter', at('p'))).toBe(false);
  expect(press('ArrowDown', at('p'))).toBe(true);

  hear('gen-lock:set', { locked: false });
  expect(document.querySelector('[data-veskarune-overlay="gen-lock-hint"]')).toBeNull();
  clickOn(at('button'));
  expect(pressed).toHaveBeenCalledOnce();
});

test('a press that began before the lock may end; the next one may not begin', () => {
  const { hear, at } = openFrame('<button>Go</button>');
  const pressed = vi.fn();
  at('button').addEventListener('click', pressed);
  const send = (type: string) =>
    at('button').dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true }));
  // Sent one by one, so that the lock can fall between mousedown and mouseup.
  at('button').dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  send('mousedown');
  hear('gen-lock:set', { locked: true });
  send('mouseup');
  send('click');
  expect(pressed).toHaveBeenCalledOnce();
  at('button').dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  send('click');
  expect(pressed).toHaveBeenCalledOnce();
});

/**
 * The paragraph is outside the stage, and main holds both, so a click on main lands around the
 * object.
 */
const GAME = '<main><section data-lx-stage><button>Jump</button><input></section><p>text</p></main>';

test('a playing object owns what is meant for it; shortcuts and the deleting keys stay with the editor', () => {
  const { at } = openFrame(GAME);
  // playOwns is asked during the dispatch, since composedPath() is empty afterwards. Capturing on
  // the window hears these events although they do not bubble.
  const owns = (el: Element, event: Event) => {
    let answer: boolean | null = null;
    addEventListener('click', (e) => (answer = playOwns(e)), { once: true, capture: true });
    addEventListener('keydown', (e) => (answer = playOwns(e)), { once: true, capture: true });
    el.dispatchEvent(event);
    return answer;
  };
  const key = (name: string, more: KeyboardEventInit = {}) =>
    new KeyboardEvent('keydown', { key: name, ...more });
  expect(owns(at('button'), new MouseEvent('click'))).toBe(true);
  expect(owns(at('p'), new MouseEvent('click'))).toBe(false);
  expect(owns(at('button'), key('ArrowUp'))).toBe(true);
  expect(owns(at('button'), key('Delete'))).toBe(false);
  expect(owns(at('button'), key('z', { ctrlKey: true }))).toBe(false);
  // In a field Backspace edits text and belongs to the object; takesKey turns Escape down before
  // it looks for a field.
  expect(owns(at('input'), key('Backspace'))).toBe(true);
  expect(owns(at('input'), key('Escape'))).toBe(false);

  // The click of a press on the object counts for half a minute, also when it lands around it.
  at('button').dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, pointerType: 'mouse' }));
  // main lies in no play object, so the remembered press decides: at 0 ms it is under the 30,000
  // allowed, at 31,000 it is not.
  expect(owns(at('main'), new MouseEvent('click'))).toBe(true);
  vi.advanceTimersByTime(31_000);
  expect(owns(at('main'), new MouseEvent('click'))).toBe(false);
});

test('a game is picked up with the keyboard, opened for editing, and plays again after a press outside', () => {
  const { at, posted } = openFrame(GAME);
  const game = at('section');
  pickUpPlayObject(game);
  expect(selectedElement).toBe(game);
  // A section takes no focus by itself: focusForPlay gave it a tabindex of -1 for this.
  expect(document.activeElement).toBe(game);
  expect(posted('element-selected').at(-1)!.play).toMatchObject({ editing: false });
  setPlayEdit(true);
  expect(posted('element-selected').at(-1)!.play).toMatchObject({ editing: true });
  at('p').dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(game.hasAttribute('data-lxp-play-edit')).toBe(false);
  // A dispatched pointerdown moves no focus, so the game is blurred by hand to set off the
  // focusout that drops its tabindex.
  game.blur();
  expect(game.hasAttribute('tabindex')).toBe(false);
});

test('only the root of a play object can be opened, one at a time', () => {
  const { at } = openFrame(`${GAME}<section id="other" data-lx-stage></section>`);
  expect(enterPlayEdit(at('button'))).toBe(false);
  enterPlayEdit(at('section'));
  enterPlayEdit(at('#other'));
  expect(document.querySelectorAll('[data-lxp-play-edit]')).toHaveLength(1);
  // Leaving also clears the edited object, which would otherwise outlast the test.
  expect(leavePlayEdit()).toBe(at('#other'));
});

test('an object with a tab stop of its own keeps it', () => {
  const { at } = openFrame('<section data-lx-stage tabindex="0"></section>');
  // The section matches FOCUSABLE through its own tabindex, so focusForPlay returns before it
  // writes -1 or adds the listener that removes the attribute.
  focusForPlay(at('section'), at('section'));
  expect(at('section').getAttribute('tabindex')).toBe('0');
});
