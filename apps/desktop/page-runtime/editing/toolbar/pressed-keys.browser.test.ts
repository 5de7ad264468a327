// What somebody has typed beside the page, and meant for it, does there what its keys do.
import { expect, test } from 'vitest';
import { assignIdsToDescendants } from '../../core/identity/element-ids.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { openFrame } from '../../core/test-frame.ts';
import { stopTextEditing } from '../session/text-session.ts';
import { openPage } from '../written-page.ts';
import { applyToolbarAction } from './dispatcher.ts';

/**
 * One press is one toolbar command that carries a whole string. Its characters work as keys one
 * after another, so \b deletes, \n is Enter and \t is Tab.
 */
const press = (value: string) => applyToolbarAction({ command: 'pressKeys', value });

test.each([
  ['<p>teh^</p>', '\b\bhe', '<p>the^</p>'],
  ['<ul><li>a^</li></ul>', '\nb', '<ul><li>a</li><li>b^</li></ul>'],
  ['<p>ab^</p>', '\uE001\uE000c', '<p>ac^</p>'],
  ['<p>a^</p>', ' \uE010b\uE010 c', '<p>a <strong>b</strong> c^</p>'],
  ['<p>-^</p>', ' x', '<ul><li>x^</li></ul>'],
  // Shift and an arrow, Control and Backspace, Control and "a", Control and "z".
  ['<p>one two^</p>', '\uE020\uE001\uE020\uE001ry', '<p>one try^</p>'],
  ['<p>one two^</p>', '\uE021\b\uE021\uE005a ', '<p>a ^one&nbsp;</p>'],
  ['<p>one</p><p>two^</p>', '\uE021ab', '<p>b^</p>'],
  ['<p>one^</p>', ' two\uE021z', '<p>one^</p>'],
  [
    '<table><tbody><tr><td>^1</td><td>2</td></tr></tbody></table>',
    '0\t3',
    '<table><tbody><tr><td>01</td><td>3^</td></tr></tbody></table>',
  ],
])('in %s, %j', (start, keys, end) => {
  const page = openPage(start);
  press(keys);
  expect(page.shown()).toBe(end);
});

test('what was pasted there stands between the letters around it', () => {
  const page = openPage('<p>a^</p>');
  const words = { 'text/html': '<b>big</b> sea', 'text/plain': 'big sea' };
  press('n');
  // The paste comes between two separate presses, so "!" proves that the caret was left behind the
  // pasted words. The bold shows that the HTML was taken and not the plain text.
  page.hear('page:paste', { texts: words, files: [] });
  press('!');
  expect(page.shown()).toBe('<p>an<b>big</b> sea!^</p>');
});

test('each key is let go of, or what it begins would never end', () => {
  openPage('<p>a^</p>');
  const ended: string[] = [];
  const hear = ({ key }: KeyboardEvent) => ended.push(key);
  // The listener stands on the document, which the keyup events reach by bubbling, and it is
  // removed again so that later tests do not fill the list.
  document.addEventListener('keyup', hear);
  press('b\uE001');
  document.removeEventListener('keyup', hear);
  expect(ended).toEqual(['b', 'ArrowLeft']);
});

test('the first letter opens what is selected on a free page, and none is lost', () => {
  openPage('');
  // With no text open, the leading space has to open the selected paragraph and also be written in
  // it.
  stopTextEditing();
  const frame = openFrame('<main><p>one</p><p>two</p></main>');
  assignIdsToDescendants(document.body);
  selectElementForEdit(frame.at('p') as HTMLElement);
  press(' and a half');
  expect(frame.at('main').textContent).toBe('one and a halftwo');
});

test('on a free page, the selected box is copied, cut and pasted by the usual keys, and no copy hides another', () => {
  const frame = openFrame('<main><div id="a" style="left:5px;position:absolute">One</div></main>');
  assignIdsToDescendants(document.body);
  stopTextEditing();
  getSelection()!.removeAllRanges();
  selectElementForEdit(frame.at('#a'));
  const clipboardData = new DataTransfer();
  // One DataTransfer serves all the events, so a paste finds what the copy or cut before it has
  // stored.
  const use = (type: string) =>
    document.body.dispatchEvent(new ClipboardEvent(type, { clipboardData, bubbles: true, cancelable: true }));
  const boxes = () =>
    Array.from(frame.at('main').children, (el) => [el.textContent, el.getBoundingClientRect().x]);
  for (const type of ['copy', 'paste', 'paste']) use(type);
  // Two pastes of a box at 5 land at 15 and 25, ten further on each time. The sort compares text,
  // which puts 5 last.
  expect(boxes().sort()).toEqual([
    ['One', 15],
    ['One', 25],
    ['One', 5],
  ]);
  selectElementForEdit(frame.at('main').lastElementChild as HTMLElement);
  // A box that was cut leaves its place free, so its paste returns to the same x and is not moved
  // on.
  const before = boxes();
  use('cut');
  expect(boxes()).toHaveLength(2);
  use('paste');
  expect(boxes().sort()).toEqual(before.sort());
});
