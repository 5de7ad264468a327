// The thread that reads and writes other programs' files. It answers once and ends.
import { open, readFile, stat, writeFile } from 'node:fs/promises';
import { parentPort, workerData } from 'node:worker_threads';
import type { CellObject } from '@e965/xlsx';
import { convertDocxToDoc, type DocxPage } from '#shared/documents/docx/docx-to-page.ts';
import type { SheetPreview } from '#shared/service/conversions.ts';
import { gridLocaleForLang } from '#shared/sheets/grid/grid-locale.ts';
import { type WorkbookSheet, writeWorkbook } from '../data/reports/write-workbook.ts';
import { csvLines, tabRows, workbookRows } from './export/plain-rows.ts';
import { convertSpreadsheet, type SpreadsheetConversion } from './import/convert-spreadsheet.ts';
import { inSignsOf } from './import/own-signs.ts';
import { textOf } from './import/worksheet-cells.ts';
import { loadWorkbookLibrary, readWorkbook } from './workbook-library.ts';

/**
 * WORK is typed by this map, so a kind that is added here doesn't compile until it has its
 * function there.
 */
export interface ConversionTasks {
  /** A CSV or Excel file as a sheet page. */
  sheet: { task: { path: string; name: string; lang: string }; result: SpreadsheetConversion };
  /** Writes a workbook's first sheet, or a tab of a sheet page, as plain CSV. Answers the names of a workbook's sheets. */
  table: { task: { path: string; csv: string; tab?: number }; result: string[] };
  /** The first rows of one sheet of a workbook. */
  preview: { task: { path: string; sheet: number; limit: number; lang: string }; result: SheetPreview };
  /** A Word file as a document page, with its pictures. */
  docx: { task: { path: string; title: string; mediaPrefix: string }; result: DocxConversion };
  /** Large reports as an Excel workbook. */
  workbook: { task: { sheets: readonly WorkbookSheet[]; label: string }; result: Uint8Array };
}

export interface DocxConversion extends DocxPage {
  pictures: { name: string; bytes: Uint8Array }[];
}

/**
 * The type doesn't tie the task to its kind: whoever starts the thread has to pair them.
 */
export interface ConversionTask {
  kind: keyof ConversionTasks;
  task: ConversionTasks[keyof ConversionTasks]['task'];
}

/**
 * A failure crosses the thread as name and message alone, so the receiver can tell errors apart
 * only by these.
 */
export type ConversionAnswer = { ok: true; result: unknown } | { ok: false; name: string; message: string };

