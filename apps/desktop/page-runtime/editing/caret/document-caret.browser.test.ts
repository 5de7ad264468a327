import { expect, test } from 'vitest';
import { openContextMenu } from '../../core/input/context-menu.ts';
import { setSelectedElement } from '../../core/selection/selected-element.ts';
import { paste } from '../clipboard/test-clipboard.ts';
import { openPage } from '../written-page.ts';
import { takeKeyboard } from './caret-return.ts';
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

test('a document that gets the keyboard before anybody has pressed into it has the caret below its header', () => {
  const { tab } = openPage('<header data-lx-doc-header=""><p>h</p></header><p>a</p>');
  tab.blur();
  getSelection()!.removeAllRanges();
  takeKeyboard(tab);
  expect(document.activeElement).toBe(tab);
  expect(getSelection()!.anchorNode!.textContent).toBe('a');
});

test.each([
  ['the line with the caret', '<p>a</p><ul><li>b^c</li></ul>', { tagName: 'li', textContent: 'bc' }],
  [
    'the picture that is selected',
    '<p>a^</p><p><img data-lumivex-ele-id="i" src="data:,"></p>',
    { tagName: 'img' },
  ],
])('the menu key is about %s, not about what is around it', (_, inner, subject) => {
  const { tab, posted } = openPage(inner);
  const picture = tab.querySelector('img');
  if (picture) setSelectedElement(picture);
  tab.addEventListener('contextmenu', openContextMenu, { once: true });
  tab.dispatchEvent(new PointerEvent('contextmenu', { button: -1, pointerType: 'mouse', cancelable: true }));
  expect(posted.filter(({ channel }) => channel === 'context-menu')).toMatchObject([{ payload: subject }]);
});
