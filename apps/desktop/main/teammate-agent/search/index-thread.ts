// The thread that has the index: it walks through the searched folders, watches them, has their files read, and looks things
// up. Asks are understood here, too, for the first one takes a moment.
import { readdirSync, statSync } from 'node:fs';
import { join, sep } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { parentPort, workerData } from 'node:worker_threads';
import { warmParser } from '#shared/asks/warm/warm-parser.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import { understoodPapers } from '../understood/understood-papers.ts';
import { cueQuestion } from './cue-question.ts';
import { FileIndex, type MetFile } from './file-index.ts';
import { findFiles, MOST_EXPLAINED } from './find-files.ts';
import { findValues } from './find-values.ts';
import { type FolderWatch, watchFolders } from './folder-watch.ts';
import { rowOf } from './found-row.ts';
import { kinSaid, roleFor } from './kin-said.ts';
import { missedIn } from './missed.ts';
import { fileReader } from './reading/read-files.ts';
import { respelled } from './respelled.ts';
import { sentBefore } from './sent-before.ts';
import { understandAsk } from './understood-ask.ts';
import { shownFolder, walkFolder } from './walk-folder.ts';
import { withFolder } from './whole-folder.ts';

export interface SearchedFolder {
  path: string;
  name: string;
  /** Kept out: its files are forgotten. */
  isOut: boolean;
  /** Its drive isn't connected: what is known of its files stays. */
  isAway?: boolean;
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

const AT_ONCE = 1000;
const WALK_AGAIN_MS = 10 * 60_000;
/** A searched folder that isn't there, and how often it is looked for. */
const GONE = 'ENOENT';
const LOST_MS = 5000;
const TELL_MS = 1000;
/** A file that is being written changes many times. */
const SETTLE_MS = 1000;

const index = new FileIndex(String(workerData));
const reader = fileReader();
const papers = understoodPapers(index);
const errors = new Map<string, string>();
const watched: FolderWatch = watchFolders(lookSoon);
/** Folders in which something has changed. */
const changed = new Set<string>();
let folders: SearchedFolder[] = [];
/** Those whose files are all known by name: before, nothing to read doesn't mean that all is read. */
const walked = new Set<string>();
let isReading = false;
let toldAt = 0;

const calls = {
  /** These are all that are searched. Ends when every name can be found. */
  async search(searched: SearchedFolder[]): Promise<void> {
    folders = searched;
    for (const path of walked) if (!allRoots().has(path)) walked.delete(path);
    // The first ask would wait for it.
    warmParser().catch(tellTrouble);
    await walk();
  },
  understand: (text: string, now: number) => withFolder(index, understandAsk(text, new Date(now))),
  find: (...[reading, options]: Parameters<typeof findFiles> extends [unknown, ...infer Rest] ? Rest : never) =>
    findFiles(index, reading, options),
  /** What is known of files that were found by their names, in their order. */
  about: (refs: readonly string[], words: readonly string[]) =>
    index.byRefs(refs).map((file, at) => {
      const measured = index.measured().get(file.id)!;
      return rowOf(index, { file, measured, score: 1, share: 1, fits: {} }, at < MOST_EXPLAINED ? words : []);
    }),
  /** All of them, a page at a time: `next` is null with the last one. */
  page(after: number, most: number) {
    const files = index.after(after, most);
    const rows = files.map((file) => {
      const measured = index.measured().get(file.id)!;
      return { ...rowOf(index, { file, measured, score: 1, share: 1, fits: {} }, []), p: 1 };
    });
    return { rows, next: files.length < most ? null : files.at(-1)!.id };
  },
  values: (...[ask, options]: Parameters<typeof findValues> extends [unknown, ...infer Rest] ? Rest : never) =>
    findValues(index, ask, options),
  respelled: (...[ask]: Parameters<typeof respelled> extends [unknown, ...infer Rest] ? Rest : never) =>
    respelled(index, ask),
  sentBefore,
  kinSaid,
  roleFor,
  cueQuestion,
  missed: (...[ask, rows]: Parameters<typeof missedIn> extends [unknown, ...infer Rest] ? Rest : never) =>
    missedIn(index, ask, rows),
  file: (ref: string) => index.byRef(ref),
  /** Those that held just this when they were read. */
  copies: (sha256: string) => index.withBytes(sha256),
  copiesOf: (digests: readonly string[]) => index.copiesOf(digests),
  text(ref: string) {
    const file = index.byRef(ref);
    if (!file || file.reading === 'waiting' || file.reading === 'none') return null;
    return { text: index.textOf(file.id), whole: file.reading === 'whole', mtimeMs: file.mtimeMs };
  },
  /** The first box's own: only what can be read now. */
  understood(cursor: number) {
    const [open, closed] = [
      searched().filter(({ path }) => !errors.has(path)),
      searched().filter(isKeptClosed),
    ];
    return papers.since(cursor, {
      roots: open.map(({ path }) => path),
      denied: closed.map(({ name }) => name),
    });
  },
  understoodCards: papers.cards,
  close(): void {
    folders = [];
    watched.keepOnly([]);
    reader.end();
    index.close();
  },
};

/** Of a walk and a look at what has changed, one would forget what the other has just met. */
let turn: Promise<void> = Promise.resolve();
function inTurn(work: () => Promise<void>): Promise<void> {
  const done = turn.then(work);
  turn = done.catch(() => {});
  return done;
}

let walking: Promise<void> | null = null;
let isStale = false;

/** One walk at a time; other folders meanwhile begin another. */
function walk(): Promise<void> {
  isStale = true;
  walking ??= inTurn(async () => {
    while (isStale) {
      isStale = false;
      await walkOnce();
    }
  }).finally(() => {
    walking = null;
  });
  return walking;
}

const disks = new Map<string, number>();

/** Where a drive was pulled out, an empty folder may be left: its files are on another disk, not gone. */
function isThere(root: string): boolean {
  const disk = statSync(root, { throwIfNoEntry: false })?.dev;
  if (disk === undefined) return false;
  const isOther = disks.has(root) && disks.get(root) !== disk;
  if (isOther && readdirSync(root).length === 0) return false;
  disks.set(root, disk);
  return true;
}

/** By the system, not by the person. */
const isKeptClosed = ({ path }: SearchedFolder) => /^(?:EACCES|EPERM)$/.test(errors.get(path) ?? '');

const searched = () => folders.filter(({ isOut, isAway }) => !isOut && !isAway);
const allRoots = () => new Set(folders.map(({ path }) => path));

async function walkOnce(): Promise<void> {
  const met = new Set<number>();
  const whole: string[] = [];
  const here = searched();
  watched.keepOnly(here.map(({ path }) => path));
  for (const { path: root, name } of here) {
    if (!isThere(root)) {
      errors.set(root, GONE);
      continue;
    }
    try {
      const enter = (folder: string) => watched.add(folder, root);
      const isDone = await meetAll(walkFolder({ root, name, others: allRoots(), enter }), met);
      if (!isDone) return;
      errors.delete(root);
      walked.add(root);
      whole.push(root);
    } catch (error) {
      // It may be on a disk that comes back.
      errors.set(root, errCode(error));
    }
  }
  index.together(() => {
    for (const root of whole) index.forgetUnmet(root, met);
    index.keepOnly(folders.filter(({ isOut }) => !isOut).map(({ path }) => path));
  });
  index.leaveNoTrace();
  noteLook();
}

/** False when there are other folders now. Questions come first. */
async function meetAll(files: Generator<MetFile>, met: Set<number>): Promise<boolean> {
  for (let isDone = false; !isDone; ) {
    index.together(() => {
      for (let count = 0; count < AT_ONCE && !isDone; count++) {
        const next = files.next();
        if (next.done) isDone = true;
        else met.add(index.meet(next.value));
      }
    });
    await setImmediate();
    if (isStale) return false;
  }
  return true;
}

function lookSoon(folder: string): void {
  if (changed.size === 0) setTimeout(() => void inTurn(lookAgain).catch(tellTrouble), SETTLE_MS);
  changed.add(folder);
}

/** Only at the folders in which something has changed, and at those that are new in them. */
async function lookAgain(): Promise<void> {
  const places = [...changed];
  changed.clear();
  for (const from of places) {
    // It may have come below another of them since it was first looked at.
    const [folder] = folders
      .filter(({ path }) => from === path || from.startsWith(path + sep))
      .sort((a, b) => b.path.length - a.path.length);
    if (!folder || folder.isOut || folder.isAway) continue;
    if (!isThere(folder.path)) {
      errors.set(folder.path, GONE);
      continue;
    }
    const root = folder.path;
    const met = new Set<number>();
    const entered = new Map<string, ReadonlySet<string>>();
    const files = walkFolder({
      root,
      name: folder.name,
      others: allRoots(),
      from,
      enter(one, inside) {
        entered.set(one, new Set(inside));
        watched.add(one, root);
      },
      isKnown: (path) => watched.has(path),
    });
    try {
      if (!(await meetAll(files, met))) return;
    } catch {
      entered.set(from, new Set());
      watched.drop(from);
    }
    index.together(() => {
      for (const [one, inside] of entered) {
        const shown = shownFolder({ root, name: folder.name }, one);
        for (const gone of index.forgetUnmetIn(root, shown, { met, inside })) watched.drop(join(one, gone));
      }
    });
  }
  noteLook();
}

function noteLook(): void {
  tellProgress(true);
  readAll().catch(tellTrouble);
}

setInterval(() => void walk().catch(tellTrouble), WALK_AGAIN_MS).unref();
// Nobody watches a folder that is gone. What has come back may hold other files.
setInterval(() => {
  const isBack = searched().some(({ path }) => errors.get(path) === GONE && isThere(path));
  if (isBack) walk().catch(tellTrouble);
}, LOST_MS).unref();

async function readAll(): Promise<void> {
  if (isReading) return;
  isReading = true;
  try {
    const next = () =>
      index.nextToRead(
        searched()
          .map(({ path }) => path)
          .filter((path) => !errors.has(path)),
      );
    for (let file = next(); file; file = next()) {
      const reading = await reader.read(file);
      if (folders.length === 0) return;
      // Its drive was pulled out meanwhile.
      if (!isThere(file.root)) errors.set(file.root, GONE);
      else index.noteReading(file, reading);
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
    .map(({ path, isAway }): ReadingProgress => {
      const { read, total } = index.counts(path);
      const error = errors.get(path) ?? null;
      const isRead = walked.has(path) && read === total;
      return { path, indexed: read, total, indexing: !isRead && !isAway && !error, error };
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
