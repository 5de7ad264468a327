import type { CellObject, ParsingOptions, WorkBook } from '@e965/xlsx';

/** The reader and writer of workbooks. It is large, and loaded when the first workbook comes. */
export type WorkbookLibrary = typeof import('@e965/xlsx');

export function loadWorkbookLibrary(): Promise<WorkbookLibrary> {
  return import('@e965/xlsx');
}

/**
 * A workbook as rows of cells. Scripts often write formulas without a result: such a cell holds the formula as its text,
 * so that it passes for no empty one.
 */
export function readWorkbook(
  { read, SSF }: WorkbookLibrary,
  bytes: Uint8Array,
  options: ParsingOptions = {},
): WorkBook {
  // The files of other programs hold their results, and may count a million empty cells.
  const sheetStubs = !Buffer.from(bytes.subarray(30, 38)).equals(Buffer.from('mimetype'));
  const as = { type: 'buffer', dense: true, cellFormula: true, cellNF: true, ...options, sheetStubs } as const;
  const workbook = read(bytes, as);
  const { date1904 } = workbook.Workbook?.WBProps ?? {};
  for (const sheet of Object.values(workbook.Sheets)) {
    const rows: (CellObject | undefined)[][] = sheet?.['!data'] ?? [];
    for (const row of rows) {
      row?.forEach((cell, at) => {
        if (cell?.t === 'n' && cell.w === undefined && cell.z) {
          try {
            cell.w = SSF.format(String(cell.z).replace(BARE_SIGNS, escaped), cell.v, { date1904 });
          } catch {
            // It stays a bare number.
          }
        }
        if (cell?.t !== 'z') return;
        row[at] = cell.f ? { t: 's', v: `=${cell.f}`, w: `=${cell.f}`, f: cell.f } : undefined;
      });
    }
  }
  return workbook;
}

/** In "dd.mm.yyyy" and "#,##0 zł" signs stand as they are that the reader only takes behind a backslash, or in quotes. */
const BARE_SIGNS = /"[^"]*"|\\.|\[[^\]]*\]|[_*].|([^ -~]|\.(?![0#?]))/g;

function escaped(part: string, bare?: string): string {
  return bare === undefined ? part : `\\${bare}`;
}
