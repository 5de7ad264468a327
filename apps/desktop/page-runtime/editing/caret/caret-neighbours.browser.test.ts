import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { performUndo } from '../../core/history/undo-history.ts';
import { openPage } from '../written-page.ts';
import { footnoteMarkAtCaret, objectBesideCaret } from './caret-neighbours.ts';
import { checklistBoxAt, toggleChecklistItem } from './checklist-boxes.ts';

test('a press in front of a row ticks it; its words are text', () => {
  const page = openPage(
    '<ul data-lx-list="check" style="padding: 0; list-style: none"><li style="padding-left: 20px"><span style="padding-left: 24px">one</span></li></ul>',
  );
  const row = page.tab.querySelector('li')!;
  const edge = row.getBoundingClientRect().left + 20;
  const hits = [-3, -2, -1, 0, 12].map((x) => checklistBoxAt(row, edge + x) === row);
  expect(hits).toEqual([false, true, true, false, false]);
  row.innerHTML = '';
  expect(checklistBoxAt(row, edge + 10)).toBe(row);
});

test('undoing what was typed after a tick leaves the tick', async () => {
  const page = openPage('<ul data-lx-list="check"><li data-lumivex-ele-id="a">one^</li></ul>');
  toggleChecklistItem(page.tab.querySelector('li')!);
  expect(page.posted.findLast(({ channel }) => channel === 'content-changed')?.payload).toMatchObject({
    attributeOps: [{ elementId: 'a', attribute: 'data-lx-checked', value: '' }],
  });
  await userEvent.keyboard('{Enter}two');
  performUndo();
  expect(page.shown()).toBe('<ul data-lx-list="check"><li data-lx-checked="">one^</li></ul>');
});

test('Backspace takes a footnote mark whole', async () => {
  const page = openPage('<p>one<sup data-lx-fn="1">1</sup>^ two</p>');
  await userEvent.keyboard('{Backspace}');
  expect(page.shown()).toBe('<p>one^ two</p>');
});

test.each([
  ['<p>one ^two</p>', '<p>one </p><p>^two</p>'],
  ['<p>one <b>two </b>^three</p>', '<p>one <b>two </b></p><p>^three</p>'],
  ['<p>one&nbsp;&nbsp;^two</p>', '<p>one&nbsp;&nbsp;</p><p>^two</p>'],
])('a line that is split behind a space ends with a plain one: %s', async (inner, expected) => {
  const page = openPage(inner);
  await userEvent.keyboard('{Enter}');
  expect(page.shown()).toBe(expected);
});

test('a click on the right half of a footnote number means the place behind it', async () => {
  const page = openPage('<p>one<sup data-lx-fn="1">12</sup> two</p>');
  const { left, width } = page.tab.querySelector('sup')!.getBoundingClientRect();
  for (const [part, place] of [
    [0.25, 'one^<sup data-lx-fn="1">12</sup> two'],
    [0.75, 'one<sup data-lx-fn="1">12</sup>^ two'],
  ] as const) {
    getSelection()!.collapse(page.tab.querySelector('p')!.firstChild, 3);
    page.tab.dispatchEvent(new MouseEvent('mouseup', { bubbles: true, clientX: left + width * part }));
    await new Promise((done) => setTimeout(done));
    expect(page.shown()).toBe(`<p>${place}</p>`);
  }
});

test.each([
  ['Backspace', '<figure data-lx-object></figure><ul><li>^one</li><li>two</li></ul>', true],
  ['Backspace', '<figure data-lx-object></figure><ul><li>one</li><li>^two</li></ul>', false],
  ['Delete', '<ul><li>one</li><li>two^</li></ul><figure data-lx-object></figure>', true],
  ['Delete', '<p>o^ne</p><figure data-lx-object></figure>', false],
])('%s beside an object: %s', (key, inner, found) => {
  const page = openPage(inner);
  expect(objectBesideCaret(page.tab, key)).toBe(found ? page.tab.querySelector('figure') : null);
});

test('a footnote mark is found behind empty texts', () => {
  const page = openPage('<p>one<sup data-lx-fn="1">1</sup>two</p>');
  const mark = page.tab.querySelector('sup')!;
  mark.after(new Text(''), new Text('\u200B'));
  getSelection()!.collapse(mark.parentNode!.lastChild, 0);
  expect([footnoteMarkAtCaret('Backspace'), footnoteMarkAtCaret('Delete')]).toEqual([mark, null]);
});
