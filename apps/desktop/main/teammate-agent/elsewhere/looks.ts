// The looks that go on, one for each ask. A look knows its files as long as the person may still choose one of them; then all
// is forgotten, but for the folder that they may share.
import { dirname } from 'node:path';
import { Worker } from 'node:worker_threads';
import { errCode } from '#shared/crypto/err-code.ts';
import type { LookEnd, LookHit, LookView } from '#shared/teammate/records/elsewhere.ts';
import { normalizeRulePath } from '#shared/teammate/rules/rule-path.ts';
import type { AgentCore, FoundFile } from '../agent-core.ts';
import type { LookNews, LookOrder } from './look-thread.ts';

export interface Look {
  view(): LookView;
  isLooking(): boolean;
  /** Null for whatever it has never shown: a press may be for the rows of a moment ago. */
  file(ref: string): FoundFile | null;
  /** Nothing more is read. What was found stays. */
  stop(): void;
  /** Nothing more is read, and no file is known any more. The first end counts. */
  end(why: LookEnd): void;
}

export interface LookOptions extends LookOrder {
  /** What is shown of the files that were found, the best first. */
  shown(found: readonly FoundFile[]): FoundFile[];
}

const LONGEST_MS = 60_000;
const KEPT_MS = 10 * 60_000;
/** As sure as an offer is of its first row. */
const SURE = 0.6;
const MOST_MEMORY_MB = 1024;

export function beginLook({ log, ended }: AgentCore, { shown, ...order }: LookOptions): Look {
  const begunAt = Date.now();
  let files: FoundFile[] = [];
  const shownOnce = new Map<string, FoundFile>();
  let news: Pick<LookNews, 'met' | 'isOver'> = { met: 0, isOver: false };
  let hasFailed = false;
  let over: LookEnd | null = null;
  let ms: number | null = null;

  const thread = new Worker(new URL('./look-thread.ts', import.meta.url), {
    workerData: order,
    resourceLimits: { maxOldGenerationSizeMb: MOST_MEMORY_MB },
  });
  thread.unref();
  const stop = (): void => {
    ms ??= Date.now() - begunAt;
    clearTimeout(longest);
    void thread.terminate();
  };
  const end = (why: LookEnd): void => {
    if (over) return;
    over = why;
    files = [];
    shownOnce.clear();
    stop();
    clearTimeout(kept);
    ended.removeEventListener('abort', leave);
  };
  const leave = (): void => end('closed');
  const longest = setTimeout(stop, LONGEST_MS).unref();
  const kept = setTimeout(() => end('timeout'), KEPT_MS).unref();
  ended.addEventListener('abort', leave);
  thread.on('message', (told: LookNews) => {
    if (over || ms !== null) return;
    news = told;
    files = shown(told.found);
    for (const file of files) shownOnce.set(file.ref, file);
    if (told.isOver) stop();
  });
  thread.on('error', (error) => {
    log.warn('[sources] a look has failed', { code: errCode(error) });
    hasFailed = true;
    stop();
  });

  return {
    view() {
      if (over) return { state: 'ended', hits: [], ended: over };
      const isDone = ms !== null;
      const hits = files.map((file, at) => hitOf(file, isDone && at === 0));
      return {
        state: isDone ? 'done' : 'looking',
        hits,
        files: news.met,
        ms: ms ?? Date.now() - begunAt,
        ...(isDone && !news.isOver && { unread: hasFailed && news.met === 0 ? 'all' : 'rest' }),
      };
    },
    isLooking: () => !over && ms === null,
    file: (ref) => shownOnce.get(ref) ?? null,
    stop,
    end,
  };
}

function hitOf(file: FoundFile, isFirst: boolean): LookHit {
  const { ref, name, folder = '', sizeBytes = 0, modifiedAt = '', kind = 'file', sensitive, p = 0 } = file;
  return {
    ref,
    name,
    // Of a look everywhere, it begins with nothing.
    folder: folder.replace(/^\//, ''),
    size: sizeBytes,
    mtimeMs: Date.parse(modifiedAt),
    kind,
    ...(sensitive?.length && { isPrivate: true as const }),
    ...(isFirst && p >= SURE && { isSure: true as const }),
  };
}

/** The folder that could be shared after a look: the one that was looked in, or that of the file after a look everywhere. */
export function folderToShare(root: string, home: string, file: FoundFile): string {
  return normalizeRulePath(root) === normalizeRulePath(home) ? dirname(file.path) : root;
}
