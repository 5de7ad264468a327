import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { performUndo } from '../../core/history/undo-history.ts';
import { openPage } from '../written-page.ts';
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
