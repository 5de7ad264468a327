import { expect, test } from 'vitest';
import { rowsBesideColumns } from './rows-beside-columns.ts';

const cell = (id: string, held = id) => `<td data-lumivex-ele-id="${id}">${held}</td>`;
const row = (id: string, ...cells: string[]) => `<tr data-lumivex-ele-id="${id}">${cells.join('')}</tr>`;

test('a row behind a table that lies in a cell gets no column of that table', () => {
  const page = (inner: string[], ...added: string[]) => {
    const table = `<table>${row('in', ...inner)}</table>`;
    return `<table>${row('1', cell('a'), cell('b'))}${row('2', cell('c', table), cell('d'))}${added.join('')}</table>`;
  };
  const added = row('3', cell('e'), cell('f'));
  const base = page([cell('x')]);
  const [wider, longer, both] = [
    page([cell('y'), cell('x')]),
    page([cell('x')], added),
    page([cell('y'), cell('x')], added),
  ];
  expect(rowsBesideColumns(base, wider, longer, both)).toEqual([]);
});

test('thousands of ids in a tag that never ends are soon read', () => {
  const page = `<table><tr${' data-lumivex-ele-id="a"'.repeat(50_000)}`;
  expect(rowsBesideColumns(page, page, page, page)).toEqual([]);
});
