import { expect, test } from 'vitest';
import { paperFit } from './asked-time.ts';

const SCAN = {
  name: 'scan.pdf',
  folder: 'Papers',
  periods: { periods: [], years: [] },
  months: [],
  mtimeMs: 0,
};

test('a paper that says no time fits by when it was saved: best in that month, well soon after it', () => {
  const august = { kind: 'month', span: [0, 0], from: Date.UTC(2023, 7), to: Date.UTC(2023, 8), margin: 3 };
  const fitOf = (day: string) =>
    paperFit({ ...SCAN, mtimeMs: Date.parse(`${day}T12:00:00`) }, [august as never]).fit;
  const [inside, soon, later] = ['2023-08-20', '2023-10-03', '2024-03-01'].map(fitOf) as [
    number,
    number,
    number,
  ];
  expect(inside).toBeGreaterThan(soon);
  expect(soon).toBeGreaterThan(later);
});
