// Reads the file of a dataset's answers, and keeps them for a while: what was read stays read, and of a file that has grown only
// the new part is read. Whoever asks gets what a fresh read would give.

import { type FileHandle, open } from 'node:fs/promises';
import { setImmediate as nextTurn } from 'node:timers/promises';
import type { AnswerOrigin, DatasetRow } from '#shared/responses/page-forms.ts';
import { isRecord } from '#shared/values/is-record.ts';

/** Answers that nobody has asked for in so long are let go. */
const KEPT_MS = 5 * 60_000;
/** Between so many lines, pages can be saved. */
const LINES_AT_ONCE = 4000;
const TAIL = 256;
/** How deep lists may lie in each other. No form sends nearly as much. */
const DEEPEST = 200;
/** That a date can hold, in milliseconds. */
const LAST_MOMENT = 8.64e15;
const LINE_FEED = 10;

interface Kept {
  state: string;
  ino: number;
  size: number;
  /** Its last bytes: a file that was written anew hardly ends a part of itself alike. */
  tail: Buffer;
  /** A file with a last line that was cut short is read anew. */
  isWhole: boolean;
  rows: DatasetRow[];
}

export class RowReader {
  #kept: Kept | null = null;
  #last: Promise<unknown> = Promise.resolve();
  #letGo: NodeJS.Timeout | undefined;

  /** None when there is no file, or it can't be read. The list is the same one as long as the file only grows, and grows with it. */
  read(path: string): Promise<readonly DatasetRow[]> {
    clearTimeout(this.#letGo);
    this.#letGo = setTimeout(() => {
      this.#kept = null;
    }, KEPT_MS).unref();
    const done = this.#last.then(() => this.#read(path)).catch(() => []);
    this.#last = done;
    return done;
  }

  async #read(path: string): Promise<readonly DatasetRow[]> {
    const file = await open(path);
    try {
      const { ino, size, mtimeMs } = await file.stat();
      const state = `${ino} ${size} ${mtimeMs}`;
      const kept = this.#kept;
      if (kept?.state === state) return kept.rows;
      const goesOn =
        kept?.isWhole === true &&
        kept.ino === ino &&
        kept.size < size &&
        kept.tail.equals(await bytesOf(file, kept.size - kept.tail.length, kept.size));
      const begin = goesOn ? kept.size : 0;
      const bytes = await bytesOf(file, begin, size);
      const fresh = await rowsOfLines(bytes.toString('utf8').split('\n'));
      const rows = goesOn ? kept.rows : [];
      for (const row of fresh) rows.push(row);
      const tail = Buffer.from(bytes.subarray(-TAIL));
      this.#kept = { state, ino, size, tail, isWhole: bytes.at(-1) === LINE_FEED, rows };
      return rows;
    } finally {
      await file.close();
    }
  }
}

/** Without the lines that hold no row: a last one may have been cut short. */
export function rowsIn(lines: readonly string[]): DatasetRow[] {
  return lines.flatMap((line) => {
    if (!line.trim()) return [];
    try {
      const { id, at, data, from } = JSON.parse(line) as DatasetRow;
      if (typeof id !== 'string' || !isMoment(at)) return [];
      // Only a file from elsewhere holds such an answer, which would keep all others from being listed.
      if (line.length > DEEPEST && !isWithin(data, DEEPEST)) return [];
      const row: DatasetRow = { id, at, data: isRecord(data) ? data : {} };
      if (isRecord(from)) row.from = from as AnswerOrigin;
      return [row];
    } catch {
      return [];
    }
  });
}

/** A file from elsewhere may name any number. One that no date can hold would keep all datasets from being listed. */
export function isMoment(at: unknown): at is number {
  return typeof at === 'number' && Math.abs(at) <= LAST_MOMENT;
}

async function rowsOfLines(lines: readonly string[]): Promise<DatasetRow[]> {
  const parts: DatasetRow[][] = [];
  for (let at = 0; at < lines.length; at += LINES_AT_ONCE) {
    if (at > 0) await nextTurn();
    parts.push(rowsIn(lines.slice(at, at + LINES_AT_ONCE)));
  }
  return parts.flat();
}

async function bytesOf(file: FileHandle, begin: number, end: number): Promise<Buffer> {
  const bytes = Buffer.alloc(end - begin);
  let read = 0;
  while (read < bytes.length) {
    const { bytesRead } = await file.read(bytes, read, bytes.length - read, begin + read);
    if (bytesRead === 0) break;
    read += bytesRead;
  }
  return bytes.subarray(0, read);
}

function isWithin(value: unknown, levels: number): boolean {
  if (typeof value !== 'object' || value === null) return true;
  return levels > 0 && Object.values(value).every((inner) => isWithin(inner, levels - 1));
}
