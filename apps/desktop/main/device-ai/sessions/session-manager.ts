// Lets tasks share the text engine. A session keeps its place there between answers, so that only new text has to be read;
// when places are short it makes room, and when the engine ends it starts anew. What the tasks have set is never lost.
import { randomUUID } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import { deviceAiLog } from '#shared/device-ai/device-log.ts';
import type { LxInferClient } from '../engine/connection/engine-client.ts';
import { probeToolFormat } from '../layout/chat-layout.ts';
import type { ToolFormat } from '../layout/tool-formats.ts';
import { type ContextBudget, checkBudget, ROLE_BUDGETS } from '../scheduling/context-budget.ts';
import type { SlotAdmission } from '../scheduling/memory-admission.ts';
import type { Scheduler } from '../scheduling/scheduler.ts';
import { EngineJob } from './engine-job.ts';
import { type WantedAnswer, writeAnswer } from './generation.ts';
import { Lane } from './lane.ts';
import { defaultPrefixName } from './prefix-store.ts';
import { rebuildStable } from './reading.ts';
import {
  type EngineUse,
  type HeldSegment,
  hasJob,
  type PrefixFiles,
  type RolePrefix,
  type Session,
  type SessionLog,
  shapeOf,
} from './session.ts';
import type {
  GenerateOptions,
  JobEvents,
  Rejection,
  Segment,
  SessionManaging,
  SessionRole,
  ToolResult,
} from './session-types.ts';
import { SlotModel } from './slot-model.ts';
import { Slots } from './slots.ts';

/**
 * Only `client` is required; the constructor fills in the rest.
 */
export interface SessionManagerOptions {
  client: LxInferClient;
  /** What the model is told first in a role. `variant` names the prompt. */
  rolePrefix?: (role: SessionRole, variant?: string) => RolePrefix | Promise<RolePrefix>;
  scheduler?: Scheduler;
  /**
   * Gets the admission that goes by the slots and returns the one to use, so it can add a
   * condition of its own. By default it is handed back unchanged.
   */
  admission?: (bySlots: SlotAdmission) => SlotAdmission;
  /** Without it, what was read is kept until the engine's slot folder is emptied. */
  prefixFiles?: PrefixFiles;
  budgets?: Readonly<Record<SessionRole, ContextBudget>>;
  log?: SessionLog;
  now?: () => number;
  ctxCheckpoints?: number;
  toolTimeoutMs?: number;
  maxToolCalls?: number;
  staleStableMs?: number;
  queueTimeoutMs?: number;
  pollMs?: number;
}

type Opening = Parameters<SessionManaging['open']>[0];

/** Hardly any text has fewer tokens than this. */
const MOST_LETTERS_PER_TOKEN = 8;
/**
 * With the usual `pollMs` of 50 the waits are 50, 100, 200, 400, 800 and 1600 ms, then 2000 each
 * time.
 */
const ENGINE_ASKED_EVERY_MS = { least: 50, most: 2000 };

/**
 * Work on a session's slot goes through its lane, one piece after the other, while `Slots` hands
 * the slots out among the sessions. `generate` checks and registers a job at once and leaves the
 * writing to `#run`; `rebuildStable` reads ahead between jobs. A session may lose its slot and
 * live on: its texts stay here, and the next job takes a slot again.
 */
export class SessionManager implements SessionManaging {
  readonly #sessions = new Map<string, Session>();
  readonly #jobs = new Map<string, EngineJob>();
  readonly #use: EngineUse;
  readonly #slots: Slots;
  readonly #budgets: Readonly<Record<SessionRole, ContextBudget>>;
  readonly #ctxCheckpoints: number;
  readonly #stopHearing: () => void;
  #toolFormat?: Promise<ToolFormat | undefined>;
  /** Raised by each end of the engine. */
  #epoch = 0;
  /**
   * Settled while the engine is up. Each end of the engine puts a new promise here, so code that
   * has waited for something else has to await the field again.
   */
  #up = Promise.resolve();
  #isDisposed = false;

