/*
 * Runs list, link, block type and cut commands on several selected elements in a real page and
 * compares the markup before, after and after one undo. The code under test reaches text editing
 * only through the neighbour objects, so the real functions are plugged in there first, with two
 * small replacements for links. `run` opens a page, gives ids, selects and sends the command;
 * `page` and `toast` then read what came of it.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import {
  convertBlockTag,
  resolveBlockTypeTarget,
  resolveDesiredBlockTag,
} from '../../editing/blocks/block-type.ts';
import { nearestListBlock } from '../../editing/blocks/chosen-blocks.ts';
import { linesOf } from '../../editing/blocks/selected-blocks.ts';
import { toggleChosenLines } from '../../editing/lists/list-toggle.ts';
import { isTextLeafBlock } from '../../editing/session/text-hosts.ts';
import { performUndo } from '../history/undo-history.ts';
import { assignIdsToDescendants } from '../identity/element-ids.ts';
import { canvas, provideCanvas } from '../neighbours/canvas.ts';
import { provideTextEditing, textEditing } from '../neighbours/text-editing.ts';
import { openFrame, type TestFrame } from '../test-frame.ts';
import { computeCommonFormatting } from './common-formatting.ts';
import { forSeveral, MULTI_COMMANDS } from './multi-commands.ts';
import { setMultiSelectedElements } from './multi-selection.ts';
import { multiSelectedElements } from './selected-elements.ts';

/**
 * Spread copies, taken while the module loads and so before `beforeAll` provides other functions;
 * `afterAll` hands them back.
 */
const neutral = { canvas: { ...canvas }, text: { ...textEditing } };
/**
 * One spy stands for the single-element version of each command. Unless something clears it
 * between tests, a command that wrongly falls through to it in an earlier test also breaks the
 * count of one expected further down.
 */
const forOne = vi.fn();
const commands = forSeveral({
  insertUnorderedList: forOne,
  insertOrderedList: forOne,
  insertChecklist: forOne,
  insertLink: forOne,
  setBlockType: forOne,
});

beforeAll(() => {
  provideCanvas({ isTextLeafBlock });
  provideTextEditing({
    nearestListBlock,
    toggleChosenLines,
    linesOf,
    convertBlockTag,
    resolveBlockTypeTarget,
    resolveDesiredBlockTag,
    // An empty answer means refused to `applyMultiLink`. Other addresses pass as typed, so `new`
    // appears unchanged in the expected markup.
    __normalizeLinkUrl: (typed) => (typed.startsWith('javascript:') ? '' : typed),
    // Leaves out the third argument, the new tab, so the expected links carry nothing but `href`.
    __stampLinkAttrs: (link, address) => link.setAttribute('href', address),
  });
});
afterAll(() => {
  provideCanvas(neutral.canvas);
  provideTextEditing(neutral.text);
});
// `toast` reads the first one it finds, so one left from an earlier row would be taken for the
// answer of the next.
beforeEach(() => {
  for (const toast of document.querySelectorAll('[data-veskarune-overlay="toast"]')) toast.remove();
});

/**
 * `page` reads through this, so a test that opens its page without `run` has to assign it before
 * calling `page`.
 */
let frame: TestFrame;
/** Selects everything in the main part of a page and runs a command for it. */
function run(html: string, command: keyof typeof commands, value?: string): void {
  frame = openFrame(`<main>${html}</main>`);
  assignIdsToDescendants(document.body);
  // Rows are selected in place of their list: `<ul><li>a</li></ul><p>b</p>` gives the `li` and the
  // `p`, never the `ul`.
  setMultiSelectedElements([
    ...document.querySelectorAll('main > :not(ul, ol), main > ul > li, main > ol > li'),
  ]);
  commands[command]!({ command: command as CommandName, ...(value === undefined ? {} : { value }) });
}
/** The page without ids. */
const page = () => frame.at('main').innerHTML.replace(/ data-lumivex-ele-id="[^"]*"/g, '');
/**
 * Empty when there is no toast, which is what a command leaves behind when it skipped nothing.
 */
const toast = () => document.querySelector('[data-veskarune-overlay="toast"]')?.textContent ?? '';