const WORK: {
  [Kind in keyof ConversionTasks]: (
    task: ConversionTasks[Kind]['task'],
  ) => Promise<ConversionTasks[Kind]['result']>;
} = {
  // The ending of the name, not of the path, decides whether the workbook library is loaded:
  // "a.csv" and "a.TSV" go without it.
  async sheet({ path, name, lang }) {
    const file = await open(path, 'r');
    // The await matters: without it, the file would be closed while the conversion still reads
    // ranges from it.
    try {
      return await convertSpreadsheet({
        name,
        lang,
        size: (await file.stat()).size,
        // Both ends are included: 0 to 99 asks for 100 bytes. At the end of the file fewer arrive,
        // and the unfilled rest of the buffer is cut off.
        async readRange(start, end) {
          const { buffer, bytesRead } = await file.read(Buffer.alloc(Math.max(0, end - start + 1)), {
            position: start,
          });
          return buffer.subarray(0, bytesRead);
        },
        readAll: () => readFile(path),
        ...(/\.[ct]sv$/i.test(name) ? {} : { XLSX: await loadWorkbookLibrary() }),
      });
    } finally {
      await file.close();
    }
  },

  async table({ path, csv, tab }) {
    // Compared with undefined, because tab 0 is a tab, too. A sheet page answers an empty list of
    // names.
    const { rows, sheets } =
      tab === undefined
        ? workbookRows(await loadWorkbookLibrary(), await readFile(path))
        : { rows: tabRows(await readFile(path, 'utf8'), tab), sheets: [] };
    // Written before the answer goes out, so the CSV is complete once the names arrive.
    await writeFile(csv, csvLines(rows));
    return sheets;
  },

  async preview({ path, sheet, limit, lang }) {
    const library = await loadWorkbookLibrary();
    const { utils, SSF } = library;
    const options = { sheets: sheet, sheetRows: limit };
    const ownDays = lang === 'en' ? undefined : lang;
    const { SheetNames, Sheets } = readWorkbook(library, await readFile(path), options, ownDays);
    const locale = gridLocaleForLang(lang);
    // A number past the last sheet finds nothing; the answer then has the names, no rows and a
    // total of 0.
    const shown = Sheets[SheetNames[sheet] ?? ''];
    // With sheetRows the library cuts "!ref" down to the rows it read and keeps the sheet's whole
    // range in "!fullref". So a sheet of 5000 rows read with a limit of 100 still has a total of
    // 5000: its last row has index 4999.
    const range = shown?.['!fullref'] ?? shown?.['!ref'];
    // The library would leave errors out, and a total that has failed would look empty.
    const cells: (CellObject | undefined)[][] = shown?.['!data'] ?? [];
    // Has to run before sheet_to_json, which with raw: false takes the shown text that is set
    // here.
    for (const cell of cells.flat()) {
      if (cell?.t === 'e') Object.assign(cell, { t: 's', v: cell.w });
      // "05.03." is a day.
      if (cell?.t === 'n' && !SSF.is_date(String(cell.z ?? ''))) cell.w = inSignsOf(locale, textOf(cell));
    }
    // Blank rows and empty cells are kept, so that each value stays in its place: a row with only
    // C filled becomes two empty texts and the value.
    const rows = shown
      ? utils.sheet_to_json<unknown[]>(shown, { header: 1, raw: false, defval: '', blankrows: true })
      : [];
    return {
      sheets: SheetNames,
      rows: rows.map((row) => row.map((cell) => String(cell ?? ''))),
      total: range ? utils.decode_range(range).e.r + 1 : 0,
    };
  },

  async docx({ path, title, mediaPrefix }) {
    // Asked of the file system first, so that a file over the limit is never read into memory.
    if ((await stat(path)).size > LARGEST_DOCX) throw new Error('the file is too large');
    const pictures: DocxConversion['pictures'] = [];
    const page = convertDocxToDoc(await readFile(path), {
      title,
      keepPicture(own, bytes) {
        // Numbered in the order in which the pictures come: with the prefix "trip", a first
        // picture "image7.PNG" becomes "trip-1.png". An ending that isn't all letters is left out.
        const name = `${mediaPrefix}-${pictures.length + 1}${/\.[a-z]+$/i.exec(own)?.[0].toLowerCase() ?? ''}`;
        pictures.push({ name, bytes });
        return `media/${name}`;
      },
    });
    return { ...page, pictures };
  },

  workbook: ({ sheets, label }) => writeWorkbook(sheets, label),
};

const LARGEST_DOCX = 200 * 2 ** 20;

/**
 * Doesn't reject when a task fails: the error becomes the answer. An unknown kind ends there as
 * well, since calling undefined throws within the try.
 */
async function run({ kind, task }: ConversionTask): Promise<ConversionAnswer> {
  try {
    const work = WORK[kind] as (task: unknown) => Promise<unknown>;
    return { ok: true, result: await work(task) };
  } catch (error) {
    const { name, message } = error instanceof Error ? error : new Error(String(error));
    return { ok: false, name, message };
  }
}

// Stands last because the tasks need WORK and LARGEST_DOCX to be set. Outside a worker parentPort
// is null, and then run isn't called at all.
parentPort?.postMessage(await run(workerData));
