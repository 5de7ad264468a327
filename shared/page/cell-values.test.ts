/*
 * Checks how withValuesOfBoth brings together a merge of cells by one person and new values in
 * those cells by another. Small rows are built with ids by place, and each result is compared as
 * all three texts: base, first and second.
 */
import { expect, test } from 'vitest';
import { withValuesOfBoth } from './cell-values.ts';

const cell = (id: string, words: string, more = '') => `<td data-lumivex-ele-id="${id}"${more}>${words}</td>`;
const rowOf = (...cells: string[]) => `<tr data-lumivex-ele-id="r">${cells.join('')}</tr>`;

// In the fifth case the merged words "Ada 7" already hold the new 7, which must not come in twice;
// only "paid" is added.
test.each([
  ['a cell that went', ['Ada', '5', 'paid'], ['Ada', '7', 'paid'], 'Ada 5 paid', 'Ada 7 paid'],
  ['the cell that stays', ['Ada', '5', ''], ['Ben', '5', ''], 'Ada 5', 'Ben 5'],
  ['an empty one', ['Ada', '', 'paid'], ['Ada', '7', 'paid'], 'Ada paid', 'Ada 7 paid'],
  ['the last, which was empty', ['', '', ''], ['', '', '7'], '', '7'],
  ['one that was merged with it', ['Ada', '5', ''], ['Ada', '7', 'paid'], 'Ada 7', 'Ada 7 paid'],
  ['all of them', ['Ada', '5', 'paid'], ['Ben', '7', 'open'], 'Ada 5 paid', 'Ben 7 open'],
])(
  'what somebody writes in cells that others merge goes where their words went: %s',
  (_, was, written, merged, both) => {
    const [base, other] = [was, written].map((words) => rowOf(...words.map((one, at) => cell(`c${at}`, one))));
    const mergedRow = (words: string) => rowOf(cell('c0', words, ' colspan="3" rowspan="1"'));
    // The new value moves into the merged cell and is taken out of the other text, which equals
    // base again.
    expect(withValuesOfBoth(base!, mergedRow(merged), other!)).toEqual([base, mergedRow(both), base]);
    expect(withValuesOfBoth(base!, other!, mergedRow(merged))).toEqual([base, base, mergedRow(both)]);
  },
);

test('also where the caret is marked in the merged cell', () => {
  const base = rowOf(cell('c0', 'Ada'), cell('c1', '5'));
  const merged = (words: string) => rowOf(cell('c0', words, ' colspan="2"'));
  // The caret mark is left out of the comparison with the old words and put back behind the new
  // ones.
  const both = withValuesOfBoth(base, merged('|Ada 5'), base.replace('Ada', 'Ben'), (words) =>
    words.replace('|', ''),
  );
  expect(both).toEqual([base, merged('Ben 5|'), base]);
});

test('what somebody writes in a row that goes meanwhile stays out of a merged cell', () => {
  const last = rowOf(cell('d0', ''), cell('d1', 'z')).replace('"r"', '"q"');
  const base = rowOf(cell('c0', 'Ada'), cell('c1', '')) + last;
  const merged = rowOf(cell('c0', 'Ada', ' colspan="2"'));
  const written = base.replace('"d0">', '"d0">7');
  // A colspan of 2 has room for c0 and the empty c1, so the search ends before d0 and its 7 stays
  // in its own row.
  expect(withValuesOfBoth(base, merged, written)).toEqual([base, merged, written]);
});
