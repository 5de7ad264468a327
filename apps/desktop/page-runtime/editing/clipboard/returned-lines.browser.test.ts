/*
 * Plays through a cut, the return of the cut words in their old place, and a paste, in a real
 * page, and checks that the words then stand once with both people's letters in them. What the
 * shell sends is made from the page's own markup by replacing a piece of it, and goes to `hear`
 * with a rising `seq` and the edit that leads back to the version before. The order of cut, return
 * and paste is what tells the tests apart.
 */
import { beforeAll, expect, test } from 'vitest';
import { oneElement } from '#shared/page/dom/one-element.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { installNewContent } from '../../core/collaboration/new-content.ts';
import { noteDocumentApplied } from '../../core/collaboration/report-stamp.ts';
import { watchTypingPauses } from '../../core/history/cut-typing.ts';
import { performRedo, performUndo } from '../../core/history/undo-history.ts';
import { openPage } from '../written-page.ts';
import { copied, paste } from './test-clipboard.ts';

/**
 * The words go in as they are, so they may hold further elements, or the ^ signs between which the
 * page is selected.
 */
const line = (id: string, words: string, name = 'p') =>
  `<${name} data-lumivex-ele-id="${id}">${words}</${name}>`;
/**
 * Table, body and row have fixed ids, so a page can hold one such table; ids of cells come from
 * the caller.
 */
const table = (...cells: string[]) =>
  line('table', line('body', line('row', cells.join(''), 'tr'), 'tbody'), 'table');

beforeAll(installNewContent);

/** A colleague was writing in what is cut. It comes back, where it was, with their words, before the shell has heard of the paste. */
test.each([
  ['a line', line('cut', '^Zebras walk'), line('cut', 'fo'), 'Zebras walk fo'],
  ['a line with all its words', line('cut', '^Zebras walk'), line('cut', 'foZebras walk'), 'foZebras walk'],
  [
    'a point with a point below it',
    line('list', line('cut', `^Zebras walk${line('sub', line('below', 'golf', 'li'), 'ul')}`, 'li'), 'ul'),
    line('list', line('cut', `fo${line('sub', line('below', 'golf', 'li'), 'ul')}`, 'li'), 'ul'),
    'Zebras walk fogolf',
  ],
  [
    'a point with a point below it, which stays away,',
    line('list', line('cut', `^Zebras walk${line('sub', line('below', 'golf', 'li'), 'ul')}`, 'li'), 'ul'),
    line('list', line('cut', 'fo', 'li'), 'ul'),
    'Zebras walk fogolf',
  ],
  [
    'a table',
    line('first', '^charlie') + table(line('a', 'lima', 'td'), line('cut', 'Zebras', 'td')),
    table(line('a', '', 'td'), line('cut', 'fo', 'td')),
    'charlielimaZebras fo',
  ],
])('%s that comes back as it is pasted elsewhere stands there alone', (_what, cut, returned, carried) => {
  noteDocumentApplied(undefined, null);
  const { tab, hear } = openPage(`${cut}${line('two', '^bravo')}${line('goal', 'india ')}`);
  const clipboard = copied('cut');
  const page = () => document.documentElement.outerHTML;
  const before = page();
  const behind = line('two', 'bravo');
  // Without this exact markup the replacement below would change nothing, and no line would come
  // back.
  expect(before).toContain(behind);
  const goal = tab.querySelector('[data-lumivex-ele-id="goal"]')!;
  // Six is the length of "india ", so the caret stands behind the blank.
  getSelection()!.collapse(goal.firstChild, 6);
  paste(clipboard);
  // Built from the markup taken before the paste: this version has the line in its old place and
  // nothing at the goal.
  const next = before.replace(behind, returned + behind);
  hear('set-content', next, { seq: 1, toBefore: computeMinimalEdit(next, before) });
  expect(tab.textContent).toBe(`bravoindia ${carried}`);
  // The colleague has gone on before the shell could hear of the paste.
  const later = next.replace(returned, returned.replace('fo', 'fo x'));
  // The edit leads back to the version sent first, not to the page, as neither version has the
  // paste in it.
  hear('set-content', later, { seq: 2, toBefore: computeMinimalEdit(later, next) });
  expect(tab.textContent).toBe(`bravoindia ${carried.replace('fo', 'fo x')}`);
  // The text alone would not show an empty element left behind with the same id.
  expect(tab.querySelectorAll('[data-lumivex-ele-id="cut"]')).toHaveLength(1);
});

