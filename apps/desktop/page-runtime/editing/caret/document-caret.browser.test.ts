import { expect, test } from 'vitest';
import { openContextMenu } from '../../core/input/context-menu.ts';
import { paste } from '../clipboard/test-clipboard.ts';
import { openPage } from '../written-page.ts';
import { ensureDocumentCaret } from './document-caret.ts';

test.each([
  [
    '<table><tbody><tr><td>a</td></tr></tbody></table>',
    '<table><tbody><tr><td>x<br>y^a</td></tr></tbody></table>',
  ],
  [
    '<header data-lx-doc-header=""><p>h</p></header><p>a</p>',
    '<header data-lx-doc-header=""><p>h</p></header><p>x</p><p>y^a</p>',
  ],
  ['<ul><li>a<ul><li>b</li></ul></li></ul>', '<ul><li>x</li><li>y^a<ul><li>b</li></ul></li></ul>'],
])('who pastes right after opening a document writes in the first line of %s', (start, end) => {
  const page = openPage(start);
  getSelection()!.removeAllRanges();
  ensureDocumentCaret();
  paste({ text: 'x\ny' });
  expect(page.shown()).toBe(end);
});

test('the menu key is about the line with the caret, not about the whole document', () => {
  const { tab, posted } = openPage('<p>a</p><ul><li>b^c</li></ul>');
  tab.addEventListener('contextmenu', openContextMenu, { once: true });
  tab.dispatchEvent(new PointerEvent('contextmenu', { button: -1, pointerType: 'mouse', cancelable: true }));
  expect(posted.filter(({ channel }) => channel === 'context-menu')).toMatchObject([
    { payload: { tagName: 'li', textContent: 'bc' } },
  ]);
});
