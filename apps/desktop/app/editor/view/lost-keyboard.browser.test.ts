/*
 * Plays how a page loses the keyboard to the window around it, and checks where the keyboard and
 * the next letters end up. The registered editor frame is shared state, so it is reset after each
 * test. A loss counts only if `keepKeyboardInPage` has seen the frame active, at its start or at a
 * window blur, before the window's focus event comes. In the first three tests these events are
 * dispatched by hand; the last one uses real clicks and keys on a loaded page.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { type FrameTarget, setEditorFrame } from '../frame/frame-target.ts';
import { keepKeyboardInPage } from './lost-keyboard.ts';

afterEach(() => {
  setEditorFrame(null);
  document.querySelector('iframe')?.remove();
});

test.each([
  ['is given back when nothing has it', {}, true],
  ['is given back also when the page had it before', { isBefore: true }, true],
  ['stays with the shell when the person has pressed there', { isPressed: true }, false],
])('the keyboard of a page %s', async (_what, how, isBack) => {
  const { isPressed = false, isBefore = false } = how as { isPressed?: boolean; isBefore?: boolean };
  let end = keepKeyboardInPage();
  const frame = document.body.appendChild(document.createElement('iframe')) as unknown as FrameTarget;
  frame.send = vi.fn();
  setEditorFrame(frame);
  frame.focus();
  window.dispatchEvent(new FocusEvent('blur'));
  // Started anew while the frame is active, it gets no blur event and has to read from the active
  // element that the page has the keyboard.
  if (isBefore) {
    end();
    end = keepKeyboardInPage({ isWritten: true });
  }
  frame.blur();
  window.focus();
  window.dispatchEvent(new FocusEvent('focus'));
  // The press comes after the focus event but before the 100 ms check, which then finds a recent
  // use and leaves the keyboard on the body.
  if (isPressed) document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  await new Promise((done) => setTimeout(done, 300));
  expect(document.activeElement).toBe(isBack ? frame : document.body);
  end();
});

test('the keyboard of a page is given anew when its frame only seems to have it', async () => {
  onTestFinished(keepKeyboardInPage());
  const frame = document.body.appendChild(document.createElement('iframe')) as unknown as FrameTarget;
  frame.send = vi.fn();
  setEditorFrame(frame);
  frame.focus();
  window.dispatchEvent(new FocusEvent('blur'));
  const given = vi.fn();
  // Added after the first `focus()`, so only the keyboard's return is counted.
  frame.addEventListener('focus', given);
  // The key that has closed a dialog.
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  // The Escape just before counts as a use of the shell, which would normally prevent the return.
  // As the frame is still the active element, that is ignored, and the frame is blurred and
  // focused again.
  window.dispatchEvent(new FocusEvent('focus'));
  await expect.poll(() => given.mock.calls.length).toBe(1);
  expect(document.activeElement).toBe(frame);
});

test.each([
  ['follow it there', {}, 'a'],
  ['stay with the shell when the person has pressed there', { isPressed: true }, null],
  ['do nothing to a page that is only read', { isWritten: false }, null],
])('letters typed while nothing has the keyboard of a page %s', async (_what, how, sent) => {
  const { isPressed = false, isWritten = true } = how as { isPressed?: boolean; isWritten?: boolean };
  onTestFinished(keepKeyboardInPage({ isWritten }));
  const frame = document.body.appendChild(document.createElement('iframe')) as unknown as FrameTarget;
  const send = vi.fn();
  frame.send = send;
  // On a busy computer, the page has the keyboard back before the letter comes.
  if (isWritten)
    frame.contentWindow!.addEventListener('keydown', ({ key }) =>
      send('toolbar:action', { command: 'pressKeys', value: key }),
    );
  setEditorFrame(frame);
  frame.focus();
  window.dispatchEvent(new FocusEvent('blur'));
  frame.blur();
  window.focus();
  window.dispatchEvent(new FocusEvent('focus'));
  if (isPressed) document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  // A real key is needed: events made by script aren't trusted, and the shell doesn't pass them
  // on.
  await userEvent.keyboard('a');
  // Giving the keyboard back sends `doc:caret-return` through the same mock, so only the pressed
  // keys are compared.
  await expect
    .poll(() => send.mock.calls.filter(([channel]) => channel === 'toolbar:action'))
    .toEqual(sent ? [['toolbar:action', { command: 'pressKeys', value: sent }]] : []);
});

/** The page counts what is typed in it by itself; `pressed` is what the shell has pressed there. */
async function openWrittenPage(beside: string): Promise<{ frame: FrameTarget; pressed(): string }> {
  const shell = document.body.appendChild(document.createElement('div'));
  shell.innerHTML = beside;
  const frame = document.createElement('iframe') as unknown as FrameTarget;
  const send = vi.fn();
  frame.send = send;
  frame.srcdoc = '<textarea autofocus></textarea>';
  // Listens before the frame is attached, so that its load can't be missed.
  const loaded = new Promise((done) => frame.addEventListener('load', done));
  document.body.append(frame);
  await loaded;
  setEditorFrame(frame);
  onTestFinished(() => shell.remove());
  onTestFinished(keepKeyboardInPage({ isWritten: true }));
  return {
    frame,
    pressed: () =>
      send.mock.calls
        .filter(([channel]) => channel === 'toolbar:action')
        .map(([, { value }]) => value)
        .join(''),
  };
}

// The panel takes the keyboard itself through its `tabindex`; the other places leave it to nobody.
test.each([
  ['a name', '<h1>Plan</h1>', 'h1'],
  ['words in a panel', '<aside tabindex="-1"><p>Nothing here yet</p></aside>', 'p'],
  ['an empty part', '<header style="height: 40px"></header>', 'header'],
  ['a button that does nothing now', '<button disabled>Save</button>', 'button'],
])('after a press on %s, keys change nothing in the page', async (_what, beside, place) => {
  const { frame, pressed } = await openWrittenPage(beside);
  const field = frame.contentDocument!.querySelector('textarea')!;
  await userEvent.click(frame);
  field.focus();
  await userEvent.keyboard('a');
  expect(field.value).toBe('a');
  await userEvent.click(document.querySelector(place)!, { force: true });
  // If these reached the page, they would select its `a` and write over it.
  await userEvent.keyboard('{Control>}a{/Control}New{Enter}{Backspace}');
  // Longer than the 100 ms after which a lost keyboard is given back, so `b` would show a late
  // return.
  await new Promise((rest) => setTimeout(rest, 300));
  await userEvent.keyboard('b');
  expect([pressed(), field.value]).toEqual(['', 'a']);
});
