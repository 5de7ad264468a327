import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { applyNewContent } from '../../core/collaboration/new-content.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { openSheet } from '../opened-sheet.ts';
import { arriveAtGridCell } from '../selection/moves.ts';

test.each<[string, (row: HTMLTableRowElement) => void, string[][]]>([
  [
    'whose column others delete goes on in it',
    ({ cells }) => {
      cells[1]!.remove();
      cells[1]!.setAttribute('data-lx-grid-formula', '=#REF!*2');
    },
    [
      ['1', '2', '4'],
      ['3', '75', '150'],
    ],
  ],
  [
    'whose cell others merge into the one before goes on in that',
    ({ cells }) => {
      cells[1]!.remove();
      cells[0]!.colSpan = 2;
    },
    [
      ['1', '0'],
      ['3 75', '0'],
    ],
  ],
  [
    'whose row others hide by a filter goes on in it',
    (row) => {
      row.hidden = row.cells[0]!.textContent === '3';
    },
    [
      ['1', '2', '4'],
      ['3', '75', '150'],
    ],
  ],
])('whoever is in the middle of a number and %s', async (_, change, shown) => {
  const script = document.createElement('script');
  onTestFinished(() => script.remove());
  const marks = ['tr, td:not([data-lxp-padcol])', 'tr'];
  const ways = marks.flatMap((each) => [true, false].map((is) => [each, is, false] as const));
  // Last, the page has a script of its own.
  for (const [marked, isKnown, draws] of [
    ...ways,
    [marks[0]!, true, true] as const,
    [marks[1]!, true, true] as const,
  ]) {
    if (draws) document.head.append(script);
    const sheet = openSheet([
      ['1', '2', '=B1*2'],
      ['3', '4', '=B2*2'],
    ]);
    for (const el of sheet.table().querySelectorAll(marked)) getOrAssignElementId(el);
    const page = document.createElement('body');
    page.innerHTML = stripTransientEditorChrome(document.querySelector('article')!.outerHTML);
    const before = page.outerHTML;
    page.querySelectorAll('tr').forEach(change);
    arriveAtGridCell(sheet.cell('B2'));
    await userEvent.keyboard('7');
    const toBefore = isKnown ? computeMinimalEdit(page.outerHTML, before) : undefined;
    applyNewContent(page.outerHTML, { seq: 1, toBefore } as never);
    await userEvent.keyboard('5{Enter}');
    expect(sheet.shown(), `${marked} ${isKnown} ${draws}`).toEqual(shown);
  }
});

test('a last row that others delete while somebody writes in it comes back, and counts in all totals again', async () => {
  const sheet = openSheet([['1'], ['2'], ['=SUM(A1:A2)'], ['=AVERAGE(A1:A2)']]);
  for (const el of sheet.table().querySelectorAll('tr, td:not([data-lxp-padcol])')) getOrAssignElementId(el);
  const page = document.createElement('body');
  page.innerHTML = stripTransientEditorChrome(document.querySelector('article')!.outerHTML);
  page.querySelectorAll('tr')[1]!.remove();
  arriveAtGridCell(sheet.cell('A2'));
  await userEvent.keyboard('7');
  applyNewContent(page.outerHTML.replaceAll('A1:A2', 'A1:A1'), { seq: 1 } as never);
  await userEvent.keyboard('5{Enter}');
  expect(sheet.shown()).toEqual([['1'], ['75'], ['76'], ['38']]);
});

test.each([
  ['another first column', -1, ['A1:B1', 'A3:B3', 'A1:A3'], ['B1:C1', 'B2:C2', 'B1:B2'], 'B4', '12'],
  ['lost its first one', 0, ['A1:B1', 'A3:B3', 'B1:B3'], ['A1:A1', 'A2:A2', 'A1:A2'], 'A4', '85'],
])('a row that others delete comes back in a table that has %s', async (_, gone, was, is, total, sum) => {
  const sheet = openSheet([
    ['1', '2', '=SUM(A1:B1)'],
    ['4', '5', '=SUM(A2:B2)'],
    ['7', '8', '=SUM(A3:B3)'],
    gone < 0 ? ['=SUM(A1:A3)', '', ''] : ['', '=SUM(B1:B3)', ''],
  ]);
  for (const el of sheet.table().querySelectorAll('tr, td:not([data-lxp-padcol])')) getOrAssignElementId(el);
  const page = document.createElement('body');
  page.innerHTML = stripTransientEditorChrome(document.querySelector('article')!.outerHTML);
  const rows = page.querySelectorAll('tr');
  for (const { cells } of rows) gone < 0 ? cells[0]!.before(document.createElement('td')) : cells[0]!.remove();
  rows[1]!.remove();
  arriveAtGridCell(sheet.cell('B2'));
  await userEvent.keyboard('7');
  const html = was.reduce((text, cells, at) => text.replace(`(${cells})`, `(${is[at]})`), page.outerHTML);
  applyNewContent(html, { seq: 1 } as never);
  await userEvent.keyboard('5{Enter}');
  const row = gone < 0 ? ['', '4', '75', '79'] : ['75', '75'];
  expect(sheet.shown()[1]).toEqual(row);
  expect(sheet.cell(total).textContent).toBe(sum);
});

