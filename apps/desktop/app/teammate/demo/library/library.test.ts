/*
 * Holds the sample library to its own promises at a fixed moment. The bytes that `documentBytes`
 * makes are read back by the reader of their format and compared with the text of the row; totals,
 * facts and private findings are checked against the texts. `FILES` and `PAPERS` are built while
 * the module loads, as `test.each` needs its list at once, while `READERS` may stand below because
 * test bodies run later.
 */
import { read as readTable, utils } from '@e965/xlsx';
import { getDocument, VerbosityLevel } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { expect, test } from 'vitest';
import { detectSensitive } from '#shared/asks/sensitive/checks.ts';
import { extensionOf } from '#shared/files/file-kind.ts';
import { docxText } from '../../thread/previews/docx-text.ts';
import { documentBytes } from './library-file-body.ts';
import { blocksOf } from './paper-blocks.ts';
import { libraryFile, sampleLibrary, sourceText } from './sample-library.ts';

const NOW = Date.parse('2026-12-28T12:00:00Z');
const FILES = sampleLibrary(NOW);
const PAPERS = FILES.filter(({ name }) => /\.(?:pdf|docx|xlsx)$/.test(name));

/**
 * Each format breaks lines and sets spaces in its own way, so only the characters between them are
 * compared.
 */
const bare = (text: string): string => text.replace(/\s+/g, '');

test('on every day, each file has its own place, and lies behind', () => {
  expect(new Set(FILES.map(({ ref }) => ref)).size).toBe(FILES.length);
  // 400 days pass every change of month and year, where names made from dates could collide.
  for (let day = 0; day < 400; day++) {
    const files = sampleLibrary(NOW + day * 24 * 3_600_000);
    const places = files.map(({ owner, folder, name }) => `${owner}/${folder}/${name}`);
    expect(new Set(places).size).toBe(files.length);
    expect(files.filter(({ days }) => days < 1)).toEqual([]);
    // Finds a placeholder that was left unfilled, such as {y} or {d+42}. The braces of the JSON
    // itself have no letter behind them.
    expect(JSON.stringify(files)).not.toMatch(/[{][a-z]([+-]\d+)?[}]/);
  }
});

test.each(PAPERS)('$name says what its row says', async (file) => {
  const bytes = documentBytes(file, NOW);
  const read = await READERS[extensionOf(file.name)]!(bytes);
  expect(bare(String(read))).toBe(bare(file.text));
});

test('what is written under a table is the sum of its rows', () => {
  const wrong = PAPERS.flatMap(({ ref, name }) =>
    blocksOf(sourceText(ref, NOW)!).flatMap((block) => {
      if (block.kind !== 'table') return [];
      const { rows } = block;
      return rows.flatMap(({ kind, cells }, at) => {
        if (kind !== 'total') return [];
        // Only plain rows count, so an earlier total isn't added again. In the café's order,
        // 528.00, 264.00, 286.00, 0.00, 32.00 and 210.90 make the 1,320.90 below them.
        const above = rows.slice(0, at).filter((row) => row.kind === 'row');
        return cells.flatMap((cell, column) => {
          if (column === 0 || !cell) return [];
          const sum = above.reduce((all, row) => all + amount(row.cells[column]), 0);
          // Sums of floats miss by tiny fractions, so anything under half a cent passes.
          return Math.abs(sum - amount(cell)) < 0.005 ? [] : `${name}: ${cell} is ${sum.toFixed(2)}`;
        });
      });
    }),
  );
  expect(wrong).toEqual([]);
});

test('what is private in a file is found as in any other', () => {
  const found = FILES.map(({ name, text }) => [name, detectSensitive({ fileName: name }, text)]);
  expect(FILES.map(({ name, sensitive = [] }) => [name, sensitive])).toEqual(found);
});

test('every fact stands in its file', () => {
  const missing = FILES.flatMap(({ name, text, facts }) =>
    Object.values(facts)
      .filter((value) => !text.toLowerCase().includes(value.toLowerCase()))
      .map((value) => `${name}: ${value}`),
  );
  expect(missing).toEqual([]);
});

test('its story is always of now', () => {
  const names = (now: string) => libraryFile('lease-signed', Date.parse(now))!.name;
  expect(names('2026-12-28T12:00:00Z')).toBe('Lease Harbour Street 7, signed 2024.pdf');
  expect(names('2027-04-28T12:00:00Z')).toBe('Lease Harbour Street 7, signed 2024.pdf');
  // The lease is of 3 May, two years back. In April 2027 the last 3 May was in 2026, hence 2024;
  // by the end of May it is that of 2027, hence 2025.
  expect(names('2027-05-28T12:00:00Z')).toBe('Lease Harbour Street 7, signed 2025.pdf');
});

const READERS: Readonly<Record<string, (bytes: Uint8Array) => unknown>> = {
  pdf: pdfText,
  docx: docxText,
  xlsx(bytes) {
    const { SheetNames, Sheets } = readTable(bytes);
    // Cells that contain the separator come out in quotes, which the row's text doesn't have.
    return utils.sheet_to_csv(Sheets[SheetNames[0]!]!, { FS: ' ' }).replaceAll('"', '');
  },
};

/**
 * “€1,320.90” becomes 1320.9, an en dash counts as a minus, and an empty or absent cell is 0.
 */
function amount(cell = ''): number {
  return Number(cell.replace('–', '-').replace(/[^\d.-]/g, ''));
}

async function pdfText(data: Uint8Array): Promise<string> {
  const loading = getDocument({ data, verbosity: VerbosityLevel.ERRORS, disableFontFace: true });
  const document = await loading.promise;
  const pages = Array.from({ length: document.numPages }, async (_, at) => {
    const { items } = await (await document.getPage(at + 1)).getTextContent();
    return items.map((item) => ('str' in item ? item.str : '')).join('');
  });
  const text = (await Promise.all(pages)).join('');
  await loading.destroy();
  return text;
}
