// Numbers of payment cards (ISO/IEC 7812).

import { digitsOf } from '../../fields/value-forms.ts';

/** Numbers that the card networks and payment services publish to test with. */
const PUBLISHED_TEST_NUMBERS: ReadonlySet<string> = new Set(
  (
    '4242424242424242 4000056655665556 4111111111111111 4012888888881881 4222222222222 4917610000000000 ' +
    '5555555555554444 5200828282828210 5105105105105100 2223003122003222 2223000048400011 5019717010103742 ' +
    '378282246310005 371449635398431 378734493671000 6011111111111117 6011000990139424 6011981111111113 ' +
    '30569309025904 38520000023237 36227206271667 3056930009020004 3530111333300000 3566002020360505 ' +
    '6200000000000005 6200000000000047 6205500000000000004'
  ).split(' '),
);

/** Whether the prefix and the length fit one network's cards. */
export function cardIinPlausible(digits: string): boolean {
  const { length } = digits;
  const two = Number(digits.slice(0, 2));
  const three = Number(digits.slice(0, 3));
  const four = Number(digits.slice(0, 4));
  if (digits.startsWith('4')) return length === 13 || length === 16 || length === 19;
  if ((two >= 51 && two <= 55) || (four >= 2221 && four <= 2720)) return length === 16;
  if (two === 34 || two === 37) return length === 15;
  if (two === 36 || two === 38 || two === 39 || (three >= 300 && three <= 305))
    return length >= 14 && length <= 19;
  if (four === 6011 || two === 65 || (three >= 644 && three <= 649)) return length >= 16;
  if ((four >= 3528 && four <= 3589) || two === 62) return length >= 16;
  return (two === 50 || (two >= 56 && two <= 69)) && length >= 12;
}

/** No card has shorter groups. */
const GROUPS = /\d{3,}/g;
const LONGEST = 19;
const SHORTEST = 13;

/**
 * Every number that can be a card's, as it is written: in groups with one kind of mark between them. What stands
 * beside it ("4111 1111 1111 1111 09/27") doesn't hide it.
 */
export function* cardNumbersIn(text: string): Generator<[start: number, end: number]> {
  const groups = [...text.matchAll(GROUPS)].map(({ 0: digits, index }) => ({ start: index, digits }));
  for (let first = 0; first < groups.length; first++) {
    const { digits } = groups[first]!;
    if (digits.length < 4 || !'23456'.includes(digits[0]!)) continue;
    const last = lastOfCard(text, groups, first);
    if (last === undefined) continue;
    yield [groups[first]!.start, groups[last]!.start + groups[last]!.digits.length];
    first = last;
  }
}

interface Group {
  start: number;
  digits: string;
}

function lastOfCard(text: string, groups: readonly Group[], first: number): number | undefined {
  let digits = '';
  let found: number | undefined;
  let mark: string | undefined;
  for (let at = first; at < groups.length; at++) {
    const group = groups[at]!;
    if (at > first) {
      const before = groups[at - 1]!;
      const between = text[group.start - 1]!;
      const isNext = before.start + before.digits.length + 1 === group.start && ' \u00a0-'.includes(between);
      if (!isNext || (mark !== undefined && mark !== between)) break;
      mark = between;
    }
    digits += group.digits;
    if (digits.length > LONGEST) break;
    if (digits.length >= SHORTEST && isCardNumber(digits)) found = at;
  }
  return found;
}

/** Whether the digits can be a card's, be it one to test with. */
export function isCardNumber(digits: string): boolean {
  return cardIinPlausible(digits) && luhnValid(digits) && !/^(\d)\1+$/.test(digits);
}

/** Whether the number is one to test with, or only looks like one. */
export function isTestCardNumber(text: string): boolean {
  const digits = digitsOf(text);
  if (digits.length < 12) return false;
  if (PUBLISHED_TEST_NUMBERS.has(digits) || /(\d)\1{5}/.test(digits)) return true;
  return /^(?:(\d)\1{11}|(\d{2})\2{5}|(\d{3})\3{3}|(\d{4})\4{2})/.test(digits);
}

export function luhnValid(digits: string): boolean {
  if (!/^\d+$/.test(digits)) return false;
  let sum = 0;
  for (let place = 0; place < digits.length; place++) {
    const digit = Number(digits[digits.length - 1 - place]);
    const doubled = place % 2 === 0 ? digit : digit * 2;
    sum += doubled > 9 ? doubled - 9 : doubled;
  }
  return sum % 10 === 0;
}
