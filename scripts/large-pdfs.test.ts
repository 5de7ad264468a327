import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { GlobalWorkerOptions, getDocument, PDFDataRangeTransport } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { pdfLine, pdfOf } from '../apps/desktop/app/drive/viewer/test-files.ts';
import { withPagesFound } from './large-pdfs.ts';

const PAGE_BYTES = 700_000;
let folder: string;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'lx-pdf-'));
  const reader = fileURLToPath(import.meta.resolve('pdfjs-dist/legacy/build/pdf.worker.min.mjs'));
  const changed = join(folder, 'reader.mjs');
  await writeFile(changed, withPagesFound(await readFile(reader, 'utf8')));
  GlobalWorkerOptions.workerSrc = pathToFileURL(changed).href;
});
afterAll(() => rm(folder, { recursive: true }));

/** Opens it in parts, and answers the words of some pages with how much of the file was read for them. */
async function wordsOf(file: Uint8Array, pages: number[]) {
  let read = 0;
  const range = new PDFDataRangeTransport(file.length, null);
  range.requestDataRange = (begin, end) => {
    read += end - begin;
    range.onDataRange(begin, file.slice(begin, end));
  };
  const opening = getDocument({ range, disableStream: true, disableAutoFetch: true, verbosity: 0 });
  const pdf = await opening.promise;
  const words: string[] = [];
  for (const n of pages) {
    const { items } = await (await pdf.getPage(n)).getTextContent();
    words.push(items.map((item) => ('str' in item ? item.str : '')).join(''));
  }
  await opening.destroy();
  return { words, read };
}

const streams = Array.from({ length: 10 }, (_, n) => pdfLine(`Page ${n + 1}`) + ' '.repeat(PAGE_BYTES));

test('a page of a large file is there without the others being read', async () => {
  const { words, read } = await wordsOf(pdfOf(streams), [1, 7]);
  expect(words).toEqual(['Page 1', 'Page 7']);
  expect(read).toBeLessThan(4 * PAGE_BYTES);
});

test('where one list of pages holds another, each page has its place all the same', async () => {
  const text = new TextDecoder('latin1').decode(pdfOf(streams));
  // The first page becomes a list of the two behind it, in as many letters.
  const first = /<<\/Type\/Page\/Parent 2 0 R\/Contents 4 0 R>>/;
  const list = '<</Type/Pages/Count 2/Kids[5 0 R 7 0 R]>>'.padEnd(text.match(first)![0].length);
  const kids = /Count 10\/Kids\[3 0 R 5 0 R 7 0 R /;
  const nested = text
    .replace(first, list)
    .replace(kids, 'Count 9/Kids[3 0 R '.padEnd(text.match(kids)![0].length));
  const { words } = await wordsOf(new TextEncoder().encode(nested), [1, 2, 3, 9]);
  expect(words).toEqual(['Page 2', 'Page 3', 'Page 4', 'Page 10']);
});
