/*
 * Runs cuts, copies and pastes of whole lines in a real page and checks which element holds a
 * line's id afterwards, since comments and links find their text by it. The two carets in the
 * markup given to `openPage` set the selection, so `copied` has to run before the caret is moved
 * to the place of the paste. What it answers is handed to `paste`, and the expectations then read
 * text, ids and element names from the page. Several tests go on to undo, where paste and cut are
 * mostly steps of their own.
 */
import { expect, onTestFinished, test } from 'vitest';
import { elementsHolding } from '#shared/page/dom/id-marks.ts';
import { installNewContent } from '../../core/collaboration/new-content.ts';
import { noteDocumentApplied } from '../../core/collaboration/report-stamp.ts';
import { highlightCommented } from '../../core/comments/comment-marks.ts';
import { performRedo, performUndo } from '../../core/history/undo-history.ts';
import { insertParagraph } from '../keys/line-splits.ts';
import { openPage } from '../written-page.ts';
import { copied, paste } from './test-clipboard.ts';

test('the comment of a row goes along with its words when it is cut with the rows below it', () => {
  const page = openPage('<ul><li data-lumivex-ele-id="said">^Said<ul><li>it^</li></ul></li></ul><p>end</p>');
  highlightCommented(['said']);
  // The highlighted ids are set apart from the page, so they are emptied even when an expectation
  // fails; otherwise they could reach the next test.
  onTestFinished(() => highlightCommented([]));
  const clipboard = copied('cut');
  // Queried anew on each call, because cut, paste and undo can put other elements in place of the
  // earlier ones.
  const commented = () =>
    Array.from(page.tab.querySelectorAll('[data-lumivex-ele-id="said"]'), ({ textContent }) => textContent);
  // The emptied row that stays behind gets a new id, so until the paste nothing on the page
  // answers to "said".
  expect(commented()).toEqual([]);
  getSelection()!.collapse(page.tab.lastElementChild!.firstChild, 3);
  paste(clipboard);
  // Only the row's own words carry the id, not "Saidit": the row below becomes a line of its own,
  // as no list may end up within a paragraph or span.
  expect(commented()).toEqual(['Said']);
  expect(page.tab.querySelector('p ul, span ul')).toBeNull();
  expect(page.tab.lastElementChild!.textContent).toBe('it');
  // The first undo takes back the paste, the second the cut.
  performUndo();
  performUndo();
  expect(commented()).toEqual(['Saidit']);
});

test('a copy of such a row leaves the comment where it is', () => {
  const page = openPage('<ul><li data-lumivex-ele-id="said">^Said<ul><li>it^</li></ul></li></ul><p>end</p>');
  highlightCommented(['said']);
  onTestFinished(() => highlightCommented([]));
  const clipboard = copied('copy');
  getSelection()!.collapse(page.tab.lastElementChild!.firstChild, 3);
  paste(clipboard);
  expect(page.tab.textContent).toBe('SaiditendSaidit');
  // The first `li` is the row that was copied. A second holder of the id, in the pasted lines,
  // would make this list longer.
  const commented = [...page.tab.querySelectorAll('[data-lumivex-ele-id="said"]')];
  expect(commented).toEqual([page.tab.querySelector('li')]);
});

test('the comment of a quotation stays with it when all of its lines are cut', () => {
  const page = openPage('<blockquote data-lumivex-ele-id="said"><p>^Said</p><p>it^</p></blockquote><p>end</p>');
  highlightCommented(['said']);
  onTestFinished(() => highlightCommented([]));
  // The id belongs to the quotation around both lines, so no span may carry it along with the
  // words. The cut happens within this expectation, which is why one undo is enough below.
  expect(copied('cut').html).not.toContain('<span');
  performUndo();
  expect(page.tab.querySelector('[data-lumivex-ele-id="said"]')?.textContent).toBe('Saidit');
});

test('what is written in the place of cut words stays there when these are pasted elsewhere', () => {
  const page = openPage('<h1 data-lumivex-ele-id="title">^Old title^</h1><p>end</p>');
  const clipboard = copied('cut');
  // Typed right where the cut has left the caret; moving the selection first would test another
  // place.
  document.execCommand('insertText', false, 'New title');
  getSelection()!.collapse(page.tab.lastElementChild!.firstChild, 3);
  paste(clipboard);
  expect(Array.from(page.tab.children, (line) => line.textContent)).toEqual(['New title', 'endOld title']);
  expect(page.tab.querySelectorAll('[data-lumivex-ele-id="title"]')).toHaveLength(1);
});

