/*
 * Holds the checks of numbers to examples that must pass and examples that must fail, and the two
 * finders to the exact stretch of text they report. A row of CASES packs its examples into strings
 * with "|" between them, which the first test splits and runs through the row's check. The other
 * two tests take only the first range that a generator yields and cut it out of the text, so a
 * start or an end that is off by one fails as well.
 */
import { expect, test } from 'vitest';
import { aadhaarValid } from './aadhaar.ts';
import { abaValid } from './aba.ts';
import { cardIinPlausible, cardNumbersIn, isTestCardNumber, luhnValid } from './card.ts';
import { cnResidentValid } from './cn-resident.ts';
import { cpfValid } from './cpf.ts';
import { dniValid } from './dni.ts';
import { ibansIn, ibanValid } from './iban.ts';
import { krResidentValid } from './kr-resident.ts';
import { nricValid } from './nric.ts';
import { ssnValid } from './ssn.ts';
import { tcknValid } from './tckn.ts';
import { vnMstValid } from './vn-mst.ts';

/** Each check with numbers that are right, then numbers that look it. */
const CASES: [check: (text: string) => boolean, right: string, wrong: string][] = [
  [abaValid, '021000021|011401533|325081403', '021000022|000000000|021 000 021|906044319|136134125'],
  [
    ibanValid,
    'DE89 3704 0044 0532 0130 00|gb82-west-1234-5698-7654-32|NO9386011117947|MT84MALT011000012345MTLCAST001S',
    'DE88370400440532013000|DE8937040044053201300|XX89370400440532013000|ZZ|DE89 3704 0044 0532 0130 00 1',
  ],
  [
    ssnValid,
    '219097777|001010001',
    '666121234|900121234|000121234|123006789|123450000|078051120|219099999|123456789|333333333|219-09-7777',
  ],
  [vnMstValid, '0100109106|0100109106-001', '0100109107|0100109106-000|0000000000|2222222222|010010910'],
  [
    cnResidentValid,
    '11010519491231002X|11010519491231002x',
    '110105194912310021|11010518991231002X|11010519491331002X',
  ],
  [
    krResidentValid,
    '850314-2148298|850314-5148298',
    '850314-2148291|851314-2148298|850314-9148298|8503142148298|850314-5148296',
  ],
  [cpfValid, '390.533.447-05|39053344705', '390.533.447-06|111.111.111-11|3905334470'],
  [
    nricValid,
    'S1234567D|T1234567J|F1234567N|G1234567X|M1234567K|s1234567d',
    'S1234567J|T1234567D|M1234567N|A1234567D',
  ],
  [aadhaarValid, '2341 2341 2346', '2341 2341 2347|123412341234|222222222222'],
  [tcknValid, '17291716060', '17291716050|1729171606|07291716092'],
  [dniValid, '54362315K|54362315-K|X2482300W', '54362315Z|X2482300A|5436231K'],
  [luhnValid, '4111111111111111|79927398713', '4111111111111112|'],
  [
    cardIinPlausible,
    `2221${'0'.repeat(12)}|4${'1'.repeat(18)}|34${'1'.repeat(13)}|62${'1'.repeat(17)}|50${'1'.repeat(10)}`,
    `2720${'0'.repeat(11)}|4${'1'.repeat(17)}|34${'1'.repeat(14)}|6011${'1'.repeat(11)}|1${'1'.repeat(15)}`,
  ],
  [
    isTestCardNumber,
    '4242 4242 4242 4242|5412000000001234|1231231231239999|378282246310005',
    '4539148803436467|00000000000|4024007103939509',
  ],
];

test.each(CASES)('$name tells numbers from what looks like them', (check, right, wrong) => {
  // What is left after the filter are the examples judged wrongly, so a failure names them instead
  // of saying only that one was wrong.
  expect(right.split('|').filter((number) => !check(number))).toEqual([]);
  // The list for luhnValid ends in "|", which splits off an empty string too: a text without
  // digits must fail, though its sum would be 0.
  expect(wrong.split('|').filter((number) => check(number))).toEqual([]);
});

// With 22 characters for DE, the third text has one too many glued on, the fourth breaks off at
// its second space, and the last runs out after eight.
test.each([
  ['to DE89 3704 0044 0532 0130 00.', 'DE89 3704 0044 0532 0130 00'],
  ['DE89-3704-0044-0532-0130-00 and more', 'DE89-3704-0044-0532-0130-00'],
  ['DE893704004405320130001', undefined],
  ['DE89  3704 0044 0532 0130 00', undefined],
  ['DE89 3704', undefined],
])('an account number ends where its country says: %s', (text, number) => {
  const [found] = ibansIn(text);
  expect(found && text.slice(...found)).toBe(number);
});

// Groups have three digits or more, so "09/27" and the lone 2 are none. In the second text the
// space before 123 differs from the hyphens and ends the card; in the third the mark changes after
// eight digits. The last has 20 digits, one over the longest.
test.each([
  ['4539 1488 0343 6467 09/27', '4539 1488 0343 6467'],
  ['2 4539-1488-0343-6467 123', '4539-1488-0343-6467'],
  ['4539 1488-0343 6467', undefined],
  ['45391488034364671234', undefined],
])('a card number is found beside other numbers: %s', (text, number) => {
  // A generator that yields nothing leaves this undefined, which the next line hands on to be
  // compared.
  const [found] = cardNumbersIn(text);
  expect(found && text.slice(...found)).toBe(number);
});