// In the mixed row only `b` is not listed yet, so it alone is converted and gets a list of its
// own. When all are rows of that kind already, the same command takes them out. The picture has no
// line of text: one applied and one skipped make "1 of 2". Undo must also leave the page alone
// where nothing was changed.
test.each([
  ['a mixed selection', '<ul><li>a</li></ul><p>b</p>', '<ul><li>a</li></ul><ul><li>b</li></ul>', ''],
  ['neighbours', '<p>a</p><p>b</p>\n<p>c</p>', '<ul><li>a</li><li>b</li><li>c</li></ul>\n', ''],
  ['rows of such a list', '<ul><li>a</li><li>b</li></ul>', '<p>a</p><p>b</p>', ''],
  [
    'pictures',
    '<img><hr>',
    '<img><hr>',
    'Nothing to change — a list needs text, and none of the selection has any.',
  ],
  [
    'text and a picture',
    '<p>a</p><img>',
    '<ul><li>a</li></ul><img>',
    'Applied to 1 of 2 — 1 element skipped (a list needs text).',
  ],
])('a list of %s', (_, before, after, said) => {
  run(before, 'insertUnorderedList');
  expect(page()).toBe(after);
  expect(toast()).toBe(said);
  performUndo();
  expect(page()).toBe(before);
});

// Being in a list is not enough to count as listed, the kind must match. Neither row is in an
// `ol`, so both are converted and not taken out.
test('rows of a bulleted list are numbered, all of them', () => {
  run('<ul><li>a</li><li>b</li></ul>', 'insertOrderedList');
  expect(page()).toBe('<ol><li>a</li><li>b</li></ol>');
});

const CHECK = '<ul data-lx-list="check">';

// The `hr` is skipped and stays between the paragraphs, so they end in two lists. Rows of an `ol`
// do not count as checked rows and are converted; the card of two blocks is left whole while `c`
// beside it changes.
test.each([
  [
    'paragraphs',
    '<p>a</p><p>b</p><hr><p>c</p>',
    `${CHECK}<li>a</li><li>b</li></ul><hr>${CHECK}<li>c</li></ul>`,
  ],
  ['rows', '<ol><li>a</li><li>b</li></ol>', `${CHECK}<li>a</li><li>b</li></ul>`],
  ['rows of a checklist', `${CHECK}<li>a</li><li>b</li></ul>`, '<p>a</p><p>b</p>'],
  ['a card', '<div><h2>a</h2><p>b</p></div><p>c</p>', `<div><h2>a</h2><p>b</p></div>${CHECK}<li>c</li></ul>`],
])('a checklist of %s', (_, before, after) => {
  run(before, 'insertChecklist');
  expect(page()).toBe(after);
  performUndo();
  expect(page()).toBe(before);
});

// The boxes are selected again before the second command, because changing the block type leaves
// the three new headings selected in their place.
test('lists and headings go into the boxes of a slide that are selected, line by line', () => {
  const box = (inner: string) => `<div data-lumivex-box="">${inner}</div>`;
  const both = () => setMultiSelectedElements([...document.querySelectorAll('[data-lumivex-box]')]);
  run(`<section data-lumivex-slide="">${box('<p>a</p><p>b</p>')}${box('<p>c</p>')}</section>`, 'insertLink');
  both();
  commands.setBlockType!({ command: 'setBlockType', value: 'h3' });
  expect(page()).toContain(`${box('<h3>a</h3><h3>b</h3>')}${box('<h3>c</h3>')}`);
  both();
  commands.insertUnorderedList!({ command: 'insertUnorderedList' });
  expect(page()).toContain(`${box('<ul><li>a</li><li>b</li></ul>')}${box('<ul><li>c</li></ul>')}`);
});

// `a` has no link, so its whole content is wrapped; the second paragraph holds one, so only that
// link's address changes. The shell gets one operation for each, yet a single undo takes back
// both. Skipped elements stay selected, hence four.
test('a link for all: new ones, changed ones, and what cannot be one', () => {
  const html = '<p>a</p><p>b <a href="old">c</a></p><img><hr>';
  run(html, 'insertLink', 'new');
  expect(page()).toBe('<p><a href="new">a</a></p><p>b <a href="new">c</a></p><img><hr>');
  expect(toast()).toBe('Applied to 2 of 4 — 2 elements skipped (a link needs text or an existing link).');
  expect(frame.posted('operation').map(({ type }) => type)).toEqual(['elementReplace', 'elementReplace']);
  expect(multiSelectedElements).toHaveLength(4);
  performUndo();
  expect(page()).toBe(html);
});

