/*
 * Checks how two changes of one text are brought together, and where a writer's place ends up
 * afterwards. The first table gives mergeLines the old text and both versions, and expects the
 * merged text, or null where the two can't be reconciled. The second table marks the place in the
 * strings themselves, so the offsets follow from the rows.
 */
import { describe, expect, test } from 'vitest';
import { mergeLines, placeAfterChange } from './merge-lines.ts';

// The order of the two versions counts: in an empty line, theirs stands above mine, so "Milk" and
// "Eggs" give "Eggs\nMilk". Swapping the arguments of a row can therefore change what is right.
describe('mergeLines', () => {
  // What the text was, what each has made of it, and what both see then.
  test.each<[string, string, string, string, string | null]>([
    ['two write in the last, empty line', 'Bread\n', 'Bread\nMilk', 'Bread\nEggs', 'Bread\nEggs\nMilk'],
    ['two add a line at the end', 'Bread', 'Bread\nMilk', 'Bread\nEggs\n', 'Bread\nEggs\nMilk'],
    ['two write in an empty text', '', 'Milk', 'Eggs', 'Eggs\nMilk'],
    [
      'somebody has changed lines above and below another’s',
      'a\nb\nc\nd\ne',
      'a1\nb\nc\nd\ne1',
      'a\nb\nc1\nd\ne',
      'a1\nb\nc1\nd\ne1',
    ],
    ['one deletes what the other leaves', 'a\nb\nc', 'a\nc', 'a\nb\nc\nd', 'a\nc\nd'],
    ['each fills in the same gap', 'Total: \nx', 'Total: 5\nx', 'Total: 7\nx', 'Total: 5 7\nx'],
    [
      'both write in one line',
      'Call Ann soon',
      'Please call Ann soon',
      'Call Ann soon, Ben',
      'Please call Ann soon, Ben',
    ],
    ['one writes between lines that the other changes', 'a\nb\nc', 'a\nb, too\nc', 'A\nb\nC', 'A\nb, too\nC'],
    ['the file is another one by now', 'a\nb\n', 'a\nb\nmine', 'Other\nwords\n', null],
    ['both change the same number', '12 €', '14 €', '15 €', null],
    ['one writes below the other’s line', 'a\nb', 'a\nb\nx', 'a\nb, too', 'a\nb, too\nx'],
    ['both go on in the same word', 'Ann', 'Anna', 'Anne', null],
    ['one deletes what the other changes', 'a\nb\nc', 'a\nc', 'a\nb, too\nc', null],
    ['a line was begun while others wrote elsewhere', 'a\nb', 'a\nb\n', 'x\na\nb', 'x\na\nb\n'],
    [
      'both write in the first lines',
      'Plan\nWe meet on Friday',
      'Plan B\nWe meet on Friday at 5',
      'The Plan\nWe meet on Friday',
      'The Plan B\nWe meet on Friday at 5',
    ],
    ['one writes above the other’s line', 'a\nb', 'x\na\nb', 'a, too\nb', 'x\na, too\nb'],
    ['the first line is empty', '\na\nb', '\na\nb1', '\na2\nb', '\na2\nb1'],
    ['one takes away the empty line in which the other writes', '\na', 'a', 'Title\na, too', 'Title\na, too'],
    ['one makes one word of two', 'a foot ball', 'a football', 'a foot ball game', 'a football game'],
    ['one pushes all down', 'a\nb', '\na\nb', 'a\nb1', '\na\nb1'],
    ['the file ends its lines otherwise', 'a\r\nb\r\n', 'a\r\nb\r\nMilk', 'a1\r\nb\r\n', 'a1\r\nb\r\nMilk'],
  ])('%s', (_, base, mine, theirs, both) => {
    // The comparison is exact, so line ends count as well: a text with "\r\n" has to keep it, also
    // in front of the added "Milk".
    expect(mergeLines(base, mine, theirs)).toBe(both);
  });
});

// In the first row, the place is 5 before and 7 after: the new line "x\n" above pushes it down by
// two, and what is added to the line below doesn't count.
test.each([
  ['a\nwri|te\nc', 'x\na\nwri|te\nc and more'],
  ['a\nwrite|\nc', 'a and more\nwrite|\nnew\nc'],
  ['a\nwrite |', 'new\na\nwrite |'],
  ['a\nold and w|', 'a\nnew and w|'],
])('whoever writes at “%s” is at “%s” once others’ changes have come', (before, now) => {
  // The bar's index is also the offset in the text without it, as nothing in front of it is taken
  // out. Each string may hold only one bar, since replace removes just the first.
  const place = placeAfterChange(before.replace('|', ''), now.replace('|', ''), before.indexOf('|'));
  expect(place).toBe(now.indexOf('|'));
});