test('a link to a heading finds what is written there in place of its words, and these once that is gone', () => {
  const { tab } = openPage(
    '<h2 data-lumivex-ele-id="a">^Results^</h2><p>see <a href="#a">there</a></p><p>end</p>',
  );
  // Looks for an element id first and for the runtime's own id second. The line left by a cut gets
  // the element id when a link leads to it, so it wins as long as it stands.
  const placeOf = (id: string) => document.getElementById(id) ?? elementsHolding(document, id)[0];
  const clipboard = copied('cut');
  document.execCommand('insertText', false, 'Findings');
  expect(placeOf('a')?.textContent).toBe('Findings');
  getSelection()!.collapse(tab.lastElementChild!.firstChild, 3);
  paste(clipboard);
  // With the line that took over the element id gone, the search falls through to the pasted
  // words.
  tab.firstElementChild!.remove();
  expect(placeOf('a')?.textContent).toBe('Results');
});

test('a link to a heading goes along with its words, when nothing is written in their place', () => {
  const { tab } = openPage(
    '<h2 data-lumivex-ele-id="a">^Results^</h2><p>see <a href="#a">there</a></p><p>end</p>',
  );
  const goal = () => (document.getElementById('a') ?? elementsHolding(document, 'a')[0])?.textContent;
  const clipboard = copied('cut');
  getSelection()!.collapse(tab.lastElementChild!.firstChild, 3);
  paste(clipboard);
  expect(goal()).toBe('Results');
  performUndo();
  performUndo();
  expect(goal()).toBe('Results');
});

test('words that go from line to line keep the name of the last one alone', () => {
  const { tab } = openPage(
    '<p data-lumivex-ele-id="a">^one^</p><p data-lumivex-ele-id="b">two </p><p>three </p>',
  );
  // "one" goes behind "two ", then "two one" behind "three ". The indexes hold because each cut
  // leaves an empty line in its place.
  for (const line of [1, 2]) {
    getSelection()!.selectAllChildren(tab.children[line - 1]!);
    const clipboard = copied('cut');
    getSelection()!.selectAllChildren(tab.children[line]!);
    getSelection()!.collapseToEnd();
    paste(clipboard);
  }
  // The name "a" is dropped on the second move: a single span with "b" holds both words, with none
  // nested in it.
  expect(tab.lastElementChild!.innerHTML).toBe('three <span data-lumivex-ele-id="b">two one</span>');
});

test('a line whose words are cut and pasted is that line wherever they stand, once, and new lines behind it are none of it', () => {
  const { tab } = openPage('<p data-lumivex-ele-id="a">^all of it^</p><p data-lumivex-ele-id="b">end </p>');
  // The element name tells the two outcomes apart: `p` when the pasted words are a whole line,
  // `span` when they stand among others.
  const known = () =>
    Array.from(tab.querySelectorAll('[data-lumivex-ele-id="a"]'), (el) => `${el.localName} ${el.textContent}`);
  const clipboard = copied('cut');
  const goal = tab.lastElementChild!;
  getSelection()!.collapse(goal.firstChild, 4);
  document.execCommand('insertParagraph');
  for (let times = 0; times < 2; times++) {
    paste(clipboard);
    document.execCommand('insertParagraph');
  }
  expect(Array.from(tab.children, ({ textContent }) => textContent)).toEqual([
    '',
    'end ',
    'all of it',
    'all of it',
    '',
  ]);
  expect(known()).toEqual(['p all of it']);
  expect(tab.querySelector('span')).toBeNull();
  // Six steps: the cut, the first new paragraph, and a paste and a paragraph in each of two
  // rounds.
  for (let steps = 0; steps < 6; steps++) performUndo();
  expect(tab.textContent).toBe('all of itend ');
  expect(known()).toEqual(['p all of it']);

  getSelection()!.selectAllChildren(tab.firstElementChild!);
  const again = copied('cut');
  getSelection()!.collapse(tab.lastElementChild!.firstChild, 4);
  // This time the line already has words, so the id comes in a span, and the paragraph split off
  // behind it must not continue that span.
  paste(again);
  insertParagraph(tab);
  document.execCommand('insertText', false, 'new');
  expect(known()).toEqual(['span all of it']);
  expect(tab.lastElementChild!.innerHTML).toBe('new');
});

