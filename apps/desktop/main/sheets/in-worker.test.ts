/*
 * Builds a real one-sheet workbook on disk and converts it twice in a worker that may hold 100 MB:
 * once as written, which shows that the limit leaves room for ordinary work, and once with blank
 * parts added that pack small and unpack large.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { strFromU8, unzipSync, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { convertInWorker } from './in-worker.ts';
import { loadWorkbookLibrary } from './workbook-library.ts';

test('a small workbook that unpacks to more than a conversion may hold is refused', async () => {
  const { utils, write } = await loadWorkbookLibrary();
  const book = utils.book_new();
  utils.book_append_sheet(book, utils.aoa_to_sheet([['Price'], [12]]), 'Prices');
  const parts = unzipSync(new Uint8Array(write(book, { type: 'array', bookType: 'xlsx' })));
  expect(strFromU8(parts['xl/workbook.xml']!)).toContain('Prices');
  const folder = mkdtempSync(join(tmpdir(), 'lx-workbook-'));
  const path = join(folder, 'Prices.xlsx');
  const look = () => convertInWorker('preview', { path, sheet: 0, limit: 10, lang: 'en' }, { memoryMb: 100 });

  writeFileSync(path, zipSync(parts));
  expect(JSON.stringify(await look())).toContain('Price');

  // Six parts of 40 MiB each unpack to 240 MiB, well over the limit, while zeros pack so well that
  // the file itself stays under 10 MiB.
  const blanks = new Uint8Array(40 * 2 ** 20);
  for (const at of [1, 2, 3, 4, 5, 6]) parts[`xl/media/image${at}.png`] = blanks;
  const packed = zipSync(parts, { level: 1 });
  expect(packed.length).toBeLessThan(10 * 2 ** 20);
  writeFileSync(path, packed);
  await expect(look()).rejects.toThrow('more than 100 MB');
  rmSync(folder, { recursive: true });
}, 60_000);
