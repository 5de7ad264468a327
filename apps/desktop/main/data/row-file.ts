// The answers of a dataset: a file with one line for each, in the order in which they came. Whoever was told that an answer is kept can
// rely on it: it lies on the disk, once, whatever happens to the program afterwards.
import { createHash } from 'node:crypto';
import { open, readFile, stat, unlink } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { DatasetRow } from '#shared/responses/page-forms.ts';
import { atomicWrite, codeOf, flushFolder } from '../files/atomic-write.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { type AnswerTimes, answerTimes } from './answer-times.ts';
import { RowReader, rowsIn } from './row-reader.ts';

export class RowFile {
  readonly #store: LocalStore;
  readonly #dataset: string;
  readonly #isThere: () => Promise<boolean>;
  /** What changes the file happens one after the other, also behind what failed. */
  #last: Promise<unknown> = Promise.resolve();
  #waiting: WaitingRow[] = [];
  #sent: { size: number; ids: Map<string, string> } | null = null;
  readonly #reader = new RowReader();
  #times: { state: string; times: AnswerTimes } | null = null;
  #isInFolder = false;

  /** `isThere` says whether the workspace still has the dataset. */
  constructor(store: LocalStore, dataset: string, isThere: () => Promise<boolean>) {
    this.#store = store;
    this.#dataset = dataset;
    this.#isThere = isThere;
  }

  /** None when there is no file, or it can't be read. */
  async read(): Promise<readonly DatasetRow[]> {
    return this.#reader.read(await this.#path());
  }

  /** The file is read only if it has changed since the last time. */
  async times(): Promise<AnswerTimes> {
    const facts = await stat(await this.#path()).catch(() => null);
    if (!facts) return answerTimes([]);
    const state = `${facts.ino} ${facts.size} ${facts.mtimeMs}`;
    if (this.#times?.state !== state) this.#times = { state, times: answerTimes(await this.read()) };
    return this.#times.times;
  }

  /**
   * Answers the id of the row when it is kept; null when there is no such dataset any more. An entry that was kept before,
   * because whoever sent it didn't hear of that, isn't kept again. Rows that wait for the disk go there together.
   */
  keep(row: DatasetRow): Promise<string | null> {
    return new Promise((resolve, reject) => {
      this.#waiting.push({ row, resolve, reject });
      if (this.#waiting.length === 1) void this.#next(() => this.#keepWaiting());
    });
  }

  /** Takes in those rows that `choose` finds new, given the ids that are here. Answers how many they were. */
  takeIn(choose: (here: ReadonlySet<string>) => DatasetRow[]): Promise<number> {
    return this.#next(async () => {
      // Where they came from is known only there.
      const fresh = choose(new Set((await this.#stored()).map(({ id }) => id)));
      if (fresh.length) await this.#append(fresh.map(({ id, at, data }) => ({ id, at, data })));
      this.#sent = null;
      return fresh.length;
    });
  }

  /** Takes out the rows with these ids. */
  remove(ids: ReadonlySet<string>): Promise<void> {
    return this.#next(async () => {
      const stored = await this.#stored();
      const left = stored.filter(({ id }) => !ids.has(id));
      if (left.length === stored.length) return;
      this.#sent = null;
      await atomicWrite(await this.#path(), left.map(lineOf).join(''));
    });
  }

  /** All rows are in another file from now on, ahead of what has come there meanwhile. */
  handOver(other: RowFile): Promise<void> {
    return this.#next(async () => {
      const rows = await this.#stored();
      await other.#next(async () => {
        const fresh = await other.#stored();
        other.#sent = null;
        await atomicWrite(await other.#path(), [...rows, ...fresh].map(lineOf).join(''));
      });
      await this.#remove();
    });
  }

  drop(): Promise<void> {
    return this.#next(() => this.#remove());
  }

