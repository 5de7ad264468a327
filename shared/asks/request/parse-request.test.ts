import { expect, test } from 'vitest';
import { workedMs } from '../../../scripts/worked-ms.ts';
import { detectLang } from './ask-language.ts';
import { isNameLike } from './name-like.ts';
import { lastThing } from './newest.ts';
import { _parseRegexes, parseRequest } from './parse-request.ts';

const NOW = new Date(2026, 9, 15);

// What names the thing, and after ";" its kinds, its years, and whether the newest is wanted.
test.each([
  ['can you send me the signed lease from 2024, thanks', 'signed lease;;2024;'],
  ['the Q3 bank statement', 'bank statement;;;'],
  ['invoices from last year', 'invoices;;2025;'],
  ['photos of mom at the beach', 'mom beach;image;;'],
  ['photos from 3 weeks ago in Lisbon', 'Lisbon;image;;'],
  ['christmas cards', 'christmas cards;;;'],
  ['the last voice memo from Ann', 'Ann;audio;;newest'],
  ['the newest version of the letter of intent', 'letter of intent;;;newest'],
  ['a document about the IT budget', 'IT budget;;;'],
  ['how much was the boiler', 'boiler;;;'],
  ['photos of May from May 2024', 'May;image;2024;'],
  ['hợp đồng của Minh ngày 5/9', 'hợp đồng Minh;;;'],
  ['IMG_2044.HEIC', 'IMG_2044.HEIC;image;;'],
  ['slides from the workshop, not the pdf', 'workshop;slides;;'],
  ['my passport scan', 'passport scan;pdf;;'],
  ['transcript from university', 'transcript university;;;'],
  ['the door code', 'door code;;;'],
  ['the python code of my project', 'project;code;;'],
  ['report_final.docx', 'report_final.docx;doc;;'],
  ['"what we did last year" draft', 'what we did last year draft;;2025;'],
  ['gửi mình hợp đồng thuê nhà năm 2024 nhé', 'hợp đồng thuê nhà;;2024;'],
  ['gui minh anh du lich da nang', 'du lich da nang;image;;'],
  ['Rechnungen vom letzten Monat', 'Rechnungen;;;'],
  ['先月の請求書', '請求書;;;'],
  ['las últimas tres nóminas', 'nóminas;;;newest'],
  ['les 3 dernières factures', 'factures;;;newest'],
  ['the last 2 payslips', 'payslips;;;newest'],
  ['les photos de noël sans les vidéos', 'noël;image;;'],
  ['先週の写真 動画以外', ';image;;'],
  ['alle Rechnungen außer Strom', 'Rechnungen;;;'],
  ['   ', ';;;'],
])('%s', (text, expected) => {
  const { query, kinds, years, wantsLatest } = parseRequest(text, NOW);
  expect([query, kinds.join(' '), years.join(' '), wantsLatest ? 'newest' : ''].join(';')).toBe(expected);
});

test('a reading holds for its month, and belongs to whoever asked', () => {
  const first = parseRequest('the budget of last year', NOW);
  first.years.push(1);
  expect(parseRequest('the budget of last year', new Date(2026, 9, 28)).years).toEqual([2025]);
  expect(parseRequest('the budget of last year', new Date(2027, 0, 1)).years).toEqual([2026]);
  expect(parseRequest(null).lang).toBe('und');
});

test('names are what looks like a file, a code or a quotation', () => {
  const { names } = parseRequest('is Q3_report.pdf in "Old plans", or invoice2024?', NOW);
  expect(names).toEqual(['Old plans', 'Q3_report.pdf', 'invoice2024']);
  const like = [
    'FY24',
    'Q3_report',
    'invoice2024',
    'iPhone',
    'report.pdf',
    'report',
    'x',
    '.pdf',
    '1st',
    'mp3',
  ];
  expect(like.filter(isNameLike)).toEqual(['FY24', 'Q3_report', 'invoice2024', 'iPhone', 'report.pdf']);
});

test('"last" asks for the newest of things, not of times', () => {
  const asks = [
    'the last invoice',
    'the last 3 payslips',
    'last 3 months',
    'last week',
    'last weekly report',
    'last March',
    'last screen recording',
  ];
  expect(asks.filter(lastThing)).toEqual(['the last invoice', 'the last 3 payslips', 'last screen recording']);
});

test.each([
  ['', 'und'],
  ['pdf', 'und'],
  ['請求書を送って', 'und'],
  ['hóa đơn', 'vi'],
  ['hop dong thue nha', 'vi'],
  ['send me the file', 'en'],
])('"%s" is %s', (text, lang) => {
  expect(detectLang(text)).toBe(lang);
});

test('no pattern lingers over hostile text', () => {
  const began = workedMs();
  for (const piece of [' ', 'a', '1', '"', 'last ', 'anh ', 'năm ', '2 ', '.', "'", 'tháng 1 ']) {
    const text = piece.repeat(60_000 / piece.length);
    for (const re of _parseRegexes()) {
      re.lastIndex = 0;
      while (re.global && re.exec(text)) if (re.lastIndex === 0) break;
      if (!re.global) re.test(text);
    }
  }
  expect(workedMs() - began).toBeLessThan(5000);
});