test('an address that runs a script is refused before anything changes', () => {
  run('<p>a</p>', 'insertLink', 'javascript:x()');
  expect(page()).toBe('<p>a</p>');
  expect(toast()).toBe('This address cannot be used for a link.');
});

// The row `c` is no target for a block type and stays. With an `h1` outside the selection, the
// wish for `h1` gives `h2`. Paragraphs are selected afresh there, since the command before had
// selected the headings that undo took away.
test('a title among others on the page becomes a second-level heading, and stays selected', () => {
  run('<p>a</p><p>b</p><ul><li>c</li></ul>', 'setBlockType', 'h1');
  expect(page()).toBe('<h1>a</h1><h1>b</h1><ul><li>c</li></ul>');
  run('<p>a</p><p>b</p>', 'setBlockType', 'h1');
  performUndo();
  expect(page()).toBe('<p>a</p><p>b</p>');
  frame.at('main').insertAdjacentHTML('beforebegin', '<h1>x</h1>');
  setMultiSelectedElements([...document.querySelectorAll('p')]);
  commands.setBlockType!({ command: 'setBlockType', value: 'h1' });
  expect(page()).toBe('<h2>a</h2><h2>b</h2>');
  expect(multiSelectedElements.map((el) => el.localName)).toEqual(['h2', 'h2']);
});

// Opened without `run`, which would select the paragraph; even one element selected that way goes
// through the code for several.
test('without several elements the command is for the text', () => {
  openFrame('<p>a</p>');
  commands.insertLink!({ command: 'insertLink', value: 'x' });
  expect(forOne).toHaveBeenCalledOnce();
});

// The spaces on both sides of `b` stay, so two stand between `a` and `c`. The `data-lxp-x` mark is
// missing from the copy and does not come back with undo either.
test('cutting copies clean markup and comes back in one step, words around it in their place', () => {
  const html = '<p>a <b>b</b> c</p><p data-lxp-x="1">d</p>';
  frame = openFrame(`<main>${html}</main>`);
  assignIdsToDescendants(document.body);
  setMultiSelectedElements([frame.at('b'), frame.at('p:last-child')]);
  MULTI_COMMANDS.cutMulti!({ command: 'cutMulti' });
  const { __veskaruneCopiedElementsList: copies } = window as { __veskaruneCopiedElementsList?: string[] };
  expect(copies?.join('\n').replace(/ data-lumivex-ele-id="[^"]*"/g, '')).toBe('<b>b</b>\n<p>d</p>');
  expect(page()).toBe('<p>a  c</p>');
  performUndo();
  expect(page()).toBe('<p>a <b>b</b> c</p><p>d</p>');
});

// For the list tag, null means that the elements differ and an empty string that they agree on
// being in no list. Color is equal and kept in computed form; font size differs, so its value is
// null and its name is in `mixed`. An empty selection gives null for both tags with nothing mixed.
test('what several elements have in common', () => {
  const { at } = openFrame(
    '<ol><li><p style="color:red">a</p></li></ol><p style="color:red;font-size:30px">b</p><p style="color:red">c</p>',
  );
  const [inList, big, plain] = document.querySelectorAll('p');
  const common = computeCommonFormatting([inList!, big!]);
  expect(common).toMatchObject({
    tagName: 'p',
    listTag: null,
    values: { color: 'rgb(255, 0, 0)', fontSize: null },
  });
  expect(common.mixed[0]).toBe('fontSize');
  expect(computeCommonFormatting([big!, plain!]).listTag).toBe('');
  expect(computeCommonFormatting([at('li'), inList!])).toMatchObject({ tagName: null, listTag: 'ol' });
  expect(computeCommonFormatting([])).toEqual({ values: {}, mixed: [], tagName: null, listTag: null });
});
