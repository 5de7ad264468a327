/*
 * Checks in a real browser what becomes of edits while somebody suggests, and of suggestions while
 * somebody else just writes. A test opens a page from markup in which ^ stands for the caret or
 * for the two ends of a selection, acts on it by keys, commands, pastes or an input method, and
 * compares a short form of the marks. Many then accept or refuse what is waiting, or undo it, and
 * compare the page again. Selection, undo stack and suggesting mode are shared by the whole page;
 * where typing is undone back to the start, the editing is ended first.
 */
import { afterEach, expect, test } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import type { SuggestionRow } from '#shared/documents/suggestion-marks.ts';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { deleteMultiElements } from '../../core/multi-selection/multi-copy.ts';
import { setMultiSelectedElements } from '../../core/multi-selection/multi-selection.ts';
import { copied, paste } from '../clipboard/test-clipboard.ts';
import { typeText } from '../keys/typed-text.ts';
import { startTextEditing, stopTextEditing } from '../session/text-session.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { openPage, type WrittenPage } from '../written-page.ts';
import { listSuggestions } from './suggestions.ts';

function run(command: CommandName, value?: object | string): void {
  // A string goes out as it is, since selectors and modes such as "upper" are no JSON. Anything
  // else is turned into JSON.
  if (value === undefined) applyToolbarAction({ command });
  else applyToolbarAction({ command, value: typeof value === 'string' ? value : JSON.stringify(value) });
}

function suggest(html: string, by = 'Ann'): WrittenPage {
  const page = openPage(html);
  // The mode is switched on after the page is open, so the starting markup is not itself a
  // suggestion.
  run('docSuggesting', { on: true, by });
  return page;
}

