// The thread that has the index: it walks through the shared folders, watches them, has their files read, and looks things
// up. Asks are understood here, too, for the first one takes a moment.
import { type FSWatcher, watch } from 'node:fs';
import { setImmediate } from 'node:timers/promises';
import { parentPort, workerData } from 'node:worker_threads';
import { warmParser } from '#shared/asks/warm/warm-parser.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import { FileIndex } from './file-index.ts';
import { findFiles } from './find-files.ts';
import { findValues } from './find-values.ts';
import { fileReader } from './reading/read-files.ts';
import { understandAsk } from './understood-ask.ts';
import { walkFolder } from './walk-folder.ts';

export interface SharedFolder {
  path: string;
  name: string;
  /** Kept out: its files are forgotten. */
  isOut: boolean;
}

export interface ReadingProgress {
  path: string;
  indexed: number;
  total: number;
  indexing: boolean;
  error: string | null;
}

export type IndexCalls = typeof calls;
export type IndexMessage =
  | { id: number; value: unknown }
  | { id: number; error: string }
  | { progress: ReadingProgress[] }
  | { trouble: string };

const AT_ONCE = 250;
/** Each folder has a watcher of its own where the system knows no other way. */
const MOST_WATCHERS = 5000;
const WATCHES_BELOW = process.platform === 'darwin' || process.platform === 'win32';
const WALK_AGAIN_MS = 10 * 60_000;
const TELL_MS = 1000;

const index = new FileIndex(String(workerData));
const reader = fileReader();
const errors = new Map<string, string>();
const watchers = new Map<string, FSWatcher>();
let folders: SharedFolder[] = [];
let isReading = false;
let toldAt = 0;

const calls = {
  /** These are all that are shared. Ends when every name can be found. */
  async share(shared: SharedFolder[]): Promise<void> {
    folders = shared;
    // The first ask would wait for it.
    warmParser().catch(tellTrouble);
    await walk();
  },
  understand: (text: string, now: number) => understandAsk(text, new Date(now)),
  find: (...[reading, options]: Parameters<typeof findFiles> extends [unknown, ...infer Rest] ? Rest : never) =>
    findFiles(index, reading, options),
  values: (...[ask, options]: Parameters<typeof findValues> extends [unknown, ...infer Rest] ? Rest : never) =>
    findValues(index, ask, options),
  file: (ref: string) => index.byRef(ref),
  text(ref: string) {
    const file = index.byRef(ref);
    if (!file || file.reading === 'waiting' || file.reading === 'none') return null;
    return { text: index.textOf(file.id), whole: file.reading === 'whole', mtimeMs: file.mtimeMs };
  },
  close(): void {
    folders = [];
    for (const watcher of watchers.values()) watcher.close();
    reader.end();
    index.close();
  },
};

let walking: Promise<void> | null = null;
let isStale = false;

/** One walk at a time; a change meanwhile begins another. */
function walk(): Promise<void> {
  isStale = true;
  walking ??= (async () => {
    while (isStale) {
      isStale = false;
      await walkOnce();
    }
  })().finally(() => {
    walking = null;
  });
  return walking;
}

async function walkOnce(): Promise<void> {
  const shared = folders.filter(({ isOut }) => !isOut);
  const others = new Set(folders.map(({ path }) => path));
  const entered = new Set<string>();
  const met = new Set<number>();
  const whole: string[] = [];
  for (const { path: root, name } of shared) {
    const files = walkFolder({ root, name, others, enter: (folder) => entered.add(folder) });
    try {
      for (let isDone = false; !isDone; ) {
        index.together(() => {
          for (let count = 0; count < AT_ONCE && !isDone; count++) {
            const next = files.next();
            if (next.done) isDone = true;
            else met.add(index.meet(next.value));
          }
        });
        // Questions come first.
        await setImmediate();
        if (isStale) return;
      }
      errors.delete(root);
      whole.push(root);
    } catch (error) {
      // It may be on a disk that comes back.
      errors.set(root, errCode(error));
    }
  }
  index.together(() => {
    for (const root of whole) index.forgetUnmet(root, met);
    index.keepOnly(shared.map(({ path }) => path));
  });
  watchAll(entered, shared);
  tellProgress(true);
  readAll().catch(tellTrouble);
}

function watchAll(entered: ReadonlySet<string>, shared: readonly SharedFolder[]): void {
  const wanted = WATCHES_BELOW ? new Set(shared.map(({ path }) => path)) : entered;
  for (const [path, watcher] of watchers) {
    if (wanted.has(path)) continue;
    watcher.close();
    watchers.delete(path);
  }
  for (const path of wanted) {
    if (watchers.has(path) || watchers.size >= MOST_WATCHERS) continue;
    try {
      const watcher = watch(path, { recursive: WATCHES_BELOW, persistent: false }, walkSoon);
      watcher.on('error', () => {
        watcher.close();
        watchers.delete(path);
      });
      watchers.set(path, watcher);
    } catch {
      // The next walk finds what changes there.
    }
  }
}

let isComing = false;

/** A file that is being written changes many times. */
function walkSoon(): void {
  if (isComing) return;
  isComing = true;
  setTimeout(() => {
    isComing = false;
    walk().catch(tellTrouble);
  }, 1000);
}
setInterval(() => void walk().catch(tellTrouble), WALK_AGAIN_MS).unref();

async function readAll(): Promise<void> {
  if (isReading) return;
  isReading = true;
  try {
    for (let file = index.nextToRead(); file && folders.length > 0; file = index.nextToRead()) {
      const reading = await reader.read(file);
      if (folders.length === 0) return;
      index.noteReading(file, reading);
      tellProgress(false);
    }
    reader.end();
    tellProgress(true);
  } finally {
    isReading = false;
  }
}

/** Such as a full disk. The next walk tries again. */
function tellTrouble(error: unknown): void {
  parentPort!.postMessage({ trouble: errCode(error) } satisfies IndexMessage);
}

function tellProgress(isNow: boolean): void {
  if (!isNow && Date.now() - toldAt < TELL_MS) return;
  toldAt = Date.now();
  const progress = folders
    .filter(({ isOut }) => !isOut)
    .map(({ path }): ReadingProgress => {
      const { read, total } = index.counts(path);
      return { path, indexed: read, total, indexing: read < total, error: errors.get(path) ?? null };
    });
  parentPort!.postMessage({ progress } satisfies IndexMessage);
}

parentPort!.on(
  'message',
  async ({ id, name, args }: { id: number; name: keyof IndexCalls; args: unknown[] }) => {
    let answer: IndexMessage;
    try {
      answer = { id, value: await (calls[name] as (...args: unknown[]) => unknown)(...args) };
    } catch (error) {
      answer = { id, error: errCode(error) };
    }
    parentPort!.postMessage(answer);
  },
);