  async #remove(): Promise<void> {
    this.#sent = null;
    await unlink(await this.#path()).catch((error) => {
      if (codeOf(error) !== 'ENOENT') throw error;
    });
  }

  async #keepWaiting(): Promise<void> {
    const batch = this.#waiting.splice(0);
    try {
      if (!(await this.#isThere())) {
        for (const { resolve } of batch) resolve(null);
        return;
      }
      const sent = await this.#sentBefore();
      const fresh: DatasetRow[] = [];
      const ids = batch.map(({ row }) => {
        const entry = markOf(row);
        const known = entry && sent.get(entry);
        if (known) return known;
        if (entry) sent.set(entry, row.id);
        fresh.push(row);
        return row.id;
      });
      this.#sent = { size: await this.#append(fresh), ids: sent };
      for (const [at, { resolve }] of batch.entries()) resolve(ids[at]!);
    } catch (error) {
      this.#sent = null;
      for (const { reject } of batch) reject(error);
    }
  }

  /** The ids of the rows by their entries. */
  async #sentBefore(): Promise<Map<string, string>> {
    const size = (await stat(await this.#path()).catch(() => null))?.size ?? 0;
    if (this.#sent?.size === size) return this.#sent.ids;
    const ids = new Map<string, string>();
    for (const row of await this.#stored()) {
      const entry = markOf(row);
      if (entry) ids.set(entry, row.id);
    }
    return ids;
  }

  /** Answers the size of the file, once all that is in it is on the disk. */
  async #append(rows: readonly DatasetRow[]): Promise<number> {
    const path = await this.#path();
    const file = await open(path, 'a+');
    try {
      const { size } = await file.stat();
      try {
        if (rows.length) {
          // A line that was cut short must not take the next one along.
          const start = size && !(await endsLine(file, size)) ? '\n' : '';
          await file.appendFile(start + rows.map(lineOf).join(''));
        }
        await file.datasync();
      } catch (error) {
        // Nobody was told that these are kept. Found by the next try, they would pass for kept.
        await file.truncate(size).catch(() => {});
        throw error;
      }
      if (!this.#isInFolder) {
        // A new file can be lost with its folder's entry, and a new folder with that of the one above.
        for (const folder of [dirname(path), dirname(dirname(path)), this.#store.root])
          await flushFolder(folder);
        this.#isInFolder = true;
      }
      return (await file.stat()).size;
    } finally {
      await file.close();
    }
  }

  /** Fails when there is a file that can't be read. */
  async #stored(): Promise<DatasetRow[]> {
    const text = await readFile(await this.#path(), 'utf8').catch((error) => {
      if (codeOf(error) === 'ENOENT') return '';
      throw error;
    });
    return rowsIn(text.split('\n'));
  }

  #next<Result>(step: () => Promise<Result>): Promise<Result> {
    const done = this.#last.then(step);
    this.#last = done.catch(() => {});
    return done;
  }

  #path(): Promise<string> {
    return this.#store.appPath('data', `${this.#dataset}.jsonl`);
  }
}

interface WaitingRow {
  row: DatasetRow;
  resolve(id: string | null): void;
  reject(error: unknown): void;
}

const LINE_FEED = 10;

async function endsLine(file: Awaited<ReturnType<typeof open>>, size: number): Promise<boolean> {
  const last = Buffer.alloc(1);
  await file.read(last, 0, 1, size - 1);
  return last[0] === LINE_FEED;
}

function lineOf({ id, at, data, from }: DatasetRow): string {
  return `${JSON.stringify({ id, at, data, from })}\n`;
}

/** The same for an entry that is sent twice. Only entries that name themselves can be told from equal ones. */
function markOf({ data }: DatasetRow): string | null {
  if (typeof data.entryId !== 'string' && typeof data.attemptId !== 'string') return null;
  const { submittedAtUtc, ...entry } = data;
  return createHash('sha1').update(JSON.stringify(entry)).digest('base64');
}
