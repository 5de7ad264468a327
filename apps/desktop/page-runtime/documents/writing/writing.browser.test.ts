/*
 * Runs the writing features in a real browser page. openPage sets the text, with ^ for the caret,
 * and gives back the tab, a `shown` that writes the caret back as ^, the messages posted to the
 * shell and `hear` to send one in. Handlers are installed once, and a test then acts by keys,
 * presses or direct calls and reads the markup or the messages. Several tests open a second page
 * midway, which takes the place of the first.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { countText } from '#shared/documents/word-count.ts';
import { setDocShellOn, setReadOnlyState } from '../../core/frame/frame-state.ts';
import { performUndo } from '../../core/history/undo-history.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { clickOn } from '../../core/test-frame.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { stopTextEditing } from '../../editing/session/text-session.ts';
import { applyToolbarAction } from '../../editing/toolbar/dispatcher.ts';
import { openPage } from '../../editing/written-page.ts';
import { installCiting } from './citing.ts';
import { installWriting, installWritingPresses } from './install-writing.ts';
import { openEquation } from './opened-equation.ts';
import { docTypingRuleKey } from './typing-rules.ts';
import { docAuthoredText, docWordCount } from './word-count.ts';

beforeAll(() => {
  openPage('');
  installWritingPresses();
  installWriting();
  installCiting();
});

/**
 * Has no caret of its own; tests that need one put ^ behind the "b".
 */
const TABLE = '<table><tbody><tr><td>a</td><td>b</td></tr></tbody></table>';

/**
 * Sends just the mousedown, with no mouseup or click after it. The coordinates are those of the
 * viewport, as in getBoundingClientRect.
 */
function pressAt(el: Element, x: number, y: number): void {
  const at = { bubbles: true, cancelable: true, clientX: x, clientY: y, button: 0 };
  el.dispatchEvent(new MouseEvent('mousedown', at));
}

test('typed words change in a step of their own, and not in code', async () => {
  const { tab } = openPage('<p>^<br></p>');
  await userEvent.keyboard('(c) now ');
  // Matches the beginning only, as the browser may keep the last space as a no-break space.
  expect(tab.textContent).toMatch(/^© now/);
  openPage('<p>it^</p>');
  await userEvent.keyboard('(c)');
  // Takes back the sign but not the typing, because the replacement is a step of its own.
  performUndo();
  expect(document.querySelector('p')!.textContent).toBe('it(c)');
  const code = openPage('<pre><code>a^</code></pre>');
  await userEvent.keyboard('(c)');
  expect(code.tab.textContent).toBe('a(c)');
});

test('so does the first letter of a line', async () => {
  const page = openPage('<p>one^</p>');
  // After Enter and after Shift+Enter the new line has no text yet, so the caret isn't in a text
  // node. The second mark on each line closes, as a letter stands before it.
  await userEvent.keyboard('{Enter}"a"{Shift>}{Enter}{/Shift}"b"');
  expect(page.shown()).toBe('<p>one</p><p>“a”<br>“b”^</p>');
  // The caret stands between the line break and "two". The break counts as a space, so the mark
  // opens although "one" comes before it in the paragraph.
  const behind = openPage('<p>one<br>^two</p>');
  await userEvent.keyboard('"');
  expect(behind.shown()).toBe('<p>one<br>“^two</p>');
  const link = openPage('<p>one<br>www.example.com^</p>');
  await userEvent.keyboard(' ');
  expect(link.tab.querySelector('a')?.textContent).toBe('www.example.com');
});

