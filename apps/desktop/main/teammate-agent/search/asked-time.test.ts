/*
 * Checks how paperFit rates a paper against an asked time, first by its save date alone, then by a
 * month it states.
 */
import { expect, test } from 'vitest';
import { paperFit } from './asked-time.ts';
import { understandAsk } from './understood-ask.ts';

const SCAN = {
  name: 'scan.pdf',
  folder: 'Papers',
  periods: { periods: [], years: [] },
  months: [],
  mtimeMs: 0,
  head: '',
};

test('a paper that says no time fits by when it was saved: best in that month, well soon after it', () => {
  const august = { kind: 'month', span: [0, 0], from: Date.UTC(2023, 7), to: Date.UTC(2023, 8), margin: 3 };
  // Noon without a zone is local, and wallMs undoes the offset, so the computer's time zone
  // doesn't matter.
  const fitOf = (day: string) =>
    paperFit({ ...SCAN, mtimeMs: Date.parse(`${day}T12:00:00`) }, [august as never]).fit;
  const [inside, soon, later] = ['2023-08-20', '2023-10-03', '2024-03-01'].map(fitOf) as [
    number,
    number,
    number,
  ];
  expect(inside).toBeGreaterThan(soon);
  // 3 October is within 45 days of August's end and gets 0.9; March gets 0.49.
  expect(soon).toBeGreaterThan(later);
});

test('of school year 2024 is a paper of February 2025, and none of March 2024', () => {
  const { times } = understandAsk('school year 2024', new Date('2026-10-15'));
  // The stated month decides before mtimeMs, left at 0, is looked at.
  const fitOf = (year: number, month: number) =>
    paperFit({ ...SCAN, periods: { periods: [{ year, month, src: 'name' }], years: [year] } }, times);
  expect([fitOf(2025, 2), fitOf(2024, 3).isOther]).toEqual([{ fit: 1, isOther: false }, true]);
});
