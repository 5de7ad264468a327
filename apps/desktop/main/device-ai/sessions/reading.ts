// Has the engine read what an answer will build on, before it is asked for: the role's prefix, then the stable text.
import { setTimeout as sleep } from 'node:timers/promises';
import type { ChatLayout } from '../layout/chat-layout.ts';
import type { EngineJob } from './engine-job.ts';
import {
  type EngineUse,
  type HeldSegment,
  hasJob,
  layoutOf,
  type Session,
  shapeOf,
  type Tokens,
} from './session.ts';

/** Each can take some hundred megabytes. */
const MOST_SAVED = 8;

/**
 * Reads without writing anything, and tells whether all was read. Reading ahead stops for the person, to be tried again; a job
 * of the background waits. Fails when the engine does.
 */
export async function read(
  use: EngineUse,
  session: Session,
  tokens: Tokens,
  what: 'prefix' | 'boundary' | 'prompt',
  job?: EngineJob,
): Promise<boolean> {
  const { model, lane } = session;
  if (model.holds(tokens)) return true;
  const id = job?.id ?? `rebuild:${session.id}`;
  const priority = job?.priority ?? 'bg';
  // The last one is read in any case, so that the engine remembers the place.
  let at = Math.max(0, Math.min(model.reusable(tokens), tokens.length - 1));
  while (at < tokens.length) {
    if (job?.ended || session.slot === undefined) return false;
    if (!job && (lane.fgWaiting || session.closed)) return false;
    const size = use.scheduler.nextChunk({ id, priority, phase: 'read', remaining: tokens.length - at });
    if (size <= 0) {
      if (!job) return false;
      await sleep(use.pollMs);
      continue;
    }
    at += size;
    const part = tokens.slice(0, at);
    const asked = { slot: session.slot, tokens: part, maxTokens: 0 };
    const { cachedTokens, readTokens, readMs } = await use.client.complete(asked, () => {}, job?.signal);
    model.learn(part, cachedTokens);
    use.scheduler.record(id, { tokens: readTokens, ms: readMs, depth: cachedTokens });
    job?.count({ readTokens, writeTokens: 0 });
  }
  model.keepPlace();
  if (use.log.isLevelEnabled('debug'))
    use.log.debug('read', { session: session.id, what, tokens: tokens.length });
  return true;
}

export async function ensurePrefix(
  use: EngineUse,
  session: Session,
  { head }: ChatLayout,
  job?: EngineJob,
): Promise<boolean> {
  const { client, files, saved, log } = use;
  const { model, id } = session;
  if (session.slot === undefined) return false;
  if (model.holds(head)) return true;
  const file = files.nameOf(head);
  if (!saved.has(file) && files.load) {
    const isThere = await files.load(file).catch((error) => {
      log.warn('prefix_load_failed', { session: id, error: shapeOf(error) });
      return false;
    });
    if (isThere) saved.add(file);
    if (session.slot === undefined) return false;
  }
  if (saved.has(file)) {
    const from = use.now();
    try {
      await client.restoreSlot(session.slot, file);
      model.restored(head);
      log.info('prefix_restored', { session: id, tokens: head.length, ms: use.now() - from });
      return true;
    } catch (error) {
      // The slot is empty now.
      model.reset();
      saved.delete(file);
      await files.remove?.(file).catch(() => {});
      log.warn('prefix_restore_failed', { session: id, error: shapeOf(error) });
    }
  }
  if (!(await read(use, session, head, 'prefix', job)) || session.slot === undefined) return false;
  try {
    await client.saveSlot(session.slot, file);
    saved.add(file);
  } catch (error) {
    log.warn('prefix_save_failed', { session: id, error: shapeOf(error) });
    return true;
  }
  await files.keep?.(file).catch((error) => {
    log.warn('prefix_keep_failed', { session: id, error: shapeOf(error) });
  });
  for (const old of [...saved].slice(0, -MOST_SAVED)) {
    saved.delete(old);
    await files.remove?.(old).catch(() => {});
  }
  return true;
}

/** The slot then holds the prefix and the stable text. */
export async function ensureBoundary(
  use: EngineUse,
  session: Session,
  layout: ChatLayout,
  { rev, fromCaller, tokens: counted }: HeldSegment,
  job?: EngineJob,
): Promise<boolean> {
  const tokens = await counted;
  const boundary = [...layout.head, ...tokens];
  const { model } = session;
  if (!model.holds(boundary)) {
    const isPrefixThere = model.reusable(boundary) >= layout.head.length;
    if (!isPrefixThere && !(await ensurePrefix(use, session, layout, job))) return false;
    if (!(await read(use, session, boundary, 'boundary', job))) return false;
  }
  session.ready = { rev, fromCaller, tokens };
  return true;
}

/** In the background, between the jobs, until the session's present stable text is read or replaced. */
export async function rebuildStable(use: EngineUse, session: Session): Promise<void> {
  const target = session.stable;
  const isPointless = () => session.closed || session.stable !== target || session.slot === undefined;
  const isReady = () =>
    session.ready?.rev === target.rev &&
    session.ready.fromCaller === target.fromCaller &&
    !session.model.isEmpty;
  try {
    const layout = await (session.layout ?? layoutOf(use, session));
    while (!isPointless() && !isReady()) {
      await use.isUp();
      const isDone = await session.lane.run('bg', async () => {
        if (isPointless()) return true;
        return !hasJob(session) && (await ensureBoundary(use, session, layout, target));
      });
      if (isDone) break;
      await sleep(use.pollMs);
    }
  } catch (error) {
    // The next job reads it itself.
    if (!session.closed) use.log.warn('rebuild_failed', { session: session.id, error: shapeOf(error) });
  }
  use.scheduler.drop(`rebuild:${session.id}`);
}
