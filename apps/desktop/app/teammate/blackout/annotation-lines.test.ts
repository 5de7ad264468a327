/*
 * Checks which lines the fields of a PDF form yield and where their boxes lie. Each row lays its
 * own values over one common field called SSN, so the label before each text is the same. Values
 * without a digit give no line.
 */
import { expect, test } from 'vitest';
import { annotationLines, type PdfAnnotation } from './annotation-lines.ts';

const options = [
  { exportValue: 'a', displayValue: '219-09-7777' },
  { exportValue: 'b', displayValue: '000123456789' },
];

test.each<[string, PdfAnnotation, string[]]>([
  ['what was typed', { fieldValue: '219-09-7777' }, ['SSN: 219-09-7777']],
  ['what was chosen, as it is read', { fieldValue: ['a'], options, combo: true }, ['SSN: 219-09-7777']],
  ['all that a longer list shows', { fieldValue: [], options }, ['SSN: 219-09-7777', 'SSN: 000123456789']],
  ['an entry of one’s own', { fieldValue: ['078-05-1120'], options, combo: true }, ['SSN: 078-05-1120']],
  ['words alone', { fieldValue: ['none'], combo: true }, []],
])('a bar can cover %s', (_, field, texts) => {
  // The second and fourth numbers of the rect are swapped on purpose: 40 comes before 20, and the
  // box must still run from y0 20 to y1 40.
  const lines = annotationLines(1, [{ rect: [10, 40, 90, 20], fieldName: 'SSN', ...field }]);
  expect(lines.map(({ text }) => text)).toEqual(texts);
  for (const { text, boxes } of lines) {
    // One entry for each character of the text, the label included. The last one belongs to the
    // value and therefore holds the box of the whole field.
    expect(boxes).toHaveLength(text.length);
    expect(boxes.at(-1)).toEqual({ x0: 10, y0: 20, x1: 90, y1: 40 });
  }
});
