/*
 * Checks, by short asks in several languages, who is named, who is written to, who wrote, whose
 * thing is meant and which family members appear. Each case hands a whole ask to a reader and
 * compares plain values; sets are spread into arrays, so their order counts too. Names are
 * expected in folded form, without capitals or accents. Where a reader needs the work of another,
 * as kinFrame needs readKin, both get the same string.
 */
import { describe, expect, test } from 'vitest';
import { askTokens } from '../../time/tokens.ts';
import { addresseesOf, greetingsIn } from './addressees.ts';
import { askedPeople } from './asked-people.ts';
import { kinFrame, readKin } from './kin.ts';
import { looksVietnamese } from './looks-vietnamese.ts';
import { onlyOrgNamed } from './org-names.ts';
import { ownerSaid } from './owner-said.ts';
import { peopleAsk, peopleInPlace } from './people-ask.ts';
import { sentenceVerbs } from './sentence-verbs.ts';
import { writerAndSubject } from './writer-subject.ts';

test.each([
  ["find anna's passport", ['anna cue']],
  ["find Anna's passport", []],
  ['photos in paris', []],
  ['lease anna', ['anna bare']],
  ['lease near anna', []],
  ['photos of rose', ['rose cue']],
  ['photos rose garden', []],
  ['photos from may', []],
  ['hộ chiếu của linh', ['linh cue vn']],
  ['hộ chiếu anna', []],
])('names in small letters: %s', (ask, people) => {
  // Packs each hit into one string, so that a row reads "linh cue vn": the name, how it was found,
  // and a mark for a Vietnamese given name.
  expect(askedPeople(ask).map(({ name, via, vnGiven }) => `${name} ${via}${vnGiven ? ' vn' : ''}`)).toEqual(
    people,
  );
});

test('whoever is written to is not asked about', () => {
  expect([...addresseesOf('Hi Anna, could you find the lease?')]).toEqual(['anna']);
  expect([...addresseesOf('send the lease to Ben')]).toEqual(['ben']);
  expect([...addresseesOf('send the lease to ben please')]).toEqual(['ben']);
  expect([...addresseesOf('gửi cho linh hợp đồng')]).toEqual(['linh']);
  for (const ask of [
    'Salut Ben, tu peux m’envoyer le bail ?',
    'Hej Ben kan du skicka hyresavtalet?',
    'Ben, can you send me the price list?',
    'Could I have the timesheet? Best, Ben',
    'Die Preisliste bitte. Vielen Dank, Ben',
    'dzień dobry Ben!',
  ])
    expect([...addresseesOf(ask)], ask).toEqual(['ben']);
  // A capital after a greeting isn't enough, as German nouns have one too.
  expect([...addresseesOf('Moin Mietvertrag bitte')]).toEqual([]);
  expect(greetingsIn('Guten Morgen Ben, the lease please. Liebe Grüße, Ada')).toEqual([
    'guten',
    'morgen',
    'liebe',
    'gruße',
  ]);
  expect([...addresseesOf('hey there, send it to me')]).toEqual([]);
  // No list has all names.
  expect([...addresseesOf('Petra, can you send the member list?')]).toEqual(['petra']);
  for (const ask of ['Anna, Ben and Mia have passports', 'Passport, please', 'The lease. Thanks, everybody'])
    expect([...addresseesOf(ask)], ask).toEqual([]);
  // "to Ben" alone makes him the one written to, as above; with "for Ben" in the same ask the
  // result is empty.
  expect([...addresseesOf("send Anna's reference for Ben to Ben")]).toEqual([]);
  expect(askedPeople('find anna lease', new Set(['anna']))).toEqual([]);
});

test('one letter of its alphabet makes a text Vietnamese, or two of its syllables', () => {
  // "café" passes by its é alone. "gui hoa don cua toi" has four listed syllables, while "cua" is
  // only one and two are needed.
  expect(['hóa đơn', 'café', 'gui hoa don cua toi', 'find the lease', 'cua'].map(looksVietnamese)).toEqual([
    true,
    true,
    true,
    false,
    false,
  ]);
});

