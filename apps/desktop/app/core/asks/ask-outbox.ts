// Keeps every ask that somebody has sent until the service has taken it: through a dropped connection, a closed tab, a
// second tab. What was cancelled on its way is taken back there, so that no ask is cancelled here and alive at the service.
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { Logger } from '../log/logger.ts';
import { classifyAskFailure } from './ask-failure.ts';
import {
  type AskOutboxEntry,
  type GoneMark,
  type KeptPresses,
  livingOutboxes,
  OUTBOX_MAX_AGE_MS,
  pressesStore,
  validEntry,
} from './kept-presses.ts';
import { type FallbackStore, type KeyValueStore, memoryStore } from './key-value-store.ts';

const FIRST_WAIT_MS = 1000;
const LONGEST_WAIT_MS = 60_000;

export type NewPress = Omit<AskOutboxEntry, 'attempts' | 'stage' | 'nextAt' | 'cancelPending'>;

/** What became of a press at first. "waiting": it is tried again by itself. */
export type AskOutcome =
  | { kind: 'sent'; ask: TeammateAsk }
  | { kind: 'refused'; err: unknown }
  | { kind: 'waiting' }
  | { kind: 'cancelled' };

export interface AskOutboxOptions {
  userId: string;
  /** Without one the presses last as long as this tab. */
  store: KeyValueStore | FallbackStore | null;
  /** Sends it under its own request id: the same press sent twice is one ask. */
  send(entry: AskOutboxEntry): Promise<TeammateAsk>;
  /** With `cancelled` the person has cancelled it on its way, and the new ask has to be cancelled: settles once it is. */
  onSent(entry: AskOutboxEntry, ask: TeammateAsk, cancelled: boolean): unknown;
  onStage(entry: AskOutboxEntry, stage: AskOutboxEntry['stage']): void;
  /** `first`: at the first attempt, whose outcome says so, too. */
  onRefused(entry: AskOutboxEntry, error: unknown, first: boolean): void;
  /** Takes back what the service may have, by the press's request id, and tells which ask that was. */
  cancelRemote?(entry: AskOutboxEntry): Promise<{ askId?: string | null } | null | undefined>;
  onWithdrawn?(entry: AskOutboxEntry, askId: string | null): void;
  /** Another tab has ended it; without a mark nobody knows how. */
  onGone?(entry: AskOutboxEntry, mark?: GoneMark): void;
  log?: Pick<Logger, 'info' | 'warn'>;
}

export interface AskOutbox {
  /** Settles with the outcome of the first attempt. */
  add(press: NewPress): Promise<AskOutcome>;
  /** Takes up what was kept, and answers all that isn't being taken back. */
  load(): Promise<AskOutboxEntry[]>;
  cancel(clientId: string): Promise<'in-flight' | 'removed' | 'withdrawing' | 'unknown'>;
  has(clientId: string): boolean;
  dispose(): void;
}

