// What the person has searched for and used so far, as far as the hints have to know. It stays in this browser.
import { errCode } from '#shared/crypto/err-code.ts';
import { fold } from '#shared/text/fold.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { HINTS_KEY as STORE_KEY } from '../../../core/session/kept-of-person.ts';
import { looksLikeFileName } from './file-name.ts';
import { typedWords } from './names-in-text.ts';
import { HINTS, type HintDef } from './table.ts';

/**
 * Keeps counters, a record for each hint and the current period in localStorage, and works out
 * each new state without altering the old one. changeHints reads the store, applies a change such
 * as noteShown, and writes only if another object comes back. Whatever is read goes through
 * parseStore, which puts zeros for malformed numbers and drops unknown hints. Once a write is
 * refused, a copy in this module takes over for as long as the page lives.
 */
export interface HintStore {
  v: 1;
  searches: number;
  homeSearches: number;
  /** Searches in a row that found nothing, and when the last one was. */
  misses: number;
  missAt: number;
  /** How often a file was shown in its folder, copied or opened. */
  reveals: number;
  copies: number;
  docs: number;
  hints: Record<string, HintRecord>;
  /** When each was used first. */
  used: Record<string, number>;
  session: HintPeriod | null;
  dismissals: number;
  /**
   * In milliseconds, like the other times; noteDismissed sets it to 24 hours after the dismissal.
   */
  quietUntil: number;
}

export interface HintRecord {
  /** In how many periods. */
  shows: number;
  dismissed?: true;
}

export interface HintPeriod {
  /** When it began. */
  at: number;
  /** When the person last searched in it. */
  last?: number;
  shown: string[];
}

export interface NotedSearch {
  text: string;
  prevText: string | null;
  /** How many were found. */
  rows: number;
  home: boolean;
  /** It named a time. */
  dated: boolean;
  /** The answer is a moment of a film. */
  moment: boolean;
}

const MISS_WINDOW_MS = 10 * 60_000;
/** Whoever stays away that long begins anew. */
const IDLE_MS = 30 * 60_000;
const QUIET_MS = 24 * 3600_000;
const MOST_COUNTED = 1_000_000;
const DESCRIBING_WORDS = 4;
const log = createLogger('hints');

/**
 * parseStore and readHints hand out this very object, so a change has to copy it, as the note
 * functions do.
 */
const EMPTY: HintStore = {
  v: 1,
  searches: 0,
  homeSearches: 0,
  misses: 0,
  missAt: 0,
  reveals: 0,
  copies: 0,
  docs: 0,
  hints: {},
  used: {},
  session: null,
  dismissals: 0,
  quietUntil: 0,
};

/**
 * Another version is given up as a whole; within this one, a bad value costs only itself and the
 * rest is kept.
 */
export function parseStore(raw: string | null): HintStore {
  const stored = recordIn(raw);
  if (stored.v !== 1) return EMPTY;
  // Features that no hint in the table names are forgotten on reading, as are those whose time is
  // 0, which stands for not used.
  const features = new Set(HINTS.flatMap(({ usedBy }) => usedBy ?? []));
  // Object() turns a missing or null field into an empty object, so Object.entries doesn't throw.
  const records = Object.entries(Object(stored.hints) as Record<string, unknown>).filter(([id]) => isHint(id));
  const used = Object.entries(Object(stored.used) as Record<string, unknown>)
    .map(([name, at]) => [name, numberIn(at)] as const)
    .filter(([name, at]) => features.has(name) && at !== 0);
  return {
    v: 1,
    searches: numberIn(stored.searches),
    homeSearches: numberIn(stored.homeSearches),
    misses: numberIn(stored.misses),
    missAt: numberIn(stored.missAt),
    reveals: numberIn(stored.reveals),
    copies: numberIn(stored.copies),
    docs: numberIn(stored.docs),
    hints: Object.fromEntries(
      records.map(([id, record]) => {
        const { shows, dismissed } = Object(record) as Record<string, unknown>;
        return [id, { shows: numberIn(shows), ...(dismissed === true && { dismissed }) }];
      }),
    ),
    used: Object.fromEntries(used),
    session: periodIn(stored),
    dismissals: numberIn(stored.dismissals),
    quietUntil: numberIn(stored.quietUntil),
  };
}

/** An older form knew one hint alone. */
function periodIn({ session, current }: Record<string, unknown>): HintPeriod | null {
  const { at, last, shown } = Object(session) as Record<string, unknown>;
  const { id, at: currentAt } = Object(current) as Record<string, unknown>;
  // Without a session, the single id in `current` becomes the list of shown hints. Ids that the
  // table doesn't know are dropped in both forms.
  const period = session
    ? {
        at: numberIn(at),
        ...(numberIn(last) && { last: numberIn(last) }),
        shown: (Array.isArray(shown) ? shown : []).filter(isHint),
      }
    : { at: numberIn(currentAt), shown: [id].filter(isHint) };
  // A bad start time has become 0 by now, and a period without a start or a known hint is no use.
  return period.at && period.shown.length > 0 ? period : null;
}

