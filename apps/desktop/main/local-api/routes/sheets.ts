// Spreadsheet files: as a sheet page beside them, and to look into without opening them.
import { open } from 'node:fs/promises';
import { baseName, parentRel } from '#shared/files/local-key.ts';
import type { ConvertedSheet, SheetRoutes, SheetRows } from '#shared/service/conversions.ts';
import {
  buildCsvIndex,
  byteRows,
  type CsvIndex,
  type ReadRange,
  readCsvRows,
} from '../../sheets/import/csv-index.ts';
import { convertInWorker } from '../../sheets/in-worker.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { failure, json, type LocalApiAnswer, notFound } from '../answers.ts';
import type { TableFor } from '../api-call.ts';

const SPREADSHEET = /\.(?:csv|tsv|xlsx?|xlsm|ods)$/i;
/**
 * In bytes: 209,715,200. A file of exactly this size is still read.
 */
const LARGEST = 200 * 2 ** 20;
const MOST_ROWS = 5000;

export function sheetRoutes(store: LocalStore, log: (line: string) => void): TableFor<SheetRoutes> {
  /** Where the rows of the last tables begin; each is scanned once. */
  const indexes = new Map<string, Promise<CsvIndex>>();

  // Has a worker turn the spreadsheet into HTML, writes that as a new page in the same folder and
  // answers with the page's key and the row counts.
  async function convertSheet(rel: string, lang: string): Promise<LocalApiAnswer<ConvertedSheet>> {
    const started = performance.now();
    // Asked for before the slow conversion, so that the page still lands in the right folder if it
    // gets another name meanwhile.
    const folderNow = store.following(parentRel(rel));
    const { path } = await store.fileAt(rel);
    const converted = await convertInWorker('sheet', { path, name: baseName(rel), lang });
    const { outputBase, html, sheets, keptRows, totalRows, hasFixedResults, showsHidden } = converted;
    const page = await store.createFile(folderNow(), `${outputBase}.html`, {
      ensureUnique: true,
      uniqueStyle: 'paren',
      content: html,
    });
    const ms = Math.round(performance.now() - started);
    log(`[local-api] convert-to-sheet ${sheets} sheet(s) ${keptRows}/${totalRows} rows ms=${ms}`);
    return json(200, {
      path: store.keyOf(page.rel),
      sheets,
      keptRows,
      totalRows,
      ...(hasFixedResults && { hasFixedResults }),
      ...(showsHidden && { showsHidden }),
    });
  }

  // Reads a slice of a table's rows. The index tells where rows begin, so a later request for the
  // same unchanged file needn't scan it again.
  async function csvRows(rel: string, offset: number, limit: number): Promise<LocalApiAnswer<SheetRows>> {
    const { path, facts } = await store.fileAt(rel);
    if (facts.size > LARGEST) return failure(413, 'csv too large to read');
    const file = await open(path, 'r');
    // `end` is included: 0 to 9 asks for 10 bytes. An end before the start gives an empty buffer.
    const readBytes: ReadRange = async (start, end) => {
      const { buffer, bytesRead } = await file.read(Buffer.alloc(Math.max(0, end - start + 1)), {
        position: start,
      });
      // Near the end of the file fewer bytes may arrive than were asked for; the unfilled rest is
      // cut off.
      return buffer.subarray(0, bytesRead);
    };
    try {
      const { size, read } = await byteRows(facts.size, readBytes);
      // A changed size or time gives another key, so an index never serves a file whose facts
      // differ from those it was built for.
      const key = `${path}\0${facts.size}\0${facts.mtimeMs}`;
      const index = indexes.get(key) ?? buildCsvIndex(size, read, { isTsv: /\.tsv$/i.test(rel) });
      // Taking the key out and setting it again moves it to the end of the map, so the first key
      // is the one unused for longest. A ninth table pushes that one out.
      indexes.delete(key);
      indexes.set(key, index);
      if (indexes.size > 8) indexes.delete(indexes.keys().next().value!);
      // The disk may answer the next time.
      index.catch(() => indexes.get(key) === index && indexes.delete(key));
      // The promise is stored before it settles, so requests that come meanwhile share one scan.
      // That scan reads through this request's file, which therefore has to stay open until the
      // index is there.
      const { header, total } = await index;
      return json(200, { header, total, rows: await readCsvRows(await index, offset, limit, read) });
    } finally {
      await file.close();
    }
  }

  return {
    async 'POST /files/convert-to-sheet'(call) {
      const { path, lang } = call.json();
      const rel = store.relOf(path);
      if (!SPREADSHEET.test(rel)) return failure(400, 'Only CSV and Excel files can be converted');
      if ((await store.stat(rel))?.type !== 'file') return notFound();
      try {
        return await convertSheet(rel, typeof lang === 'string' ? lang : 'en');
      } catch (error) {
        // A SpreadsheetConvertError has its message passed on to the person; other errors go to
        // the log, cut to 120 characters, and get a general answer.
        const { name, message } = error instanceof Error ? error : new Error(String(error));
        if (name === 'SpreadsheetConvertError') return failure(400, message);
        log(`[local-api] convert-to-sheet failed: ${message.slice(0, 120)}`);
        return failure(500, 'This file could not be converted.');
      }
    },
    async 'GET /sheet-rows/*'({ query }, path) {
      const rel = store.relOf(path);
      if ((await store.stat(rel))?.type !== 'file' || !/\.[ct]sv$/i.test(rel)) return notFound();
      return csvRows(
        rel,
        countIn(query.get('offset'), 0),
        Math.min(MOST_ROWS, countIn(query.get('limit'), 200)),
      );
    },
    async 'GET /sheet-preview/*'({ query }, path) {
      const rel = store.relOf(path);
      if ((await store.stat(rel))?.type !== 'file' || !SPREADSHEET.test(rel)) return notFound();
      const { path: file, facts } = await store.fileAt(rel);
      if (facts.size > LARGEST) return failure(413, 'workbook too large to preview');
      const [sheet, limit] = [
        countIn(query.get('sheet'), 0),
        Math.min(MOST_ROWS, countIn(query.get('limit'), 2000)),
      ];
      try {
        return json(
          200,
          await convertInWorker('preview', { path: file, sheet, limit, lang: query.get('lang') ?? 'en' }),
        );
      } catch (error) {
        const refusal = unreadable(error as Error);
        // Null means that the disk failed, not the workbook, so the error is left to the caller.
        if (!refusal) throw error;
        log(`[local-api] sheet-preview failed: ${(error as Error).message.slice(0, 120)}`);
        return refusal;
      }
    },
  };
}

/** What is the matter with a workbook that its reader has given up; null when the disk failed. */
function unreadable({ message }: Error): LocalApiAnswer<never> | null {
  // Has to come first: a message such as "EACCES: permission denied, open …" can name the path,
  // and a file name with "password" in it would match the next test.
  if (/^E[A-Z]+: /.test(message)) return null;
  if (/password|encrypt/i.test(message)) return failure(423, 'workbook has a password');
  // Depends on how the message begins; with another wording it would be answered as a damaged
  // workbook.
  if (/^the conversion took /.test(message)) return failure(413, 'workbook too large to preview');
  return failure(422, 'workbook is damaged');
}

/**
 * Takes one to nine digits: "250" gives 250 and "0" gives 0, while "-1", "1.5", an empty text or
 * ten digits give `otherwise`.
 */
function countIn(text: string | null, otherwise: number): number {
  return text && /^\d{1,9}$/.test(text) ? Number(text) : otherwise;
}
