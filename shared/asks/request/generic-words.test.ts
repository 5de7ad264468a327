/*
 * Checks how asks in many languages are read for kinds of file, months, quarters and years, and
 * which words around an ask are stripped. Most readers get the text as typed and must answer with
 * offsets into it, although they search a folded copy. Many cases are therefore about words that
 * look alike once folded, or that mean a kind or a month only in some company. Results are often
 * joined into short strings to keep the tables readable.
 */
import { expect, test } from 'vitest';
import { foldText } from '#shared/text/fold.ts';
import { askIntent } from './ask-intent.ts';
import {
  genericKindHits,
  genericPeriods,
  genericPictureKinds,
  genericStrip,
  genericYears,
  notKindSpans,
  type StripField,
} from './generic-words.ts';
import { kindsAt, kindsOfAsk } from './kinds-of-ask.ts';
import { genericUnparticle } from './particles.ts';

/**
 * In January, last month and last quarter must wrap around to 12 and 4 instead of giving 0.
 */
const JANUARY = new Date(2026, 0, 15);

// The kinds of an ask, and after ";" the extensions that it insists on.
test.each([
  ['photos and vids from the trip', 'image video;'],
  ['the xls with the rent', 'sheet;xls xlsx xlsm'],
  ['that report.xls', 'sheet;xls'],
  ['excel files of last year', 'sheet;xlsx xls xlsm'],
  ['an email with the pdf', 'email;'],
  ['photo ID and the balance sheet', ';'],
  ['screen recording of the bug', 'video;'],
  ['recordings of the call', 'audio video;'],
  ['a python script', 'code;'],
  ['swift code of the bank', ';'],
  ['ảnh chụp màn hình', 'screenshot;'],
  ['bức ảnh và clip cưới', 'image video;'],
  ['gửi anh hóa đơn', ';'],
  ['tai lieu va bang tinh', 'doc sheet;'],
  ['', ';'],
])('%s', (text, expected) => {
  // The order of the extensions counts: "xls" puts xls first, "excel" puts xlsx first, and a typed
  // ".xls" allows nothing else.
  const { kinds, heldExts } = kindsOfAsk(text);
  expect(`${kinds.join(' ')};${heldExts.join(' ')}`).toBe(expected);
});

// The language that is heard in the ask, and the first extension that it insists on.
test.each([
  ['the offer in Word', 'en', 'docx'],
  ['the word version of the offer', 'en', 'docx'],
  ['das Angebot als Word-Datei', 'de', 'docx'],
  ['le devis au format word', 'fr', 'docx'],
  ['el archivo de Word del presupuesto', 'es', 'docx'],
  ['oferta w Wordzie', 'pl', 'docx'],
  ['предложение в ворде', 'ru', 'docx'],
  ['見積書のWordファイル', 'ja', 'docx'],
  ['워드 파일로 견적서', 'ko', 'docx'],
  ['бюджет в экселе', 'ru', 'xlsx'],
  ['la présentation en PowerPoint', 'fr', 'pptx'],
  ['the word list for French', 'en', undefined],
  ['in other words, the lease', 'en', undefined],
  ['ik word gebeld over de offerte', 'nl', undefined],
  ['パスワードの書類', 'ja', undefined],
])('%s (%s) wants %s', (text, locale, extension) => {
  // An undefined extension means that nothing is insisted on: "word" is a plain word in English
  // and a verb in Dutch, and the Japanese for "password" merely ends like the name of the program.
  expect(kindsOfAsk(text, [locale]).heldExts[0]).toBe(extension);
});

test('a letter may be any file, a photo may not', () => {
  // `held` has the kinds that the ask insists on; askedKinds keeps "doc" and "text" only if they
  // are in it.
  expect(kindsOfAsk('the letter and the photo').held).toEqual(['image']);
  expect(kindsOfAsk('python notebook.ipynb as PDF').heldWords).toEqual(
    expect.arrayContaining(['pdf', 'ipynb', 'python']),
  );
  // Blanks in front don't matter, and a recording may be sound or film, so both kinds come back.
  expect(kindsAt('  recordings of the band')).toEqual(['audio', 'video']);
  // "pdf" is passed over because it isn't a visual kind, and "image" is renamed.
  expect(askIntent({ kinds: ['pdf', 'image'] }).visualKind).toBe('photo');
});