// A space is added behind a word, a full stop or another citation, but not where one stands
// already, nor behind an opening bracket or a Chinese character. In the last row the caret is
// inside a citation, and the new one must land behind it.
test.each([
  ['<p>it rose.^</p>', 'it rose. (Ann)'],
  ['<p>it rose ^</p>', 'it rose (Ann)'],
  ['<p>see [^]</p>', 'see [(Ann)]'],
  ['<p>賃金^</p>', '賃金(Ann)'],
  ['<p>it <b>rose</b>^</p>', 'it rose (Ann)'],
  ['<p>it rose <span data-lx-cite="s2">(Ben)</span>^</p>', 'it rose (Ben) (Ann)'],
  ['<p>it rose <span data-lx-cite="s2">(Ben)^</span></p>', 'it rose (Ben) (Ann)'],
])('a citation in %s stands apart from the words before it, and one undo takes it back', (inner, cited) => {
  const { tab } = openPage(inner);
  const before = tab.textContent;
  const form = { pre: '(Ann', sepOne: '', sepMany: '', post: ')' };
  applyToolbarAction({ command: 'docCite', value: JSON.stringify({ id: 's1', form }) });
  // The space that was put in may be a no-break space, so both kinds are read alike.
  expect(tab.textContent.replaceAll('\u00A0', ' ')).toBe(cited);
  expect(tab.querySelector('[data-lx-cite] [data-lx-cite]')).toBeNull();
  // The citation and its added space have to go together, back to the exact text from before.
  performUndo();
  expect(tab.textContent).toBe(before);
});

test('letters in a paragraph of thousands of lines don’t wait', () => {
  const { tab } = openPage(`<p>${'a line of words<br>'.repeat(4000)}end^</p>`);
  const began = performance.now();
  // Calls the rule directly and types nothing, so the text stays the same for all 20 rounds. With
  // the caret at the very end, each round reads all 4000 lines; the limit allows 200 ms for one.
  for (let letter = 0; letter < 20; letter++) docTypingRuleKey(new KeyboardEvent('keydown', { key: 'x' }), tab);
  // Looking for the place of each line would take half a second for each letter.
  expect(performance.now() - began).toBeLessThan(4000);
});

test('an address becomes a link once a space follows, and one goes on behind it', async () => {
  const { tab } = openPage('<p>at (www.example.com)^</p>');
  await userEvent.keyboard(' today');
  expect(tab.querySelector('a')!.outerHTML).toMatch(
    /href="https:\/\/www\.example\.com"[^>]*>www\.example\.com<\/a>/,
  );
  // "today" stands behind the bracket and outside the link, which shows that the caret was moved
  // past both.
  expect(tab.textContent!.replace('\u00A0', ' ')).toBe('at (www.example.com) today');
});

test('only what the author wrote is counted, each block once', () => {
  const { tab } = openPage(
    `<p>one</p><p>two^</p>${TABLE}<p></p><div data-lxp-page-gap>gap</div><footer data-lx-doc-footer>foot</footer>` +
      '<p data-veskarune-overlay="x">chrome</p>',
  );
  // The gap, the footer and the overlay are left out. Table cells give words but no paragraphs,
  // and the empty paragraph isn't counted.
  expect(docAuthoredText(tab)).toEqual({ text: 'one two a b', paragraphs: 2 });
  // 3 + 3 characters for the paragraphs, 3 for "a b" and 2 spaces between the three blocks make
  // 11; without the 3 spaces it is 8.
  const counted = { words: 4, characters: 11, charactersNoSpaces: 8, paragraphs: 2 };
  expect(docWordCount()).toEqual({ ...counted, pages: null, selection: null });
  document.querySelector('[data-lx-doc]')!.setAttribute('data-lx-doc-mode', 'paged');
  // The text content stays "one", so the number of elements alone tells that the block has
  // changed. It now holds two words, which brings the sum from 4 to 5.
  tab.querySelector('p')!.innerHTML = 'on<br>e';
  getSelection()!.selectAllChildren(tab.querySelectorAll('p')[1]!);
  // The one gap makes two pages, and the selection is the word "two".
  expect(docWordCount()).toMatchObject({ words: 5, pages: 2, selection: { words: 1, characters: 3 } });
});

test('after any change the count is that of the text as it stands', () => {
  const { tab } = openPage('<p>one two^</p><p></p><ul><li>three</li></ul><p>four</p>');
  const [first, empty, list, last] = [...tab.children] as HTMLElement[];
  // Covers the ways a block can change: new text, new children, removal, insertion with an
  // overlay, a move, emptying, and removal after a move. They build on one another, so the order
  // matters.
  const changes = [
    () => first!.append(' more'),
    () => list!.insertAdjacentHTML('beforeend', '<li>an entry</li>'),
    () => last!.remove(),
    () => tab.insertAdjacentHTML('beforeend', '<h2>New words</h2><p data-veskarune-overlay="x">drawn</p>'),
    () => empty!.after(first!),
    () => list!.replaceChildren(),
    () => first!.remove(),
  ];
  // This first count starts following the tab. Without it the first change would be met by a full
  // count and not by the observer.
  docWordCount();
  for (const change of changes) {
    change();
    const { text, paragraphs } = docAuthoredText(tab)!;
    // The running sum is held against a fresh count of the whole tab. The source of the change is
    // the message, so a failure shows which one it was.
    expect(docWordCount(), change.toString()).toMatchObject(countText(text, paragraphs));
  }
});

