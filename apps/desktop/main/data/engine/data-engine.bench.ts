// How long somebody waits for the first answer about a large file, against bare DuckDB doing the same.

import { createWriteStream } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { finished } from 'node:stream/promises';
import type { Measure } from '#shared/measure.ts';
import { createDataEngine } from './data-engine.ts';
import { openDatabase } from './database.ts';

/**
 * Must stay a multiple of 10,000, since the rows are written in whole blocks of that size:
 * 1,000,000 gives 100 blocks, while 1,005,000 would give 1,010,000 rows under a name that says
 * otherwise.
 */
const ROWS = 1_000_000;
const ROUNDS = 5;
const REGIONS = ['North', 'South', 'East', 'West'];

export const measures: Measure[] = [
  {
    name: `a CSV of ${ROWS.toLocaleString('en')} rows taken in and asked for a sum, against bare DuckDB, ms`,
    async run() {
      const folder = await mkdtemp(join(tmpdir(), 'lx-bench-'));
      try {
        const csv = join(folder, 'sales.csv');
        await writeSales(csv);
        const engine = createDataEngine();
        const ours: number[] = [];
        const bare: number[] = [];
        for (let round = 0; round < ROUNDS; round++) {
          // Both sides read the same CSV, but each round writes a Parquet file of its own, so no
          // round finds the output of an earlier one.
          bare.push(await msOf(() => bareDuckDb(csv, join(folder, `bare-${round}.parquet`))));
          ours.push(
            await msOf(async () => {
              const parquet = join(folder, `own-${round}.parquet`);
              await engine.ingest(csv, 'csv', parquet);
              await engine.query(parquet, {
                groupBy: ['Region'],
                aggregations: [{ mode: 'sum', field: 'Amount' }],
              });
            }),
          );
        }
        return { ours: middle(ours), reference: middle(bare), aim: { times: 1.5 } };
      } finally {
        await rm(folder, { recursive: true, force: true });
      }
    },
  },
];

async function bareDuckDb(csv: string, parquet: string): Promise<void> {
  const database = await openDatabase({ files: [csv, parquet] });
  await database.run(`COPY (SELECT * FROM read_csv_auto('${csv}')) TO '${parquet}' (FORMAT parquet)`);
  database.close();
  const second = await openDatabase({ files: [parquet] });
  await second.run(`SELECT Region, sum(Amount) FROM read_parquet('${parquet}') GROUP BY Region`);
  second.close();
}

async function writeSales(path: string): Promise<void> {
  const file = createWriteStream(path);
  file.write('id,Region,Amount,Day,Note\n');
  for (let from = 0; from < ROWS; from += 10_000) {
    const lines = Array.from({ length: 10_000 }, (_, at) => {
      const id = from + at;
      // Date.UTC carries days past the end of a month over: id 31 asks for 32 January and gets
      // 2024-02-01. 2024 has 366 days, so id 365 is 31 December and id 366 starts again.
      const day = new Date(Date.UTC(2024, 0, 1 + (id % 366))).toISOString().slice(0, 10);
      // Computed from the id alone, so every run measures the same data. Row 13 gets 13 * 7919 =
      // 102947, of which 2947 remains, so 29.47.
      return `${id},${REGIONS[id % 4]},${((id * 7919) % 100_000) / 100},${day},note ${id % 5000}\n`;
    });
    file.write(lines.join(''));
  }
  file.end();
  // Without this wait the first round could read a file that is still being written.
  await finished(file);
}

async function msOf(work: () => Promise<unknown>): Promise<number> {
  const began = performance.now();
  await work();
  return performance.now() - began;
}

/**
 * The median, so that one slow round doesn't move the result: of five times, the one at index 2
 * after sorting. The sort works on a copy.
 */
function middle(times: number[]): number {
  return times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)]!;
}
