// The answers of a dataset: a file with one line for each, in the order in which they came.
import { open, readFile, unlink } from 'node:fs/promises';
import type { DatasetRow } from '#shared/responses/page-forms.ts';
import { codeOf } from '../files/atomic-write.ts';
import type { LocalStore } from '../workspace/local-store.ts';

export class DatasetRows {
  readonly #store: LocalStore;

  constructor(store: LocalStore) {
    this.#store = store;
  }

  /** Without the lines that can't be read. */
  async read(dataset: string): Promise<DatasetRow[]> {
    const text = await readFile(await this.#path(dataset), 'utf8').catch(() => '');
    return text.split('\n').flatMap((line) => {
      if (!line.trim()) return [];
      try {
        return [JSON.parse(line) as DatasetRow];
      } catch {
        return [];
      }
    });
  }

  /** Answers when the rows are on the disk. */
  async append(dataset: string, rows: readonly DatasetRow[]): Promise<void> {
    if (!rows.length) return;
    const file = await open(await this.#path(dataset), 'a+');
    try {
      const { size } = await file.stat();
      const last = Buffer.alloc(1);
      if (size) await file.read(last, 0, 1, size - 1);
      // A write that was cut short must not take the next answer along.
      const start = size && last[0] !== LINE_FEED ? '\n' : '';
      const lines = rows.map(({ id, at, data }) => `${JSON.stringify({ id, at, data })}\n`);
      await file.appendFile(start + lines.join(''));
      await file.datasync();
    } finally {
      await file.close();
    }
  }

  async drop(dataset: string): Promise<void> {
    await unlink(await this.#path(dataset)).catch((error) => {
      if (codeOf(error) !== 'ENOENT') throw error;
    });
  }

  #path(dataset: string): Promise<string> {
    return this.#store.appPath('data', `${dataset}.jsonl`);
  }
}

const LINE_FEED = 10;
