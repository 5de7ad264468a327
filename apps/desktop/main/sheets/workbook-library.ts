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
  { read }: WorkbookLibrary,
  bytes: Uint8Array,
  options: ParsingOptions = {},
): WorkBook {
  // The files of other programs hold their results, and may count a million empty cells.
  const sheetStubs = !Buffer.from(bytes.subarray(30, 38)).equals(Buffer.from('mimetype'));
  const workbook = read(bytes, { type: 'buffer', dense: true, cellFormula: true, ...options, sheetStubs });
  for (const sheet of Object.values(workbook.Sheets)) {
    const rows: (CellObject | undefined)[][] = sheet?.['!data'] ?? [];
    for (const row of rows) {
      row?.forEach((cell, at) => {
        if (cell?.t !== 'z') return;
        row[at] = cell.f ? { t: 's', v: `=${cell.f}`, w: `=${cell.f}`, f: cell.f } : undefined;
      });
    }
  }
  return workbook;
}