// One mention outside a firm's name is enough for false, as in the second row. A title before the
// name settles it as a person even with "Bank" behind it.
test.each([
  ['the Morgan Bank statement', 'morgan', true],
  ['the Morgan Bank statement of Morgan', 'morgan', false],
  ['Mr. Morgan Bank', 'morgan', false],
  ['the lease of Morgan', 'morgan', false],
  ['', 'morgan', false],
])('a firm: %s', (text, name, isFirm) => {
  expect(onlyOrgNamed(text, name)).toBe(isFirm);
});

test('who wrote, and of whom', () => {
  const read = (text: string): string => {
    const { writers, subjects } = writerAndSubject(text);
    return `${[...writers]} > ${[...subjects]}`;
  };
  expect(read("Anna's reference for Ben")).toBe('anna > ben');
  expect(read('the reference for Ben by Anna')).toBe('anna > ben');
  expect(read('thư anh Minh viết cho chị Linh')).toBe('minh > linh');
  expect(read('the lease of Ben')).toBe(' > ');
  // Empties a returned set and reads the same text again, which is then answered from the memo. If
  // the memo's own sets were handed out, "ben" would be gone.
  writerAndSubject("Anna's reference for Ben").subjects.clear();
  expect(read("Anna's reference for Ben")).toBe('anna > ben');
});

test('a capital at the start of a sentence makes no name', () => {
  expect([...sentenceVerbs('Find the lease. Send it to Anna')]).toEqual(['find', 'send']);
  // The second "Find" has its capital in the middle of a sentence, which also takes the first one
  // off the list.
  expect([...sentenceVerbs('Find the lease, says Find')]).toEqual([]);
  expect([...sentenceVerbs('Anna needs the lease')]).toEqual([]);
  expect([...sentenceVerbs('Tìm hợp đồng của Linh')]).toEqual(['tim']);
});

// The later owner wins: "your" stands at 0 and "my" at 13 in "your copy of my contract", so the
// thing is the asker's. With neither found, both places are -1 and the answer is null.
test.each([
  ['my payslip', 'asker'],
  ['my CV', 'asker'],
  ['my pham tháng 3', null],
  ['can you send me your passport', 'asked'],
  ['your copy of my contract', 'asker'],
  ['our EIN', null],
  ['hộ chiếu của tôi', 'asker'],
  ['mã số thuế', null],
  ['cuándo caduca mi pasaporte', 'asker'],
  ['mein Reisepass', 'asker'],
  ['私のパスポート', 'asker'],
  ['你的护照', 'asked'],
])('whose thing "%s" is after: %s', (ask, owner) => {
  expect(ownerSaid(ask)).toBe(owner);
});

describe('kin', () => {
  // "photos" is all glue and names no kin, which gives null and not an empty list.
  test.each([
    ['photos of mom and my kids', ['mother', 'child']],
    ["mom's passport", null],
    ['ảnh của mẹ', ['mother']],
    ['fotos de mi mamá', ['mother']],
    ['the man in the photo', null],
    ['photos', null],
  ])('an ask about people only: %s', (ask, roles) => {
    expect(peopleAsk(ask)).toEqual(roles);
  });

  // "kids at" fails because nothing follows the place word. "Anna" is passed over as a capitalised
  // name before "and"; it is "me" that counts as the person. "US" in capitals is the country.
  test.each([
    ['mom and me at the beach', true],
    ['kids playing', true],
    ['kids at', false],
    ['at the beach', false],
    ['Anna and me at the beach', true],
    ['US at the beach', false],
    ['mom at the bank with a contract', false],
    ['the lease at the beach', false],
  ])('people in a place: %s', (ask, isPicture) => {
    expect(peopleInPlace(askTokens(ask), ask)).toBe(isPicture);
  });

  test('are framed by up to two words on each side', () => {
    // "photos" is a frame word too, but the third one before "mom", so the limit of two leaves it
    // out.
    const ask = 'photos of my mom with us today';
    expect(kinFrame(ask, readKin(ask))).toEqual(['my', 'of', 'with', 'us']);
  });
});
