import { expect, test } from 'vitest';
import { columnsIn } from './columns.ts';

test('the columns of a list are told by the mark that stands in each line, whatever somebody has noted there', () => {
  const notes = 'Plot,Holder,Note\n4,Maureen Pike,lost her job; wait\n7,Sanjay Rao,\n';
  expect(columnsIn(notes, true).map(({ heading }) => heading)).toEqual(['Plot', 'Holder', 'Note']);
  const sums = 'Name;Summe\nKolb;1,50\nThoma;2,75\n';
  expect(columnsIn(sums, true).map(({ cells }) => cells)).toEqual([
    ['Kolb', 'Thoma'],
    ['1,50', '2,75'],
  ]);
});