test('a line that was back before the paste keeps all its words when that is undone, and made again', () => {
  noteDocumentApplied(undefined, null);
  const { tab } = openPage(`${line('cut', '^Zebras walk')}${line('two', '^bravo')}${line('goal', 'india ')}`);
  const clipboard = copied('cut');
  // Put straight into the page, so the id is already there when the paste brings it again.
  tab.querySelector('[data-lumivex-ele-id="two"]')!.before(oneElement(document, line('cut', 'fo'))!);
  getSelection()!.collapse(tab.querySelector('[data-lumivex-ele-id="goal"]')!.firstChild, 6);
  paste(clipboard);
  const words = () => document.querySelector('[data-lumivex-ele-id="cut"]')?.textContent;
  // The first step does nothing, so that the words are also checked right after the paste.
  for (const step of [() => {}, performUndo, performRedo]) {
    step();
    expect(words()).toBe('Zebras walk fo');
  }
});

test('lines that were cut together go back in their order, also where one of them was back before the paste', () => {
  noteDocumentApplied(undefined, null);
  const [cut, two] = [line('cut', 'Zebras walk'), line('two', 'bravo')];
  const { tab, hear } = openPage(
    `${line('goal', 'india')}${cut.replace('Z', '^Z')}${line('other', 'charlie^')}${two}`,
  );
  // Starts from the page as it is now, so a message differs from it in the one replacement alone.
  const change = (seq: number, from: string, to: string) => {
    const told = document.documentElement.outerHTML;
    const next = told.replace(from, to);
    hear('set-content', next, { seq, toBefore: computeMinimalEdit(next, told) });
  };
  change(1, 'india', 'india one');
  const clipboard = copied('cut');
  // The first of the two cut lines comes back whole, while "charlie" stays away.
  change(2, two, cut + two);
  getSelection()!.collapse(tab.querySelector('[data-lumivex-ele-id="goal"]')!.firstChild, 9);
  // What is done between the cut and the paste stays.
  document.execCommand('insertParagraph');
  paste(clipboard);
  expect(tab.textContent).toBe('india oneZebras walkcharliebravo');
  performUndo();
  // Undo takes back the paste alone: the empty paragraph stays, and both lines stand before
  // "bravo" in their old order.
  expect(Array.from(tab.children, ({ textContent }) => textContent)).toEqual([
    'india one',
    '',
    'Zebras walk',
    'charlie',
    'bravo',
  ]);
});

test('the letters of a colleague that stand at the caret after the paste go to their place among the words', () => {
  watchTypingPauses();
  noteDocumentApplied(undefined, null);
  const { tab, hear } = openPage(
    `${line('cut', '^Zebras browwalk home')}${line('two', '^bravo')}${line('goal', 'indi')}`,
  );
  const clipboard = copied('cut');
  tab.querySelector('[data-lumivex-ele-id="two"]')!.before(oneElement(document, line('cut', 'n'))!);
  getSelection()!.collapse(tab.querySelector('[data-lumivex-ele-id="goal"]')!.firstChild, 4);
  document.execCommand('insertText', false, 'a');
  paste(clipboard);
  // Nothing tells yet where the "n" belongs, so it stands at the end, behind a blank.
  expect(tab.textContent).toBe('bravoindiaZebras browwalk home n');
  const told = document.documentElement.outerHTML;
  // Unlike in the first test, this version has the paste in it: "brow" and "n" have become
  // "brown", and the "n" at the end is gone.
  const next = told.replace('browwalk home n', 'brownwalk home');
  hear('set-content', next, { seq: 3, toBefore: computeMinimalEdit(next, told) });
  expect(tab.textContent).toBe('bravoindiaZebras brownwalk home');
});