test('the live count comes for several letters at a time, and only when it is wanted', async () => {
  const page = openPage('<p>one^</p>');
  const counts = () => page.posted.filter(({ channel, payload }) => channel === 'doc:ui' && payload.live);
  page.hear('doc:typing-prefs', { liveWordCount: true });
  // Faster than any machine is busy.
  for (const letter of ' two three') document.execCommand('insertText', false, letter);
  await vi.waitFor(() => expect(counts().at(-1)).toMatchObject({ payload: { live: { words: 3 } } }));
  // Ten letters are typed in one go, and fewer than ten counts may come of them.
  expect(counts().length).toBeLessThan(' two three'.length);
  // No key is pressed here, so this count has to come from the observer.
  page.tab.insertAdjacentHTML('beforeend', '<p>from somebody else</p>');
  await vi.waitFor(() => expect(counts().at(-1)).toMatchObject({ payload: { live: { words: 6 } } }));
  // Selecting changes no text, yet a new count with the selection is expected, and another once it
  // is collapsed.
  getSelection()!.selectAllChildren(page.tab.querySelector('p')!);
  await vi.waitFor(() =>
    expect(counts().at(-1)).toMatchObject({ payload: { live: { selection: { words: 3 } } } }),
  );
  getSelection()!.collapseToEnd();
  await vi.waitFor(() => expect(counts().at(-1)).toMatchObject({ payload: { live: { selection: null } } }));
  const told = counts().length;
  page.hear('doc:typing-prefs', { liveWordCount: false });
  await userEvent.keyboard(' four');
  // Longer than the 400 ms of the timer, so a count that was still to come would have arrived.
  await new Promise((done) => setTimeout(done, 500));
  expect(counts()).toHaveLength(told);
});

test('below a table that ends the text, a press and the arrow down make a line', async () => {
  const { tab, posted, shown } = openPage(`<p>x</p>${TABLE}`);
  // Presses 40 pixels below the table, where there is no text yet.
  pressAt(tab, 300, tab.querySelector('table')!.getBoundingClientRect().bottom + 40);
  expect(shown()).toMatch(/<\/table><p>\^<br><\/p>$/);
  // The new empty line is not reported to the shell as an operation.
  expect(posted.filter(({ channel }) => channel === 'operation')).toEqual([]);

  const other = openPage(`<p>x</p>${TABLE.replace('b</td>', 'b^</td>')}`);
  await userEvent.keyboard('{ArrowDown}');
  await vi.waitFor(() => expect(other.shown()).toMatch(/<\/table><p>\^<br><\/p>$/));
  // The empty line is there now, so a second press must not add another: paragraph, table and line
  // make three.
  pressAt(other.tab, 300, other.tab.getBoundingClientRect().bottom - 2);
  expect(other.tab.children).toHaveLength(3);
});

test('the arrow down in a table that ends the text does not lead into the footer', async () => {
  const { shown } = openPage(
    `${TABLE.replace('b</td>', 'b^</td>')}<footer data-lx-doc-footer=""><p>F</p></footer>`,
  );
  await userEvent.keyboard('{ArrowDown}');
  // The new line has to stand between the table and the footer, not behind or inside the footer.
  await vi.waitFor(() => expect(shown()).toMatch(/<\/table><p>\^<br><\/p><footer/));
});

