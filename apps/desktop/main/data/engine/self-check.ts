// Proves that tables can be taken in and asked about on this computer.
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { loadWorkbookLibrary } from '../../sheets/workbook-library.ts';
import type { DataEngine } from './data-engine.ts';

export type SelfCheck = { ok: boolean; csvTotal: unknown; xlsxTotal: unknown } | { ok: false; error: string };

/**
 * Sends a small CSV file and a small workbook through ingest and query and compares the sums.
 * Failures come back as an answer and aren't thrown.
 */
export async function dataEngineSelfCheck(engine: Pick<DataEngine, 'ingest' | 'query'>): Promise<SelfCheck> {
  // Declared outside the try so that the folder can still be removed at the end.
  let folder: string | undefined;
  try {
    folder = await mkdtemp(join(tmpdir(), 'lx-selfcheck-'));
    const place = (name: string) => join(folder!, name);
    const totalOf = async (file: string, field: string) => {
      // Named by the first letter of the file, so the two files need different ones: "a.csv"
      // becomes "a.parquet".
      const parquet = place(`${file.slice(0, 1)}.parquet`);
      await engine.ingest(place(file), file.endsWith('.xlsx') ? 'xlsx' : 'csv', parquet);
      const { data } = await engine.query(parquet, { aggregations: [{ mode: 'sum', field }] });
      // The name that aggExpr gives a sum, as long as the field has no signs that aliasSafe would
      // replace.
      return data[0]?.[`sum_${field}`];
    };
    await writeFile(place('a.csv'), 'Region,Amount\nNorth,120\nSouth,80\nNorth,40\n');
    const csvTotal = await totalOf('a.csv', 'Amount');
    const { utils, write } = await loadWorkbookLibrary();
    const book = utils.book_new();
    const rows = [
      ['Team', 'Hours'],
      ['Design', 12],
      ['Build', 30],
    ];
    utils.book_append_sheet(book, utils.aoa_to_sheet(rows), 'T');
    await writeFile(place('b.xlsx'), write(book, { type: 'buffer', bookType: 'xlsx' }) as Uint8Array);
    const xlsxTotal = await totalOf('b.xlsx', 'Hours');
    // 120 + 80 + 40 is 240, and 12 + 30 is 42. The comparison is strict: a sum that comes as text
    // fails.
    return { ok: csvTotal === 240 && xlsxTotal === 42, csvTotal, xlsxTotal };
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    return { ok: false, error: message.slice(0, 300) };
  } finally {
    // An error while removing is swallowed, or it would replace the answer already on its way.
    if (folder) await rm(folder, { recursive: true, force: true }).catch(() => {});
  }
}
