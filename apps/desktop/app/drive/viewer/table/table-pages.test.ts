import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { columnWidths, isNumericColumn } from './column-widths.ts';
import { PageCache } from './page-cache.ts';
import { rowWindow } from './row-window.ts';
import { SheetTooLarge } from './sheet-requests.ts';
import { RETRY_AFTER_MS, TablePages } from './table-pages.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A table of `total` rows that fails as often as `failures` says for an offset. Notes what it was asked. */
function table(total: number, failures: Record<number, number> = {}) {
  const asked: number[] = [];
  const pages = new TablePages(async (offset, limit) => {
    asked.push(offset);
    if (failures[offset]) {
      failures[offset]--;
      throw new Error('HTTP 500');
    }
    const rows = Array.from({ length: Math.min(limit, total - offset) }, (_, row) => [
      String(offset + row),
      'x',
      'y',
    ]);
    return { header: ['n', 'word'], rows, total };
  });
  return { pages, asked };
}

test.each([
  [500, [0]],
  [501, [0, 500]],
  [0, [0]],
])('%i rows are judged by both ends of the file', async (total, offsets) => {
  const { pages, asked } = table(total);
  await pages.open();
  expect(asked).toEqual(offsets);
  expect(pages.state().meta).toMatchObject({ total, header: total ? ['n', 'word', ''] : ['n', 'word'] });
});

test('a page that fails is asked for once more, and then never again', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { pages, asked } = table(5000, { 500: 1, 1000: 9 });
  await pages.open();
  const look = async () => {
    pages.need(500, 1499);
    await vi.advanceTimersByTimeAsync(0);
  };
  await look();
  await look();
  expect(asked.slice(2)).toEqual([500, 1000]);
  await vi.advanceTimersByTimeAsync(RETRY_AFTER_MS);
  await look();
  await vi.advanceTimersByTimeAsync(RETRY_AFTER_MS);
  await look();
  expect(asked.slice(2)).toEqual([500, 1000, 500, 1000]);
  expect(pages.row(700)).toEqual(['700', 'x', 'y']);
  expect(pages.state().failedPages).toEqual([2]);
});

test('a table says why it can show nothing', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const tooLarge = new TablePages(() => Promise.reject(new SheetTooLarge('csv too large to read')));
  const broken = new TablePages(() => Promise.reject(new Error('HTTP 500')));
  await Promise.all([tooLarge.open(), broken.open()]);
  expect([tooLarge.state().fatal, broken.state().fatal]).toEqual(['too-large', 'failed']);
});

test('the page that was not used for longest leaves the memory', () => {
  const cache = new PageCache(2);
  cache.set(1, []);
  cache.set(2, []);
  cache.get(1);
  cache.set(3, []);
  expect([1, 2, 3].filter((page) => cache.has(page))).toEqual([1, 3]);
});

const VIEW = { viewportPx: 300, rowPx: 30, total: 100_000, maxPx: 300_000 };

test.each([
  ['no rows', { total: 0 }, { first: 0, last: -1, topPad: 0, bottomPad: 0, totalPx: 0 }],
  ['the top', { scrollTop: -5 }, { first: 0, topPad: 0, totalPx: 300_000 }],
  ['the end of a capped height', { scrollTop: 1e9 }, { last: 99_999, bottomPad: 0 }],
  ['fewer rows than the view', { total: 3 }, { first: 0, last: 2, topPad: 0, bottomPad: 0 }],
  ['the middle', { scrollTop: 3000, maxPx: 1e9 }, { first: 80, last: 131, topPad: 2400 }],
])('rows drawn at %s', (_, input, expected) => {
  expect(rowWindow({ ...VIEW, scrollTop: 0, ...input })).toMatchObject(expected);
});

test('columns are as wide as their cells, and numeric when most of them are figures', () => {
  expect(columnWidths([''], [['1'], ['2', 'x'.repeat(60)]])).toEqual([72, 360]);
  const column = (text: string) => text.split(' ').map((cell) => [cell === '_' ? '' : cell]);
  expect(isNumericColumn(column('1 -2 3.5 1,000 5% 6 a b c d _'), 0)).toBe(true);
  expect(isNumericColumn(column('1 2 3 4 5 e a b c d'), 0)).toBe(false);
  expect(isNumericColumn(column('_ _'), 0)).toBe(false);
});