export function createAskOutbox(options: AskOutboxOptions): AskOutbox {
  const { log, cancelRemote } = options;
  const store = options.store ?? memoryStore();
  const kept = pressesStore(store, options.userId, log);
  const held = new Map<string, AskOutboxEntry>();
  const running = new Map<string, Promise<AskOutcome>>();
  /** Cancelled while their attempt was running. */
  const cancelled = new Set<string>();
  /** Those that the store has taken: they may be missing there only when another tab has ended them. */
  const stored = new Set<string>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let disposed = false;

  const put = (entry: AskOutboxEntry): AskOutboxEntry => {
    held.set(entry.clientId, entry);
    return entry;
  };

  /** Changes the kept press, unless it has ended. */
  const keep = (clientId: string, patch: Partial<AskOutboxEntry>) =>
    kept.change(({ entries }) => {
      const entry = entries.find((one) => one.clientId === clientId);
      if (entry) Object.assign(entry, patch);
    });

  /** Takes it out of the store. True when another tab has cancelled it: then it stays there until it is taken back. */
  const end = async (
    clientId: string,
    mark: Omit<GoneMark, 'at'>,
    isCancelledHere = false,
  ): Promise<boolean> => {
    stored.delete(clientId);
    const written = await kept.change((presses) => {
      const entry = presses.entries.find((one) => one.clientId === clientId);
      if (entry?.cancelPending && !isCancelledHere) return true;
      remove(presses, clientId, mark);
      return !entry && presses.gone[clientId]?.why === 'cancelled';
    });
    return written?.result ?? false;
  };

  const track = (clientId: string, task: Promise<AskOutcome>): Promise<AskOutcome> => {
    running.set(clientId, task);
    return task;
  };

  function attempt(from: AskOutboxEntry, first: boolean): Promise<AskOutcome> {
    const { clientId } = from;
    const entry = put({ ...from, attempts: from.attempts + 1 });
    // Kept while it is being sent: whoever cancels it after a crash has to take it back at the service.
    void keep(clientId, { attempts: entry.attempts });
    return track(
      clientId,
      (async (): Promise<AskOutcome> => {
        try {
          return await wasSent(entry, await options.send({ ...entry }));
        } catch (error) {
          return await wasNotSent(entry, error, first);
        }
      })(),
    );
  }

  async function wasSent(entry: AskOutboxEntry, ask: TeammateAsk): Promise<AskOutcome> {
    const { clientId } = entry;
    running.delete(clientId);
    const wasCancelled = cancelled.delete(clientId);
    // Nobody is there any more to cancel the new ask: the next outbox takes it back.
    if (disposed && wasCancelled) return { kind: 'cancelled' };
    held.delete(clientId);
    if (wasCancelled) {
      void cancelNew(entry, ask);
      return { kind: 'sent', ask };
    }
    const ended = end(clientId, { why: 'sent', askId: ask.id });
    if (!disposed) void options.onSent(entry, ask, false);
    await ended;
    return { kind: 'sent', ask };
  }

  /** The press stays kept until its ask is cancelled. Where that doesn't get through, it is taken back by its key. */
  async function cancelNew(entry: AskOutboxEntry, ask: TeammateAsk): Promise<void> {
    const { clientId } = entry;
    try {
      await options.onSent(entry, ask, true);
    } catch (error) {
      if (cancelRemote && classifyAskFailure(error) !== 'refused') {
        const waiting = { cancelPending: true, nextAt: Date.now() + backoffMs(1) };
        put({ ...entry, ...waiting });
        void keep(clientId, waiting);
        return schedule();
      }
    }
    await end(clientId, { why: 'sent', askId: ask.id }, true);
  }

  async function wasNotSent(entry: AskOutboxEntry, error: unknown, first: boolean): Promise<AskOutcome> {
    const { clientId } = entry;
    running.delete(clientId);
    const wasCancelled = cancelled.delete(clientId);
    const failure = classifyAskFailure(error);
    if (failure === 'refused') {
      const refused: AskOutboxEntry = { ...entry, stage: 'refused' };
      const mark = { why: 'refused', ...(!wasCancelled && { press: refused }) } as const;
      const isCancelled = (await end(clientId, mark, wasCancelled)) || wasCancelled;
      if (isCancelled) held.delete(clientId);
      else put(refused);
      if (disposed) return { kind: 'refused', err: error };
      if (isCancelled) options.onGone?.(entry, { at: Date.now(), why: 'cancelled' });
      else options.onRefused(entry, error, first);
      return isCancelled ? { kind: 'cancelled' } : { kind: 'refused', err: error };
    }
    const waiting: Partial<AskOutboxEntry> = {
      stage: failure,
      nextAt: Date.now() + backoffMs(entry.attempts),
      ...(wasCancelled && { cancelPending: true }),
    };
    const next = put({ ...entry, ...waiting });
    void keep(clientId, waiting);
    if (!disposed) options.onStage(next, failure);
    schedule();
    return { kind: 'waiting' };
  }

  function withdraw(entry: AskOutboxEntry): Promise<AskOutcome> {
    return track(entry.clientId, takeBack(entry));
  }

  async function takeBack(entry: AskOutboxEntry): Promise<AskOutcome> {
    const { clientId } = entry;
    let made: string | null = null;
    let refused = false;
    if (cancelRemote) {
      try {
        made = (await cancelRemote({ ...entry }))?.askId ?? null;
        running.delete(clientId);
        if (disposed) return { kind: 'cancelled' };
      } catch (error) {
        running.delete(clientId);
        if (disposed) return { kind: 'cancelled' };
        if (classifyAskFailure(error) !== 'refused') {
          const attempts = entry.attempts + 1;
          const waiting = { attempts, nextAt: Date.now() + backoffMs(attempts), cancelPending: true };
          put({ ...entry, ...waiting });
          void keep(clientId, waiting);
          log?.info('[teammate-outbox] withdraw not through; it tries again by itself', shapeOf(entry, error));
          schedule();
          return { kind: 'cancelled' };
        }
        refused = true;
        log?.warn('[teammate-outbox] withdraw refused', shapeOf(entry, error));
      }
    }
    running.delete(clientId);
    held.delete(clientId);
    await end(clientId, { why: 'cancelled' }, true);
    if (cancelRemote) {
      log?.info('[teammate-outbox] withdrawn', { card: cardOf(entry), made: made !== null });
      if (!refused && !disposed) options.onWithdrawn?.({ ...entry }, made);
    }
    schedule();
    return { kind: 'cancelled' };
  }

  function schedule(): void {
    clearTimeout(timer);
    if (disposed) return;
    const times = [...held.values()].filter(isWaiting).map(({ nextAt }) => nextAt);
    if (times.length === 0) return;
    timer = setTimeout(drain, Math.max(0, Math.min(...times) - Date.now()));
  }

  function isWaiting({ clientId, stage }: AskOutboxEntry): boolean {
    return stage !== 'refused' && !running.has(clientId);
  }

  /** Tries again whatever is due. */
  async function drain(): Promise<void> {
    const presses = await kept.read().catch(() => null);
    if (disposed) return;
    const now = Date.now();
    const due = [...held.values()].filter((entry) => isWaiting(entry) && entry.nextAt <= now);
    for (const entry of due.sort((a, b) => a.createdAt - b.createdAt)) {
      const isCancelledThere = presses?.entries.some(
        ({ clientId, cancelPending }) => cancelPending && clientId === entry.clientId,
      );
      if (entry.cancelPending) void withdraw(entry);
      else if (isCancelledThere) {
        // That tab may be closed by now.
        void withdraw(put({ ...entry, cancelPending: true }));
        options.onGone?.(entry, { at: now, why: 'cancelled' });
      } else if (!presses || isStillMine(entry, presses)) void attempt(entry, false);
      else {
        held.delete(entry.clientId);
        stored.delete(entry.clientId);
        options.onGone?.(entry, presses.gone[entry.clientId]);
      }
    }
    schedule();
  }

  function isStillMine({ clientId, createdAt }: AskOutboxEntry, { entries, gone }: KeptPresses): boolean {
    if (entries.some((entry) => entry.clientId === clientId)) return true;
    if (gone[clientId] || createdAt <= Date.now() - OUTBOX_MAX_AGE_MS) return false;
    // A store that gave up began anew, empty: then only this tab knows of the press.
    return !stored.has(clientId) || ('degraded' in store && store.degraded === true);
  }

  const dispose = () => {
    disposed = true;
    clearTimeout(timer);
    livingOutboxes.delete(forget);
  };
  const forget = () => {
    dispose();
    return kept.close();
  };
  livingOutboxes.add(forget);

  return {
    async add(press) {
      const { clientId } = press;
      const entry = put({ ...press, attempts: 0, stage: 'sending', nextAt: Date.now() });
      const keepFirst = async (): Promise<AskOutcome> => {
        const written = await kept.change(({ entries, gone }) => {
          if (!gone[clientId] && !entries.some((one) => one.clientId === clientId)) entries.push(entry);
        });
        if (written) stored.add(clientId);
        if (!cancelled.delete(clientId)) return attempt(entry, true);
        running.delete(clientId);
        held.delete(clientId);
        await end(clientId, { why: 'cancelled' }, true);
        return { kind: 'cancelled' };
      };
      return track(clientId, keepFirst());
    },

    async load() {
      let presses: KeptPresses;
      try {
        presses = await kept.read();
      } catch (error) {
        log?.warn('[teammate-outbox] could not read the outbox', error);
        return [];
      }
      for (const entry of presses.entries) {
        stored.add(entry.clientId);
        if (held.has(entry.clientId)) continue;
        put({ ...entry, stage: entry.stage === 'portal' ? 'portal' : 'connection', nextAt: Date.now() });
      }
      for (const { press } of Object.values(presses.gone))
        if (validEntry(press) && !held.has(press.clientId)) put({ ...press, stage: 'refused' });
      // Writes it without what was too old.
      void kept.change(() => {});
      // Whoever has called shows them before the first of them is sent.
      schedule();
      return [...held.values()].filter(({ cancelPending }) => !cancelPending).map((entry) => ({ ...entry }));
    },

    async cancel(clientId) {
      const here = held.get(clientId);
      if (here && running.has(clientId) && !here.cancelPending) {
        cancelled.add(clientId);
        await kept.change((presses) =>
          Object.assign(findToCancel(presses, here) ?? {}, { cancelPending: true }),
        );
        return 'in-flight';
      }
      const now = Date.now();
      const written = await kept.change((presses) => {
        delete presses.gone[clientId]?.press;
        const entry = here
          ? findToCancel(presses, here)
          : presses.entries.find((one) => one.clientId === clientId);
        if (!entry) return { fate: 'unknown' } as const;
        if (!entry.attempts && !held.get(clientId)?.attempts) {
          remove(presses, clientId, { why: 'cancelled' });
          return { fate: 'removed' } as const;
        }
        Object.assign(entry, { cancelPending: true, nextAt: now });
        return { fate: 'withdrawing', entry: { ...entry } } as const;
      });
      const found = written?.result ?? { fate: here ? (here.attempts ? 'withdrawing' : 'removed') : 'unknown' };
      const press = held.get(clientId) ?? ('entry' in found ? found.entry : undefined);
      if (found.fate !== 'withdrawing' || !press) {
        const wasHeld = held.delete(clientId);
        stored.delete(clientId);
        schedule();
        return found.fate === 'removed' || wasHeld ? 'removed' : 'unknown';
      }
      const entry = put({ ...press, cancelPending: true, nextAt: now });
      log?.info('[teammate-outbox] cancel of a press that may have landed: withdrawing it by its key', {
        card: cardOf(entry),
      });
      if (!running.has(clientId)) void withdraw(entry);
      return 'withdrawing';
    },

    has: (clientId) => held.has(clientId),

    dispose,
  };
}

