/*
 * Checks how a delimited text is split into a header, rows and cells, and how a page of rows is
 * taken from it. Each case in the list is read whole and joined into one string, so a single
 * comparison covers the header, the count and the cells.
 */
import { expect, test } from 'vitest';
import { delimitedText } from './delimited-text.ts';

// Rows are written with "/" between them and "|" between cells.
const read = async (text: string): Promise<string> => {
  // `total` leaves out the header, so this asks for exactly the rows after it.
  const { header, rows, total } = await delimitedText(text);
  return [header, ...rows(0, total)].map((row) => row.join('|')).join('/');
};

test.each([
  ['an ordinary file', 'a,b\r\n1,2\r\n3,4\r\n', 'a|b/1|2/3|4'],
  ['no end of line at the end', 'a,b\n1,2', 'a|b/1|2'],
  ['empty lines and cells', 'a,b\n\n,\r\n\r\nx,', 'a|b/|/x|'],
  ['delimiters, quotes and lines in quotes', 'a,b\n"1,2","say ""hi"""\n"x\ny",z', 'a|b/1,2|say "hi"/x\ny|z'],
  ['a quote inside a cell', 'size,b\n5" pipe,2\n3,4', 'size|b/5" pipe|2/3|4'],
  ['a quote that is never closed', 'a,b\n"1,2\n3,4', 'a|b/"1|2/3|4'],
  ['semicolons with decimal commas', 'a;b\n1,5;2,5\n3;4', 'a|b/1,5|2,5/3|4'],
  [
    'long answers with commas',
    'a;b\n1;"Well, no\nor, yes\nso, no\n5"""\n2;""',
    'a|b/1|Well, no\nor, yes\nso, no\n5"/2|',
  ],
  ['tabs', 'a\tb\n1\t2', 'a|b/1|2'],
  ['old line ends', 'a,b\r1,2', 'a|b/1|2'],
  ['nothing', '', ''],
])('%s', async (_, text, rows) => {
  expect(await read(text)).toBe(rows);
});

test('a page of rows is counted from after the header', async () => {
  // The line "0,x" becomes the header. Offset 998 is therefore the line "999,x", and the page ends
  // after two rows though 500 were asked for.
  const text = await delimitedText(Array.from({ length: 1001 }, (_, row) => `${row},x`).join('\n'));
  expect(text.total).toBe(1000);
  expect(text.rows(998, 500)).toEqual([
    ['999', 'x'],
    ['1000', 'x'],
  ]);
});
