// Looks for one ask in the one place that the person has allowed for it. What it meets and reads is held in memory, and is
// gone with this thread. Names come first, so that the first files show at once; then the files are read, the likely ones first.
import { setImmediate } from 'node:timers/promises';
import { parentPort, workerData } from 'node:worker_threads';
import type { FoundFile } from '../agent-core.ts';
import { type Places, whyNotShared } from '../folders/may-share.ts';
import { FileIndex, type IndexedFile } from '../search/file-index.ts';
import { findFiles } from '../search/find-files.ts';
import { wantedKinds } from '../search/narrowed.ts';
import { fileReader } from '../search/reading/read-files.ts';
import type { UnderstoodAsk } from '../search/understood-ask.ts';
import { walkFolder } from '../search/walk-folder.ts';
import type { AskPeople } from '../search/whose-paper.ts';

export interface LookOrder {
  root: string;
  name: string;
  /** Folders that were searched for the ask already, or that the person keeps to themselves. */
  others: ReadonlySet<string>;
  places: Places;
  ask: UnderstoodAsk;
  people: AskPeople;
}

export interface LookNews {
  found: FoundFile[];
  /** How many files were met, and how many of them were read. */
  met: number;
  read: number;
  isOver: boolean;
}

const { root, name, others, places, ask, people } = workerData as LookOrder;
const AT_ONCE = 500;
const TELL_MS = 400;
const MOST = 12;
/** By their names alone, so many may be it. */
const MOST_NAMED = 60;
/** Kinds whose files say something in words. */
const SAYING: ReadonlySet<string> = new Set(['pdf', 'doc', 'sheet', 'slides', 'text']);

const index = new FileIndex(':memory:');
let met = 0;
let read = 0;
let toldAt = 0;

const find = (limit: number) => findFiles(index, ask, { roots: [root], limit, people });

function tell(isOver = false): void {
  toldAt = performance.now();
  parentPort!.postMessage({ found: find(MOST), met, read, isOver } satisfies LookNews);
}

function tellSoon(): void {
  if (performance.now() - toldAt > TELL_MS) tell();
}

async function meetAll(): Promise<void> {
  const isKnown = (folder: string) => whyNotShared(folder, places) !== null;
  const files = walkFolder({ root, name, others, enter() {}, isKnown });
  for (let isDone = false; !isDone; ) {
    index.together(() => {
      for (let count = 0; count < AT_ONCE && !isDone; count++) {
        const next = files.next();
        if (next.done) isDone = true;
        else {
          index.meet(next.value);
          met++;
        }
      }
    });
    tellSoon();
    await setImmediate();
  }
}

/** Those whose names fit, then the newest of what could say it. */
function* inReadingOrder(): Generator<IndexedFile> {
  const named = index.byRefs(find(MOST_NAMED).map(({ ref }) => ref));
  yield* named;
  const known = new Set(named.map(({ id }) => id));
  const kinds = wantedKinds(ask);
  const rest = [...index.measured().values()]
    .filter(({ id, kind }) => !known.has(id) && (SAYING.has(kind) || kinds.includes(kind)))
    .sort((a, b) => Number(kinds.includes(b.kind)) - Number(kinds.includes(a.kind)) || b.mtimeMs - a.mtimeMs);
  for (const { id } of rest) yield* index.byId([id]);
}

await meetAll();
tell();
const reader = fileReader();
for (const file of inReadingOrder()) {
  index.noteReading(file, await reader.read(file));
  read++;
  tellSoon();
}
reader.end();
tell(true);
