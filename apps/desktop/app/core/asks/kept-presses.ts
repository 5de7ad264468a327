// The asks that somebody has sent and the service hasn't taken yet, as all tabs of the person keep them: one record for
// each person, with a mark for each press that has ended, so that the other tabs learn how.
import type { AskScope } from '#shared/teammate/records/asks.ts';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import type { Logger } from '../log/logger.ts';
import { type KeyValueStore, updateIn } from './key-value-store.ts';

/** One press of Send. */
export interface AskOutboxEntry {
  /** The id that the ask has on the screen until the service gives it one. */
  clientId: string;
  workspaceId: string;
  input: { scope: AskScope; toUserId?: string; toUserIds?: string[]; text: string; reason?: string };
  /** What the screen shows in the meantime. */
  view?: { person?: TeammatePerson; connectionId?: string };
  createdAt: number;
  attempts: number;
  /** "portal": something other than the service has answered. */
  stage: 'sending' | 'connection' | 'portal' | 'refused';
  /** When it is tried, or taken back, again. */
  nextAt: number;
  /** The person has cancelled it, and it may have reached the service. */
  cancelPending?: boolean;
}

export interface GoneMark {
  at: number;
  why: 'cancelled' | 'sent' | 'refused';
  askId?: string;
  /** Of a refused one: its words are there until the person removes it. */
  press?: AskOutboxEntry;
}

export interface KeptPresses {
  entries: AskOutboxEntry[];
  gone: Record<string, GoneMark>;
}

/** As long as an ask lives. */
export const OUTBOX_MAX_AGE_MS = 7 * 24 * 3_600_000;
/** The person's id follows. */
export const OUTBOX_KEY = 'outbox:';
/** Stays when a session ends by itself: whoever comes back for their words finds them. */
export const OUTBOX_DATABASE = 'lx-teammate-outbox';

/** The outboxes that run in this window. Each ends when it is called, and writes nothing more once that settles. */
export const livingOutboxes = new Set<() => Promise<unknown>>();

export interface PressesStore {
  read(): Promise<KeptPresses>;
  /** Changes the record in place, after all earlier changes. Null when it couldn't be written. */
  change<T>(work: (presses: KeptPresses) => T): Promise<{ result: T } | null>;
  /** Nothing is written any more once this settles. */
  close(): Promise<unknown>;
}

export function pressesStore(store: KeyValueStore, userId: string, log?: Pick<Logger, 'warn'>): PressesStore {
  const key = OUTBOX_KEY + userId;
  let last: Promise<unknown> = Promise.resolve();
  let closed = false;
  return {
    read: async () => readStored(await store.get(key)),
    change(work) {
      const write = async () => {
        if (closed) return null;
        try {
          let result: { result: ReturnType<typeof work> } | null = null;
          await updateIn(store, key, (value) => {
            const presses = readStored(value);
            result = { result: work(presses) };
            const isEmpty = presses.entries.length === 0 && Object.keys(presses.gone).length === 0;
            return isEmpty ? undefined : presses;
          });
          return result;
        } catch (error) {
          log?.warn('[teammate-outbox] could not save the outbox', error);
          return null;
        }
      };
      const writing = last.then(write);
      last = writing;
      return writing;
    },
    close() {
      closed = true;
      return last;
    },
  };
}

/** Without what is too old or isn't a press. */
function readStored(value: unknown): KeptPresses {
  const { entries, gone } = Object(value) as Partial<Record<keyof KeptPresses, unknown>>;
  const oldest = Date.now() - OUTBOX_MAX_AGE_MS;
  return {
    entries: (Array.isArray(entries) ? entries : []).filter(
      (entry) => validEntry(entry) && entry.createdAt > oldest,
    ),
    gone: Object.fromEntries(
      Object.entries(Object(gone) as Record<string, GoneMark>).filter(([, mark]) => Object(mark).at > oldest),
    ),
  };
}

export function validEntry(value: unknown): value is AskOutboxEntry {
  const { clientId, workspaceId, input, createdAt, attempts, nextAt } = Object(
    value,
  ) as Partial<AskOutboxEntry>;
  return (
    typeof clientId === 'string' &&
    typeof workspaceId === 'string' &&
    typeof Object(input).text === 'string' &&
    typeof Object(input).scope === 'string' &&
    [createdAt, attempts, nextAt].every(Number.isFinite)
  );
}
