/*
 * Checks, through the laid-out lines, that merged table cells are parted while running text stays
 * whole.
 */
import { expect, test } from 'vitest';
import { pageLines } from '#shared/asks/blackout/page-lines.ts';
import { withHeadingsApart } from './merged-headings.ts';

const item = (x: number, y: number, width: number, str: string) => ({
  str,
  width,
  height: 12,
  transform: [12, 0, 0, 12, x, y],
});
const laidOut = (items: ReturnType<typeof item>[]) =>
  pageLines(1, withHeadingsApart(items)).map(({ text }) => text.split(/ {3,}/));

test('headings and values that fill their cells are cells, and a sentence above a table stays one', () => {
  // As a browser prints a table whose cells are as wide as their words.
  const table = [
    item(10, 702, 96, 'Reference Arrival'),
    item(161, 702, 53, 'Departure'),
    item(254, 702, 35, 'Guests'),
    item(10, 682, 50, 'HL-44021'),
    item(68, 682, 199, '6 November 2026 8 November 2026 23'),
  ];
  // "Arrival" is reckoned to begin near 69.6, close enough to the value at 68 for a cut; the
  // parted headings at 161 and 254 then cut the merged values.
  expect(laidOut(table)).toEqual([
    ['Reference', 'Arrival', 'Departure', 'Guests'],
    ['HL-44021', '6 November 2026', '8 November 2026', '23'],
  ]);
  const sentence = 'Please find below what you have ordered from our shop in the last month';
  // The price begins at 201, but "ordered" falls near 177 and "from" near 217, both beyond the 5.4
  // allowed, so nothing is cut.
  const paragraph = [item(10, 702, 360, sentence), item(10, 682, 40, 'Shed'), item(201, 682, 48, '$329.00')];
  expect(laidOut(paragraph)[0]).toEqual([sentence]);
});
