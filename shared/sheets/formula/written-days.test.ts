/*
 * Pins down how texts are read as days, against the serial numbers that a workbook counts them in.
 * The tables go from one text with its neighbours, to the order that a whole column tells, to
 * whether a shown text fits a given serial. The last test closes the circle: it formats a serial
 * in each listed language and reads the text back.
 */
import { expect, test } from 'vitest';
import { formatGridDisplay } from '../formats/format-display.ts';
import { gridLocaleForLang } from '../grid/grid-locale.ts';
import { dayOrderAmong, momentOf, type ShownCell, showsDayOf, writtenMoment } from './written-days.ts';

/**
 * Day and month are both below 13, so a wrong order gives another valid day, 4 May or 45781, and
 * not null.
 */
const APRIL_5 = 45_752;

test.each<[text: string, others: ShownCell[]]>([
  // What stands in the column for its number says in which order the country writes its days.
  ['05/04/2025', [['03/04/2025', '45750']]],
  ['05-04-2025', [['03-04-2025', '45750']]],
  ['05/04/2025', [['03-04-25', '45750']]],
  ['5/4/2025', [['31/12/2024']]],
  ['4/5/2025', [['4/3/2025', '45750']]],
  ['4/5/2025', []],
  ['4/5/25', [['12/31/24']]],
  ['2025-04-05', []],
  ['2025/04/05', []],
  ['2025. 04. 05.', []],
  ['05. 04. 2025.', []],
  ['05.04.25', []],
  ['5 April 2025', []],
  ['5-Apr-25', []],
  ['Apr 5, 2025', []],
  ['Saturday, April 5, 2025', []],
  ['Sat 05.04.2025', []],
])('%s below %j is 5 April', (text, others) => {
  expect(writtenMoment(text, others)).toBe(APRIL_5);
  // The time is cut off before the day is read, along with the comma or space between them. 12 pm
  // stays hour 12, hence half a day.
  expect(writtenMoment(`${text} 12:00`, others)).toBe(APRIL_5 + 0.5);
  expect(writtenMoment(`${text}, 12:00 pm`, others)).toBe(APRIL_5 + 0.5);
});

// Near misses: "16:9" lacks a second digit for its minutes, and "Sun" is only dropped before a
// text with a year of four digits.
test.each([
  '1.2.10',
  '5/2025',
  '2025-13-40',
  '31/4/2025',
  'Room 4-5-2025',
  '5/4/2025 in Rome',
  '5 marks 10',
  '16:9',
  'Sun 9:30',
  'Monitor 4.5.2025',
  '',
])('%j is no day', (text) => {
  expect(writtenMoment(text, [])).toBeNull();
});

test('a day that can only be one is that one, whatever the others say', () => {
  expect([momentOf('25/12/2025', 'month'), momentOf('12/25/2025', 'day')]).toEqual([46_016, 46_016]);
});

// Without numbers, parts above 12 are counted for either side, and a tie gives null. A number
// behind a cell decides at once: 45720 is 4 March 2025, which outweighs the 28 before it.
test.each<[cells: ShownCell[], order: string | null]>([
  [[['1/5/2026'], ['1/28/2026'], ['5/5/2026']], 'month'],
  [[['5/1/2026'], ['28/1/2026']], 'day'],
  [[['1/5/2026'], ['5/5/2026'], ['31.12.2026']], null],
  // A workbook that somebody else has made shows its own order.
  [[['28/1/2026'], ['3/4/2025', 45_720]], 'month'],
])('%j has the %s first', (cells, order) => {
  expect(dayOrderAmong(cells)).toBe(order);
});

test.each([
  ['Sunday, March 22, 2026', true],
  ['22-Mar', true],
  ['2026年3月22日', true],
  ['22. März 2026', true],
  ['Mar-26', true],
  ['46.103,00 €', false],
  ['46103 km', false],
  ['n/a', false],
])('whether "%s" may be a day of a workbook: %s', (text, is) => {
  expect(showsDayOf(text, 46_103)).toBe(is);
});

// 2102 is 2 October 1905, so "2.10" would fit its day and month. So far from our time, a text that
// reads as a number stays an amount.
test.each([
  ['3,003', 3003],
  ['9', 9012],
  ['9 k€', 9012],
  ['2.10', 2102],
])('"%s" is an amount of %s, and no day', (text, number) => {
  expect(showsDayOf(text, number)).toBe(false);
});

const LANGUAGES =
  'en en-GB de fr it es pt nl pl cs sk hu ro bg ru uk el tr sv da nb fi et lv lt hr sr sl ar he fa hi bn ta te th vi id ms ja ko zh zh-TW sw mr';

test.each(LANGUAGES.split(' '))('a day that a sheet in "%s" shows is read back as that day', (lang) => {
  for (const kind of ['date', 'datetime'] as const) {
    // 46086 is 5 March 2026, at noon with the half. Swapped, it would be 3 May, so a language with
    // the wrong order fails here.
    const shown = formatGridDisplay(46_086.5, { kind }, gridLocaleForLang(lang));
    expect(momentOf(shown, gridLocaleForLang(lang).dayOrder ?? 'month', true)).toBe(
      kind === 'date' ? 46_086 : 46_086.5,
    );
  }
});