test('a press on the desk puts down what is selected; the shell hears when somebody writes', async () => {
  const page = openPage('<p>x^</p><button>Go</button>');
  const states = () =>
    page.posted.flatMap(({ channel, payload }) => (channel === 'doc:writing' ? [payload] : []));
  // "a" begins the writing, Control+i is a shortcut and changes nothing, and Escape ends it, so
  // two states are posted.
  await userEvent.keyboard('a{Control>}i{/Control}{Escape}');
  expect(states()).toEqual([true, false]);
  stopTextEditing();
  selectElementForEdit(page.tab.querySelector('button')!);
  pressAt(document.querySelector('[data-lx-doc]')!, 1, 1);
  expect(states().at(-1)).toBe('page');
  expect(page.posted.some(({ channel }) => channel === 'element-deselected')).toBe(true);
  // Two presses in the paper bring a single false, since the second changes nothing.
  pressAt(page.tab, 5, 5);
  pressAt(page.tab, 5, 5);
  expect(states()).toEqual([true, false, 'page', false]);
  pressAt(document.querySelector('[data-lx-doc]')!, 1, 1);
  // The shell can clear the selection as well, with the same result as a press in the paper.
  page.hear('selection:clear');
  expect(states().slice(4)).toEqual(['page', false]);
});

test('a click on the words of a selected button writes in them, unless the page is read only', async () => {
  const { tab } = openPage('<p>x</p><button>Go there</button>');
  const button = tab.querySelector('button')!;
  for (const isReadOnly of [true, false]) {
    // Nobody opens the paper again behind the selected button.
    setDocShellOn(false);
    stopTextEditing();
    await Promise.resolve();
    selectElementForEdit(button);
    setReadOnlyState(isReadOnly, 'offline');
    clickOn(button);
    // Taken back before the check, so that a failure doesn't leave later tests with a read-only
    // page.
    setReadOnlyState(false, 'offline');
    // An imported binding is live, so this reads the value as it is after the click.
    expect(editingElement === button).toBe(!isReadOnly);
  }
});

test.each([
  [
    'one in a line',
    '<p>x^<span data-lx-equation="inline" data-lx-tex="a" contenteditable="false">a</span>y</p>',
  ],
  [
    'one between paragraphs',
    '<p>x^</p><div data-lx-equation="block" data-lx-tex="a" contenteditable="false">a</div><p>y</p>',
  ],
])('by keyboard, an equation is selected and opened: %s', async (_what, start) => {
  const page = openPage(start);
  // Shift and the arrow select the equation instead of stepping over it, and Enter then asks for
  // its editor.
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}{Enter}');
  const asked = page.posted.filter(({ channel }) => channel === 'open-equation-editor');
  expect(asked.map(({ payload }) => payload.tex)).toEqual(['a']);
  // The letter has to land behind the equation. Were the equation still selected, typing would
  // replace it.
  await userEvent.keyboard('z');
  expect(page.tab.querySelectorAll('[data-lx-equation]')).toHaveLength(1);
  expect(page.tab.textContent).toMatch(/^xa+zy$/);
});

test('an equation gets its new source also when somebody has written above it since', async () => {
  const formula = (tex: string) =>
    `<p><span data-lx-equation="inline" data-lx-tex="${tex}" contenteditable="false">${tex}</span></p>`;
  const page = openPage(`<p>x^</p>${formula('a')}${formula('b')}`);
  openEquation(page.tab.querySelector('[data-lx-tex="a"]')!);
  const asked = page.posted.find(({ channel }) => channel === 'open-equation-editor')!.payload;
  // Moves all paragraphs down by one after the selector was handed out. The answer must still find
  // the equation that was opened, not the one now in its old place.
  page.tab.prepend(document.createElement('p'));
  applyToolbarAction({
    command: 'editEquation',
    value: JSON.stringify({ selector: asked.selector, tex: 'c' }),
  });
  const sources = [...page.tab.querySelectorAll('[data-lx-tex]')].map((el) => el.getAttribute('data-lx-tex'));
  expect(sources).toEqual(['c', 'b']);
});

test('a double click on an equation asks for its editor', () => {
  const page = openPage(
    '<p>x<span data-lx-equation="inline" data-lx-tex="a^2">a</span></p>'.replace('^', '&#94;'),
  );
  page.tab
    .querySelector('span')!
    .dispatchEvent(new MouseEvent('dblclick', { bubbles: true, cancelable: true }));
  expect(page.posted.find(({ channel }) => channel === 'open-equation-editor')?.payload).toMatchObject({
    tex: 'a^2',
    display: 'inline',
  });
});
