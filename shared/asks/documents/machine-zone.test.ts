/*
 * Checks how machine-readable zones are found, verified and repaired, and how a paper's genre is
 * told from its name and lines. The year is passed in as 2025 throughout, so results that depend
 * on the century don't change with the clock.
 */
import { expect, test } from 'vitest';
import { genresOf } from './genres.ts';
import { checked, mrzDate, parseMrz, readLine2 } from './machine-zone.ts';

const PASSPORT = [
  'P<UTOERIKSSON<<ANNA<MARIA<<<<<<<<<<<<<<<<<<<',
  'L898902C36UTO7408122F1204159ZE184226B<<<<<10',
];
const CARD = [
  'I<UTOD231458907<<<<<<<<<<<<<<<',
  '7408122F1204159UTO<<<<<<<<<<<6',
  'ERIKSSON<<ANNA<MARIA<<<<<<<<<<',
];
const CITIZEN = [
  'IDVNM0980021234001098002123<<4',
  '9802014M3802014VNM<<<<<<<<<<<8',
  'NGUYEN<<VAN<AN<<<<<<<<<<<<<<<<',
];

test('the zones of a passport and of a card are read where they stand', () => {
  expect(parseMrz(['UTOPIA', ...PASSPORT], 2025)).toEqual({
    docType: 'P',
    format: 'TD3',
    line: 1,
    number: { value: 'L898902C3', valid: true },
    birth: { value: '1974-08-12', valid: true },
    expiry: { value: '2012-04-15', valid: true },
    nationality: 'UTO',
    sex: 'F',
  });
  expect(parseMrz(CARD, 2025)).toMatchObject({
    docType: 'I',
    format: 'TD1',
    number: { value: 'D23145890', valid: true },
    birth: { value: '1974-08-12', valid: true },
  });
  expect(parseMrz(['A plain line', 'and another'], 2025)).toBeNull();
});

test("a Vietnamese card's number is the citizen's whole one", () => {
  // The field for the number holds just 098002123; the twelve digits stand further on in the same
  // line and end in those nine.
  expect(parseMrz(CITIZEN, 2025)?.number.value).toBe('001098002123');
});

test('one misread character is put right, unless two repairs would do', () => {
  // With weights 7, 3, 1 the sum is 302, so the check digit would be 2, not 3. Reading either 8 as
  // B adds 21 and gives 323, which fits, so neither repair is preferred.
  expect(checked('8AA8AAAAA', '3', false)).toEqual({ value: '8AA8AAAAA', valid: false });
  expect(readLine2(PASSPORT[1]!.replace('L898902C3', 'L8989O2C3'), 2025).number).toEqual({
    value: 'L898902C3',
    valid: true,
  });
  // Value and check character are both misread here: 740812 sums to 122, whose last digit 2 was
  // read as Z.
  expect(checked('74O812', 'Z', true)).toEqual({ value: '740812', valid: true });
});

test('the years of the zone', () => {
  const dates: [string, 'birth' | 'expiry'][] = [
    ['300101', 'birth'],
    ['250101', 'birth'],
    ['300101', 'expiry'],
    ['301301', 'expiry'],
    ['300230', 'expiry'],
  ];
  // A birth can't lie ahead, so 30 becomes 1930, but an expiry may. Month 13 and 30 February give
  // no date.
  expect(dates.map(([digits, kind]) => mrzDate(digits, kind, 2025))).toEqual([
    '1930-01-01',
    '2025-01-01',
    '2030-01-01',
    undefined,
    undefined,
  ]);
});

test.each([
  ['bill.pdf', ['City Power', 'Electric bill', 'Account 12'], ['electric']],
  ['Hộ_chiếu.jpg', ['CỘNG HÒA'], ['passport']],
  ['scan.pdf', ['Earnings Statement', 'Pay period 1', 'Acme', 'Gross pay 10', 'Net pay 8'], ['paystub']],
  ['請求書.pdf', ['在庫'], []],
  ['a.pdf', ['Kontoauszug'], ['bank']],
  ['notes.txt', ['Remember the milk'], []],
])('%s is one of %j … %j', (name, lines, genres) => {
  expect(genresOf(name, lines, null)).toEqual(genres);
});
