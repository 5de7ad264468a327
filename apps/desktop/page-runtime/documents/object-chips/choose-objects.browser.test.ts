/*
 * Plays through what happens when somebody chooses a picture, player, drawing or signature line in
 * a document and then types, deletes, undoes or leaves it. Each test opens a page from markup in
 * which ^ stands for the caret, acts by real or constructed events, and compares the page as
 * shown, again with ^, or the selected element. The listeners are installed once for the whole
 * file and work on whichever page is open. Constructed events are used where the target or the
 * exact order matters.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { provideLayout } from '../../canvas/start-canvas.ts';
import { targetsFor } from '../../core/comments/comment-targets.ts';
import { performRedo, performUndo } from '../../core/history/undo-history.ts';
import { installPointerAndKeys } from '../../core/input/pointer-and-keys.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { buildSignatureBlock } from '../../editing/document-tools/signing.ts';
import { openPage } from '../../editing/written-page.ts';
import { installObjectChoice } from './choose-objects.ts';
import { changeMediaSource } from './edit-source.ts';
import { armVideoObjectMode } from './video-mode.ts';

provideLayout();
installPointerAndKeys();
installObjectChoice();

// The rows cover three places for the caret: the start of the next block, the gap that the player
// leaves within a line, and the end of the line before when only a footer follows.
test.each([
  ['<p>one</p><video controls></video><p>two</p>', '<p>one</p><p>^two</p>'],
  ['<p>one <video controls></video> two</p>', '<p>one^ two</p>'],
  // The footer is no line to go on in.
  [
    '<p>one</p><video controls></video><footer data-lx-doc-footer=""><p>F</p></footer>',
    '<p>one^</p><footer data-lx-doc-footer=""><p>F</p></footer>',
  ],
])('Delete takes the player whose controls were just used: %s', (start, end) => {
  const page = openPage(start);
  const player = page.tab.querySelector('video')!;
  // Focus alone selects nothing. The one key press below has to select the player and delete it as
  // well.
  player.focus();
  player.dispatchEvent(new KeyboardEvent('keydown', { key: 'Delete', bubbles: true, cancelable: true }));
  // Browsers may keep a space beside a deletion as a non-breaking one, which makes no difference
  // here.
  expect(page.shown().replaceAll('&nbsp;', ' ')).toBe(end);
});

test('a film that ends while somebody takes notes leaves them their caret', async () => {
  const page = openPage('<p>one^</p><video controls></video><p>two</p>');
  const film = page.tab.querySelector('video')!;
  armVideoObjectMode(film);
  film.dispatchEvent(new Event('play'));
  await userEvent.keyboard('a');
  film.dispatchEvent(new Event('pause'));
  film.dispatchEvent(new Event('ended'));
  // If the end of the film had selected it, Backspace would delete the film. It takes the a
  // instead, so onea becomes one and then onebc.
  await userEvent.keyboard('{Backspace}bc');
  expect(page.shown()).toMatch(/^<p>onebc\^<\/p><video [^>]*><\/video><p>two<\/p>$/);
  // With the keyboard in the player, the same event does select it.
  film.focus();
  film.dispatchEvent(new Event('pause'));
  expect(selectedElement).toBe(film);
});

test('a picture that is marked by keyboard is selected, and can be described', async () => {
  const page = openPage('<p>one^<img src="a.png" alt="a"> two</p>');
  const picture = page.tab.querySelector('img')!;
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}');
  // The choice is made in a timeout after the key, because the browser moves the selection only
  // once the key was heard.
  await vi.waitFor(() => expect(selectedElement).toBe(picture));
  // Its menu, which is about what is selected.
  await userEvent.keyboard('{Shift>}{F10}{/Shift}');
  expect(selectedElement).toBe(picture);
  const selector = '[data-lx-doc-tab] img';
  // No src is given, so only the description may change and the address has to stay.
  changeMediaSource({ command: 'changeMediaSource', value: JSON.stringify({ alt: 'A harbour', selector }) });
  expect([picture.alt, picture.getAttribute('src')]).toEqual(['A harbour', 'a.png']);
  // Marking goes on past the picture to the space behind it. As the marked range now holds text,
  // the picture is no longer selected.
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}');
  expect([selectedElement, getSelection()!.toString()]).toEqual([null, ' ']);
});

test('an object that is drawn while it is pressed, and moves away under the pointer, is chosen all the same', async () => {
  const { tab } = openPage(
    '<p data-lumivex-ele-id="a">one^</p><div data-lumivex-card="gallery" data-lx-object></div><p>two</p>',
  );
  const [above, gallery, below] = tab.children as unknown as HTMLElement[];
  gallery!.style.height = '80px';
  const { left, top } = gallery!.getBoundingClientRect();
  // The press is 70 below the top of a gallery 80 high. Once it shrinks to 40, the same point lies
  // outside it. The detail of 1 is needed because a click with 0 is ignored as not coming from a
  // pointer.
  const at = { bubbles: true, cancelable: true, detail: 1, clientX: left + 20, clientY: top + 70 };
  gallery!.dispatchEvent(new MouseEvent('mousedown', at));
  gallery!.style.height = '40px';
  await new Promise((drawn) => setTimeout(drawn, 450));
  below!.dispatchEvent(new MouseEvent('mouseup', at));
  // The browser sends the click to what holds both ends of the press.
  tab.dispatchEvent(new MouseEvent('click', at));
  // Both halves of the choice are checked: the element is selected, and the text selection
  // encloses it like a letter.
  expect([selectedElement, getSelection()!.getRangeAt(0).cloneContents().firstElementChild?.localName]).toEqual(
    [gallery, 'div'],
  );
  // The next press is at the same point but on another element, so the remembered gallery must not
  // be chosen again.
  above!.dispatchEvent(new MouseEvent('mousedown', at));
  above!.dispatchEvent(new MouseEvent('click', at));
  getSelection()!.collapse(above!.firstChild, 1);
  // With nothing selected, a comment goes to the paragraph that holds the caret.
  expect([selectedElement, ...targetsFor(document, [])]).toEqual([null, above]);
});

test('who leaves a picture by keyboard comments on the text with the caret', () => {
  const { tab } = openPage(
    '<p data-lumivex-ele-id="a">one^</p><img src="a.png" alt="a" style="width:40px;height:40px"><p>two</p>',
  );
  const picture = tab.querySelector('img')!;
  const { left, top } = picture.getBoundingClientRect();
  const at = { bubbles: true, cancelable: true, detail: 1, clientX: left + 5, clientY: top + 5 };
  // All three events are sent, since the choice depends on the press as well as on the click.
  for (const type of ['mousedown', 'mouseup', 'click']) picture.dispatchEvent(new MouseEvent(type, at));
  expect(selectedElement).toBe(picture);
  // Escape gives up the picture and puts the caret back in a line of text, here the first
  // paragraph, which is where a comment then belongs.
  tab.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
  expect([selectedElement, ...targetsFor(document, [])]).toEqual([null, tab.querySelector('p')]);
});

// The signature line is selected by Backspace but isn't handled as a letter of the text. Leaving
// it must therefore neither replace nor delete it, which the count of one figure proves.
test.each<[how: string, leave: (text: HTMLElement) => Promise<void>]>([
  ['a letter', () => userEvent.keyboard('x')],
  ['a press in the text', (text) => userEvent.click(text)],
])('a line to sign that Backspace has selected is left with %s', async (_, leave) => {
  const { tab } = openPage(
    `<p>one</p>${buildSignatureBlock(document, 'Tenant', 'Signature').outerHTML}<p>^two</p>`,
  );
  await userEvent.keyboard('{Backspace}');
  expect(selectedElement).toBe(tab.querySelector('figure'));
  await leave(tab.querySelector('p')!);
  expect([selectedElement, tab.querySelectorAll('figure').length]).toEqual([null, 1]);
});

test('lines that are begun below a chosen picture are told to the shell, and can be taken back', async () => {
  const start =
    '<p>one</p><figure data-lx-object="image" contenteditable="false"><img alt="" style="display: block; width: 40px; height: 40px;"></figure><h2>two</h2>';
  const page = openPage(start);
  await userEvent.click(page.tab.querySelector('img')!);
  // The first Enter makes a line below the picture, the second splits it as usual, and the w lands
  // in the lower one.
  await userEvent.keyboard('{Enter}{Enter}w');
  expect(page.shown()).toContain('</figure><p><br></p><p>w^</p><h2>');
  performUndo();
  // One step back removes both lines and the letter. The caret is left out of the comparison.
  expect(page.shown().replace('^', '')).toBe(start);
  performRedo();
  const told = page.posted.filter(({ channel }) => channel === 'operation').map(({ payload }) => payload.type);
  // Counts everything told since the page was opened, the redo included. Fewer than two inserts
  // would mean that the shell missed a line.
  expect(told.filter((type) => type === 'elementInsert').length).toBeGreaterThanOrEqual(2);
});

// A letter and Enter both open a line below, but Enter leaves it empty. Delete moves the caret to
// the next paragraph, and Escape returns it to where it was without making a line.
test.each([
  ['x', '<p>one</p>FIGURE<p>x^</p><p>two</p>'],
  ['{Enter}', '<p>one</p>FIGURE<p>^<br></p><p>two</p>'],
  ['{Delete}', '<p>one</p><p>^two</p>'],
  ['{Escape}', '<p>one^</p>FIGURE<p>two</p>'],
])('a drawing that is selected stands in the text as one thing: %s', async (key, end) => {
  const page = openPage(
    '<p>one^</p><figure data-lx-object=""><div data-lx-visual="draw@v1" data-lx-draw="" style="position:relative;height:80px"></div></figure><p>two</p>',
  );
  await userEvent.click(page.tab.querySelector('[data-lx-draw]')!);
  await userEvent.keyboard(key);
  // The figure's own markup doesn't matter here, only where it stands and that it is still there.
  expect(page.shown().replace(/<figure.*<\/figure>/, 'FIGURE')).toBe(end);
});

// The paragraph around the picture counts as its block, so new text goes into a line after it.
// Delete takes only the picture and leaves the emptied paragraph with the caret.
test.each([
  ['x', '<p>one</p><p>PICTURE</p><p>x^</p><p>two</p>'],
  ['{Enter}', '<p>one</p><p>PICTURE</p><p>^<br></p><p>two</p>'],
  ['{Delete}', '<p>one</p><p>^<br></p><p>two</p>'],
])('a picture that has a paragraph for itself stays when somebody writes on: %s', async (key, end) => {
  const page = openPage('<p>one^</p><p><img src="a.png" alt="a" style="width:40px;height:40px"></p><p>two</p>');
  await userEvent.click(page.tab.querySelector('img')!);
  await userEvent.keyboard(key);
  expect(page.shown().replace(/<img[^>]*>/, 'PICTURE')).toBe(end);
});