/** The kept press. One that another tab has got through meanwhile is kept again, until it is taken back. */
function findToCancel(presses: KeptPresses, here: AskOutboxEntry): AskOutboxEntry | undefined {
  const { clientId } = here;
  const entry = presses.entries.find((one) => one.clientId === clientId);
  if (entry || presses.gone[clientId]?.why !== 'sent') return entry;
  delete presses.gone[clientId];
  const again = { ...here };
  presses.entries.push(again);
  return again;
}

/** Who has kept nothing of a press leaves no mark of it. */
function remove(presses: KeptPresses, clientId: string, mark: Omit<GoneMark, 'at'>): void {
  const others = presses.entries.filter((entry) => entry.clientId !== clientId);
  if (others.length === presses.entries.length) return;
  presses.entries = others;
  presses.gone[clientId] = { at: Date.now(), ...mark };
}

/** Longer each time, and never the same for all who were cut off together. */
function backoffMs(attempts: number): number {
  const wait = Math.min(LONGEST_WAIT_MS, FIRST_WAIT_MS * 2 ** Math.max(0, attempts - 1));
  return wait * (0.75 + Math.random() / 2);
}

function cardOf({ clientId }: AskOutboxEntry): string {
  return clientId.split(':').at(-1)!.slice(0, 8);
}

function shapeOf(entry: AskOutboxEntry, error: unknown): object {
  const { code, status } = Object(error) as { code?: unknown; status?: unknown };
  return { card: cardOf(entry), code, status };
}