test.each([
  ['that reaches over all columns', 3],
  ['that stands alone in its row', 1],
])('a column that others delete comes back with the begun word, also under a title %s', async (_, reach) => {
  const sheet = openSheet([['Costs'], ['1', '2', '=B2*2'], ['3', '4', '=B3*2']]);
  const title = sheet.cell('A1');
  for (let col = 1; col < reach; col++) title.nextElementSibling!.remove();
  title.colSpan = reach;
  for (const el of sheet.table().querySelectorAll('tr, td:not([data-lxp-padcol])')) getOrAssignElementId(el);
  const page = document.createElement('body');
  page.innerHTML = stripTransientEditorChrome(document.querySelector('article')!.outerHTML);
  const before = page.outerHTML;
  for (const { cells } of page.querySelectorAll('tr')) {
    if (cells[0]!.colSpan > 1) cells[0]!.colSpan--;
    cells[1]?.remove();
    cells[1]?.setAttribute('data-lx-grid-formula', '=#REF!*2');
  }
  arriveAtGridCell(sheet.cell('B2'));
  await userEvent.keyboard('7');
  applyNewContent(page.outerHTML, { seq: 1, toBefore: computeMinimalEdit(page.outerHTML, before) } as never);
  await userEvent.keyboard('5{Enter}');
  expect(sheet.shown().slice(1)).toEqual([
    ['1', '75', '150'],
    ['3', '4', '8'],
  ]);
});

test('formulas name their rows when a column comes back that others have deleted, and a row has come meanwhile', async () => {
  const sheet = openSheet([
    ['1', '2', '=B2*2'],
    ['3', '4', '=B1+A1'],
  ]);
  for (const el of sheet.table().querySelectorAll('tr, td:not([data-lxp-padcol])')) getOrAssignElementId(el);
  const page = document.createElement('body');
  page.innerHTML = stripTransientEditorChrome(document.querySelector('article')!.outerHTML);
  for (const { cells } of page.querySelectorAll('tr')) cells[1]!.remove();
  page
    .querySelector('tr')!
    .insertAdjacentHTML(
      'beforebegin',
      '<tr data-lumivex-ele-id="new"><td data-lumivex-ele-id="new-0">0</td><td data-lumivex-ele-id="new-1">0</td></tr>',
    );
  arriveAtGridCell(sheet.cell('B2'));
  await userEvent.keyboard('7');
  const html = page.outerHTML.replace('=B2*2', '=#REF!*2').replace('=B1+A1', '=#REF!+A2');
  applyNewContent(html, { seq: 1 } as never);
  await userEvent.keyboard('5{Enter}');
  expect(sheet.shown().slice(1)).toEqual([
    ['1', '2', '150'],
    ['3', '75', '3'],
  ]);
});

test.each([
  [
    'is deleted comes back',
    1,
    [
      ['1', '2', '4'],
      ['', '75', ''],
    ],
  ],
  [
    'moves goes along',
    0,
    [
      ['2', '4'],
      ['75', ''],
    ],
  ],
])('a column that %s with the number that somebody writes in it below the data', async (_, gone, shown) => {
  for (const marked of ['tr, td:not([data-lxp-padcol])', 'tr']) {
    const sheet = openSheet([['1', '2', '=B1*2']]);
    for (const el of sheet.table().querySelectorAll(marked))
      if (!el.closest('[data-lxp-pad]')) getOrAssignElementId(el);
    const page = document.createElement('body');
    page.innerHTML = stripTransientEditorChrome(document.querySelector('article')!.outerHTML);
    const before = page.outerHTML;
    page.querySelectorAll('td')[gone]!.remove();
    page.querySelectorAll('td')[1]!.setAttribute('data-lx-grid-formula', gone ? '=#REF!*2' : '=A1*2');
    arriveAtGridCell(sheet.cell('B2'));
    await userEvent.keyboard('7');
    applyNewContent(page.outerHTML, { seq: 1, toBefore: computeMinimalEdit(page.outerHTML, before) } as never);
    await userEvent.keyboard('5{Enter}');
    expect(sheet.shown()).toEqual(shown);
  }
});

test.each([
  ['one row', ['1000'], '1003'],
  ['two rows', ['1000', '500'], '1503'],
])(
  'a total that is still being written counts %s that others put in right above it',
  async (_, come, total) => {
    const sheet = openSheet([
      ['1', 'a'],
      ['2', 'b'],
      ['', 'all'],
    ]);
    for (const el of sheet.table().querySelectorAll('tr, td:not([data-lxp-padcol])')) getOrAssignElementId(el);
    const page = document.createElement('body');
    page.innerHTML = stripTransientEditorChrome(document.querySelector('article')!.outerHTML);
    const rows = come.map((fee) => `<tr data-lumivex-ele-id="${fee}"><td>${fee}</td><td></td></tr>`);
    page.querySelectorAll('tr')[2]!.insertAdjacentHTML('beforebegin', rows.join(''));
    arriveAtGridCell(sheet.cell('A3'));
    await userEvent.keyboard('=SUM(A1:A2)');
    applyNewContent(page.outerHTML, { seq: 1 } as never);
    await userEvent.keyboard('{Enter}');
    expect(sheet.shown().at(-1)).toEqual([total, 'all']);
  },
);
