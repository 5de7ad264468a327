/*
 * Pins down how single words and whole asks are read, from cutting plurals to finding the paper,
 * the files in a mail or the address that is meant. Most cases are tables of an input and its
 * expected result, and the refusals matter as much as the hits: many rows differ from a hit by one
 * word, capital or comma. The real word tables are used, so a change to them can fail a case here.
 */
import { describe, expect, test } from 'vitest';
import { matchFamilies } from '../../families/match-families.ts';
import { askTokens } from '../../time/tokens.ts';
import { utilityCompound, weakGenre } from './genre-words.ts';
import { genreOf, headKindOf } from './head-kind.ts';
import { carriedKinds } from './mail-carries.ts';
import { pluralKinds } from './plural-kinds.ts';
import { cutPlural } from './plurals.ts';
import { familySingular, singularWords, spelledFrom } from './singulars.ts';
import { readAddress } from './street-address.ts';

describe('singulars', () => {
  // Each row is a plural and its singular, parted by a space. The words in the spread list must
  // come back unchanged: "Taxes" for its capital, "knives" because no rule finds its singular,
  // "pdfs" because no vowel is left without the "s".
  test.each([
    'quizzes quiz',
    'buzzes buzz',
    'waltzes waltz',
    'sizes size',
    'caches cache',
    'headaches headache',
    'beaches beach',
    'coaches coach',
    'boxes box',
    'dishes dish',
    'ties tie',
    'files file',
    'policies policy',
    'potatoes potato',
    'canoes canoe',
    'buses bus',
    'analyses analysis',
    'menus menu',
    ...['class', 'status', 'analysis', 'bus', 'Taxes', 'james', 'knives', "anna's", 'pdfs'].map(
      (word) => `${word} ${word}`,
    ),
  ])('%s', (pair) => {
    const [plural, singular] = pair.split(' ');
    expect(cutPlural(plural!)).toBe(singular);
  });

  // Spanish drops "es" after "l"; without a language the English rules drop just the "s".
  test('go by the language', () => {
    expect(cutPlural('papeles', 'es')).toBe('papel');
    expect(cutPlural('papeles')).toBe('papele');
  });

  // "Involved" shares 4 letters with "invoice", and 5 of its 7 are needed.
  test('a plural is spelled from its singular, or is another word', () => {
    expect(spelledFrom('invoice', 'invoices')).toBe(true);
    expect(spelledFrom('invoice', 'involved')).toBe(false);
    expect(spelledFrom('bank statement', 'card statements')).toBe(false);
    expect(spelledFrom('請求書', '請求')).toBe(true);
    expect(spelledFrom('', 'invoices')).toBe(false);
  });

  test('papers are named in the singular as a whole, and numbers stay', () => {
    expect(singularWords(['Bank', 'statements', '2023s', 'boxes'], 'en')).toEqual([
      'Bank',
      'statement',
      '2023s',
      'box',
    ]);
    // German is not among the languages with plurals in "s", so only the names of papers can
    // change this word.
    expect(singularWords(['Mietverträge'], 'de')).toEqual(['Mietvertrag']);
    expect(familySingular(matchFamilies('two leases')[0]!)).toBe('lease');
  });

  // The fixed English list lacks "pdfs", so it has to come from the lexicons.
  test('words for kinds have plurals in all languages', () => {
    for (const word of ['photos', 'pdfs', 'selfies']) expect(pluralKinds()).toContain(word);
    expect(pluralKinds()).not.toContain('photo');
  });
});

describe('what an ask is after', () => {
  test.each([
    ['my taxes from 2023', 'tax-return'],
    ['the bills from march', 'utility-bill'],
    ['Bills from march', null],
    ['bills contract', null],
    ['the folder with bills', null],
    ['impuestos', 'tax-return'],
  ])('everyday words: %s', (ask, family) => {
    // Without a hit the optional chain gives undefined, which toBe would not take for null.
    expect(weakGenre(askTokens(ask))?.family ?? null).toBe(family);
  });

  // In the first ask "water" touches the bill; "power" is kept from it by "company".
  test('a utility touches its bill', () => {
    expect(utilityCompound(askTokens('the power company water bill'))).toBe(true);
    expect(utilityCompound(askTokens('factura de luz'))).toBe(true);
    expect(utilityCompound(askTokens('bill for the water'))).toBe(false);
  });

  test('a letter about a lease is a letter', () => {
    expect(headKindOf('the Lease from 2024')).toEqual({ headKind: 'lease', headKindText: 'lease' });
    expect(headKindOf('the letter about my lease')).toEqual({ headNoun: 'letter' });
    expect(headKindOf('something nice')).toEqual({});
    expect(genreOf('hóa đơn điện')).toBe('electric-bill');
    expect(genreOf('the dog')).toBeNull();
  });

  // A comma or an "and" between the mail and "with" parts the two, and "from" before the mail
  // makes it a place to look in.
  test.each([
    ['the email with the pdf', true],
    ['the email with the .xlsx', true],
    ['the email with photos of the kids', true],
    ['email me the pdf', false],
    ['the email, with the pdf', false],
    ['the email from anna and the folder with the pdf', false],
    ['the photo from the email with the pdf', false],
    ['the email with good news', false],
    ['el correo con el pdf', true],
  ])('%s', (ask, carries) => {
    expect(carriedKinds(ask).length > 0).toBe(carries);
  });
});

describe('addresses', () => {
  // 1999 is taken for a year, and "ways" is no part of a street's name. A flat's street is read as
  // one word, so "Lê Lợi" gives "le"; "la" is passed over as two small letters.
  test.each([
    ['the lease for 123 N Main St', { num: '123', name: 'n main', type: 'street', unit: null }],
    ['12b north oak hill Rd. lease', { num: '12B', name: 'n oak hill', type: 'road', unit: null }],
    ['1999 Main Street', null],
    ['12 ways to save St', null],
    ['unit 4b on Oak', { num: null, name: 'oak', type: null, unit: '4B' }],
    ['phòng 12 tại Lê Lợi', { num: null, name: 'le', type: null, unit: '12' }],
    ['unit 5 in la', null],
  ])('%s', (ask, address) => {
    expect(readAddress(ask)).toEqual(address);
  });
});
