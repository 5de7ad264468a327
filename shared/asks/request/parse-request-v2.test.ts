import { expect, test } from 'vitest';
import { workedMs } from '../../../scripts/worked-ms.ts';
import { _parseV2Regexes, parseRequestV2 } from './parse-request-v2.ts';

const now = new Date(2026, 9, 15);

// The shape, "all" when everything of a kind is wanted, the family, and the items.
test.each([
  ['invoices', 'set all invoice'],
  ['the last 3 signed invoices', 'set invoice'],
  ['some invoices', 'set invoice'],
  ['các hóa đơn', 'set all invoice'],
  ['tháng 9 hóa đơn', 'file invoice'],
  ['all photos', 'set all'],
  ['not all photos', 'file'],
  ['all of it', 'file'],
  ['all my stickers', 'set all'],
  ['invoice, receipt and passport', 'set invoice: invoice|receipt|passport'],
  ['please send me my passport, and also the last 2 payslips', 'set passport: passport|last 2 payslips'],
  ['1. hợp đồng thuê nhà 2. cccd', 'set lease: hợp đồng thuê nhà|cccd'],
  ['for the mortgage: payslips and tax returns', 'set all mortgage: payslips|tax returns'],
  ['everything from 2021', 'set all'],
  ['신분증이랑 운전면허증', 'set id-card: 신분증|운전면허증'],
  ['राहुल की सारी फोटो', 'set all'],
  ['invoice and the thing from Ann', 'file invoice'],
  ['the lease and the minutes', 'set lease: lease|minutes'],
  ['the lease and 10 minutes of video', 'file lease'],
  ['Signerat hyresavtal, Pass, Lönebesked för mars', 'set lease: Signerat hyresavtal|Pass|Lönebesked för mars'],
  ['İmzalı kira sözleşmesi, Pasaport', 'set lease: İmzalı kira sözleşmesi|Pasaport'],
  ['the lease, a ski pass for Ann', 'file lease'],
  ["what's our EIN", 'field'],
  ['the EIN letter and the passport', 'set ein-letter: EIN letter|passport'],
  ['  ', 'file'],
  [null, 'file'],
])('%s', (text, expected) => {
  const { shape, wantsAll, family, items } = parseRequestV2(text, { now });
  const words = [shape, wantsAll && 'all', family].filter(Boolean).join(' ');
  expect(words + (items ? `: ${items.join('|')}` : '')).toBe(expected);
});

test('a list keeps its first twenty things', () => {
  const list = Array.from({ length: 25 }, (_, at) => `passport ${at}`).join(', ');
  expect(parseRequestV2(list, { now }).items).toHaveLength(20);
});

test('people called like a month somewhere set no days', () => {
  const asks = ['photos of Marta', 'photos of marta', 'fotos de Marta en la playa', 'fotos von Julia'];
  expect(asks.filter((ask) => parseRequestV2(ask, { now }).dateRange)).toEqual([]);
});

test('an ask knows its days, also with a fiscal year of its own', () => {
  expect(parseRequestV2('invoices from last quarter', { now }).dateRange).toEqual({
    from: '2026-07-01',
    to: '2026-09-30',
  });
  expect(parseRequestV2('the FY2026 report', { now, fyStartMonth: 7 }).dateRange).toEqual({
    from: '2025-07-01',
    to: '2026-06-30',
  });
});

test('the days that an ask leaves out are not those that it covers', () => {
  const { years, dateRange } = parseRequestV2('videos of mom at the beach, not from 2023', { now });
  expect([years, dateRange]).toEqual([[], undefined]);
  expect(parseRequestV2('photos from 2024 but not from May', { now }).years).toEqual([2024]);
});

test('no pattern lingers over hostile text', () => {
  const began = workedMs();
  for (const piece of [' ', 'all ', '3 a ', 'and ', '- ', ',', 'a', '1']) {
    const text = piece.repeat(60_000 / piece.length);
    for (const re of _parseV2Regexes()) re.global ? [...text.matchAll(re)] : re.test(text);
  }
  expect(workedMs() - began).toBeLessThan(5000);
});