test('kinds are found where they stand in the text as typed', () => {
  // The 𝒜 takes two UTF-16 units, so a folded copy that writes it as one letter is shifted from
  // there on. Cutting out "clip" proves that the offsets were mapped back.
  const text = 'Gửi 𝒜nna clip cưới';
  expect(genericKindHits(text, ['vi']).map(({ slot, at, end }) => [slot, text.slice(at, end)])).toEqual([
    ['video', 'clip'],
  ]);
  // Without languages there is no lexicon to search, so even "clip" isn't found.
  expect(genericKindHits(text, [])).toEqual([]);
  // This reader takes no languages, as it goes through all lexicons that have such phrases.
  expect(notKindSpans('a photo ID').map((span) => 'a photo ID'.slice(...span))).toEqual(['photo ID']);
});

test('a kind inside a longer one is no kind of its own', () => {
  // This reader expects text that is folded already. The word for a photo begins the phrase for a
  // screenshot, and the shorter hit is dropped.
  expect(genericPictureKinds(foldText('ảnh chụp màn hình, clip'), ['vi']).map(({ kind }) => kind)).toEqual([
    'screenshot',
    'video',
  ]);
});

// Months, and quarters after ";".
test.each([
  ['last month and last quarter', 'en', '12;4'],
  ['scans may help', 'en', ';'],
  ['3 may', 'en', '5;'],
  ['may 2024', 'en', '5;'],
  ['reports in may', 'en', '5;'],
  ['may, june and july', 'en', '6 7;'],
  ['may invoices', 'en', '5;'],
  ['september', 'en', '9;'],
  ['tháng tư và quý 3', 'vi', '4;3'],
])('%s', (text, locale, periods) => {
  // In "may, june and july" the July can only be a month, and it vouches for June, with just "and"
  // between them. May is left out: its neighbour June may be a name itself, and July stands too
  // far away.
  const { months, quarters } = genericPeriods(text, JANUARY, [locale]);
  expect(`${months.toSorted((a, b) => a - b).join(' ')};${quarters.join(' ')}`).toBe(periods);
});

test('mentions of months lie in the text as typed, and relative years are counted from today', () => {
  const text = 'Hóa đơn tháng 3';
  const [mention] = genericPeriods(text, JANUARY, ['vi']).mentions;
  expect(text.slice(mention!.start, mention!.end)).toBe('tháng 3');
  // Last year comes first by the reader's own order, not by that of the ask.
  expect(genericYears('last year or this year', JANUARY, ['en'])).toEqual([2025, 2026]);
});

test.each<[string, StripField[] | undefined, string]>([
  ['please  find the newest lease, thanks a lot', undefined, 'find the lease,'],
  ['can you send me the lease please', ['filler', 'frame'], 'the lease'],
  ['the lease I need to find for Ann', ['frameEdge'], 'the lease I need to find for Ann'],
  ['hey, send me the lease', ['frameEdge'], 'hey, the lease'],
  ['two  spaces', undefined, 'two  spaces'],
])('%s without %j', (text, fields, left) => {
  expect(genericStrip(text, ['en'], fields)).toBe(left);
});

test('words that differ in their accents alone are told apart where they were typed', () => {
  const strip = (text: string): string => genericStrip(text, ['vi'], ['filler', 'frame']);
  // "nhà" ends the name of the thing and must stay, though the particles after it go.
  expect(strip('gửi mình hợp đồng thuê nhà với ạ')).toBe('hợp đồng thuê nhà');
  // A frame typed without accents is still recognised, even beside words that have theirs.
  expect(strip('gui minh hoá đơn nha khoa')).toBe('hoá đơn nha khoa');
  // "anh" is also what "ảnh", a picture, folds to; as typed here it is no kind, so only "hình" at
  // 8 counts.
  expect(genericKindHits('anh gửi hình', ['vi']).map(({ at }) => at)).toEqual([8]);
});

test('a word keeps its ending where the language has no such particles', () => {
  expect(genericUnparticle('photos', ['en'])).toBe('photos');
});