test('where the words of a line are cut, an empty line stays, and a picture where it is', () => {
  const { tab } = openPage('<p data-lumivex-ele-id="a">^all of it^</p><p data-lumivex-ele-id="b">end</p>');
  const ids = () => Array.from(tab.children, (line) => line.getAttribute('data-lumivex-ele-id'));
  copied('cut');
  expect(Array.from(tab.children, (line) => line.textContent)).toEqual(['', 'end']);
  // The empty line may have any id but the old ones: it counts as another line, and "a" has gone
  // with the words.
  expect(ids()).toEqual([expect.not.stringMatching(/^[ab]$/), 'b']);
  expect(tab.firstElementChild!.contains(getSelection()!.anchorNode)).toBe(true);
  performUndo();
  expect(tab.textContent).toBe('all of itend');
  expect(ids()).toEqual(['a', 'b']);
  performRedo();
  expect(tab.firstElementChild!.contains(getSelection()!.anchorNode)).toBe(true);

  // The note sign stands behind the selection, so the line isn't empty after the cut and has to
  // stay with it.
  const noted = openPage('<p>^all of it^<sup data-lx-fn="n" contenteditable="false"></sup></p><p>end</p>');
  copied('cut');
  expect(noted.tab.firstElementChild!.querySelector('sup')).not.toBeNull();

  const pictured = openPage('<p data-lumivex-ele-id="a"><img alt="" src="data:,">^all of it^</p><p>end</p>');
  copied('cut');
  expect(pictured.tab.firstElementChild!.querySelector('img')).not.toBeNull();
  // The line keeps its picture, so no spare empty line may remain beside it.
  expect(pictured.tab.children).toHaveLength(2);
});

test('a chapter that was cut and pasted while a colleague wrote in it goes back in its order', async () => {
  installNewContent();
  noteDocumentApplied(undefined, null);
  const line = (id: string, words = id) => `<p data-lumivex-ele-id="${id}">${words}</p>`;
  // The selection ends before the first letter of "two", so only b, c and d are cut.
  const lines = [line('goal'), line('one'), line('b', '^b'), line('c'), line('d'), line('two', '^two')];
  const { tab, hear } = openPage(lines.join(''));
  const clipboard = copied('cut');
  const page = () => document.documentElement.outerHTML;
  getSelection()!.collapse(tab.firstElementChild!.firstChild, 4);
  document.execCommand('insertParagraph');
  paste(clipboard);
  const words = () => Array.from(tab.children, (el) => el.textContent).filter(Boolean);
  expect(words()).toEqual(['goal', 'b', 'c', 'd', 'one', 'two']);
  // The colleague's version is the page as it stands after the paste, with only the words of "c"
  // changed.
  hear('set-content', page().replace(line('c'), line('c', 'c too')), { seq: 1 });
  await Promise.resolve();
  performUndo();
  // The lines return between "one" and "two", and "c too" shows that undo moves them without
  // taking back the colleague's words.
  expect(words()).toEqual(['goal', 'one', 'b', 'c too', 'd', 'two']);
});

test('a section that is carried in front of a heading stands above it, and half a line joins what it comes to', () => {
  const carried = (page: string) => {
    const { tab } = openPage(`${page}<h2>Results</h2>`);
    const clipboard = copied('cut');
    getSelection()!.collapse(tab.lastElementChild!.firstChild, 0);
    paste(clipboard);
    // The first line is what the cut left at the source, so it is passed over.
    return Array.from(tab.children, ({ localName, textContent }) => `${localName} ${textContent}`).slice(1);
  };
  expect(carried('<h2>^Wind</h2><p>It blows.^</p>')).toEqual(['h2 Wind', 'p It blows.', 'h2 Results']);
  // "Cold" is only part of its line, so it joins the heading at the caret and takes its kind: "h2
  // ColdResults".
  expect(carried('<h2>^Wind</h2><p>Cold^ again</p>')).toEqual(['h2 Wind', 'h2 ColdResults']);
});
