import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { undoManager } from '../../core/history/undo-history.ts';
import { installReadOnly } from '../../core/locks/read-only-mode.ts';
import { type OpenedSheet, openSheet } from '../opened-sheet.ts';

const ROWS = [
  ['Bread', '3'],
  ['Soup', '4'],
];
const told = ({ posted }: OpenedSheet) =>
  posted.filter(({ channel }) => channel === 'sheet:typed').at(-1)?.payload;

test.each([
  ['A2', 'Stew', { r: 1, c: 0, html: />Stew<\/td>$/ }],
  ['B2', '=B1*2', { r: 1, c: 1, html: /data-lx-grid-formula="=B1\*2"/ }],
  ['D1', 'far', { r: 0, c: 3, html: />far<\/td>$/ }],
  ['B5', 'below', { r: 4, c: 1, below: 3, html: />below<\/td>$/ }],
])('what is typed into %s is told before it is done with, and changes nothing', async (at, text, cell) => {
  const sheet = openSheet(ROWS);
  const before = sheet.saved();
  await userEvent.click(sheet.cell(at));
  await userEvent.keyboard(text);
  const expected = { ...cell, html: expect.stringMatching(cell.html) };
  await vi.waitFor(() => expect(told(sheet)).toMatchObject({ tableId: 'grid', ...expected }));
  expect(sheet.posted.some(({ channel }) => channel === 'operation')).toBe(false);
  expect(undoManager.undoStack).toEqual([]);
  expect(sheet.saved()).toBe(before);

  await userEvent.keyboard('{Escape}{Escape}');
  await vi.waitFor(() => expect(told(sheet)).toBeNull());
  expect(sheet.saved()).toBe(before);
});

test('what is typed into the bar is told, too, and no more once its cell has it', async () => {
  const sheet = openSheet(ROWS);
  await userEvent.click(sheet.cell('A1'));
  await userEvent.click(document.querySelector('.lxk-grid-input')!);
  await userEvent.keyboard('!');
  await vi.waitFor(() =>
    expect(told(sheet)).toMatchObject({ r: 0, c: 0, html: expect.stringContaining('Bread!') }),
  );
  // Whoever saves has it in the cell; whoever goes on in the bar has something new there.
  sheet.hear('typing:flush', { id: 'a' });
  expect(told(sheet)).toBeNull();
  await userEvent.keyboard('?');
  await vi.waitFor(() => expect(told(sheet)).toMatchObject({ html: expect.stringContaining('Bread!?') }));
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(told(sheet)).toBeNull());
  const channels = sheet.posted.map(({ channel }) => channel);
  expect(channels.indexOf('operation')).toBeLessThan(channels.lastIndexOf('sheet:typed'));
});

test.each(['A2', 'B5'])(
  'Escape takes back what is typed into %s, also when the page was saved meanwhile',
  async (at) => {
    const sheet = openSheet(ROWS);
    const before = sheet.saved();
    await userEvent.click(sheet.cell(at));
    await userEvent.keyboard('St');
    sheet.hear('typing:flush', { id: 'away', isEntryKept: true });
    expect(sheet.saved()).toBe(before);
    sheet.hear('typing:flush', { id: 'a' });
    // Whoever leaves the page now would have it there twice.
    expect(told(sheet)).toBeNull();
    await userEvent.keyboard('ew');
    sheet.hear('typing:flush', { id: 'b' });
    expect(sheet.saved()).toContain('>Stew</td>');
    await userEvent.keyboard('{Escape}');
    expect(sheet.saved()).toBe(before);
    expect(undoManager.undoStack).toEqual([]);
  },
);

test.each(['A2', 'B5'])('so it does in the bar, for %s', async (at) => {
  const sheet = openSheet(ROWS);
  const before = sheet.saved();
  await userEvent.click(sheet.cell(at));
  await userEvent.click(document.querySelector('.lxk-grid-input')!);
  for (const letters of ['=B', '1*']) {
    await userEvent.keyboard(letters);
    sheet.hear('typing:flush', { id: letters });
  }
  expect(sheet.saved()).not.toBe(before);
  await userEvent.keyboard('{Escape}');
  expect(sheet.saved()).toBe(before);
  expect(undoManager.undoStack).toEqual([]);
  // The person is in that cell again.
  await userEvent.keyboard('Tea{Enter}');
  expect(sheet.cell(at).textContent).toBe('Tea');
});

test('when a page is closed to writing, what stands in the bar goes into its cell, and the bar opens with the page', async () => {
  installReadOnly();
  const sheet = openSheet(ROWS);
  await userEvent.click(sheet.cell('A1'));
  const input = document.querySelector<HTMLInputElement>('.lxk-grid-input')!;
  await userEvent.click(input);
  await userEvent.keyboard('!');
  sheet.hear('set-editor-readonly', { readOnly: true });
  expect([sheet.cell('A1').textContent, input.readOnly]).toEqual(['Bread!', true]);
  sheet.hear('set-editor-readonly', { readOnly: false });
  expect(input.readOnly).toBe(false);
});
