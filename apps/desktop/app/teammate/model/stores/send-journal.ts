// Remembers which files are being sent to whom, so that a send that was cut short by a closed page is found again.
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import { isId } from '#shared/teammate/patterns.ts';
import { SEND_JOURNAL_KEY as JOURNAL_KEY } from '../../../core/session/kept-of-person.ts';
import { type QuietStorage, quietStorage } from './quiet-storage.ts';

export type JournalStore = QuietStorage;

export interface JournalSet {
  v: 2;
  id: string;
  /** Who sends. */
  owner: string;
  at: number;
  /** How many files there are in all. */
  n: number;
  /** Who gets them: "p:" and a person's id, or "t:" and a team's. */
  to: string[];
  /** The sender has confirmed that all of them go. */
  confirmedAll: boolean;
  /** The files that haven't gone yet. */
  left: string[];
}

export interface JournalHandle {
  id: string;
  /** A file has gone. */
  done(ref: string): void;
  /** The send is over, whatever is left. */
  end(): void;
  readonly left: number;
}

const VALID_TO = /^[pt]:/;
const REF_MAX = 128;
/** As many as go with one press. */
const MAX_REFS = TEAMMATE_LIMITS.giftBatchMaxFiles;
const MAX_AGE_MS = 7 * 24 * 3_600_000;

/** Gives what stands there, and removes what doesn't belong. */
export function readAll(store: JournalStore, now: number): JournalSet[] {
  const text = store.get();
  if (text === null) return [];
  const { v, sets } = Object(parsed(text)) as { v?: unknown; sets?: unknown };
  if (v !== 2 || !Array.isArray(sets)) {
    store.clear();
    return [];
  }
  const valid = sets.filter((set) => isSet(set, now));
  if (valid.length < sets.length) writeAll(store, valid);
  return valid;
}

/** Writes the progress at most every `everyMs`. */
export function setJournal(
  store: JournalStore,
  {
    refs,
    now = Date.now,
    everyMs = 500,
    ...facts
  }: Pick<JournalSet, 'owner' | 'n' | 'to' | 'confirmedAll'> & {
    refs: readonly string[];
    now?: () => number;
    everyMs?: number;
  },
): JournalHandle {
  const left = new Set(refs.slice(0, MAX_REFS));
  const { owner, n, to, confirmedAll } = facts;
  const set = { v: 2, id: crypto.randomUUID(), owner, at: now(), n, to, confirmedAll } as const;
  let hasEnded = false;
  let writtenAt = 0;

  const write = () => {
    writtenAt = now();
    const others = readAll(store, writtenAt).filter(({ id }) => id !== set.id);
    writeAll(store, left.size > 0 ? [...others, { ...set, left: [...left] }] : others);
  };
  write();

  return {
    id: set.id,
    done(ref) {
      if (hasEnded || !left.delete(ref)) return;
      if (left.size === 0 || now() - writtenAt >= everyMs) write();
    },
    end() {
      hasEnded = true;
      dropUnfinished(store, set.id, now());
    },
    get left() {
      return left.size;
    },
  };
}

export function dropUnfinished(store: JournalStore, id: string, now: number): void {
  writeAll(
    store,
    readAll(store, now).filter((set) => set.id !== id),
  );
}

/** However it went: somebody has the file by now, and no send to them has it left. */
export function dropSent(
  store: JournalStore,
  { owner, to, ref }: { owner: string; to: string; ref: string },
  now: number,
): void {
  const isLeft = (set: JournalSet) => set.owner === owner && set.to.join() === to && set.left.includes(ref);
  const sets = readAll(store, now);
  if (!sets.some(isLeft)) return;
  const rest = sets.map((set) => (isLeft(set) ? { ...set, left: set.left.filter((one) => one !== ref) } : set));
  writeAll(
    store,
    rest.filter(({ left }) => left.length > 0),
  );
}

/** What can't be stored isn't remembered. */
export function localJournalStore(): JournalStore {
  return quietStorage(JOURNAL_KEY);
}

function writeAll(store: JournalStore, sets: readonly JournalSet[]): void {
  if (sets.length > 0) store.set(JSON.stringify({ v: 2, sets }));
  else store.clear();
}

function isSet(value: unknown, now: number): value is JournalSet {
  const { v, id, owner, at, n, to, confirmedAll, left } = Object(value) as Partial<JournalSet>;
  return (
    v === 2 &&
    isText(id) &&
    isText(owner) &&
    Number.isFinite(at) &&
    now - at! <= MAX_AGE_MS &&
    Number.isSafeInteger(n) &&
    Array.isArray(to) &&
    to.every((key) => isText(key) && VALID_TO.test(key) && isId(key.slice(2))) &&
    typeof confirmedAll === 'boolean' &&
    Array.isArray(left) &&
    left.length > 0 &&
    left.length <= MAX_REFS &&
    left.every((ref) => isText(ref) && ref.length <= REF_MAX)
  );
}

function isText(value: unknown): value is string {
  return typeof value === 'string' && value !== '';
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}
