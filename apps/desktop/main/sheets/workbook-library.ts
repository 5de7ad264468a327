import type { CellObject, ParsingOptions, WorkBook } from '@e965/xlsx';
import { decodeHTML } from 'entities';
import { textOf } from '../workspace/file-text.ts';
import { hideDigitsInQuotes, withDigitsBack } from './filled-down.ts';
import { ownMomentFormat } from './short-date.ts';

/** The reader and writer of workbooks. It is large, and loaded when the first workbook comes. */
export type WorkbookLibrary = typeof import('@e965/xlsx');

export function loadWorkbookLibrary(): Promise<WorkbookLibrary> {
  return import('@e965/xlsx');
}

/**
 * A workbook as rows of cells. Scripts often write formulas without a result: such a cell holds the formula as its text,
 * so that it passes for no empty one. `lang` says in which order the parts of a short date stand; without it, this computer does.
 */
export function readWorkbook(
  library: WorkbookLibrary,
  bytes: Uint8Array,
  options: ParsingOptions = {},
  lang?: string,
): WorkBook {
  // The files of other programs hold their results, and may count a million empty cells.
  const sheetStubs = !Buffer.from(bytes.subarray(30, 38)).equals(Buffer.from('mimetype'));
  const as = { type: 'buffer', dense: true, cellFormula: true, cellNF: true, ...options, sheetStubs } as const;
  const { SSF } = library;
  const isZip = bytes[0] === 0x50 && bytes[1] === 0x4b && bytes[2]! < 9;
  const { workbook, hasHidden } = isZip
    ? readParts(library, bytes, as)
    : {
        workbook: isPage(bytes)
          ? library.read(withSigns(textOf(bytes, 'table.html')), { ...as, type: 'string' })
          : library.read(bytes, as),
        hasHidden: false,
      };
  const { date1904 } = workbook.Workbook?.WBProps ?? {};
  for (const sheet of Object.values(workbook.Sheets)) {
    const rows: (CellObject | undefined)[][] = sheet?.['!data'] ?? [];
    for (const row of rows) {
      row?.forEach((cell, at) => {
        if (hasHidden && cell?.f) cell.f = withDigitsBack(cell.f);
        const moment = cell?.t === 'n' ? ownMomentFormat(cell.z, lang) : undefined;
        if (moment) cell!.w = SSF.format(moment, cell!.v, { date1904 });
        if (cell?.t === 'n' && cell.w === undefined && cell.z) {
          try {
            cell.w = SSF.format(String(cell.z).replace(BARE_SIGNS, escaped), cell.v, { date1904 });
          } catch {
            // It stays a bare number.
          }
        }
        if (cell?.t !== 'z') return;
        row[at] = cell.f ? { t: 's', v: `=${cell.f}`, w: `=${cell.f}`, f: cell.f, z: cell.z } : undefined;
      });
    }
  }
  return workbook;
}

/** As the library does, with a look at the worksheets in between. */
function readParts(library: WorkbookLibrary, bytes: Uint8Array, options: ParsingOptions) {
  const { parse_zip } = library as unknown as { parse_zip(zip: Parts, options: ParsingOptions): WorkBook };
  const zip = library.CFB.read(bytes, { type: 'buffer' }) as Parts;
  let hasHidden = false;
  for (const [at, path] of zip.FullPaths.entries()) {
    const part = zip.FileIndex[at];
    const hidden = part?.content && WORKSHEET.test(path) ? hideDigitsInQuotes(part.content) : null;
    if (!hidden) continue;
    part!.content = hidden;
    hasHidden = true;
  }
  return { workbook: parse_zip(zip, options), hasHidden };
}

/** What a workbook's file holds, by the same numbers. */
interface Parts {
  FullPaths: string[];
  FileIndex: { content?: Uint8Array }[];
}

const WORKSHEET = /worksheets\/[^/]+\.xml$/i;

/** In "dd.mm.yyyy" and "#,##0 zł" signs stand as they are that the reader only takes behind a backslash, or in quotes. */
const BARE_SIGNS = /"[^"]*"|\\.|\[[^\]]*\]|[_*].|([^ -~]|\.(?![0#?]))/g;

function escaped(part: string, bare?: string): string {
  return bare === undefined ? part : `\\${bare}`;
}

/** Web systems save their tables as pages, and call them ".xls". */
function isPage(bytes: Uint8Array): boolean {
  const beginning = Buffer.from(bytes.subarray(0, 4096)).toString('latin1');
  return (
    /^(?:\xef\xbb\xbf)?\s*</.test(beginning) &&
    /<(?:html|table)\b/i.test(beginning) &&
    !/<(?:\w+:)?Workbook\b/.test(beginning)
  );
}

/** The reader of workbooks knows few of a page's names for signs, and would show "M&uuml;ller". It does know those of markup. */
function withSigns(html: string): string {
  return html.replace(/&#?\w+;/g, (name) => {
    const sign = decodeHTML(name);
    return /[<>&"'\s]/.test(sign) ? name : sign;
  });
}
