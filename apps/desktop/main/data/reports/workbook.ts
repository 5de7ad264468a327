// Report sheets as an Excel workbook.
import { convertInWorker } from '../../sheets/in-worker.ts';
import { type WorkbookSheet, writeWorkbook } from './write-workbook.ts';

/** More cells than these take so long that nobody's page could be saved meanwhile. */
const MOST_CELLS_HERE = 20_000;

/** `label` names the sheet that stands for none, and those without a usable name. */
export async function sheetsWorkbook(sheets: readonly WorkbookSheet[], label: string): Promise<Uint8Array> {
  const cells = sheets.reduce((sum, { header, rows }) => sum + header.length * rows.length, 0);
  return cells > MOST_CELLS_HERE
    ? convertInWorker('workbook', { sheets, label })
    : writeWorkbook(sheets, label);
}