  constructor(options: SessionManagerOptions) {
    const { client, now = Date.now, pollMs = 50, log = deviceAiLog } = options;
    this.#budgets = options.budgets ?? ROLE_BUDGETS;
    this.#ctxCheckpoints = options.ctxCheckpoints ?? 4;
    // Handed to the functions that read and write. `saved` is one set for all sessions, so a
    // prefix that one of them has saved can be restored for another.
    this.#use = {
      client,
      now,
      pollMs,
      log,
      saved: new Set(),
      rolePrefix: options.rolePrefix ?? (() => ({ system: '' })),
      scheduler: options.scheduler ?? wholeChunks,
      files: options.prefixFiles ?? { nameOf: (tokens) => defaultPrefixName(client.info, tokens) },
      maxToolCalls: options.maxToolCalls ?? 6,
      toolTimeoutMs: options.toolTimeoutMs ?? 30_000,
      staleStableMs: options.staleStableMs ?? 20_000,
      // A function rather than the promise, because `#up` is replaced when the engine ends.
      isUp: () => this.#up,
    };
    this.#slots = new Slots({
      count: client.info.slots,
      now,
      pollMs,
      queueTimeoutMs: options.queueTimeoutMs ?? 60_000,
      admission: options.admission ?? ((bySlots) => bySlots),
      // Sessions without a slot are left out, as evicting them would free nothing. `busy` marks
      // those with a job, which `#evict` passes over.
      sessions: () =>
        [...this.#sessions.values()]
          .filter(({ slot }) => slot !== undefined)
          .map((session) => ({
            id: session.id,
            priority: session.priority,
            lastUsed: session.lastUsed,
            busy: hasJob(session),
          })),
      evict: (id) => this.#evict(id),
      isDisposed: () => this.#isDisposed,
    });
    this.#stopHearing = client.onExit((code) => this.#engineExited(code));
  }

  /**
   * May wait for a slot, and returns the rejection if none is given. The reading ahead is not
   * awaited: the caller has the id while the engine still reads.
   */
  async open(wanted: Opening): Promise<string | Rejection> {
    const slot = await this.#slots.take(wanted.priority, wanted.role);
    if (typeof slot !== 'number') return slot;
    const session = this.#newSession(wanted, slot);
    const { id, role, priority: pri, variant } = session;
    this.#use.log.info('open', { session: id, role, pri, slot, ...(variant && { variant }) });
    void rebuildStable(this.#use, session);
    return id;
  }

  /**
   * Takes a text only if its revision is newer: with 3 in place, 2 and 3 are ignored and 4 is
   * taken. The empty text of a new session does not come from the caller, so the first one set is
   * taken at whatever revision. An unknown session is logged and does not throw, unlike in
   * `generate`.
   */
  setContext(sessionId: string, { seg, text, rev }: { seg: Segment; text: string; rev: number }): void {
    const { log } = this.#use;
    const session = this.#sessions.get(sessionId);
    if (!session) {
      log.info('set_context_dropped', { session: sessionId, reason: 'unknown' });
      return;
    }
    const present = session[seg];
    if (present.fromCaller && rev <= present.rev) {
      if (log.isLevelEnabled('debug'))
        log.debug('set_context_ignored', { session: sessionId, seg, rev, have: present.rev });
      return;
    }
    // A new segment replaces the old one, which stays as it was for a job that already holds it. A
    // reading ahead of the old stable text sees the change by comparing the objects, and stops.
    session[seg] = this.#segment(text, rev, true);
    if (seg === 'stable') void rebuildStable(this.#use, session);
  }

  /**
   * Answers at once with a job id or a rejection; what happens later comes through `events`.
   * Throws for a session that is unknown or closed.
   */
  generate(sessionId: string, options: GenerateOptions, events: JobEvents): string | Rejection {
    const { log, now, scheduler } = this.#use;
    const session = this.#open(sessionId);
    const { role, stable, window, priority } = session;
    if (hasJob(session)) return { rejected: 'busy' };
    const { rev } = options;
    // Both have to be equal, not merely recent enough, so that the answer is written from the very
    // texts the caller has in mind.
    if (rev.stable !== stable.rev || rev.window !== window.rev) {
      const pair = (one: string | number, other: string | number) => `${one}/${other}`;
      log.info('stale_rev', {
        session: sessionId,
        asked: pair(rev.stable, rev.window),
        have: pair(stable.rev, window.rev),
      });
      return { rejected: 'stale_rev' };
    }
    const verdict = this.#budget(session, options);
    if (!verdict.ok) {
      log.info('too_large', { session: sessionId, role, reason: verdict.reason });
      return { rejected: 'too_large' };
    }
    const job: EngineJob = new EngineJob(priority, options, events, {
      now,
      onEnd: ({ status, error, usage, staleStable }) => {
        // The job leaves the map before `#tellForeground` counts, or an ended answer would still
        // hold the background back.
        this.#jobs.delete(job.id);
        scheduler.drop(job.id);
        this.#tellForeground();
        log.info('done', {
          job: job.id,
          session: sessionId,
          status,
          ...(error && { error }),
          read: usage.readTokens,
          cached: usage.cachedTokens,
          write: usage.writeTokens,
          firstMs: usage.firstReleaseMs ?? '-',
          ms: usage.totalMs,
          ...(staleStable && { staleStable }),
        });
      },
    });
    session.job = job;
    session.lastUsed = now();
    this.#jobs.set(job.id, job);
    // The segments are picked now, while their revisions are known to match. `setContext` may
    // replace them in the session before the job's turn comes.
    void this.#run(session, job, { stable, window, maxTokens: verdict.maxTokens });
    return job.id;
  }

  async fork(sessionId: string): Promise<string | Rejection> {
    const source = this.#open(sessionId);
    const slot = await this.#slots.take(source.priority, source.role);
    if (typeof slot !== 'number') return slot;
    // Picked after the wait for a slot, so that texts set in the meantime come along. Both
    // sessions can share the segments, since a later `setContext` replaces them in one session
    // only.
    const { layout, layoutKey, stable, window } = source;
    const session = this.#newSession(source, slot);
    Object.assign(session, { layout, layoutKey, stable, window });
    // Saves the fork from reading again what its source has read. If there is nothing to copy, or
    // copying fails, `rebuildStable` reads the stable text from the start.
    if (source.slot !== undefined && !source.model.isEmpty) await this.#copySlot(source, session);
    this.#use.log.info('fork', { session: sessionId, to: session.id, slot });
    void rebuildStable(this.#use, session);
    return session.id;
  }

  /**
   * The session is marked and leaves the map at once, while its slot follows later: ending the job
   * first lets the lane come free, and `#free` waits there for its turn. After `dispose` the slots
   * are left as they are.
   */
  close(sessionId: string): void {
    const session = this.#sessions.get(sessionId);
    if (!session) return;
    session.closed = true;
    session.job?.end('cancelled');
    this.#sessions.delete(sessionId);
    this.#use.log.info('close', { session: sessionId });
    if (session.slot === undefined || this.#isDisposed) return;
    void this.#slots.freeing(() => session.lane.run('fg', () => this.#free(session)));
  }

  evict(sessionId: string): void {
    void this.#evict(sessionId);
  }

  cancel(jobId: string): void {
    this.#jobs.get(jobId)?.end('cancelled');
  }

  /**
   * A result counts only for the call that the job waits for now. One for an ended job or an
   * earlier call is dropped.
   */
  toolResult(jobId: string, callId: string, result: ToolResult): void {
    const pending = this.#jobs.get(jobId)?.pending;
    if (pending?.callId === callId) pending.deliver(result);
  }

  /**
   * Includes those still queued.
   */
  runningJobs(): number {
    return this.#jobs.size;
  }

  async countTokens(text: string): Promise<number> {
    return (await this.#use.client.tokenize(text)).length;
  }

  async canCallTools(): Promise<boolean> {
    // The promise is kept, not just its result, so calls that come while the engine is being
    // probed share one probe.
    this.#toolFormat ??= probeToolFormat(this.#use.client);
    return (await this.#toolFormat) !== undefined;
  }

  dispose(): void {
    // Set before the sessions are closed, so that `close` does not free their slots and
    // `#engineBack` gives up.
    this.#isDisposed = true;
    this.#stopHearing();
    for (const id of [...this.#sessions.keys()]) this.close(id);
  }

  #open(sessionId: string): Session {
    const session = this.#sessions.get(sessionId);
    if (!session) throw new Error('unknown session');
    return session;
  }

  #newSession({ role, variant, priority, workspaceId, docId }: Opening, slot: number): Session {
    const session: Session = {
      id: randomUUID(),
      role,
      variant,
      priority,
      workspaceId,
      docId,
      slot,
      closed: false,
      model: new SlotModel(this.#ctxCheckpoints),
      lane: new Lane(),
      lastUsed: this.#use.now(),
      stable: this.#segment('', 0, false),
      window: this.#segment('', 0, false),
    };
    this.#sessions.set(session.id, session);
    return session;
  }

  /**
   * Has the text counted at once, before a job needs it. `tokens` is for those who can wait, and
   * `known` for `#budget`, which cannot.
   */
  #segment(text: string, rev: number, fromCaller: boolean): HeldSegment {
    const { client, now, log, pollMs } = this.#use;
    const count = async () => {
      await this.#up;
      return client.tokenize(text);
    };
    // An engine that has just ended comes back.
    const tokens = text === '' ? Promise.resolve([]) : count().catch(() => sleep(pollMs).then(count));
    const segment: HeldSegment = { rev, text, tokens, setAt: now(), fromCaller };
    if (text === '') segment.known = [];
    // The failure is handled here as well, since a text may be replaced before anyone awaits its
    // tokens, and the rejection would then go unhandled.
    tokens.then(
      (known) => {
        segment.known = known;
      },
      (error) => log.warn('tokenize_failed', { rev, error: shapeOf(error) }),
    );
    return segment;
  }

  /**
   * Works without waiting. Where the count is not there yet it takes the least that the text can
   * well have: 1000 letters count as 125 tokens. It errs on the low side, with prefix and framing
   * at 0, so that a text that would fit is not turned away.
   */
  #budget({ role, stable, window }: Session, { task, maxTokens }: GenerateOptions) {
    const least = (text: string) => Math.ceil(text.length / MOST_LETTERS_PER_TOKEN);
    const count = ({ known, text }: HeldSegment) => known?.length ?? least(text);
    const needs = { prefix: 0, framing: 0, stable: count(stable), window: count(window), task: least(task) };
    return checkBudget(this.#budgets[role], { ...needs, maxTokens }, this.#use.client.info.ctxPerSlot);
  }

  async #run(session: Session, job: EngineJob, wanted: WantedAnswer): Promise<void> {
    try {
      // Waited for outside the lane first, so as not to hold it while the engine is away. It is
      // awaited again inside, because the engine may have ended while the job stood in line.
      await this.#up;
      await session.lane.run(job.priority, async () => {
        await this.#up;
        if (job.ended) return;
        // The session was evicted, or a job before this one found no slot. The wait for a new one
        // is given up once the job has ended.
        if (session.slot === undefined) {
          const slot = await this.#slots.take(job.priority, session.role, () => job.ended);
          if (typeof slot !== 'number') return job.end('error', { error: 'no_capacity' });
          // `close` found no slot to free while this one was being waited for, so it has to be
          // given back here or it would be lost.
          if (session.closed) return this.#slots.give(slot);
          session.slot = slot;
        }
        // From here on an end of the engine ends the job too. While it was `queued` it would have
        // waited for the engine to return.
        job.state = 'reading';
        this.#tellForeground();
        await writeAnswer(this.#use, session, job, wanted);
      });
    } catch (error) {
      if (!job.ended) this.#use.log.warn('job_crashed', { job: job.id, error: shapeOf(error) });
      job.end('error', { error: 'engine_error' });
    }
    // A later job may have taken its place by now, and must not be cleared away.
    if (session.job === job) session.job = undefined;
  }

  /** The background makes way for answers that the person waits for, but not for those that wait until it is done. */
  #tellForeground(): void {
    const isWaiting = [...this.#jobs.values()].some(
      ({ priority, state }) => priority === 'fg' && state !== 'queued',
    );
    this.#use.scheduler.setForegroundWaiting(isWaiting);
  }

  async #copySlot(source: Session, target: Session): Promise<void> {
    const { client, log, files } = this.#use;
    const file = `fork-${target.id}.bin`;
    // In the lane of the source, so that no job changes its slot while it is saved. The slots are
    // looked at again, since either session may have lost its own during the wait.
    await source.lane.run('bg', async () => {
      if (source.slot === undefined || target.slot === undefined) return;
      try {
        await client.saveSlot(source.slot, file);
        await client.restoreSlot(target.slot, file);
        // Comes after both calls to the engine: the model may claim only what the slot really
        // holds.
        target.model.copy(source.model);
        target.ready = source.ready;
      } catch (error) {
        log.warn('fork_copy_failed', { session: target.id, error: shapeOf(error) });
      }
    });
    if (files.remove)
      await files.remove(file).catch((error) => log.warn('file_removal_failed', { error: shapeOf(error) }));
    else log.warn('fork_file_stays', { file });
  }

  async #evict(sessionId: string): Promise<void> {
    const session = this.#sessions.get(sessionId);
    if (session?.slot === undefined) return;
    await session.lane.run('fg', async () => {
      // Asked again in the lane: by its turn the slot may be gone, or a job may have come, which
      // is not interrupted.
      if (session.slot === undefined || hasJob(session)) return;
      const { slot } = session;
      await this.#free(session);
      this.#use.log.info('evict', { session: sessionId, slot });
    });
  }

  async #free(session: Session): Promise<void> {
    const { slot } = session;
    if (slot === undefined) return;
    // Cleared before the first wait, so that a second call finds nothing and the slot is not given
    // back twice. It goes back to `Slots` only after the erasing has settled, and also when that
    // failed, or it would be lost.
    session.slot = undefined;
    session.model.reset();
    session.ready = undefined;
    await this.#use.client
      .eraseSlot(slot)
      .catch((error) => this.#use.log.warn('erase_failed', { slot, error: shapeOf(error) }));
    this.#slots.give(slot);
  }

  #engineExited(code?: number): void {
    if (this.#isDisposed) return;
    this.#epoch++;
    this.#use.log.warn('engine_exited', { code: code ?? 'signal' });
    // Replaced before the jobs are told, so that a new answer asked for in reply waits for the
    // engine to return.
    this.#up = this.#engineBack(this.#epoch);
    for (const job of [...this.#jobs.values()])
      if (job.state !== 'queued') job.end('error', { error: 'engine_restart' });
    // The sessions keep their slot numbers and texts, but what had been read went with the engine.
    for (const session of this.#sessions.values()) {
      session.model.reset();
      session.ready = undefined;
    }
  }

  /** Whoever waits for an earlier engine waits for this one. */
  async #engineBack(epoch: number): Promise<void> {
    const { client, pollMs, log } = this.#use;
    const isPresent = () => epoch === this.#epoch && !this.#isDisposed;
    let wait = Math.max(pollMs, ENGINE_ASKED_EVERY_MS.least);
    while (isPresent()) {
      try {
        // A tiny request serves as the question whether the engine answers again.
        await client.tokenize('a');
        break;
      } catch {
        await sleep(wait);
        wait = Math.min(2 * wait, ENGINE_ASKED_EVERY_MS.most);
      }
    }
    if (this.#isDisposed) return;
    // The engine has ended again in the meantime. Those who wait here go on to the newer promise,
    // and that call does the reading ahead.
    if (epoch !== this.#epoch) return this.#up;
    log.info('engine_back', { sessions: this.#sessions.size });
    // A session without a slot is left alone; its next job takes one and reads what it needs.
    for (const session of this.#sessions.values())
      if (session.slot !== undefined) void rebuildStable(this.#use, session);
  }
}

/** Without a scheduler, everything is read and written at once. */
const wholeChunks: Scheduler = {
  // Gives out what remains in one piece, so `read` asks the engine once and does not have to wait
  // for a turn.
  nextChunk: ({ remaining }) => remaining,
  record() {},
  mustYield: () => false,
  keystroke() {},
  setForegroundWaiting() {},
  drop() {},
};
