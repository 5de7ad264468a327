import { expect, test, vi } from 'vitest';
import { sumByCurrency } from '#shared/service/partners/sums.ts';
import { COUNTRIES, countryName } from './countries.ts';
import { countsNote } from './counts-note.ts';
import { fmtDate } from './fmt-date.ts';
import { sumLines } from './money-text.ts';

test('every country has its place by its name', () => {
  expect(new Set(COUNTRIES.map(({ code }) => code)).size).toBe(249);
  expect(COUNTRIES.slice(0, 3).map(({ name }) => name)).toEqual(['Afghanistan', 'Åland Islands', 'Albania']);
  expect(['DE', 'XX', '', null].map((code) => countryName(code))).toEqual(['Germany', 'XX', '', '']);
});

test('a bare day is the same day everywhere, and what is no date is a dash', () => {
  const { DateTimeFormat } = Intl;
  class InCalifornia extends DateTimeFormat {
    constructor(locale?: Intl.LocalesArgument, options?: Intl.DateTimeFormatOptions) {
      super(locale, { timeZone: 'America/Los_Angeles', ...options });
    }
  }
  vi.spyOn(Intl, 'DateTimeFormat').mockImplementation(InCalifornia as never);
  const texts = ['2026-03-01', '2026-03-01T02:00:00Z', '', null, 'soon', '2026-02-31T'];
  expect(texts.map((text) => fmtDate(text))).toEqual(['Mar 1, 2026', 'Feb 28, 2026', '—', '—', '—', '—']);
});

test.each([
  [{}, null],
  [{ countsSince: 'soon', source: 'everyone' }, null],
  [{ countsSince: '2026-01-05', source: 'everyone' }, 'Counts: everyone since 5 Jan'],
  [{ countsSince: '2026-01-05' }, 'Counts: only those who allowed analytics; everyone from 5 Jan'],
])('%j says %s', (meta, note) => {
  expect(countsNote(meta)).toBe(note);
});

test('each currency has a sum of its own', () => {
  const amounts = [1999, 1, 500].map((cents, at) => ({ cents, currency: at === 2 ? 'EUR' : 'USD' }));
  expect(sumLines(sumByCurrency(amounts))).toEqual(['$20.00', '€5.00']);
  expect(sumLines([])).toEqual(['$0.00']);
});
