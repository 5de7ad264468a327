/*
 * Pins down the helpers that read facts from a document's text or name, mostly by tables of an
 * input and the exact result expected for it. The sets that come back are joined into one string
 * before they are compared, so those rows fix the order of the keys too. No state passes from one
 * case to another, since each call builds its own sets.
 */
import { expect, test } from 'vitest';
import { collectLiterals, digitWords, type LiteralBag } from './collect-literals.ts';
import { monthKeys } from './month-keys.ts';
import { onlyFieldValue } from './only-field-value.ts';
import { paperKind } from './paper-kind.ts';
import { documentUnread, extractorFor, type ReadFile } from './readiness.ts';
import { braceEnd, openShell } from './span-edges.ts';
import { statesIn } from './states.ts';

test.each([
  ['total 1,200 usd due 2024-05-01 ok', '1,200 | 2024-05-01'],
  ['12  34', '12  34'],
  ['some 1.2 million in all, no. A-7', '1.2 million | A-7'],
  ['none', ''],
])('the words with digits of "%s" are "%s"', (text, words) => {
  // Text before the first word with digits and after the last one leaves no mark. In the third row
  // "million" stays because it is a known magnitude behind "1.2", while a gap of mere white space,
  // as in "12  34", is kept as it is.
  expect(digitWords(text)).toBe(words);
});

/** The literals of a text by their sets, "num:1200 code:inv2024". */
function literals(text: string, reduce = false): string {
  // The order of these properties is the order of the groups in the result, so "num:" comes before
  // "code:" in the rows below.
  const bag: LiteralBag = { mag: new Set(), num: new Set(), code: new Set(), mixed: new Set() };
  collectLiterals(text, reduce, bag);
  return Object.entries(bag)
    .flatMap(([set, keys]) => [...(keys as Set<string>)].map((key) => `${set}:${key}`))
    .join(' ');
}

test.each([
  ['1.2 million', 'mag:1200000'],
  ['2,5 triệu', 'mag:2500000'],
  ['1,234.50', 'num:1234.5'],
  ['079 203 001 234', 'num:079203001234 num:079 num:203 num:001 num:234'],
  ['٢٥٠٠', 'num:2500'],
  ['in 2024', ''],
  ['on 05-03-2024', ''],
  ['INV-24/0042', 'num:0042 code:inv240042'],
  ['invoice 2024-118', 'num:118 code:2024118'],
  ['room B12', 'mixed:b12'],
])('"%s" says %s', (text, keys) => {
  // Numbers under three digits and years are dropped: "INV-24/0042" gives 0042 but not 24.
  // "2024-118" is still a code, as 118 is too long for a day or a month, while "05-03-2024" passes
  // as a date and gives nothing.
  expect(literals(text)).toBe(keys);
});

test('a long text has the literals that it has uncut', () => {
  const text = `${'word '.repeat(500)}costs 3.5 million, see INV-77/0042 for 12,345.60 ${'more '.repeat(500)}`;
  // The filler words alone make 2,500 characters on the left, past the 2,000 from which a text is
  // cut down.
  expect(literals(text, true)).toBe(literals(text));
});

test.each([
  ['Paid 5 March 2024 and April–June 2023', '2024-03 2023-04 2023-06'],
  ['tháng 5/2024', '2024-05'],
  ['2024年4月', '2024-04'],
  ['Rechnung vom Dezember 2022', '2022-12'],
  ['2023-13, 13/2023', ''],
  ['May 24', ''],
])('"%s" names the months "%s"', (text, keys) => {
  expect([...monthKeys(text)].join(' ')).toBe(keys);
});

test.each([
  ['PAID', 'payment:paid'],
  ['This invoice is unpaid', 'payment:unpaid'],
  ['Not signed', 'signature:unsigned'],
  ['Please draft the letter, it must be signed', ''],
  ['Fatura ödenmemiş, imzalı', 'payment:unpaid signature:signed'],
  ['本請求書は未払いです', 'payment:unpaid'],
  ['Bản nháp, chưa thanh toán', 'payment:unpaid stage:draft'],
  [`${' '.repeat(4000)}PAID`, ''],
  ['the invoices that we haven’t paid yet', 'payment:unpaid'],
  ['Rechnungen, die noch nicht bezahlt sind', 'payment:unpaid'],
  ["the lease that Ben hasn't signed", 'signature:unsigned'],
])('"%s" declares "%s"', (text, states) => {
  expect([...statesIn(text)].join(' ')).toBe(states);
});

test('every file has its reader', () => {
  const read = ['pdf', 'xlsm', 'eml', 'wav', 'edl', 'ts', 'zip', 'stl', 'nope', ''].map(extractorFor);
  expect(read).toEqual(['pdf', 'sheet', 'mail', 'bwf', 'edit', 'text', 'archive', 'model', null, null]);
});

test.each<[waits: boolean, file: ReadFile]>([
  [true, { name: 'a.zip' }],
  [false, { name: 'a.zip', pics: 0 }],
  [true, { name: 'a.pdf' }],
  [false, { name: 'a.pdf', inspected: true }],
  [false, { name: 'a.pdf', scan: true }],
  [false, { name: 'a.jpg' }],
  [true, { name: 'a.pages' }],
])('a document waits to be read: %s, for %j', (waits, file) => {
  expect(documentUnread(file)).toBe(waits);
});

/** The place marked by "|" in the text, and the one that is answered, marked by "^". */
test.each([
  ['a\n^## Label|', openShell],
  ['^[|note]', openShell],
  ['^**|bold**', openShell],
  ['end**^|', openShell],
  ['plain ^|text', openShell],
  ['|{"a": "}", "b": {}}^ rest', braceEnd],
  ['|{"a": 1^\nnext', braceEnd],
])('"%s"', (marked, edge) => {
  // Each place is counted with the other mark taken out, so both are offsets into the clean text:
  // "^[|note]" asks about place 1 of "[note]" and expects 0.
  const text = marked.replace(/[|^]/g, '');
  const at = marked.replace('^', '').indexOf('|');
  expect(edge(text, at)).toBe(marked.replace('|', '').indexOf('^'));
});

// 123456789 has nine digits as well but fails the check, so it is no rival.
test('a value counts alone only where no other passes the check', () => {
  expect(onlyFieldValue('us.routing', '021000021', 'ABA 021000021, phone 123456789')).toBe(true);
  expect(onlyFieldValue('us.routing', '021000021', 'ABA 021000021 or 011401533')).toBe(false);
  expect(onlyFieldValue('total', '12', '12')).toBe(false);
});

test('a paper is told from its beginning', () => {
  expect(paperKind({ name: 'scan.pdf' }, 'REPUBLIC OF UTOPIA\n\nPassport\nSurname LEE', 2025)).toEqual({
    genres: ['passport'],
    person: true,
    head: new Set(['republic', 'utopia', 'passport', 'surname', 'lee']),
  });
});
