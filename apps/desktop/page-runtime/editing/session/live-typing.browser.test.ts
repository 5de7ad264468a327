/*
 * Types with real keys and checks which changes count as the person's, which spaces survive, and
 * where one undo step ends. Spaces are the delicate part, since one at the end of a line is easily
 * lost or doubled when lines are parted and joined. The caret is written ^ in the markup.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { performUndo } from '../../core/history/undo-history.ts';
import { openPage } from '../written-page.ts';
import { flushWritingNow } from './editing-state.ts';
import { holdTypingSteps } from './live-typing.ts';

test('a simulation that is tried out while somebody writes changes nothing in the page’s file', async () => {
  const page = openPage(
    '<p>one^</p><section data-lx-stage data-lx-object contenteditable="false"><output>2</output><input type="range" min="0" max="9" value="2"></section>',
  );
  const slider = page.tab.querySelector('input')!;
  const shown = page.tab.querySelector('output')!;
  // This changes the page inside the open text during an `input` event that also bubbles to the
  // text's own listener, which has to tell play from writing.
  slider.addEventListener('input', () => (shown.textContent = slider.value));
  slider.focus();
  await userEvent.keyboard('{ArrowRight}');
  // Shows that the slider did move; otherwise the empty list below would prove nothing.
  expect(shown.textContent).toBe('3');
  flushWritingNow!();
  expect(page.posted.filter(({ channel }) => channel === 'operation')).toEqual([]);
});

test('the space that was typed last stays, though others have taken away all that stood behind it', async () => {
  const { tab } = openPage('<p>one^two</p>');
  await userEvent.keyboard(' ');
  const text = tab.querySelector('p')!.firstChild as Text;
  // Takes "two" out of "one two", which leaves the typed space last in its line.
  text.deleteData(4, 3);
  await userEvent.keyboard('more');
  expect(tab.textContent).toBe('one more');
});

test('the space in front of a line break still parts two words when somebody types there and takes the break back', async () => {
  const { tab } = openPage('<p>one ^two</p>');
  // The typed space meets the one already before the break, yet one space must remain on each side
  // of "more".
  await userEvent.keyboard('{Enter}{ArrowLeft} more{Delete}');
  expect(tab.textContent).toBe('one more two');
});

test.each([
  ['<p>^<br></p>', 'here and {Enter}{Backspace}more', '<p>here and more^</p>'],
  ['<h2>^<br></h2>', 'here and {Enter}{Backspace}more', '<h2>here and more^</h2>'],
  ['<p>^<br></p>', 'here and {Enter}{Backspace}{Backspace}, more', '<p>here and, more^</p>'],
  ['<ul><li>^</li></ul>', 'here and {Enter}{Enter}{Backspace}more', '<ul><li>here and more^</li></ul>'],
  ['<p>^<br></p>', 'here and {Enter}a{Backspace}{Backspace}more', '<p>here and more^</p>'],
  ['<p>^<br></p>', 'here and {Enter}{Backspace} more', '<p>here and more^</p>'],
  ['<p>one <strong>two ^</strong></p>', '{Enter}{Backspace}more', '<p>one <strong>two more^</strong></p>'],
  ['<p>one ^two</p>', '{Enter}{Backspace}more ', '<p>one more ^two</p>'],
])(
  'a space that Enter and Backspace have passed still parts two words: %s, %s',
  async (inner, keys, expected) => {
    const page = openPage(inner);
    await userEvent.keyboard(keys);
    expect(page.shown()).toBe(expected);
    performUndo();
    // `innerHTML` writes a no-break space as &nbsp;, so one that undo left behind would show here.
    expect(page.tab.innerHTML).not.toContain('&nbsp;');
  },
);

test('the spaces between words of code are plain ones', async () => {
  const { tab } = openPage('<pre style="white-space: pre-wrap">if^</pre>');
  await userEvent.keyboard('   go  on');
  // Three spaces and then two; a no-break space among them would not be equal.
  expect(tab.textContent).toBe('if   go  on');
});

test.each([
  ['by a press', () => userEvent.click(document.querySelector('p + p')!)],
  ['by keys', () => userEvent.keyboard('{ArrowDown}{End}')],
])(
  'whoever goes to another line %s and writes on at once takes back only what they wrote there',
  async (_, go) => {
    const { tab } = openPage('<p>one^</p><p>two</p>');
    // Moving away makes a step only while steps aren't held.
    holdTypingSteps(() => false);
    await userEvent.keyboard(' more');
    await go();
    await userEvent.keyboard('x');
    // A press may put the caret anywhere in "two", so only the order is checked.
    expect(tab.textContent).toMatch(/^one more.*x/);
    performUndo();
    // The first undo takes the "x" alone, the second " more", though nobody paused for a second in
    // between.
    expect(tab.textContent).toBe('one moretwo');
    performUndo();
    expect(tab.textContent).toBe('onetwo');
  },
);