/** Null once it has ended. */
export function liveSession({ session }: HintStore, now: number): HintPeriod | null {
  // Idle time runs from the last search, or from the start if there was none: begun at minute 0
  // with a search at minute 20, the period is over at minute 50.
  return session && now - (session.last ?? session.at) < IDLE_MS ? session : null;
}

export function noteShown(memory: HintStore, id: string, now: number): HintStore {
  const live = liveSession(memory, now);
  // Showing a hint again in the same period gives back the same object, so nothing is written and
  // `shows` counts periods, not renders.
  if (live?.shown.includes(id)) return memory;
  const record = memory.hints[id] ?? { shows: 0 };
  return {
    ...memory,
    session: { ...(live ?? { at: now }), shown: [...(live?.shown ?? []), id] },
    hints: { ...memory.hints, [id]: { ...record, shows: record.shows + 1 } },
  };
}

/** For now, no other one takes its place. */
export function noteDismissed(memory: HintStore, id: string, now: number): HintStore {
  // Whatever is dismissed must have been seen, so a missing record starts at one show.
  const record = memory.hints[id] ?? { shows: 1 };
  return {
    ...memory,
    hints: { ...memory.hints, [id]: { ...record, dismissed: true } },
    dismissals: memory.dismissals + 1,
    quietUntil: now + QUIET_MS,
  };
}

export function noteUsed(memory: HintStore, feature: string, now: number): HintStore {
  // The first time stays; later uses return the same object and cause no write.
  return memory.used[feature] ? memory : { ...memory, used: { ...memory.used, [feature]: now } };
}

export function noteSearch(memory: HintStore, search: NotedSearch, now: number): HintStore {
  const { text, prevText, rows, home, dated, moment } = search;
  // Typing on from "lea" to "lease" isn't a new search, so the two search counters don't rise with
  // each letter.
  const isFresh = prevText === null || differentWords(prevText, text);
  // With 2 misses, another empty result five minutes later makes 3 if the words are new and leaves
  // 2 if the person typed on. After ten minutes the old ones no longer count, and it is 1 again.
  const recent = now - memory.missAt < MISS_WINDOW_MS ? memory.misses : 0;
  const count = (before: number, isOne: boolean) => Math.min(before + (isOne ? 1 : 0), MOST_COUNTED);
  // A search prolongs a living period but doesn't begin one; that takes a hint being shown.
  const live = liveSession(memory, now);
  let next: HintStore = {
    ...memory,
    session: live && { ...live, last: now },
    searches: count(memory.searches, isFresh),
    homeSearches: count(memory.homeSearches, isFresh && home),
    misses: rows > 0 ? 0 : recent + (isFresh || recent === 0 ? 1 : 0),
    missAt: rows > 0 ? 0 : now,
  };
  // Describing counts as used only if it found something. A file name with many words in it is no
  // description.
  const isDescribed = rows > 0 && typedWords(text).length >= DESCRIBING_WORDS && !looksLikeFileName(text);
  if (isDescribed) next = noteUsed(next, 'describe', now);
  if (dated) next = noteUsed(next, 'date', now);
  return moment ? noteUsed(next, 'video', now) : next;
}

/** Whoever types on, or takes letters back, still searches for the same. */
function differentWords(before: string, now: string): boolean {
  // Both texts are put in the same form first, so a double space or an accent composed differently
  // doesn't pass for new words.
  const [a, b] = [before, now].map((text) => fold(text.normalize('NFC')).replace(/\s+/g, ' ').trim()) as [
    string,
    string,
  ];
  return !a.startsWith(b) && !b.startsWith(a);
}

/**
 * The latest state that changeHints made on this page, kept in case storage can't be used.
 */
let fallback: HintStore | null = null;
let isRefused = false;

export function readHints(): HintStore {
  // After a refused write, storage still holds an older state, and reading that would undo what
  // has changed since.
  if (isRefused && fallback) return fallback;
  try {
    return parseStore(localStorage.getItem(STORE_KEY));
  } catch {
    // Access to localStorage can itself throw, for instance where the browser blocks it.
    return fallback ?? EMPTY;
  }
}

export function changeHints(change: (memory: HintStore) => HintStore): HintStore {
  const before = readHints();
  const next = change(before);
  if (next === before) return before;
  // Set before the write, so the new state survives a refusal.
  fallback = next;
  if (isRefused) return next;
  try {
    localStorage.setItem(STORE_KEY, JSON.stringify(next));
  } catch (error) {
    // One refusal holds until the page is loaded again: no further writes are tried, and the
    // warning is logged once.
    isRefused = true;
    log.warn('[hints] storage refused a write', { err: errCode(error) });
  }
  return next;
}

function recordIn(raw: string | null): Record<string, unknown> {
  try {
    // Object() makes even a stored null or number readable as a record without fields. Text that
    // doesn't parse ends as an empty record too, which parseStore then turns into EMPTY for want
    // of a version.
    return Object(JSON.parse(raw ?? ''));
  } catch {
    return {};
  }
}

function numberIn(value: unknown): number {
  // Negative numbers and fractions pass; other types and numbers that aren't finite become 0.
  return typeof value === 'number' && Number.isFinite(value) ? value : 0;
}

function isHint(id: unknown): id is HintDef['id'] {
  return HINTS.some((hint) => hint.id === id);
}
