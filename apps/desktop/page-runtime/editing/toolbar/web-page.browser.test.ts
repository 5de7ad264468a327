import { beforeEach, expect, test } from 'vitest';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import type { EditOp } from '#shared/page/edit-operation.ts';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { assignIdsToDescendants } from '../../core/identity/element-ids.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { openFrame, type TestFrame } from '../../core/test-frame.ts';
import { startTextEditing, stopTextEditing } from '../session/text-session.ts';
import { openPage } from '../written-page.ts';
import { applyToolbarAction } from './dispatcher.ts';

let frame: TestFrame;
/** What the shell holds: the page as it was opened, with each posted operation put into it. */
let copy: HTMLElement;

beforeEach(() => void openPage(''));

function open(html: string): void {
  stopTextEditing();
  frame = openFrame(`<main>${html}</main>`);
  undoManager.undoStack = [];
  undoManager.redoStack = [];
  landed = 0;
  assignIdsToDescendants(document.body);
  copy = frame.at('main').cloneNode(true) as HTMLElement;
}

const plain = (el: Element) =>
  el.innerHTML.replace(/ (data-lumivex-ele-id|contenteditable|class)="[^"]*"/g, '');

/** The page, which the shell's copy must equal. */
function page(): string {
  const ops = frame.posted('operation') as EditOp[];
  for (const op of ops.slice(landed)) {
    const holder = document.createElement('div');
    holder.append(copy);
    const el = [...holder.querySelectorAll('*')].find((each) => elementIdOf(each) === op.elementId)!;
    if ('newInnerHTML' in op) el.innerHTML = op.newInnerHTML;
    else if ('newOuterHTML' in op) el.outerHTML = op.newOuterHTML;
    copy = holder.firstElementChild as HTMLElement;
  }
  landed = ops.length;
  const shown = plain(frame.at('main'));
  expect(plain(copy)).toBe(shown);
  return shown;
}
let landed = 0;

/** What is on the page , a command for it, and the page afterwards. One undo takes it back. */
test.each<[string, string, string, string, 'selected' | 'open']>([
  [
    'a paragraph',
    '<p id="x">a</p><p>b</p>',
    'insertUnorderedList',
    '<ul><li id="x">a</li></ul><p>b</p>',
    'selected',
  ],
  [
    'a row within a row',
    '<ul><li>a<ul><li id="x">b</li></ul></li></ul>',
    'insertUnorderedList',
    '<ul><li>a</li></ul><p id="x">b</p>',
    'open',
  ],
  ['a row', '<ul><li id="x">a</li></ul>', 'insertOrderedList', '<ol><li id="x">a</li></ol>', 'selected'],
  [
    'a row within a row',
    '<ul><li>a<ul><li id="x">b</li></ul></li></ul>',
    'outdent',
    '<ul><li>a</li><li id="x">b</li></ul>',
    'selected',
  ],
  ['a list', '<ul id="x"><li>a</li><li>b</li></ul>', 'insertUnorderedList', '<p>a</p><p>b</p>', 'selected'],
  [
    'a paragraph',
    '<p id="x">a</p>',
    'justifyCenter',
    '<p id="x" style="text-align: center;">a</p>',
    'selected',
  ],
  ['a paragraph', '<p id="x">a</p>', 'justifyRight', '<p id="x" style="text-align: right;">a</p>', 'open'],
  [
    'words in a paragraph',
    '<p>a <b id="x">b</b></p>',
    'justifyRight',
    '<p style="text-align: right;">a <b id="x">b</b></p>',
    'selected',
  ],
])('%s: %s, %s', (_, before, command, after, how) => {
  open(before);
  const el = frame.at('#x');
  if (how === 'open') startTextEditing(el);
  else selectElementForEdit(el);

  applyToolbarAction({ command });
  expect(page()).toBe(after);
  expect(undoManager.undoStack).toHaveLength(1);
  performUndo();
  stopTextEditing();
  expect(page()).toBe(before);
});

test('a heading for all lines of a box is one step', () => {
  const box = '<div data-lumivex-box="" id="x"><p>a</p><p>b</p></div>';
  open(`<section data-lumivex-slide="">${box}</section>`);
  selectElementForEdit(frame.at('#x'));
  applyToolbarAction({ command: 'setBlockType', value: 'h3' });
  expect(frame.at('#x').textContent).toBe('ab');
  expect(document.querySelectorAll('h3')).toHaveLength(2);
  performUndo();
  expect(document.querySelectorAll('h3')).toHaveLength(0);
});

test('a block that came in while somebody writes is taken back before their words', () => {
  open('<p id="x">a</p>');
  startTextEditing(frame.at('#x'));
  getSelection()!.selectAllChildren(frame.at('#x'));
  document.execCommand('insertText', false, 'abc');
  applyToolbarAction({ command: 'insertGeneratedBlock', value: '<blockquote>new</blockquote>' });
  expect(frame.at('main').textContent).toBe('abcnew');
  performUndo();
  expect(frame.at('main').textContent).toBe('abc');
});
