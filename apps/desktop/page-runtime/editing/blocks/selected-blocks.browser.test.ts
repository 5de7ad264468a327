import { beforeEach, expect, test } from 'vitest';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { assignIdsToDescendants } from '../../core/identity/element-ids.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { openFrame, type TestFrame } from '../../core/test-frame.ts';
import { stopTextEditing } from '../session/text-session.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { openPage } from '../written-page.ts';
import { selectedBlocks, selectedLines } from './selected-blocks.ts';

beforeEach(() => void openPage(''));

let frame: TestFrame;
function open(html: string): string {
  stopTextEditing();
  frame = openFrame(html);
  undoManager.undoStack = [];
  undoManager.redoStack = [];
  assignIdsToDescendants(document.body);
  getSelection()!.removeAllRanges();
  return document.body.innerHTML;
}

const slide = (inner: string) => `<section data-lumivex-slide="">${inner}</section>`;
const TABLE = '<table id="x"><tbody><tr><td>a</td><td>b</td></tr></tbody></table>';

/** What is selected is `#x`. "aligned" and "listed" name the elements that an alignment and a list are for. */
test.each([
  ['a table on a slide', slide(`<div data-lumivex-box=""><p>one</p></div>${TABLE}`), 'table', ''],
  ['a table in a box of its own', slide(`<div data-lumivex-box="" id="x">${TABLE}</div>`), 'div', ''],
  ['a picture on a slide', slide('<img id="x"><h1>one</h1>'), '', ''],
  ['a picture in a section', '<section><p>one</p><img id="x"></section>', '', ''],
  ['a drawing', slide('<svg id="x"><text>one</text></svg>'), '', ''],
  ['a picture in a paragraph', '<p>one <img id="x"></p>', 'p', 'p'],
  ['a link in a paragraph', '<section><p><b>one <a id="x">two</a></b></p></section>', 'p', 'p'],
  ['a link in a cell', '<table><tbody><tr><td><a id="x">a</a></td></tr></tbody></table>', 'td', 'td'],
  ['a link in a caption', '<table><caption><a id="x">a</a></caption></table>', 'caption', 'caption'],
  ['a link in a row', '<ul><li><a id="x">a</a><ul><li>b</li></ul></li></ul>', 'li', 'li'],
  ['a link between blocks', '<section><a id="x">a</a><p>b</p></section>', '', ''],
  ['a card', '<div id="x"><h2>a</h2><p>b</p></div>', 'div', ''],
  ['a card with one line', '<div id="x">a</div>', 'div', 'div'],
  ['a row of a table', '<table><tbody><tr id="x"><td>a</td></tr></tbody></table>', 'tr', ''],
  ['a list', '<ol id="x"><li>a</li></ol>', 'ol', 'ol'],
  ['a box', slide('<div data-lumivex-box="" id="x"><p>a</p><ul><li>b</li></ul></div>'), 'p li', 'p li'],
  ['a box that is a line', slide('<h1 data-lumivex-box="" id="x">a</h1>'), 'h1', 'h1'],
  ['code in a box', slide('<div data-lumivex-box="" id="x"><pre><code>a</code></pre></div>'), 'pre', 'pre'],
  ['a division in a box', slide('<div data-lumivex-box="" id="x"><div>a</div></div>'), 'div', 'div'],
  [
    'a form on a slide',
    slide('<form data-lumivex-box="" id="x"><div><label>a</label></div></form>'),
    'form',
    '',
  ],
  [
    'a shape',
    '<div data-lx-shape="oval" id="x"><svg></svg><div data-lx-shape-text="">a</div></div>',
    'div',
    '',
  ],
])('%s', (_, html, aligned, listed) => {
  const before = open(html);
  selectElementForEdit(frame.at('#x'));
  const names = (els: Element[]) => els.map((el) => el.localName).join(' ');
  expect([names(selectedBlocks()), names(selectedLines())]).toEqual([aligned, listed]);
  expect(document.querySelectorAll('p').length).toBe(before.split(/<p[ >]/).length - 1);
});

test.each(['insertUnorderedList', 'insertChecklist', 'justifyCenter', 'indent', 'setBlockType'])(
  'a picture stands alone on a slide: %s leaves the slide as it is',
  (command) => {
    open(slide('<img id="x"><h1>one</h1>'));
    selectElementForEdit(frame.at('#x'));
    const before = frame.at('section').outerHTML;
    applyToolbarAction({ command: command as CommandName, value: 'h2' });
    expect(frame.at('section').outerHTML).toBe(before);
    expect(frame.posted('operation')).toEqual([]);
  },
);

const QUIZ = '<section data-lx-object="" contenteditable="false"><h3>q</h3><p>a</p></section>';

test('all of a document becomes normal text, a list, or is centred, but for the cards in it', () => {
  for (const [command, value, count] of [
    ['setBlockType', 'p', ':scope > p'],
    ['insertUnorderedList', '', 'li'],
    ['justifyCenter', '', '[style]'],
  ] as const) {
    const page = openPage(`<h2>^one</h2>${QUIZ}<h2>two^</h2>`);
    applyToolbarAction({ command, value });
    expect(page.shown()).toContain(QUIZ);
    expect(page.tab.querySelectorAll(count)).toHaveLength(2);
  }
  // Whoever writes in the card means its words.
  const page = openPage('<h2>one</h2><section data-lx-object=""><h3>q^</h3></section>');
  applyToolbarAction({ command: 'setBlockType', value: 'p' });
  expect(page.shown()).toBe('<h2>one</h2><section data-lx-object=""><p>q^</p></section>');
});

test('a list in a cell or a caption is saved, and can be taken back', () => {
  for (const command of ['insertUnorderedList', 'insertChecklist']) {
    for (const html of [
      '<table><tbody><tr><td>a <a id="x">b</a></td></tr></tbody></table>',
      '<table><caption><a id="x">b</a></caption><tbody></tbody></table>',
    ]) {
      open(html);
      selectElementForEdit(frame.at('#x'));
      applyToolbarAction({ command: command as CommandName });
      expect(document.querySelectorAll(':is(td, caption) > ul > li > a')).toHaveLength(1);
      expect(JSON.stringify(frame.posted('operation'))).toContain('<li');
      performUndo();
      expect(document.querySelector('ul')).toBeNull();
    }
  }
});

test('what nobody has selected stays as it is, also where a caret was left', () => {
  open(`<p id="x">a</p>${slide('<div data-lumivex-box=""><p>b</p></div>')}`);
  const before = document.body.innerHTML;
  for (const place of document.querySelectorAll('p')) {
    getSelection()!.collapse(place.firstChild, 1);
    for (const command of ['insertChecklist', 'indent', 'setBlockType'])
      applyToolbarAction({ command: command as CommandName, value: 'h2' });
  }
  expect(document.body.innerHTML).toBe(before);
});
