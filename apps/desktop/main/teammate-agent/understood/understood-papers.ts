// What the first box is told of the files that have been read. It works in the thread that has the index, a few files at a
// time, and only when it is asked: people's questions wait there, too.
import { setImmediate } from 'node:timers/promises';
import { documentUnread } from '#shared/asks/documents/literals/readiness.ts';
import type { BoxReading, FeedAnswer, FirstBoxCard } from '#shared/teammate/records/understood.ts';
import { UnderstoodFeed } from '#shared/teammate/understood/feed.ts';
import { tellingPassages } from '#shared/teammate/understood/telling-passages.ts';
import {
  type Gate,
  type IndexedRecord,
  kindOfRecord,
  understoodOf,
} from '#shared/teammate/understood/understood-of.ts';
import type { FileIndex, IndexedFile } from '../search/file-index.ts';

/** The box holds far fewer. */
const MOST = 400;
const AN_ANSWER = 40;
const AT_A_TIME = 8;

interface ReadPaper extends IndexedRecord {
  file: IndexedFile;
}

export interface UnderstoodPapers {
  /** Of the files in these folders; `denied` are those that the system keeps closed. */
  since(cursor: number, folders: { roots: readonly string[]; denied: readonly string[] }): Promise<FeedAnswer>;
  /** A card for each file that has one. */
  cards(refs: readonly string[]): FirstBoxCard[];
}

export function understoodPapers(index: FileIndex): UnderstoodPapers {
  const feed = new UnderstoodFeed<ReadPaper>(gateOf);
  /** By their refs, and as of when. */
  const seen = new Map<string, number>();
  const epoch = Date.now();

  const recordOf = (file: IndexedFile): ReadPaper => {
    const { ref: id, name, path, root, kind, mtimeMs } = file;
    const text = index.textOf(file.id);
    const indexedAt = new Date(mtimeMs).toISOString();
    return { id, name, path, root, kind, text, indexedAt, passages: tellingPassages(text), file };
  };

  /** Files that were changed wait to be read again: until then, nobody knows whether they are private. */
  function forgetChanged(): void {
    for (const [ref, mtimeMs] of seen) {
      const file = index.byRef(ref);
      if (file?.mtimeMs === mtimeMs && file.reading !== 'waiting') continue;
      seen.delete(ref);
      feed.forget(ref);
    }
  }

  return {
    async since(cursor, { roots, denied }) {
      // Once all is read, so are the files below.
      const reading = readingOf(index, roots, denied);
      forgetChanged();
      const isFull = seen.size >= MOST;
      const fresh = isFull ? [] : index.newestPapers(roots, MOST).filter(({ ref }) => !seen.has(ref));
      while (fresh.length > 0 && seen.size < MOST && feed.since(cursor).cards.length < AN_ANSWER) {
        for (const file of fresh.splice(0, AT_A_TIME)) {
          seen.set(file.ref, file.mtimeMs);
          feed.see(recordOf(file));
        }
        await setImmediate();
      }
      return { ...feed.since(cursor), epoch, reading };
    },
    cards: (refs) =>
      index.byRefs(refs).flatMap((file) => {
        const isRead = file.reading === 'whole' || file.reading === 'part';
        return (isRead && (feed.card(file.ref) ?? understoodOf(recordOf(file), gateOf))) || [];
      }),
  };
}

/** Nobody looks for faces here, nor for words in pictures: a document with a large picture may hold anything. */
function gateOf({ file }: ReadPaper): Gate {
  return {
    sensitive: file.sensitive,
    partial: file.reading !== 'whole' && documentUnread(file),
    facesCounted: false,
  };
}

function readingOf(index: FileIndex, roots: readonly string[], denied: readonly string[]): BoxReading {
  const reading: BoxReading = {
    named: 0,
    doc: { read: 0, total: 0 },
    picture: { read: 0, total: 0 },
    video: { read: 0, total: 0 },
    phase: null,
  };
  for (const { kind, total, read } of index.countsByKind(roots)) {
    const card = kindOfRecord({ kind });
    if (!card) continue;
    reading.named += total;
    reading[card].total += total;
    reading[card].read += read;
  }
  const phases = ['doc', 'picture', 'video'] as const;
  reading.phase = phases.find((kind) => reading[kind].read < reading[kind].total) ?? null;
  if (denied.length > 0) {
    const places = denied.map((name) => ({ state: 'denied', place: 'folder', name }));
    reading.access = { asking: null, denied: places };
  }
  return reading;
}
