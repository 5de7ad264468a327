// Finds files in the shared folders, and for their person in their own ones. The index has a thread of its own; what it
// answers is held against the disk and the folders' rules before anybody gets it.
import { lstat } from 'node:fs/promises';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { documentUnread } from '#shared/asks/documents/literals/readiness.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { ruleForPath } from '#shared/teammate/rules/decide.ts';
import { contains } from '#shared/teammate/rules/rule-path.ts';
import { isShared } from '#shared/teammate/rules/rule-tests.ts';
import { mediaTypeOf } from '../../local-api/media-types.ts';
import type { AgentCore, FileHere, Part } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { hashOf } from '../hash-of.ts';
import type { IndexCalls, IndexMessage, ReadingProgress } from './index-thread.ts';
import { liesIn } from './lies-in.ts';
import { progressOf, searchedFolders } from './searched-folders.ts';

/**
 * `resolve` takes `never` so that asks with different kinds of answers fit into one map.
 */
type Asked = { resolve(value: never): void; reject(error: Error): void };

/** After the index has ended for whatever reason. */
const ANEW_MS = 10_000;

/**
 * Nothing runs yet when this returns: the thread begins with the first `ask`, or with a `share`
 * that has folders to send.
 */
export async function makeSearch(core: AgentCore): Promise<Part<'search'>> {
  const path = join(await core.folder('index'), 'files.db');
  const waiting = new Map<number, Asked>();
  let thread: Worker | null = null;
  // Goes on counting when a new thread takes over, so an id is never used for two asks.
  let last = 0;

  function start(): Worker {
    const worker = new Worker(new URL('./index-thread.ts', import.meta.url), { workerData: path });
    worker.on('message', (message: IndexMessage) => {
      if ('progress' in message) {
        noteProgress(message.progress);
        return;
      }
      if ('trouble' in message) {
        core.log.warn('[teammate-search] the index has a problem', { code: message.trouble });
        return;
      }
      // Answers are matched by id alone, so they may come in another order than the asks. An id
      // that is no longer waiting is passed over.
      const asked = waiting.get(message.id);
      waiting.delete(message.id);
      if ('error' in message) asked?.reject(new AgentError(message.error, 500));
      else asked?.resolve(message.value as never);
    });
    // Only logged here. The exit that follows an uncaught error rejects the asks and plans the new
    // start.
    worker.on('error', (error) => {
      if (!core.ended.aborted) core.log.warn('[teammate-search] the index ended', { code: errCode(error) });
    });
    // No answer can come from an ended thread, so whoever still waits is rejected, or their
    // promises would stay open forever. The timer is unreferenced and doesn't keep the program
    // running.
    worker.on('exit', () => {
      if (thread === worker) thread = null;
      shared = '';
      for (const { reject } of waiting.values()) reject(new AgentError('INDEX_ENDED', 500));
      waiting.clear();
      if (!core.ended.aborted) setTimeout(startAnew, ANEW_MS).unref();
    });
    // The program may end while the index is at work.
    worker.unref();
    return worker;
  }

  function ask<Name extends keyof IndexCalls>(
    name: Name,
    ...args: Parameters<IndexCalls[Name]>
  ): Promise<Awaited<ReturnType<IndexCalls[Name]>>> {
    if (!thread) {
      thread = start();
      // `share` runs up to its own `postMessage` before it first yields, so where it has folders
      // to send, they reach the new thread ahead of this ask. "search" is left out because it is
      // itself the message that brings them.
      if (name !== 'search') share().catch(() => {});
    }
    const id = ++last;
    return new Promise((resolve, reject) => {
      waiting.set(id, { resolve, reject });
      thread!.postMessage({ id, name, args });
    });
  }

  /** Asks that came meanwhile are answered then. */
  function startAnew(): void {
    // An ask may have started a thread during the ten seconds, and then there is nothing left to
    // do.
    if (thread || core.ended.aborted) return;
    share().then(
      () => core.answering.again(),
      () => {},
    );
  }

  function noteProgress(progress: readonly ReadingProgress[]): void {
    const { folders, ownFiles } = core;
    for (const { path, ...facts } of progress) {
      // A folder may have been removed or no longer be shared since the thread counted, so
      // progress is noted only for those that still are.
      if (folders.list().some((rule) => rule.path === path && isShared(rule))) folders.noteReading(path, facts);
    }
    for (const { path } of ownFiles.folders.list()) {
      // Without progress for the folder this is an empty object, which has no `total`, and what
      // was noted before stays.
      const { path: _, ...facts } = progressOf(path, progress) ?? {};
      if ('total' in facts) ownFiles.folders.noteReading(path, facts);
    }
    if (!ownFiles.isReading()) ownFiles.allRead.tell();
  }

  const searched = () =>
    searchedFolders(core.folders.list(), core.ownFiles.folders.list()).map((folder) =>
      core.ownFiles.drives.placeOf(folder.path)?.away ? { ...folder, isAway: true } : folder,
    );
  const ownRoots = () => searched().flatMap(({ path, isOut }) => (isOut ? [] : [path]));

  // The folders last sent, as JSON. Empty after an exit, which equals no JSON list, so the next
  // thread is told again.
  let shared = '';

  async function share(): Promise<void> {
    const folders = searched();
    const said = JSON.stringify(folders);
    // A rule that changes who may ask changes nothing here.
    if (said === shared && thread) return;
    // Set before the wait, so a second change notice with the same folders sends nothing while the
    // first is under way.
    shared = said;
    // Having no folders is no reason to start a thread, but a running one must hear that the list
    // is now empty.
    if (folders.length > 0 || thread) await ask('search', folders);
  }

  /** `ruleOf` is the folder by whose rule whoever asks may have the file. */
  async function read(ref: string, ruleOf: (path: string) => FolderRule | null): Promise<FileHere | null> {
    const known = typeof ref === 'string' ? await ask('file', ref) : null;
    const rule = known && ruleOf(known.path);
    if (!rule) return null;
    // `lstat` doesn't follow links, so a symbolic link is no file here and gives null.
    const facts = await lstat(known.path).catch(() => null);
    if (!facts?.isFile() || !(await liesIn(known.path, rule.path))) return null;
    // Both must match: the index may still hold what it read before the file was changed.
    const isAsRead = known.mtimeMs === facts.mtimeMs && known.sizeBytes === facts.size;
    const isRead = isAsRead && known.reading !== 'waiting';
    // One sensitive label is enough for false. A file read only in part, with no labels, depends
    // on `documentUnread`.
    const isHarmless = known.sensitive.length === 0 && (known.reading === 'whole' || !documentUnread(known));
    return {
      ref,
      path: known.path,
      name: known.name,
      type: mediaTypeOf(known.name).replace(/;.*/, ''),
      sizeBytes: facts.size,
      modifiedAt: new Date(facts.mtimeMs).toISOString(),
      rule,
      ...(isRead && { isHarmless, isAboutPerson: known.paper?.isAboutPerson === true }),
      async sha256() {
        // The stored digest is empty until the file was read and outdated once it has changed. In
        // both cases the bytes on the disk are hashed.
        return known.sha256 && isAsRead ? known.sha256 : hashOf(known.path);
      },
      async text() {
        const found = await ask('text', ref);
        // The index may have met a newer version since `read` looked at the disk. Text of another
        // modification time is withheld, so it can't be taken for this file's.
        return found?.mtimeMs === facts.mtimeMs ? { text: found.text, whole: found.whole } : null;
      },
    };
  }

  const sharedRule = (path: string) => {
    const rule = ruleForPath(core.folders.list(), path);
    return rule && isShared(rule) ? rule : null;
  };
  const pathsOf = (folders: readonly FolderRule[]) => folders.filter(isShared).map((folder) => folder.path);

  return {
    // A time that can't be parsed gives NaN, and the present moment is used.
    understand: (text, askedAt) => ask('understand', text, Date.parse(askedAt) || Date.now()),
    find: (reading, { folders, ...options }) => ask('find', reading, { roots: pathsOf(folders), ...options }),
    findValues: (reading, { folders, ...options }) =>
      ask('values', reading, { roots: pathsOf(folders), ...options }),
    page: async (after, most) => {
      const { rows, next } = await ask('page', after, most);
      // Rows are dropped after the index has counted them out, so a page can be shorter than
      // `most`, or empty, while `next` still leads on.
      return { rows: rows.filter(({ path }) => sharedRule(path)), next };
    },
    read: (ref) => read(ref, sharedRule),
    own: {
      index: path,
      roots: ownRoots,
      find: (reading, options) => ask('find', reading, { roots: ownRoots(), isOwn: true, ...options }),
      findValues: (reading, options) => ask('values', reading, { roots: ownRoots(), isOwn: true, ...options }),
      about: (refs, words) => ask('about', refs, words),
      // A shared folder's rule goes first; the person's own folders count only where there is
      // none.
      read: (ref) => read(ref, (path) => sharedRule(path) ?? core.ownFiles.folders.ruleOf(path)),
      copies: async (sha256) => {
        const roots = ownRoots();
        const files = await ask('copies', sha256);
        return files.filter(({ path }) => roots.some((root) => contains(root, path)));
      },
      kinSaid: (text) => ask('kinSaid', text),
      roleFor: (text, name, own) => ask('roleFor', text, name, own),
      cueQuestion: (reading, rows) => ask('cueQuestion', reading, rows),
      respelled: (reading) => ask('respelled', reading),
      missed: (reading, rows) => ask('missed', reading, rows),
      copiesOf: (digests) => ask('copiesOf', digests),
      sentBefore: (text, sent) => ask('sentBefore', text, sent, Date.now()),
      // Answers from the index alone: unlike `read`, it doesn't look whether the file is still
      // there.
      pathOf: async (ref) => (typeof ref === 'string' ? ((await ask('file', ref))?.path ?? null) : null),
      understood: (cursor) => ask('understood', cursor),
      understoodCards: (refs) => ask('understoodCards', refs),
    },
    start() {
      // Listening comes before the first `share`, so no change in between is missed. Failures
      // after a change are dropped; that of the first `share` reaches the caller, unless the
      // program is ending.
      for (const one of [core.folders, core.ownFiles.folders, core.ownFiles.drives])
        one.onChange(() => void share().catch(() => {}));
      return share().catch((error) => {
        if (!core.ended.aborted) throw error;
      });
    },
    async end() {
      const worker = thread;
      if (!worker) return;
      // `thread` must still be set here, since `ask` would otherwise start a new one just to close
      // it.
      await ask('close').catch(() => {});
      thread = null;
      await worker.terminate();
    },
  };
}
