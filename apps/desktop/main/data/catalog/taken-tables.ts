// Files are taken in at the first question about them, and again when they have changed. What was taken in is kept in the hidden
// app folder, named by a mark of the file: none of its names is one of the person's.
import { createHash, randomUUID } from 'node:crypto';
import { mkdtemp, readdir, readFile, rename, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { atomicWrite } from '../../files/atomic-write.ts';
import { convertInWorker } from '../../sheets/in-worker.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import type { DataEngine } from '../engine/data-engine.ts';
import type { TableProfile } from '../engine/profile.ts';
import type { FileDataset } from './file-datasets.ts';

export interface TakenTable {
  parquet: string;
  profile: TableProfile;
}

/** Another number has every file taken in again. */
const FORM = 3;
const PAGE_MS = 60_000;
const LARGEST_WORKBOOK = 200 * 2 ** 20;

export class TakenTables {
  readonly #store: LocalStore;
  readonly #engine: Pick<DataEngine, 'ingest'>;
  readonly #running = new Map<string, Promise<TakenTable>>();

  constructor(store: LocalStore, engine: Pick<DataEngine, 'ingest'>) {
    this.#store = store;
    this.#engine = engine;
  }

  async open(dataset: FileDataset): Promise<TakenTable> {
    const mark = await this.#markOf(dataset);
    const running =
      this.#running.get(mark) ?? this.#take(dataset, mark).finally(() => this.#running.delete(mark));
    this.#running.set(mark, running);
    return running;
  }

  /** Null for a file that nobody has asked about since it changed. */
  async known(dataset: FileDataset): Promise<TableProfile | null> {
    return this.#kept(await this.#markOf(dataset)).then(
      ({ profile }) => profile,
      () => null,
    );
  }

  /** Throws away what was taken in of files that have changed or gone. */
  async sweep(datasets: readonly FileDataset[]): Promise<void> {
    const marks = await Promise.all(datasets.map((dataset) => this.#markOf(dataset).catch(() => '')));
    const wanted = new Set([...marks, ...this.#running.keys()]);
    const folder = dirname(await this.#place('x'));
    for (const name of await readdir(folder)) {
      // A file that is just being written has a hidden name.
      const mark = name.split('.')[0]!;
      if (mark && !wanted.has(mark)) await rm(join(folder, name), { force: true });
    }
  }

  async #take(dataset: FileDataset, mark: string): Promise<TakenTable> {
    const kept = await this.#kept(mark).catch(() => null);
    if (kept) return kept;
    const { path, facts } = await this.#store.fileAt(dataset.path);
    const isWorkbook = dataset.tab === undefined && !/\.[ct]sv$/i.test(path);
    if (isWorkbook && facts.size > LARGEST_WORKBOOK) throw new Error('the workbook is too large');
    const folder = await mkdtemp(join(tmpdir(), 'lx-table-'));
    const written = await this.#place(`${mark}.${randomUUID()}.part`);
    try {
      let [source, kind] = [path, isWorkbook ? 'xlsx' : 'csv'];
      if (dataset.tab !== undefined) {
        [source, kind] = [join(folder, 'tab.csv'), 'tab'];
        await convertInWorker('table', { path, csv: source, tab: dataset.tab }, { deadlineMs: PAGE_MS });
      }
      const profile = await this.#engine.ingest(source, kind, written);
      const parquet = await this.#place(`${mark}.parquet`);
      await rename(written, parquet);
      await atomicWrite(await this.#place(`${mark}.json`), JSON.stringify(profile));
      return { parquet, profile };
    } finally {
      await rm(folder, { recursive: true, force: true });
      await rm(written, { force: true });
    }
  }

  async #kept(mark: string): Promise<TakenTable> {
    const profile = JSON.parse(await readFile(await this.#place(`${mark}.json`), 'utf8')) as TableProfile;
    const parquet = await this.#place(`${mark}.parquet`);
    await stat(parquet);
    return { parquet, profile };
  }

  async #markOf({ id, path }: FileDataset): Promise<string> {
    const { facts } = await this.#store.fileAt(path);
    return createHash('sha256')
      .update(JSON.stringify([FORM, id, facts.size, facts.mtimeMs]))
      .digest('hex')
      .slice(0, 32);
  }

  #place(name: string): Promise<string> {
    return this.#store.appPath('tables', name);
  }
}
