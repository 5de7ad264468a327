/*
 * Checks what the data service still does when the DuckDB module fails to load. A real workspace
 * folder with one CSV file is set up; both tools must answer with an error as JSON, while the
 * briefs still come.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { LocalStore } from '../../workspace/local-store.ts';
import { dataService } from '../data-service.ts';
import { LocalDatasets } from '../local-datasets.ts';

// Vitest lifts this above the imports, so the service meets the failing module however it loads
// it.
vi.mock('@duckdb/node-api', () => {
  throw new Error('there is none for this computer');
});

test('where DuckDB can’t be loaded, a model is told so, and the writer still knows the tables', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'lx-no-duckdb-'));
  try {
    await writeFile(join(folder, 'sales.csv'), 'Region,Amount\nNorth,1\n');
    const store = new LocalStore(folder, { moveToTrash: async () => {} });
    const data = dataService({ store, datasets: new LocalDatasets(store), log() {} });
    const missing = { error: 'Tables can’t be worked out on this computer.' };
    expect(JSON.parse(await data.listTool({}))).toEqual(missing);
    expect(JSON.parse(await data.queryTool({ datasetId: 'sales.csv' }))).toEqual(missing);
    // Only the name and the column names: there is no row count or profile without the engine.
    expect(await data.briefs()).toEqual([{ name: 'sales', columns: ['Region', 'Amount'] }]);
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
});
