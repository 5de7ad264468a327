/*
 * Drives copy, cut and paste in a real browser and compares the markup that results. A test
 * usually opens a page from markup in which ^ stands for the caret, or a pair of them for the ends
 * of a selection, then sends content through paste or takes it with copied, and reads the page
 * back in the same notation. The document, its selection, the editing session and the undo stack
 * are shared by the whole run, so a test starts by opening a page and hands back what it switched
 * on elsewhere, such as comment marks or search highlights. Counts on the undo stack rely on
 * opening a page leaving that stack empty.
 */
import { describe, expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { travellingMarkup } from '#shared/page/dom/travelling-media.ts';
import { highlightCommented } from '../../core/comments/comment-marks.ts';
import { performRedo, performUndo, undoManager } from '../../core/history/undo-history.ts';
import { assignIdsToDescendants } from '../../core/identity/element-ids.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { editingElement } from '../session/editing-state.ts';
import { startTextEditing, stopTextEditing } from '../session/text-session.ts';
import { openPage } from '../written-page.ts';
import { pastedFragment } from './clean-paste.ts';
import { type ClipboardSample, SAMPLES } from './clipboard-samples.ts';
import { keepAuthorStyle, linesAsParagraphs } from './document-paste.ts';
import { copied, paste } from './test-clipboard.ts';

/**
 * For checks of the markup alone. It takes out each ^, so a page text with such a sign of its own
 * couldn't be told apart.
 */
const withoutCaret = (html: string) => html.replaceAll('^', '');

describe('from other programs', () => {
  test.each<ClipboardSample>([...SAMPLES])('$from', (sample) => {
    const page = openPage('<p>^<br></p>');
    expect(paste(sample)).toBe(true);
    expect(withoutCaret(page.shown())).toBe(sample.shown);
    // However many blocks a sample brings, the paste is a single step, so one undo has to lead
    // back to the empty line.
    expect(undoManager.undoStack).toHaveLength(1);
    performUndo();
    expect(withoutCaret(page.shown())).toBe('<p><br></p>');
  });
});

test('whoever takes back what was pasted into an empty line writes on in that line', async () => {
  const page = openPage('<p>one</p><p data-lumivex-ele-id="empty">^<br></p><p>two</p>');
  paste({ html: '<p>three</p><p>four</p>' });
  performUndo();
  // Real key presses go wherever focus and caret really are. An undo that restored the markup but
  // lost the caret would put the x elsewhere or nowhere.
  await userEvent.keyboard('x');
  expect(page.shown()).toBe('<p>one</p><p>x^</p><p>two</p>');
});

test.each([3, 60, 600])('so they do with %i lines below a title', async (count) => {
  const lines = Array.from({ length: count }, (_, at) => `line ${at}`);
  // The first round has no HTML, so the lines come from the plain text. The second brings the same
  // lines as paragraphs. Both ways must end with the caret back in the line below the title.
  for (const html of [undefined, lines.map((line) => `<p>${line}</p>`).join('')]) {
    const page = openPage('<h1 data-lumivex-ele-id="a">Notes</h1><p data-lumivex-ele-id="b">^<br></p>');
    paste({ html, text: lines.join('\n') });
    performUndo();
    await userEvent.keyboard('ZZ');
    expect(page.shown()).toBe('<h1>Notes</h1><p>ZZ^</p>');
  }
});

// A heading can't hold a table, so its content is flattened. The caption is a line, and the cells
// of a row are joined by spaces, as are the paragraphs and breaks within a cell: "Rent", "flat",
// "5" and "6" become "Rent flat 5 6". The last row has two empty cells and leaves no line behind.
test('where only words may stand, each row of a table is a line', () => {
  openPage('');
  document.body.innerHTML = '<section data-lumivex-slide><h1 data-lumivex-box><br></h1></section>';
  const box = document.querySelector('h1')!;
  startTextEditing(box);
  getSelection()!.collapse(box, 0);
  const html =
    '<table><caption>May</caption><tr><th>Item<th>Sum<tr><td><p>Rent</p><p>flat</p><td>5<br>6<tr><td><td></table>';
  // The plain text differs on purpose: an x in the box would mean that the HTML had been passed
  // over.
  paste({ html, text: 'x' });
  expect(box.innerHTML).toBe('May<br>Item Sum<br>Rent flat 5 6');
});

test('a picture that the styles of its site had made small stays small', () => {
  const page = openPage('<p>a^</p>');
  const picture =
    '<img src="data:image/png;base64,AA==" width="300" height="300" style="width: 48px; height: 48px">';
  paste({ html: `<p>b${picture}</p>` });
  // The size in the style wins over the attributes, 48 over 300. It is written as a width alone,
  // which leaves the height to the picture's own proportions.
  expect(page.shown()).toContain('<img src="data:image/png;base64,AA==" width="48">');
});

test('a column of numbers from a word processor keeps to its side', () => {
  const page = openPage('<p>^<br></p>');
  // Alignment is given here in two ways, by the old attribute and by a style. Either moves from
  // the paragraph to its cell, and the paragraph itself is unwrapped. The third cell has none and
  // must not get one.
  const cells = ['<p align=right>12</p>', "<p class=MsoNormal style='text-align:right'>7</p>", '<p>a</p>'];
  paste({ html: `<table><tr>${cells.map((cell) => `<td>${cell}</td>`).join('')}</tr></table>` });
  const shown = [...page.tab.querySelectorAll('td')].map(({ style, innerHTML }) => [
    style.textAlign,
    innerHTML,
  ]);
  expect(shown).toEqual([
    ['right', '12'],
    ['right', '7'],
    ['', 'a'],
  ]);
});

// A row holds the page, the pasted HTML and the page afterwards. Pasted cells spread over a table
// if they land on empty or chosen cells: with "b" and "c" selected, x and y replace them, and z
// gets a new row that is filled up with empty cells. With the caret in an empty cell beside a "b"
// that wasn't chosen, x and y would run over "b", so the table is nested in the cell instead. An
// input, a formula or a caption has the same effect.
test.each([
  // A line of text joins the line that it comes into, whatever it was before.
  ['<p>a^b</p>', '<b>x</b>', '<p>a<b>x^</b>b</p>'],
  ['<p>a^b</p>', '<h2>x</h2>', '<p>ax^b</p>'],
  ['<p>a^bc^d</p>', '<p>x</p>', '<p>ax^d</p>'],
  [
    '<p><a href="#a">a^b</a></p>',
    '<a href="#x">x</a>',
    '<p><a href="#a">a</a><a href="#x">x^</a><a href="#a">b</a></p>',
  ],
  // Several lines part the line: the first goes on before, the rest after.
  ['<p>a^b</p>', '<p>x</p><p>y</p>', '<p>ax</p><p>y^b</p>'],
  ['<h1>a^b</h1>', '<p>x</p><p>y</p>', '<h1>ax</h1><p>y^b</p>'],
  ['<h1>^b</h1>', '<p>x</p><p>y</p>', '<p>x</p><h1>y^b</h1>'],
  [
    '<p>a<strong>b^c</strong></p>',
    '<p>x</p><p>y</p>',
    '<p>a<strong>b</strong>x</p><p>y^<strong>c</strong></p>',
  ],
  // Other blocks stay what they are.
  ['<p>a^b</p>', '<h2>x</h2><p>y</p>', '<p>a</p><h2>x</h2><p>y^b</p>'],
  ['<p>a^b</p>', '<ul><li>x</li><li>y</li></ul>', '<p>a</p><ul><li>x</li><li>y</li></ul><p>^b</p>'],
  ['<p>a^</p>', '<hr>', '<p>a</p><hr><p>^<br></p>'],
  ['<p>^<br></p><p>b</p>', '<h2>x</h2>', '<h2>x^</h2><p>b</p>'],
  [
    '<p>a^b</p>',
    '<p>$$x$$</p>',
    '<p>a</p><div data-lx-equation="block" contenteditable="false" data-lx-equation-number="" data-lx-tex="x"><math xmlns="http://www.w3.org/1998/Math/MathML" display="block" class="tml-display" style="display:block math;"><semantics><mi>x</mi><annotation encoding="application/x-tex">x</annotation></semantics></math></div><p>^b</p>',
  ],
  // Everything that comes into a list is a row of it.
  ['<ul><li>a^b</li></ul>', '<p>x</p><p>y</p>', '<ul><li>ax</li><li>y^b</li></ul>'],
  [
    '<ul><li>a^<ul><li>b</li></ul></li></ul>',
    '<ol><li>x</li><li>y</li></ol>',
    '<ul><li>ax</li><li>y^<ul><li>b</li></ul></li></ul>',
  ],
  [
    '<ul><li>a</li><li>^<br></li></ul>',
    '<p>x</p><table><tbody><tr><td>y</td></tr></tbody></table>',
    '<ul><li>a</li></ul><p>x</p><table><tbody><tr><td>y</td></tr></tbody></table><p>^<br></p>',
  ],
  // An empty last entry ends its list for what is none. One in the middle doesn't.
  [
    '<ul><li>a</li><li>^<br></li></ul><p>b</p>',
    '<h2>x</h2><p>y</p>',
    '<ul><li>a</li></ul><h2>x</h2><p>y^</p><p>b</p>',
  ],
  [
    '<ul><li>a<ul><li>b</li><li>^<br></li></ul></li></ul>',
    '<h2>x</h2><p>y</p>',
    '<ul><li>a<ul><li>b</li></ul></li></ul><h2>x</h2><p>y^</p>',
  ],
  [
    '<ul><li>a</li><ul><li>^<br></li></ul></ul>',
    '<h2>x</h2><p>y</p>',
    '<ul><li>a</li></ul><h2>x</h2><p>y^</p>',
  ],
  [
    '<ul><li>a</li><li>^<br></li><li>b</li></ul>',
    '<p>x</p><h2>y</h2>',
    '<ul><li>a</li><li>x</li><li>y^</li><li>b</li></ul>',
  ],
  [
    '<ul><li><img alt="" src="a.png"></li><li>^<br></li></ul>',
    '<h2>x</h2><p>y</p>',
    '<ul><li><img alt="" src="a.png"></li></ul><h2>x</h2><p>y^</p>',
  ],
  // An empty list gives way to what is no list.
  ['<ul><li>^<br></li></ul>', '<p>x</p><p>y</p>', '<ul><li>x</li><li>y^</li></ul>'],
  ['<ul><li>^<br></li></ul>', '<h2>x</h2><p>y</p>', '<h2>x</h2><p>y^</p>'],
  // A cell stays one cell.
  [
    '<table><tbody><tr><td>a^b</td></tr></tbody></table>',
    '<p>x</p><p>y</p>',
    '<table><tbody><tr><td>ax<br>y^b</td></tr></tbody></table>',
  ],
  [
    '<table><tbody><tr><td><b>a^b</b></td></tr></tbody></table>',
    '<ul><li>x</li></ul><p>y</p>',
    '<table><tbody><tr><td><b>a</b><ul><li>x</li></ul><p>y^</p><b>b</b></td></tr></tbody></table>',
  ],
  // Cells fill empty ones, or those that were chosen; words that are there stay.
  [
    '<table><tbody><tr><td>a</td><td>^b</td><td>c^</td></tr></tbody></table>',
    '<table><tr><td>x</td><td>y</td></tr><tr><td>z</td><td></td></tr></table>',
    '<table><tbody><tr><td>a</td><td>x</td><td>y</td></tr><tr><td><br></td><td>z</td><td>^<br></td></tr></tbody></table>',
  ],
  [
    '<table><tbody><tr><td>^<br></td><td>b</td></tr></tbody></table>',
    '<table><tr><td>x</td></tr><tr><td>y</td></tr><tr><td>z</td></tr></table>',
    '<table><tbody><tr><td>x</td><td>b</td></tr><tr><td>y</td><td><br></td></tr><tr><td>z^</td><td><br></td></tr></tbody></table>',
  ],
  [
    '<table><tbody><tr><td>^<br></td><td>b</td></tr></tbody></table>',
    '<table><tr><td>x</td><td>y</td></tr></table>',
    '<table><tbody><tr><td><table><tbody><tr><td>x</td><td>y</td></tr></tbody></table><p>^<br></p></td><td>b</td></tr></tbody></table>',
  ],
  [
    '<table><tbody><tr><td>^<br></td><td><input></td></tr></tbody></table>',
    '<table><tr><td>x</td><td>y</td></tr></table>',
    '<table><tbody><tr><td><table><tbody><tr><td>x</td><td>y</td></tr></tbody></table><p>^<br></p></td><td><input></td></tr></tbody></table>',
  ],
  [
    '<table><tbody><tr><td>^<br></td><td data-lx-grid-formula="=A2"><br></td></tr></tbody></table>',
    '<table><tr><td>x</td><td>y</td></tr></table>',
    '<table><tbody><tr><td><table><tbody><tr><td>x</td><td>y</td></tr></tbody></table><p>^<br></p></td><td data-lx-grid-formula="=A2"><br></td></tr></tbody></table>',
  ],
  [
    '<table><tbody><tr><td>^<br></td></tr></tbody></table>',
    '<table><caption>t</caption><tr><td>x</td></tr></table>',
    '<table><tbody><tr><td><table><caption>t</caption><tbody><tr><td>x</td></tr></tbody></table><p>^<br></p></td></tr></tbody></table>',
  ],
  // Over several blocks the selection goes first.
  ['<p>a^b</p><p>c^d</p>', '<p>x</p><p>y</p>', '<p>ax</p><p>y^d</p>'],
])('into %s: %s', (page, html, shown) => {
  const opened = openPage(page);
  // True means that the editor took the event itself. Were it false, the insertion would be left
  // to the browser.
  expect(paste({ html })).toBe(true);
  expect(opened.shown()).toBe(shown);
  expect(undoManager.undoStack).toHaveLength(1);
});

test('what a document gives to the clipboard comes back with its look, and without ids', () => {
  const page = openPage(
    '<p data-lumivex-ele-id="a" id="x" class="y">one <b data-lumivex-ele-id="b">bo^ld</b></p><p data-lx-style="title" style="font-size: 20px">t^wo</p><p>three</p>',
  );
  const clipboard = copied('cut');
  // Half of a bold word and the first letter of the next paragraph are taken. In plain text a
  // blank line stands between two blocks, hence the two breaks.
  expect(clipboard.text).toBe('ld\n\nt');
  expect(withoutCaret(page.shown())).toBe('<p id="x" class="y">one <b>bo</b>wo</p><p>three</p>');
  // Offset 5 is behind the last letter of "three". The first piece joins that line and keeps its
  // bold, while the second stays a paragraph with its own style.
  getSelection()!.collapse(page.tab.lastElementChild!.firstChild, 5);
  paste(clipboard);
  expect(withoutCaret(page.shown())).toBe(
    '<p id="x" class="y">one <b>bo</b>wo</p><p>three<b>ld</b></p><p data-lx-style="title" style="font-size: 20px">t</p>',
  );
  // One step for the cut and one for the paste.
  expect(undoManager.undoStack).toHaveLength(2);
});

// A cut over two blocks joins what is left of them, and the paste has to part it again with the
// right kinds. In the first case "Harbour" and " second" become one line, while " plan" and
// "first" are on the clipboard. Afterwards "Harbour plan" must be a heading and "first second" a
// paragraph again, although neither half on the clipboard was a whole block.
test.each([
  '<h2>Harbour^ plan</h2><p>first^ second</p>',
  '<h2>Harbour^ plan</h2><p>first</p><h2>Next^ one</h2>',
  '<h2>^Harbour plan</h2><p>first^ second</p>',
  '<blockquote>Harbour^ plan</blockquote><p>first^ second</p>',
  '<p>first^ second</p><h2>Harbour^ plan</h2>',
  '<p>first^ second</p><p>third</p><blockquote>Harbour^ plan</blockquote>',
  '<h2>Harbour^ plan</h2><ol><li>one</li><li>t^wo</li><li>three</li></ol>',
  '<ul><li>o^ne</li><li>two</li><li>th^ree</li></ul>',
  '<p>one <strong>t^w^o</strong></p>',
])('what is cut and pasted back at once stands there as before: %s', (start) => {
  const page = openPage(start);
  const before = page.tab.textContent;
  const shown = withoutCaret(page.shown());
  paste(copied('cut'));
  expect(page.tab.textContent).toBe(before);
  expect(withoutCaret(page.shown())).toBe(shown);
});

// The selection ends within the heading, before " plan". Since the words that the paste finds
// behind the caret, " four", don't belong to that heading, "Harbour" becomes a heading by itself
// and " four" goes on as a paragraph. Compare the round trip above, where the rest of the line did
// belong to it.
test.each(['cut', 'copy'] as const)('words behind the caret are no part of half a heading: %s', (way) => {
  const page = openPage('<p>one^ two</p><h2>Harbour^ plan</h2><p>three four</p>');
  const clipboard = copied(way);
  getSelection()!.collapse(page.tab.lastElementChild!.firstChild, 5);
  paste(clipboard);
  expect(page.shown()).toContain('<p>three two</p><h2>Harbour</h2><p>^ four</p>');
});

test('sites with thousands of labels, buttons and empty elements are pasted at once', () => {
  const label = (words: string) => `<span style="display: inline-block">${words}</span>`;
  // Five kinds of part, 8000 of each in a row, make 40,000 elements in one paragraph. Empty labels
  // and elements are among them, since clearing them away one by one is work too.
  const parts = [label(''), `${label('ab')} `, '<button>Share</button>', label('cd'), '<i></i>'];
  openPage('<p>^<br></p>');
  const start = performance.now();
  paste({ html: `<p>${parts.map((part) => part.repeat(8000)).join('')}</p>` });
  // The limit is loose enough for a slow machine, but not for work that grows with the square of
  // the number of elements.
  expect(performance.now() - start).toBeLessThan(15_000);
});

test('a touch of grey behind words takes neither their colour nor itself away', () => {
  const page = openPage('<p>^<br></p>');
  // Both backgrounds are mostly transparent, with an alpha of 0.15 and 0.05. They have to be kept
  // as they are, and the red of the code must survive beside its background.
  const code = '<code style="color: rgb(235, 87, 87); background-color: rgba(135, 131, 120, 0.15);">x</code>';
  const plain = '<span style="background-color: rgba(27, 31, 35, 0.05);">y</span>';
  paste({ html: `<p>${code} ${plain}</p>` });
  expect(withoutCaret(page.shown())).toBe(`<p>${code} ${plain}</p>`);
});

test.each(['cut', 'copy'] as const)('a table that is taken by its grip: %s', (way) => {
  const table = '<table><tbody><tr><td>a</td></tr></tbody></table>';
  const page = openPage(`<p>one^</p>${table}<p>two</p>`);
  // Text editing ends and the ranges go before the table is selected as an element, so that copied
  // finds no text selection to take instead.
  stopTextEditing();
  getSelection()!.removeAllRanges();
  selectElementForEdit(page.tab.querySelector('table')!);
  const clipboard = copied(way);
  expect(clipboard.text?.trim()).toBe('a');
  startTextEditing(page.tab);
  const last = page.tab.lastElementChild!;
  // Counting the child nodes gives the offset behind the last one, which is the end of the line
  // whatever it holds.
  getSelection()!.collapse(last, last.childNodes.length);
  paste(clipboard);
  // A cut leaves no table at the old place, a copy does. Pasted at the end of the page, the table
  // gets an empty paragraph below it, so that there is a line to write on in.
  expect(withoutCaret(page.shown())).toBe(
    `<p>one</p>${way === 'cut' ? '' : table}<p>two</p>${table}<p><br></p>`,
  );
});

const LINES = Array.from({ length: 30 }, (_, at) => `<p>${at}</p>`).join('');

// The three cases are a paragraph, a rule and nothing at all below the table. The last two offer
// no text line after it that could receive the caret.
test.each(['<p>two</p>', '<hr>', ''])(
  'a table that is cut by its grip comes back in its place with the next key: before %s',
  (below) => {
    const start = `<p>one</p><table><tbody><tr><td>a</td></tr></tbody></table>${below}`;
    const page = openPage(start);
    stopTextEditing();
    getSelection()!.removeAllRanges();
    selectElementForEdit(page.tab.querySelector('table')!);
    const clipboard = copied('cut');
    expect(page.tab.querySelector('table')).toBe(null);
    // No caret is placed by hand here. The cut itself must have left the page in a state in which
    // the next paste lands where the table stood.
    paste(clipboard);
    const kinds = Array.from(page.tab.children, (el) => el.localName).join(' ');
    // Only the beginning is fixed: the table is second again. What follows may differ, for example
    // by an added empty line.
    expect(kinds).toMatch(/^p table\b/);
    expect(page.tab.textContent).toBe(below.includes('two') ? 'oneatwo' : 'onea');
  },
);

// The change is a function because it may run only after the page has been opened. The cases cover
// a caret in an empty line, selections over two blocks, and one word that is the whole of its
// line.
test.each<[string, () => unknown]>([
  ['<h1>Notes</h1><p>^<br></p><p>end</p>', () => paste({ html: LINES })],
  ['<h1>No^tes</h1><p>on^e</p><p>end</p>', () => paste({ text: 'one\ntwo' })],
  ['<p>one</p><p>^two^</p>', () => copied('cut')],
  ['<p>one</p><p>t^wo</p><p>th^ree</p>', () => copied('cut')],
])('whoever takes back a paste or a cut finds selected again what was: %s', (start, change) => {
  let ids = 0;
  // Numbers the opening tags in their order, so "<h1>…</h1><p>" gets the ids 0 and 1. Closing tags
  // begin with "</" and don't match. The page is shown without these ids, which is why it can be
  // compared with the start as it was written.
  const page = openPage(start.replace(/<\w+/g, (tag) => `${tag} data-lumivex-ele-id="${ids++}"`));
  change();
  performUndo();
  // The marks stay in this comparison, so it covers both ends of the selection as well as the
  // markup.
  expect(page.shown()).toBe(start);
});

// The selection runs from the start of one line to the start of a later one. It therefore takes
// the earlier line with its end, but nothing of the line in which it stops. With "^one" and
// "^two", the line "one" moves as a whole: no empty paragraph stays in its place, and none comes
// with it to the new one.
test.each([
  ['<p>^one</p><p>^two</p><p>three</p>', '<p>two</p><p>one</p><p>three</p>'],
  ['<h2>^one</h2><p>One</p><h2>^two</h2><p>Two</p>', '<h2>two</h2><h2>one</h2><p>One</p><p>Two</p>'],
  ['<ul><li>^one</li></ul><p>^two</p><p>three</p>', '<p>two</p><ul><li>one</li></ul><p>three</p>'],
])('whole lines that are moved leave no empty one, and bring none along: %s', (start, end) => {
  const page = openPage(start);
  const clipboard = copied('cut');
  expect(clipboard.html).not.toContain('two');
  getSelection()!.collapse(page.tab.lastElementChild!.firstChild, 0);
  paste(clipboard);
  expect(withoutCaret(page.shown())).toBe(end);
  // The first undo takes back the paste, the second the cut.
  performUndo();
  performUndo();
  expect(withoutCaret(page.shown())).toBe(withoutCaret(start));
});

const IN_GERMAN = '<p data-lx-pair="p" data-lx-pair-lang="de">c</p>';

// When a paste parts a line, its marks must not end up on both halves. A task keeps its mark and
// its tick on "ax", and the new row with "b" is an open one without the task's id. A line that is
// paired with a translation loses the pairing altogether, since neither half still says what the
// German line says. That line itself isn't touched.
test.each([
  [
    '<ul data-lx-list="check"><li data-lx-checked="" data-lx-task="t">a^b</li></ul>',
    { html: '<p>x</p>', own: 'lines' },
    '<ul data-lx-list="check"><li data-lx-checked="" data-lx-task="t">ax</li><li>^b</li></ul>',
  ],
  [
    `<p data-lx-pair="p" data-lx-pair-lang="en">a^b</p>${IN_GERMAN}`,
    { html: '<ul><li>x</li></ul><hr>' },
    `<p>a</p><ul><li>x</li></ul><hr><p>^b</p>${IN_GERMAN}`,
  ],
  [
    `<p data-lx-pair="p" data-lx-pair-lang="en">a^b</p>${IN_GERMAN}`,
    { html: '<p>x</p><p>y</p>' },
    `<p>ax</p><p>y^b</p>${IN_GERMAN}`,
  ],
  [
    `<ul><li data-lx-pair="p" data-lx-pair-lang="en">a^b<ul><li>d</li></ul></li></ul>${IN_GERMAN}`,
    { html: '<p>x</p><p>y</p>' },
    `<ul><li>ax</li><li>y^b<ul><li>d</li></ul></li></ul>${IN_GERMAN}`,
  ],
])(
  'a line that pasted ones part is no second task, and half a text no translation: %s',
  (start, content, end) => {
    const page = openPage(start);
    paste(content);
    expect(page.shown()).toBe(end);
  },
);

test('a word with accents of its own that is pasted over two lines joins them without a look of their own', () => {
  const page = openPage('<h2>on^e</h2><p>tw^o</p>');
  // An e followed by a combining accent is put together into the single character é, so the editor
  // inserts it instead of leaving it to the browser. The selection from "on" to "o" goes first.
  // Since the "o" comes from a paragraph, it could bring that look along in a span, which must not
  // happen.
  paste({ text: 'e\u0301' });
  expect(page.shown()).toBe('<h2>on\u00e9^o</h2>');
});

test('a line that is copied with its end brings no empty list along from the next page', () => {
  // The overlay stands inside the list, before the first row, and the selection ends at the start
  // of that row. The range thus reaches into the list without containing a word of it, and an
  // empty list must not be copied for that.
  openPage('<p>^one</p><ul><div data-veskarune-overlay="doc-page-gap"></div><li>^two</li><li>three</li></ul>');
  expect(copied('copy').html).toMatch(/^<p[^>]*>one<\/p>$/);
});

test('a line that somebody was writing in as it was cut, and that has come back, is taken from there by the paste', () => {
  const page = openPage('<p data-lumivex-ele-id="a">^one</p><p>^two</p><p>end</p>');
  const clipboard = copied('cut');
  // Stands in for the line coming back with newer words: a paragraph with the id of the one that
  // was cut, put at the top of the page.
  const back = document.createElement('p');
  back.setAttribute('data-lumivex-ele-id', 'a');
  back.textContent = 'one more';
  page.tab.prepend(back);
  // The first paste moves the line that came back, with its newer words, because the cut was meant
  // to take it away. The second paste finds nothing left to move and inserts "one" as it was cut.
  const shown = ['<p>two</p><p>one more</p><p>end</p>', '<p>two</p><p>one more</p><p>one</p><p>end</p>'];
  for (const after of shown) {
    getSelection()!.collapse(page.tab.lastElementChild!.firstChild, 0);
    paste(clipboard);
    expect(withoutCaret(page.shown())).toBe(after);
  }
  // The two steps taken back are the pastes. The cut stays, so the returned line is at the top
  // again.
  performUndo();
  performUndo();
  expect(withoutCaret(page.shown())).toBe('<p>one more</p><p>two</p><p>end</p>');
  // Whoever takes the cut back and then pastes wants both.
  const other = openPage('<p data-lumivex-ele-id="a">^one</p><p>^two</p><p>end</p>');
  const again = copied('cut');
  // Here the line is back through an undo, not through somebody's writing. The paste must leave it
  // there and add a second one.
  performUndo();
  getSelection()!.collapse(other.tab.lastElementChild!.firstChild, 0);
  paste(again);
  expect(withoutCaret(other.shown())).toBe('<p>one</p><p>two</p><p>one</p><p>end</p>');
});

test('what is cut and pasted is still what links, references and comments lead to; a copy is not', () => {
  const figure =
    '<h2 data-lumivex-ele-id="goal">^Goal</h2><figure id="map">Map</figure><p data-lumivex-ele-id="said">Said</p><p>^end</p>';
  // Three ways to point at an element: a link that names the editor's id, a reference that names
  // the element's own id, and below, a comment on the paragraph.
  const links = '<p><a href="#goal">1</a><span data-lx-field="number-of" data-lx-ref="map">2</span></p>';
  const page = openPage(`${figure}${links}`);
  highlightCommented(['said']);
  // The set of commented elements outlives the test, so it is emptied even when an expectation
  // fails.
  onTestFinished(() => highlightCommented([]));
  const clipboard = copied('cut');
  const places = () =>
    ['[data-lumivex-ele-id="goal"]', '#map', '[data-lumivex-ele-id="said"]'].map(
      (place) => page.tab.querySelectorAll(place).length,
    );
  expect(places()).toEqual([0, 0, 0]);
  // The first paste brings the ids back with the elements. The second is a copy and must not
  // repeat them, so the count stays at one for each place.
  for (const _ of [1, 2]) {
    getSelection()!.collapse(page.tab.lastElementChild, 0);
    paste(clipboard);
    expect(places()).toEqual([1, 1, 1]);
  }
});

test.each([
  '<p>end</p>',
  '<ul><li>end</li></ul>',
  '<ul><li>end</li><li><br></li></ul>',
  '<table><tbody><tr><td>end</td></tr></tbody></table>',
])('a comment goes along with the line that is cut and pasted into %s', (place) => {
  const page = openPage(`<p data-lumivex-ele-id="said">^Said</p><p>^b</p>${place}`);
  highlightCommented(['said']);
  onTestFinished(() => highlightCommented([]));
  const clipboard = copied('cut');
  // Finds the last line, whatever kind of block it is. Except for the empty row it holds a single
  // text node, so offset 1 is behind its words. The empty row takes offset 0.
  const line = [...page.tab.querySelectorAll('p, li, td')].at(-1)!;
  getSelection()!.collapse(line, line.textContent ? 1 : 0);
  paste(clipboard);
  const said = page.tab.querySelectorAll('[data-lumivex-ele-id="said"]');
  // The id must sit on exactly one element that holds the moved words and nothing else. An id on
  // the whole line would bring "end" under the comment too.
  expect(Array.from(said, ({ textContent }) => textContent)).toEqual(['Said']);
  expect(page.tab.textContent).toBe('bendSaid');
});

test('a comment goes along with all words of a line, which stays behind empty', () => {
  // The selection ends behind the last word but within the same paragraph, so the words are taken
  // and the paragraph is not. This differs from the tests above, where the end of the line is part
  // of the cut.
  const page = openPage('<p data-lumivex-ele-id="said">^Said <b>it</b>^</p><p>end</p>');
  highlightCommented(['said']);
  onTestFinished(() => highlightCommented([]));
  const clipboard = copied('cut');
  getSelection()!.collapse(page.tab.lastElementChild!.firstChild, 3);
  paste(clipboard);
  const said = page.tab.querySelectorAll('[data-lumivex-ele-id="said"]');
  expect(Array.from(said, ({ textContent }) => textContent)).toEqual(['Said it']);
  // Two children prove that the words joined the line "end" and that the emptied paragraph is
  // still there.
  expect(page.tab.children).toHaveLength(2);
  performUndo();
  performUndo();
  // After both steps are taken back, the paragraph itself must carry the id again, not an element
  // around the words.
  expect(page.tab.querySelector('p[data-lumivex-ele-id="said"]')?.textContent).toBe('Said it');
});

test('a commented row that is cut with those below it is pasted as lines and a list, not as a list within a line', () => {
  const page = openPage('<ul><li data-lumivex-ele-id="said">^Said<ul><li>it^</li></ul></li></ul><p>end</p>');
  highlightCommented(['said']);
  onTestFinished(() => highlightCommented([]));
  const clipboard = copied('cut');
  getSelection()!.collapse(page.tab.lastElementChild!.firstChild, 3);
  paste(clipboard);
  // The parser wouldn't put a list into a paragraph, but moving nodes about can. Such a page would
  // change its shape when it is read from its file again, so the row's words join the line and the
  // nested rows become a list below it.
  expect(page.tab.querySelector('p ul')).toBeNull();
  expect(page.tab.lastElementChild!.textContent).toBe('it');
});

test('whoever cuts all words of a commented box of one line writes on in it, and the file hears of it', () => {
  const { posted } = openPage('');
  document.body.innerHTML =
    '<section data-lumivex-slide><h1 data-lumivex-box data-lumivex-ele-id="said">Said</h1><p data-lumivex-ele-id="end">end</p></section>';
  const box = document.querySelector('h1')!;
  startTextEditing(box);
  highlightCommented(['said']);
  onTestFinished(() => highlightCommented([]));
  // Takes the whole content of the box but not the box. The cut must leave the element in place,
  // since the editing session is bound to it.
  getSelection()!.selectAllChildren(box);
  const clipboard = copied('cut');
  expect(clipboard.text).toBe('Said');
  expect(document.querySelector('h1')).toBe(box);
  document.execCommand('insertText', false, 'New');
  // An imported binding is live, so this reads the element that is being edited now, not the one
  // at the time of the import.
  expect([editingElement, box.textContent]).toEqual([box, 'New']);
  stopTextEditing();
  // What was written is posted when editing stops. The latest operation counts, because earlier
  // steps may have posted some of their own.
  const written = posted.findLast(({ channel }) => channel === 'operation')!.payload;
  expect(written).toMatchObject({ elementId: 'said', newInnerHTML: 'New' });
  const other = document.querySelector('p')!;
  startTextEditing(other);
  paste(clipboard);
  expect(other.textContent).toContain('Said');
  // The box wrote on under the id and the cut words came back with it, yet it may stand in the
  // document once only.
  expect(document.querySelectorAll('[data-lumivex-ele-id="said"]')).toHaveLength(1);
});

test('whoever copies all of the text does not copy what stands on each page', () => {
  const margins = [
    '<header data-lx-doc-header=""><p>H</p></header>',
    '<footer data-lx-doc-footer=""><p>F</p></footer>',
  ];
  const page = openPage(`${margins[0]}<p>one</p><p>two</p>${margins[1]}`);
  // Selecting the children of the whole tab puts the header and footer into the range as well,
  // although they belong to the page and not to the text.
  getSelection()!.selectAllChildren(page.tab);
  const { html } = copied('copy');
  expect(html!.replace(/ data-lumivex-ele-id="[^"]*"/g, '')).toBe('<p>one</p><p>two</p>');
});

test('a form that is copied along keeps its fields, which are fields again', () => {
  // The parameter is what gets added to the id of the question. The same function thereby writes
  // both the form as it was and the one expected of the copy, such as "lunch" with some ending.
  const form = (id: string) =>
    `<form data-lx-form-alias="trip"><div class="veska-rune-form-group" data-lx-field-id="lunch"><p id="lunch${id}">Lunch?</p><div class="veska-rune-form-input" role="radiogroup" aria-labelledby="lunch${id}"><label><input type="radio" name="lunch" value="Yes"> <span>Yes</span></label></div></div><div data-veskarune-reactive-status="1" role="status" hidden="">Sent.</div></form>`;
  const page = openPage(`<p>^one</p>${form('')}<p>two^</p><p>three</p>`);
  const clipboard = copied('copy');
  getSelection()!.collapse(page.tab.lastElementChild!.firstChild, 5);
  paste(clipboard);
  const [own, pasted] = page.tab.querySelectorAll('form');
  // The new id isn't known beforehand, so it is read from the copy. Cutting off "lunch" leaves the
  // ending, from which the expected form is built. That also checks that aria-labelledby follows
  // the new id, while the name and the field id stay the same.
  const id = pasted!.querySelector('p')!.id;
  expect(id).not.toBe('lunch');
  expect([own, pasted].map((one) => one!.outerHTML.replace(/ data-lumivex-ele-id="[^"]*"/g, ''))).toEqual([
    form(''),
    form(id.slice('lunch'.length)),
  ]);
});

// A style sheet is kept if its selectors stay within the object by its class. The others fail for
// one reason each: a selector for the body, a class that merely begins alike, a sibling that may
// lie outside the object, an address elsewhere, and a position fixed to the window.
test.each([
  ['.look p { color: red; } @media print { .look :is(p, b) > i { margin: 0px; } }', true],
  ['.look p, body { color: red; }', false],
  ['.looks p { color: red; }', false],
  ['.look:not(.wide) ~ p { color: red; }', false],
  ['.look p { background: url(//elsewhere.example/x); }', false],
  ['.look { position: fixed; inset: 0px; }', false],
])('an object that is copied keeps a look that speaks of it alone: %s', (css, isKept) => {
  const object = (style: string) =>
    `<section data-lx-object="" class="look">${style}<div><p class="day">Monday</p></div></section>`;
  const page = openPage(`<p>^one</p>${object(`<style>${css}</style>`)}<p>two^</p><p>three</p>`);
  const clipboard = copied('copy');
  getSelection()!.collapse(page.tab.lastElementChild!.firstChild, 5);
  paste(clipboard);
  const pasted = page.tab.querySelectorAll('section')[1]!;
  // Without a style element the optional chain gives undefined, not null, hence the expected
  // value.
  expect(pasted.querySelector('style')?.textContent).toBe(isKept ? css : undefined);
  // Classes are of use as long as the style that speaks of them is there. When it is dropped, at
  // least one of the two classes has to be missing too.
  expect(pasted.matches('.look') && pasted.querySelector('div > .day') !== null).toBe(isKept);
});

const CHARTED =
  '<table data-lumivex-ele-id="t"><tbody><tr><th>a</th><th>b</th></tr><tr><td>x</td><td>2</td></tr></tbody></table>';
/**
 * A chart names its table by id in front of the "!", and the cells for its values and labels
 * behind it.
 */
const chartOf = (id: string) =>
  `<figure data-lx-viz="bar" data-lx-source="#${id}!B2:B2" data-lx-labels="#${id}!A2:A2"><figcaption>c</figcaption></figure>`;
/**
 * A table without an id of its own has an empty string there, so the editor's id is taken instead.
 */
const tableIds = (tab: Element) =>
  Array.from(tab.querySelectorAll('table'), (table) => table.id || table.getAttribute('data-lumivex-ele-id'));
/**
 * Reads the table's id out of both references of a chart: "#t!B2:B2" gives "t". A chart that had
 * lost a reference would throw here and fail the test.
 */
const charted = (tab: Element) =>
  Array.from(tab.querySelectorAll('figure'), (chart) =>
    ['source', 'labels'].map((name) => /#(.*)!/.exec(chart.getAttribute(`data-lx-${name}`)!)![1]),
  );

// Once the table is known by the editor's id alone, once it also has an id of its own. The copy
// needs a new one in both cases.
test.each([CHARTED, CHARTED.replace('<table', '<table id="t"')])(
  'a chart that is copied with its table shows the copy: %s',
  (table) => {
    const page = openPage(`<p>^a</p>${table}${chartOf('t')}<p>b^</p><p>c</p>`);
    const clipboard = copied('copy');
    getSelection()!.collapse(page.tab.lastElementChild!, 1);
    paste(clipboard);
    const [first, second] = tableIds(page.tab);
    expect(first).toBe('t');
    // Accepts any name that isn't empty and isn't exactly "t", since the new id isn't known
    // beforehand.
    expect(second).toMatch(/^(?!t$)./);
    // The first chart still reads the first table. The copied one must have both its references
    // moved to the copied table, as otherwise a change there wouldn't show in it.
    expect(charted(page.tab)).toEqual([
      ['t', 't'],
      [second, second],
    ]);
  },
);

// The chart stays behind and isn't part of the cut. It finds its table again only if the paste
// gives back the same id.
test('a table that is taken elsewhere keeps its chart', () => {
  const page = openPage(`<p>^a</p>${CHARTED}<p>b^</p>${chartOf('t')}<p>c</p>`);
  const clipboard = copied('cut');
  getSelection()!.collapse(page.tab.lastElementChild!, 1);
  paste(clipboard);
  expect(tableIds(page.tab)).toEqual(['t']);
});

test('a part of a bold word is copied bold, two rows as a list', () => {
  const page = openPage(
    '<p class="editing-active">a <b>b^ol^d</b><i data-veskarune-overlay="x">no</i></p><ol><li>x</li><li>y</li></ol>',
  );
  // The selection lies within the bold word, so the bold element has to be added around "ol" from
  // outside the range. The paragraph isn't needed for it, nor is its class.
  expect(copied('copy').html).toBe('<b>ol</b>');
  const [first, second] = page.tab.querySelectorAll('li');
  // Runs from the start of the first row to the end of the second, whose text is one letter long.
  getSelection()!.setBaseAndExtent(first!.firstChild!, 0, second!.firstChild!, 1);
  expect(copied('copy').html).toBe('<ol><li>x</li><li>y</li></ol>');
});

test.each([
  ['<p>^one two^</p>', 'one two'],
  ['<p>one ^two^</p>', 'two'],
])('what is copied of %s while its words are found in the page has none of their colour', (text, html) => {
  const page = openPage(text);
  page.hear('find:highlight', { query: 'two' });
  // An empty query ends the search, so that its marks don't reach the next test.
  onTestFinished(() => page.hear('find:highlight', { query: '' }));
  expect(copied('copy').html).toBe(html);
});

test('rows that are cut down to the first one below the last of them take its words along', () => {
  // The selection stops at the start of the nested row "three". Its parent row is begun but not
  // ended by the range, yet "two" lies wholly inside it and must be cut. "three" is what stays.
  const page = openPage('<ul><li>^one</li><li>two<ul><li>^three</li></ul></li></ul>');
  const { html } = copied('cut');
  expect(html).toContain('two');
  expect(page.tab.textContent).toBe('three');
});

test('copied code is code, without what the editor says of it', () => {
  openPage('<p>^a</p><pre><code>b^</code></pre>');
  // The comparison is exact, so an attribute that the editor had set on the block or the code
  // would fail it.
  expect(copied('copy').html).toBe('<p>a</p><pre><code>b</code></pre>');
});

test("a picture that can't be uploaded is kept in the page itself, and its failure is told", async () => {
  const page = openPage('<p>a^b</p>');
  const drawing = new File([Uint8Array.of(137, 80, 78, 71)], 'a.b.PNG', { type: 'image/png' });
  // Office programs add a picture of what was copied as words.
  paste({ html: '<b>x</b>' }, [drawing]);
  expect(page.shown()).toBe('<p>a<b>x^</b>b</p>');
  // File managers add the file's name.
  paste({ text: 'a.b.PNG' }, [drawing]);
  const picture = page.tab.querySelector('img')!;
  // While the upload runs, the picture is shown at half strength and counts as the editor's own.
  // Markup that is cleaned for writing doesn't contain it yet, so a half-finished picture can't
  // get into the file.
  expect([picture.style.opacity, stripTransientEditorChrome(page.tab.innerHTML).includes('<img')]).toEqual([
    '0.5',
    false,
  ]);
  await expect
    .poll(() => page.shown())
    .toContain('<img src="data:image/png;base64,iVBORw==" alt="pasted image">^');
  expect(page.posted.find(({ channel }) => channel === 'page-client-error')?.payload.op).toBe(
    '[paste-image-upload]',
  );
  // One step for the words and one for the picture. The change from the placeholder to the kept
  // picture adds none, so a single undo takes the picture away altogether.
  expect(undoManager.undoStack).toHaveLength(2);
  performUndo();
  expect(withoutCaret(page.shown())).toBe('<p>a<b>x</b>b</p>');
});

test('a pasted picture arrives also when its paragraph is drawn anew in the meantime', async () => {
  const page = openPage('<p>a^b</p>');
  document.execCommand('insertText', false, 'x');
  paste({}, [new File([Uint8Array.of(137, 80, 78, 71)], 'a.png', { type: 'image/png' })]);
  // Undo and redo take the picture out and put it back before its upload has ended. The picture
  // now in the page may be another element than the one the upload began with, so the result has
  // to reach it there.
  performUndo();
  performRedo();
  await expect
    .poll(() => page.shown())
    .toContain('<img src="data:image/png;base64,iVBORw==" alt="pasted image">');
  // The picture must also have lost what marks it as unfinished, or it would be left out of what
  // is written.
  expect(stripTransientEditorChrome(page.tab.innerHTML)).toContain('<img');
});

test('on a free page nobody has to write for a picture to be pasted', async () => {
  openPage('');
  document.body.innerHTML = '<main><p>a</p><p>b</p></main>';
  // The body was filled by hand, so its elements get their ids here. The markup to compare with is
  // taken afterwards and includes them.
  assignIdsToDescendants(document.body);
  stopTextEditing();
  const main = document.querySelector('main')!;
  const before = main.innerHTML;
  document.body.focus();
  expect(paste({}, [new File(['x'], 'a.png', { type: 'image/png' })])).toBe(true);
  // The paste is accepted at once, but its step is recorded later, so the test waits for it before
  // it undoes anything.
  await expect.poll(() => undoManager.undoStack.length).toBe(1);
  expect(main.querySelectorAll('img[alt="pasted image"]')).toHaveLength(1);
  performUndo();
  expect(main.innerHTML).toBe(before);
});

describe('on a free page, where each block is written in by itself', () => {
  // Opens a free page, starts editing in the element with the id "open" and puts the caret behind
  // its first letter. The function that it returns reads the page anew at each call, without ids
  // and marks of the editor.
  const open = (html: string) => {
    openPage('');
    document.body.innerHTML = `<main>${html}</main>`;
    assignIdsToDescendants(document.body);
    const block = document.querySelector<HTMLElement>('#open')!;
    startTextEditing(block);
    getSelection()!.collapse(block.firstChild, 1);
    return () =>
      stripTransientEditorChrome(document.querySelector('main')!.innerHTML).replace(
        / data-lumivex-ele-id="[^"]*"/g,
        '',
      );
  };

  test('further paragraphs stand beside it', () => {
    const shown = open('<p id="open" class="lead">ab</p><p>c</p>');
    paste({ text: 'x\ny' });
    // The block is parted at the caret: "a" takes the first line, and the second goes before "b"
    // in a new paragraph. The id stays with the first, as it may not stand twice. The class isn't
    // carried over either.
    expect(shown()).toBe('<p id="open" class="lead">ax</p><p>yb</p><p>c</p>');
    // Blocks are edited one at a time here, so the session has to move to the new paragraph, with
    // the caret between "y" and "b".
    expect([editingElement?.textContent, getSelection()!.anchorOffset]).toEqual(['yb', 1]);
    expect(undoManager.undoStack).toHaveLength(1);
    performUndo();
    expect(shown()).toBe('<p id="open" class="lead">ab</p><p>c</p>');
  });

  test('a cell stays one element', () => {
    const shown = open('<table><tbody><tr><td id="open">ab</td></tr></tbody></table>');
    paste({ html: '<p>x <b>y</b></p><p>z</p>' });
    // A second cell would shift the row, so the two paragraphs become lines within the cell,
    // parted by a break. Bold words keep their look.
    expect(shown()).toBe('<table><tbody><tr><td id="open">ax <b>y</b><br>zb</td></tr></tbody></table>');
    performUndo();
    expect(shown()).toBe('<table><tbody><tr><td id="open">ab</td></tr></tbody></table>');
  });
});

describe('nothing pasted runs or reaches outside', () => {
  // A row holds what is pasted and what may remain of it. Addresses are judged by how a browser
  // reads them: it ignores the tab in "java\tscript:", and a CSS escape can spell url. A refused
  // link or picture keeps its element with "#blocked" in place of the address, whereas a refused
  // frame goes altogether. A frame that stays gets a fixed allow list and a sandbox, whatever it
  // asked for.
  test.each([
    ['<a href="java\tscript:alert(1)">x</a>', '<a href="#blocked">x</a>'],
    ['<p onclick="run()">x</p>', '<p>x</p>'],
    ['<img src="data:text/html,x">', '<img src="#blocked">'],
    ['<img src="data:image/png;base64,AA==">', '<img src="data:image/png;base64,AA==">'],
    ['<img src="a.png" srcset="https://a.example/b.png 2x" onerror="run()">', '<img src="a.png">'],
    ['<iframe srcdoc="<script>run()</script>"></iframe>', ''],
    ['<iframe src="/api/v1/preview/w/other.html"></iframe>', ''],
    [
      '<iframe src="https://sound.example/1" allow="autoplay"></iframe><iframe src="https://ads.example/1" allow="run-ad-auction"></iframe>',
      '<iframe src="https://sound.example/1" allow="fullscreen; picture-in-picture; encrypted-media" sandbox="allow-scripts allow-same-origin allow-popups allow-presentation"></iframe>',
    ],
    [
      '<object data="x.swf"></object><embed src="x.swf"><base href="//a.example"><meta http-equiv="refresh" content="0">',
      '',
    ],
    [
      '<svg><a><animate attributeName="href" to="javascript:run()"></animate><text>x</text></a></svg>',
      '<svg><a><text>x</text></a></svg>',
    ],
    ['<svg><image href="https://a.example/x.png"></image></svg>', '<svg><image></image></svg>'],
    ['<p style="color: red; background: url(https://a.example/x)">x</p>', '<p style="color: red;">x</p>'],
    ['<p style="background:\\75rl(https://a.example/x)">x</p>', '<p>x</p>'],
    ['<div style="position:fixed;inset:0;color:red">x</div>', '<div style="inset: 0px; color: red;">x</div>'],
    [
      '<table background="https://a.example/x"><tbody><tr><td>x</td></tr></tbody></table>',
      '<table><tbody><tr><td>x</td></tr></tbody></table>',
    ],
    ['<!--c--><style>p{}</style><title>t</title><p>x</p>', '<p>x</p>'],
  ])('%s', (html, cleaned) => {
    const holder = document.createElement('div');
    // The fragment is checked in an element outside the page, so the result is that of the
    // cleaning alone, before anything is fitted to a destination.
    holder.append(pastedFragment(html));
    expect(holder.innerHTML).toBe(cleaned);
  });
});

test('a film that was copied names its subtitles as it did, beside the page', () => {
  const film = '<video src="media/a.mp4"><track src="media/a.vtt"></video>';
  const before = location.href;
  // Relative addresses depend on where the page is, so the test takes on the address of a
  // previewed file. On the way out the film's addresses are made fit to travel, and on the way
  // back they have to become relative again.
  history.replaceState(null, '', '/api/v1/preview/w/Talks/index.html');
  const holder = document.createElement('div');
  holder.append(pastedFragment(travellingMarkup(film, location.href), true));
  // The address is put back before the check, so that a failure doesn't leave the later tests at
  // the wrong one.
  history.replaceState(null, '', before);
  expect(holder.innerHTML).toBe(film);
});

test('words in a formula that is copied along stay apart from what is beside them', () => {
  // Hard spaces in running text become plain ones, as in "a b". Within a formula they are what
  // keeps "if" apart from its neighbours, because plain spaces at the edges of such a text would
  // be lost in display.
  const formula = '<math><mtext>\u00A0if\u00A0</mtext><mi>y</mi></math>';
  const page = openPage('<p>^<br></p>');
  paste({
    html: `<p>a\u00A0b <span data-lx-equation="inline" data-lx-tex="\\text{ if }y">${formula}</span></p>`,
    own: 'lines',
  });
  expect(page.tab.textContent).toContain('a b \u00A0if\u00A0y');
});

test('a style stays when it differs from the destination', () => {
  const page = openPage('<p style="color: #123456">^x</p>');
  const look = getComputedStyle(page.tab.firstElementChild!);
  // Returns what is left of a style after comparison with the destination's look, or null when
  // nothing is left and the attribute is gone.
  const kept = (style: string) => {
    const el = document.createElement('span');
    el.setAttribute('style', style);
    keepAuthorStyle(el, look);
    return el.getAttribute('style');
  };
  // #123456 is rgb(18, 52, 86), so the colour says nothing new and goes. The size goes although it
  // differs: the destination decides on it.
  expect(kept('color: rgb(18, 52, 86); font-size: 30px')).toBe(null);
  expect(kept('color: red; font-weight: bold; background-color: white')).toBe('color: red; font-weight: bold;');
  // Values that amount to no look at all, such as a transparent background or normal weight, are
  // dropped too.
  expect(kept('background-color: transparent; font-weight: normal; text-align: left')).toBe(null);
});

test('plain text that comes into an empty title begins with the title', () => {
  const page = openPage('<h1>^<br></h1><p>a</p>');
  // The break at the end closes the second line and doesn't begin a third. The first line fills
  // the title, and the second becomes a paragraph instead of another title.
  paste({ text: 'x\ny\n' });
  expect(page.shown()).toBe('<h1>x</h1><p>y^</p><p>a</p>');
});

test('lines of plain text', () => {
  const written = (text: string) => linesAsParagraphs(document, text).map(({ innerHTML }) => innerHTML);
  // An empty line between two others is kept as a paragraph with a break, which gives it its
  // height. The break after "b" adds none.
  expect(written('a\r\n\r\nb\r\n')).toEqual(['a', '<br>', 'b']);
  expect(written('a')).toEqual(['a']);
  const page = openPage('<p>a^</p>');
  // A false result leaves the event to the browser. The page doesn't change here, as the
  // expectation below shows: it has "a" and the accented letter, but not "plain".
  expect(paste({ text: 'plain' }), 'one line is left to the browser').toBe(false);
  expect(paste({ text: 'e\u0301' })).toBe(true);
  expect(page.shown()).toBe('<p>a\u00e9^</p>');
});