/** The page with short marks: "+words+" are new, "-words-" are to go. A mark of somebody else has their initial. */
function marks(page: WrittenPage): string {
  // A name that begins with A gets no letter, so Ann's new c reads {+c} and Ben's {+Bc}. A
  // non-breaking space is shown as an underscore, which lets a test tell it from a plain one.
  return page
    .shown()
    .replace(/<ins[^>]*by="(\w)[^>]*>/g, (_, name) => `{+${name === 'A' ? '' : name}`)
    .replace(/<del[^>]*by="(\w)[^>]*>/g, (_, name) => `{-${name === 'A' ? '' : name}`)
    .replace(/<\/(ins|del)>/g, '}')
    .replaceAll('&nbsp;', '_');
}

/**
 * The id and other details are left out, and "replaced" appears only where words were struck for
 * the new ones, so the expected lists stay short.
 */
const rows = (page: WrittenPage): Partial<SuggestionRow>[] =>
  listSuggestions(page.tab).map(({ kind, text, replaced }) =>
    replaced ? { kind, text, replaced } : { kind, text },
  );

/**
 * A field in the text that can't be edited inside: a single Backspace behind it has to strike it
 * whole.
 */
const REF = '<span data-lx-field="page-of" data-lx-ref="f" contenteditable="false">4</span>';
/**
 * The attributes of a mark by Ben with the id b. A del and an ins that both carry them count as
 * one replacement.
 */
const BEN = 'data-lx-suggestion="b" data-lx-suggestion-by="Ben" data-lx-suggestion-at="2026-01-01T00:00:00Z"';

// The mode outlives a page, and several tests below open theirs expecting it to be off.
afterEach(() => run('docSuggesting', { on: false, by: '' }));

// The columns are the start, the keys and the marks expected. A person's own new letters really go
// with Backspace, while older ones are struck and the caret passes them: two presses after "one"
// give o^{-ne}. At the start of a line the first Backspace just moves the caret to the line above,
// as the two aren't joined. A line begun with Enter a moment ago is joined, which leaves nothing
// to decide on. A lone space at the end of a line is non-breaking, or it wouldn't be seen.
test.each<[string, string, string]>([
  ['<p>on^e</p>', 'xy', '<p>on{+xy^}e</p>'],
  ['<p>on^e</p>', 'xy{Backspace}', '<p>on{+x^}e</p>'],
  ['<p>on^e</p>', 'x{Backspace}', '<p>on^e</p>'],
  ['<p>one^</p>', '{Backspace}{Backspace}', '<p>o^{-ne}</p>'],
  [
    '<p>one<sup data-lx-fn="a">1</sup>^</p>',
    '{Backspace}{Backspace}',
    '<p>on^{-e}<sup data-lx-fn="a">1</sup></p>',
  ],
  ['<p>^one</p>', '{Delete}{Delete}', '<p>{-on}^e</p>'],
  [`<p>a ^see ${REF} now^ b</p>`, '{Delete}', `<p>a ^{-see ${REF} now} b</p>`],
  [`<p>see ${REF}^.</p>`, '{Backspace}', `<p>see ^{-${REF}}.</p>`],
  ['<p>a^</p>', '{Control>}b{/Control}xy{Control>}b{/Control}z', '<p>a{+<strong>xy</strong>z^}</p>'],
  ['<p>^one^ two</p>', 'xy', '<p>{-one}{+xy^} two</p>'],
  ['<p>one^</p>', ' a b', '<p>one{+ a b^}</p>'],
  ['<p>one^</p>', ' ', '<p>one{+_^}</p>'],
  [
    '<p>a^</p><p>b</p><footer data-lx-doc-footer=""><p>F</p></footer>',
    '{Control>}a{/Control}{Backspace}',
    '<p>^{-a}</p><p>{-b}</p><footer data-lx-doc-footer=""><p>F</p></footer>',
  ],
  ['<p>o^ne</p><p>t^wo</p>', '{Backspace}', '<p>o^{-ne}</p><p>{-t}wo</p>'],
  ['<p>a</p><p>^b</p>', '{Backspace}x', '<p>a{+x^}</p><p>b</p>'],
  ['<p>one</p><p>^two</p>', '{Backspace}{Backspace}{Backspace}', '<p>o^{-ne}</p><p>two</p>'],
  ['<p>a^</p><ul><li>b</li></ul>', '{Delete}x', '<p>a</p><ul><li>{+x^}b</li></ul>'],
  ['<p>a</p><p>^<br></p>', '{Backspace}x', '<p>a{+x^}</p>'],
  ['<p>al^pha</p>', '{Enter}{Backspace}x', '<p>al{+x^}pha</p>'],
  ['<p>one^</p>', '{Enter}two{Home}{Backspace}', '<p>one^{+two}</p>'],
  ['<p>o^n^e</p>', '{Enter}', '<p>o{-n}</p><p>^e</p>'],
  ['<p>o^ne^</p>', '{Enter}x', '<p>o{-ne}</p><p>{+x^}</p>'],
  ['<p>o^n^e</p>', '{Shift>}{Enter}{/Shift}x', '<p>o{-n}<br>{+x^}e</p>'],
  ['<p>o^ne^</p>', '{Shift>}{Enter}{/Shift}x', '<p>o{-ne}<br>{+x^}<br></p>'],
  ['<p>a<strong>b^</strong></p>', 'x', '<p>a<strong>b{+x^}</strong></p>'],
  [`<p>a<ins ${BEN}>bc^</ins></p>`, '{Backspace}', '<p>a{+Bb^{-c}}</p>'],
  [`<p>a<del ${BEN}>b^c</del></p>`, 'x', '<p>a{-Bbc}{+x^}</p>'],
  [`<p>a<ins ${BEN}>bc^</ins></p>`, 'x', '<p>a{+Bbc}{+x^}</p>'],
  [`<p>a<ins ${BEN}>^bc</ins></p>`, 'x', '<p>a{+x^}{+Bbc}</p>'],
  [`<p>a<ins ${BEN}>b^c</ins></p>`, 'x', '<p>a{+Bb{+x^}c}</p>'],
  [
    '<p>^a <span contenteditable="false">x</span> b^</p>',
    '{Backspace}',
    '<p>^{-a }<span contenteditable="false">x</span>{- b}</p>',
  ],
  ['<p><br>^</p>', 'x{Backspace}y', '<p>{+y^}</p>'],
  ['<pre><code>  a^b</code></pre>', '{Enter}', '<pre><code>  a{+\n  ^}b</code></pre>'],
])('%s, then %s', async (start, keys, end) => {
  const page = suggest(start);
  const first = page.shown();
  await userEvent.keyboard(keys);
  expect(marks(page)).toBe(end);
  // Editing is ended before the undo steps are taken back.
  stopTextEditing();
  while (undoManager.undoStack.length) performUndo();
  // The whole markup is compared and not just the words, so a leftover mark or a split element
  // would show. The carets are dropped, because an undo needn't put them back where they were.
  expect(page.shown().replaceAll('^', '')).toBe(first.replaceAll('^', ''));
});

test('so does the first key after a press on a bar, which waits for what was pressed there', async () => {
  const page = suggest('<p>one^</p>');
  // The key follows the message at once. It still has to strike the e and not delete it.
  page.hear('shell:pressed');
  await userEvent.keyboard('{Backspace}');
  expect(marks(page)).toBe('<p>on^{-e}</p>');
});

test('who suggests deletes no figure', async () => {
  const page = suggest('<figure data-lx-object=""><img alt=""></figure><p>^one</p>');
  // The line has no words in front of the caret, and the figure has none that could be struck, so
  // pressing on must not take it away.
  await userEvent.keyboard('{Backspace}{Backspace}{Backspace}');
  expect(page.tab.querySelector('img')).not.toBeNull();
});

test('a word typed over is one suggestion; accepted, it is one undo step', async () => {
  const page = suggest('<p>a ^word^ here</p>');
  await userEvent.keyboard('text');
  // The first letter strikes "word", and its mark takes over the id of what was struck. The
  // letters after it go on in that mark, so one row is left and not four.
  expect(rows(page)).toEqual([{ kind: 'replace', text: 'text', replaced: 'word' }]);
  // The list is posted a little later than the edit, so the test waits for it and looks at the
  // newest message.
  await expect
    .poll(() => page.posted.findLast(({ channel }) => channel === 'doc:ui')?.payload)
    .toEqual({ suggestions: listSuggestions(page.tab) });
  stopTextEditing();
  // Counted after the editing has ended, so that the typing can't be mistaken for the one step
  // that the decision adds.
  const steps = undoManager.undoStack.length;
  run('docResolveSuggestions', { ids: [listSuggestions(page.tab)[0]!.id], accept: true });
  expect(page.tab.innerHTML).toContain('>a text here</p>');
  expect(undoManager.undoStack.length).toBe(steps + 1);
  performUndo();
  expect(rows(page).length).toBe(1);
  // The undo has brought the suggestion back, so the same words can now be refused as well.
  run('docResolveSuggestions', { ids: [], accept: false });
  expect(page.tab.innerHTML).toContain('>a word here</p>');
});

test('words that are taken away from a menu are struck, and deleted by whoever writes', () => {
  const page = suggest('<p>one ^two^</p>');
  run('delete');
  expect(marks(page)).toBe('<p>one {-two}^</p>');
  const written = openPage('<p>one ^two^</p>');
  // The mode is still on from the first half of the test.
  run('docSuggesting', { on: false });
  run('delete');
  expect(written.tab.textContent.trim()).toBe('one');
});

test('in a box of its own on the page, too', () => {
  const page = suggest('<p>x^</p><div id="box"><p>one two</p></div>');
  const box = page.tab.querySelector<HTMLElement>('#box')!;
  // The box is now what is being edited, inside the tab. The strike has to land in it although the
  // page was opened with its caret in the paragraph before.
  startTextEditing(box);
  getSelection()!.selectAllChildren(box.firstElementChild!);
  run('delete');
  expect(box.querySelector('del')?.textContent).toBe('one two');
});

test('a copy of suggested words is decided on by itself', () => {
  const page = openPage(`<p>^a<del ${BEN}>b</del><ins ${BEN}>c</ins>d^</p><p>x</p>`);
  // Copied while the first line is still selected; the next line moves the caret away.
  const clipboard = copied('copy');
  getSelection()!.collapse(page.tab.lastElementChild!.firstChild, 1);
  paste(clipboard);
  expect(rows(page)).toEqual(Array(2).fill({ kind: 'replace', text: 'c', replaced: 'b' }));
  run('docResolveSuggestions', { ids: ['b'], accept: true });
  // Only the first line is decided on by the id b and becomes "acd". The copy behind the x still
  // holds both its struck b and its new c, so it must have an id of its own.
  expect(page.tab.textContent).toBe('acdxabcd');
});

test('so is the copy that the menu of an element makes', () => {
  const page = openPage(`<p>a<ins ${BEN}>b</ins></p>`);
  run('duplicateElement', '[data-lx-doc-tab] > p');
  run('docResolveSuggestions', { ids: ['b'], accept: false });
  // The refusal takes the b out of the original line alone; the copy below it keeps the letter.
  expect([...page.tab.children].map((line) => line.textContent)).toEqual(['a', 'ab']);
});

test('a paragraph that was copied whole brings its suggestions into another document', () => {
  const page = openPage('<p>x^</p>');
  paste({ html: `<p>a<del ${BEN}>b</del><ins ${BEN}>c</ins></p>` });
  // Nobody is suggesting here, so the pasted letters get no new mark, but Ben's marks arrive with
  // his name.
  expect(marks(page)).toBe('<p>xa{-Bb}{+Bc^}</p>');
});

test('between a written word and a suggested one, the line can still break', async () => {
  const page = openPage('<p>one^</p>');
  await userEvent.keyboard(' ');
  run('docSuggesting', { on: true, by: 'Ann' });
  await userEvent.keyboard('two');
  // A space typed at the end of a line may be a non-breaking one. Once a word follows it has to be
  // plain, or this would read one_{+two^}.
  expect(marks(page)).toBe('<p>one {+two^}</p>');
});

test('a decision on the words that are being written leaves the caret behind them', async () => {
  const page = suggest('<p>one^ two</p>');
  // Each round types at the caret that the last decision left. Had it moved, " a" or " half" would
  // land in the wrong place.
  for (const keys of [' and', ' a', ' half']) {
    await userEvent.keyboard(keys);
    run('docResolveSuggestions', { ids: [], accept: true });
  }
  expect(page.shown()).toBe('<p>one and a half^ two</p>');
});

// What is left comes first, because the test is named after it. Refused lines that were begun with
// Enter go whole, also when "- " has made a list of one. An accepted deletion takes the heading
// with it, but a table cell stays, with a br in it.
test.each([
  ['<p>a</p>', '<p>a^</p>', '{Enter}b{Enter}c', false],
  ['<ul><li>a</li></ul>', '<ul><li>a^</li></ul>', '{Enter}b{Enter}c', false],
  ['<p>a</p>', '<p>a^</p>', '{Enter}- b', false],
  ['<p>a</p>', '<p>a</p><h2>^bc^</h2>', '{Delete}', true],
  [
    '<table><tbody><tr><td><br></td></tr></tbody></table>',
    '<table><tbody><tr><td>^bc^</td></tr></tbody></table>',
    '{Delete}',
    true,
  ],
])('%s is left when whole lines are decided on', async (end, start, keys, accept) => {
  const page = suggest(start);
  await userEvent.keyboard(keys);
  run('docResolveSuggestions', { ids: [], accept });
  expect(page.shown().replace('^', '')).toBe(end);
  stopTextEditing();
  while (undoManager.undoStack.length) performUndo();
  // The start may hold two ^ for a selection, so both are taken out; the page has a single caret
  // by now.
  expect(page.shown().replace('^', '')).toBe(start.replaceAll('^', ''));
});

test('code and pastes are tracked, too; lines become one', async () => {
  const page = suggest('<p>a^b</p>');
  typeText('x\r\ny');
  // The pair \r\n becomes one space, and the caret stays in the same paragraph.
  expect(marks(page)).toBe('<p>a{+x y^}b</p>');
});

/**
 * The caret is in c, so the row to delete is c and d, and the column is a and c.
 */
const GRID = '<table><tbody><tr><td>a</td><td>b</td></tr><tr><td>c^</td><td>d</td></tr></tbody></table>';

test.each([
  ['deleteRow', ['a', 'b', '{-c}', '{-d}']],
  ['deleteColumn', ['{-a}', 'b', '{-c}', 'd']],
  ['deleteTable', ['{-a}', '{-b}', '{-c}', '{-d}']],
])('%s strikes the words that would go, and an undo takes it back', (command, cells) => {
  const page = suggest(GRID);
  run(command as CommandName);
  expect(
    [
      ...marks(page)
        .replace('^', '')
        .matchAll(/<td>(.*?)<\/td>/g),
    ].map(([, cell]) => cell),
  ).toEqual(cells);
  // Several cells are struck, yet it is a single step to undo.
  expect(undoManager.undoStack).toHaveLength(1);
  performUndo();
  expect(page.shown().replace('^', '')).toBe(GRID.replace('^', ''));
  // Nobody misses a row without words.
  const empty = suggest('<table><tbody><tr><td>a</td></tr><tr><td>^<br></td></tr></tbody></table>');
  // There is nothing to strike in the second row, so it is really removed and one row is left.
  run('deleteRow');
  expect(empty.tab.querySelectorAll('tr')).toHaveLength(1);
});

// In the first case the words of both cells go when their deletion is accepted. In the second the
// new c is refused and the other cell was empty. Either way the row has no words left, and goes.
test.each([
  ['a row that was to go', `<td><del ${BEN}>c</del></td><td><del ${BEN}>d</del></td>`, true],
  ['a new row that isn’t wanted', `<td><ins ${BEN}>c</ins></td><td><br></td>`, false],
])('%s goes with its words, and comes back with an undo', (_, cells, accept) => {
  const page = openPage(`<table><tbody><tr><td>a^</td><td>b</td></tr><tr>${cells}</tr></tbody></table>`);
  const before = page.shown().replace('^', '');
  run('docResolveSuggestions', { ids: [], accept });
  expect(page.shown().replace('^', '')).toBe('<table><tbody><tr><td>a</td><td>b</td></tr></tbody></table>');
  performUndo();
  expect(page.shown().replace('^', '')).toBe(before);
});

test('a new table that isn’t wanted goes whole', () => {
  // The marks in both rows share one id. Once their words are refused the table is empty, and it
  // must not stay behind as a frame without rows.
  const row = `<tr><td><ins ${BEN}>c</ins></td><td><ins ${BEN}>d</ins></td></tr>`;
  const page = openPage(`<p>a^</p><table><tbody>${row}${row}</tbody></table>`);
  run('docResolveSuggestions', { ids: [], accept: false });
  expect(page.shown().replace('^', '')).toBe('<p>a</p>');
});

test.each(['deleteSingleElement', 'cutElement', 'deleteMulti'])(
  'a paragraph that is deleted as a whole is struck: %s',
  (command) => {
    const page = suggest('<p>one^</p><p>two</p>');
    const last = page.tab.lastElementChild!;
    // Several chosen elements are deleted by a function of their own and not by a toolbar command,
    // but the result has to be the same.
    if (command === 'deleteMulti') {
      setMultiSelectedElements([last]);
      deleteMultiElements();
    } else run(command as CommandName, '[data-lx-doc-tab] > p:last-child');
    expect(marks(page).replace('^', '')).toBe('<p>one</p><p>{-two}</p>');
    run('docResolveSuggestions', { ids: [], accept: true });
    // Accepting takes the paragraph away too; it doesn't stay as an empty line.
    expect(page.shown().replace('^', '')).toBe('<p>one</p>');
  },
);

test('a paragraph that is duplicated, or pasted as a whole, is suggested', () => {
  const page = suggest('<p>one^</p>');
  run('duplicateElement', '[data-lx-doc-tab] > p');
  expect(marks(page).replace('^', '')).toBe('<p>one</p><p>{+one}</p>');
  // Puts the caret at the end of the first paragraph, wherever the duplicating has left it.
  getSelection()!.selectAllChildren(page.tab.firstElementChild!);
  getSelection()!.collapseToEnd();
  paste({ html: '<p>two</p><p>three</p>' });
  // The first pasted paragraph continues the line of the caret, and the second gets a line of its
  // own above the earlier copy.
  expect(marks(page).replace('^', '')).toBe('<p>one{+two}</p><p>{+three}</p><p>{+one}</p>');
  run('docResolveSuggestions', { ids: [], accept: false });
  expect(page.shown().replace('^', '')).toBe('<p>one</p>');
});

test('an object that is duplicated, or deleted with all of the text, keeps its look', async () => {
  const object = '<div data-lx-object=""><style>.x{color:red}</style><div class="x">two</div></div>';
  const page = suggest(`<p>one^</p>${object}<p>three</p>`);
  run('duplicateElement', '[data-lx-doc-tab] > div');
  await userEvent.keyboard('{Control>}a{/Control}{Delete}');
  // The rules in a style element are text as well, but not words. A mark around them would take
  // them out of the style sheet, so both the object and its copy are looked at.
  expect([...page.tab.querySelectorAll('style')].map((look) => look.innerHTML)).toEqual([
    '.x{color:red}',
    '.x{color:red}',
  ]);
});

test('other letters for all of a text leave the style sheet of an object alone', () => {
  const page = openPage(
    '<p>^one</p><div data-lx-object=""><style>.x{color:red}</style><p>two</p></div><p>three^</p>',
  );
  run('docChangeCase', 'upper');
  // textContent includes the text of the style element, so the rules show up here in their small
  // letters between the changed words.
  expect(page.tab.textContent).toBe('ONE.x{color:red}TWOTHREE');
});

test('the only line of a document stays when its words go, also above a footer and the end of the page', () => {
  const end = '<div data-veskarune-overlay="doc-page-fill"></div>';
  const page = suggest(`<p>^one^</p>${end}<footer data-lx-doc-footer=""><p>F</p></footer>`);
  run('delete');
  run('docResolveSuggestions', { ids: [], accept: true });
  // Neither the filler nor the footer counts as another line of the document. The paragraph is
  // kept with a br, which gives the caret a place. The selector asks for a direct child of the
  // tab, so the footer's own paragraph can't satisfy it.
  expect(page.tab.querySelector(':scope > p > br')).not.toBeNull();
});

test('a row goes with the rows below it once that is accepted', () => {
  const page = suggest('<ul><li>one^</li><li>two<ul><li>three</li></ul></li></ul>');
  // Both "two" and the nested "three" belong to the chosen row, so accepting removes the inner
  // list with it.
  run('deleteSingleElement', '[data-lx-doc-tab] > ul > li:last-child');
  run('docResolveSuggestions', { ids: [], accept: true });
  expect(page.shown().replace('^', '')).toBe('<ul><li>one</li></ul>');
});

test('on a page that is no document, nothing waits to be decided on', () => {
  openPage('<p>one^</p>');
  stopTextEditing();
  // This body has no document tab, so there is nowhere to decide on a suggestion.
  document.body.innerHTML = '<main><p>one</p></main>';
  const line = document.querySelector('p')!;
  startTextEditing(line);
  getSelection()!.collapse(line.firstChild, 3);
  paste({ html: `a<del ${BEN}>b</del><ins ${BEN}>c</ins>` });
  // The struck b turns into plain strikethrough and the new c into ordinary text. The attributes
  // of the s element are cut off before comparing.
  expect(line.innerHTML.replace(/<s .*?>/, '<s>')).toBe('onea<s>b</s>c');
  stopTextEditing();
});

test('words in other letters are suggested, and those can be changed again', () => {
  const page = suggest('<p>^ONE two^ <b>x</b></p>');
  const end = (mode: string) => {
    run('docChangeCase', mode);
    return marks(page).replaceAll('^', '');
  };
  expect(end('lower')).toBe('<p>{-ONE}{+one} two <b>x</b></p>');
  // "one" is Ann's own new word, so it is changed where it stands and gets no second pair of
  // marks. "two" was already in small letters and was left alone before; now it is struck for
  // "Two". The x lies outside the selection.
  expect(end('title')).toBe('<p>{-ONE}{+One} {-two}{+Two} <b>x</b></p>');
  performUndo();
  performUndo();
  expect(marks(page).replaceAll('^', '')).toBe('<p>ONE two <b>x</b></p>');
});

test.each<[string, string, string]>([
  ['p', 'pre', '<pre><code>a{-Bb}{+Bc\n}d</code></pre>'],
  ['pre', 'p', '<p>a{-Bb}{+Bc<br>}d</p>'],
])('suggestions stay when %s becomes %s', (from, to, end) => {
  const code = from === 'pre';
  // Code breaks its lines with a newline and a paragraph with a br. The break sits inside Ben's
  // mark, so the change of block has to convert it there.
  const line = `a<del ${BEN}>b</del><ins ${BEN}>c${code ? '\n' : '<br>'}</ins>d^`;
  const page = openPage(code ? `<pre><code>${line}</code></pre>` : `<p>${line}</p>`);
  run('setBlockType', to);
  expect(marks(page).replace('^', '')).toBe(end);
});

test.each<[string, string, string | null, string]>([
  ['aBC^', '{Enter}', null, 'a{-Bb}{+Bc}\n^\n'],
  ['aBC^', '{Enter}', 'Ann', 'a{-Bb}{+Bc}{+\n^\n}'],
  ['^aBC\nd^', '{Tab}', null, '^    a{-Bb}{+Bc}\n    d^'],
  ['^aBC\nd^', '{Tab}', 'Ann', '{+^    }a{-Bb}{+Bc}\n{+    ^}d'],
])('code keeps what is suggested in it: %j, then %s by %s', async (code, keys, by, end) => {
  // B and C in the table stand for Ben's struck b and his new c.
  const written = code.replace('B', `<del ${BEN}>b</del>`).replace('C', `<ins ${BEN}>c</ins>`);
  const start = `<pre><code>${written}</code></pre>`;
  const page = by ? suggest(start, by) : openPage(start);
  await userEvent.keyboard(keys);
  // After Enter at the end there are two newlines, since a last newline alone shows no empty line.
  // Tab puts four spaces before each selected line. With Ann suggesting, those newlines and spaces
  // are marked as hers; without, they are plain.
  expect(marks(page)).toBe(`<pre><code>${end}</code></pre>`);
});

test('a line of code that is begun in struck words goes on behind them', async () => {
  const page = openPage(`<pre><code>a<del ${BEN}>b^c</del>d</code></pre>`);
  await userEvent.keyboard('{Enter}x');
  // Inside the struck words the new line would vanish with them once the deletion is accepted.
  expect(marks(page)).toBe('<pre><code>a{-Bbc}\nx^d</code></pre>');
});

test('a formula that is put in the place of words leaves them to be decided on', () => {
  const page = suggest('<p>one ^two^</p>');
  run('insertEquation', { tex: 'x', display: 'inline' });
  // The formula follows the struck word directly, without a mark around it. Its own markup is
  // long, so just the beginning is compared.
  expect(marks(page)).toMatch(/^<p>one {-two}<span data-lx-equation/);
});

test('words that are replaced while suggesting are struck; struck ones are left alone', () => {
  const page = suggest('<p>a b a</p>');
  // The first round strikes both a's for c. In the second the a's that are left are struck ones,
  // so no d may appear.
  for (const replacement of ['c', 'd']) {
    page.hear('find:highlight', { query: 'a' });
    page.hear('find:replaceAll', { replacement });
  }
  page.hear('find:highlight', { query: '' });
  expect(marks(page).replace('^', '')).toBe('<p>{-a}{+c} b {-a}{+c}</p>');
});

/** Writes a word as an input method does, through what it shows meanwhile. */
async function compose(...stages: string[]): Promise<void> {
  // Keyboard presses don't start a composition, so the browser's debugging protocol is used.
  const method = cdp() as unknown as { send(name: string, at: object): Promise<void> };
  for (const text of stages) {
    const at = { text, selectionStart: text.length, selectionEnd: text.length };
    await method.send('Input.imeSetComposition', at);
  }
  // Commits the last stage, which ends the composition. At least one stage has to be given.
  await method.send('Input.insertText', { text: stages.at(-1)! });
}

test('a line that is dictated takes the place of no selected words', () => {
  const page = suggest('<p>^one^</p>');
  run('docDictate', [{ paragraph: true }, { text: 'two' }]);
  // The new paragraph comes first in what is dictated, so "two" lands in the line below and the
  // struck "one" stays in its own.
  expect(marks(page)).toBe('<p>{-one}</p><p>{+Two^}</p>');
});

test('an input method writes suggestions', async () => {
  const page = suggest('<p>on^e^</p>');
  await compose('に', '日');
  // The first word strikes the selected e. This one starts at a bare caret and has to join the
  // same suggestion.
  await compose('ほ', '本');
  expect(marks(page)).toBe('<p>on{-e}{+日本^}</p>');
  expect(rows(page)).toEqual([{ kind: 'replace', text: '日本', replaced: 'e' }]);
});

// At the edge of Ben's new words the typing lands outside his mark, and in the middle of them it
// becomes part of it: b^d gives bc^d. In the middle of his struck words it goes behind them, or it
// would be lost with them.
test.each<[string, string, string]>([
  [`<p>a<ins ${BEN}>b^</ins></p>`, 'c d', `<p>a{+Bb}c d^</p>`],
  [`<p>a<ins ${BEN}>b^</ins> e</p>`, 'c', `<p>a{+Bb}c^ e</p>`],
  [`<p><ins ${BEN}>^b</ins></p>`, 'ac', `<p>ac^{+Bb}</p>`],
  [`<p>a<ins ${BEN}>b^d</ins></p>`, 'c', `<p>a{+Bbc^d}</p>`],
  [`<p>a<del ${BEN}>b^b</del></p>`, 'c', `<p>a{-Bbb}c^</p>`],
  [`<p>a<ins ${BEN}>b^</ins></p>`, '{Enter}cd', `<p>a{+Bb}</p><p>cd^</p>`],
  [`<p>a<ins ${BEN}>b^</ins></p>`, '{Shift>}{Enter}{/Shift}cd', `<p>a{+Bb}<br>cd^</p>`],
  [`<p>a<ins ${BEN}>b^</ins>e</p>`, '{Shift>}{Enter}{/Shift}cd', `<p>a{+Bb}<br>cd^e</p>`],
  [`<p><ins ${BEN}>^b</ins></p>`, 'a{Shift>}{Enter}{/Shift}c', `<p>a<br>c^{+Bb}</p>`],
  [`<p>a<del ${BEN}>b^b</del></p>`, '{Shift>}{Enter}{/Shift}c', `<p>a{-Bbb}<br>c^</p>`],
  // The caret stands beside the words, and not in any.
  [`<p>^<del ${BEN}>one</del> b</p>`, 'x', '<p>x^{-Bone} b</p>'],
  [`<p>a<del ${BEN}>b</del>^<ins ${BEN}>c</ins></p>`, 'x', '<p>a{-Bb}x^{+Bc}</p>'],
  [`<p>a<ins ${BEN}>b</ins>^ c</p>`, 'x', '<p>a{+Bb}x^ c</p>'],
])('who doesn’t suggest writes beside what others do: %s, then %s', async (start, keys, end) => {
  // Opened without suggesting, so what is typed gets no mark of its own.
  const page = openPage(start);
  const first = page.shown();
  await userEvent.keyboard(keys);
  expect(marks(page)).toBe(end);
  stopTextEditing();
  while (undoManager.undoStack.length) performUndo();
  expect(page.shown().replaceAll('^', '')).toBe(first.replaceAll('^', ''));
});

test('what an input method writes beside a suggestion can be undone', async () => {
  const page = openPage(`<p>a<ins ${BEN}>b^</ins> e</p>`);
  await compose('に', '日');
  expect(marks(page)).toBe('<p>a{+Bb}日^ e</p>');
  stopTextEditing();
  // One step takes back the whole composed word, and Ben's mark is as it was.
  performUndo();
  expect(marks(page).replace('^', '')).toBe('<p>a{+Bb} e</p>');
});
