// Looks names up in a thread of its own: nobody who types waits for a file that is being read.
import { DatabaseSync } from 'node:sqlite';
import { parentPort } from 'node:worker_threads';
import type { FilePlace, FindRow } from '#shared/asks/records/find-row.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import { FileNames } from './file-names.ts';

/** A question about the files of the index, below these folders. Null asks for the newest. */
export interface NamesAsked {
  id: number;
  index: string;
  /** With the drive on which each lies. */
  roots: Record<string, FilePlace>;
  query: string | null;
  most: number;
}

export type NamesAnswer = { id: number; rows: FindRow[] } | { id: number; error: string };

const BUSY_MS = 1000;
const known = new Map<string, { index: DatabaseSync; names: FileNames }>();

function answer({ index: path, roots, query, most }: NamesAsked): FindRow[] {
  let one = known.get(path);
  if (!one) {
    const index = new DatabaseSync(path, { readOnly: true, timeout: BUSY_MS });
    known.set(path, (one = { index, names: new FileNames() }));
  }
  try {
    one.names.follow(one.index);
  } catch (error) {
    // The index was made anew: it is opened again with the next letter.
    one.index.close();
    known.delete(path);
    throw error;
  }
  return query === null ? one.names.newest(roots, most) : one.names.find(query, roots, most);
}

parentPort!.on('message', (asked: NamesAsked) => {
  let told: NamesAnswer;
  try {
    told = { id: asked.id, rows: answer(asked) };
  } catch (error) {
    told = { id: asked.id, error: errCode(error) };
  }
  parentPort!.postMessage(told);
});
