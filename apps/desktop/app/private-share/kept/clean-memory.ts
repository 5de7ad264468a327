// What was sent to whom, and what was refused, checked entry by entry as it is read back: a damaged one never costs the
// others.
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import { isTextOf, listOr, shortTexts, wholeNumbers } from './read-values.ts';

export interface MemoryRecord {
  path: string;
  root: string;
  size: number;
  mtimeMs: number;
  requesterId: string;
  workspaceId: string;
  text: string;
  query: string;
  years: number[];
  kinds: string[];
  at: string;
  /**
   * From 1 to 9999 once read back.
   */
  times: number;
  /** What the words mean, as numbers, in base64. */
  qv?: string;
}

export interface Demotion {
  path: string;
  root: string;
  requesterId: string;
  query: string;
  years: number[];
  kinds: string[];
  at: string;
}

/**
 * The readers give a list of one record or none, so `flatMap` drops the damaged ones and keeps the
 * order of the rest.
 */
export function cleanMemory(raw: unknown): MemoryRecord[] {
  return capMemory(listOr(raw).flatMap(readMemory));
}

/** The newest stand last. */
export function capMemory(records: MemoryRecord[]): MemoryRecord[] {
  return records.slice(-MEMORY_MAX);
}

export function cleanDemotions(raw: unknown, now: number): Demotion[] {
  return capDemotions(listOr(raw).flatMap(readDemotion), now);
}

/**
 * Works from the newest back, so that the limits cost the oldest: of 60 recent entries by one
 * requester the 10 oldest go. The result is turned round again, oldest first. The first filter
 * makes a new array, so sorting leaves the caller's as it was. An unreadable `at` gives NaN, fails
 * the comparison and is dropped.
 */
export function capDemotions(demotions: readonly Demotion[], now: number): Demotion[] {
  const counts = new Map<string, number>();
  return demotions
    .filter(({ at }) => Date.parse(at) >= now - DEMOTE_DAYS * 86_400_000)
    .sort((one, other) => (one.at < other.at ? 1 : one.at > other.at ? -1 : 0))
    .filter(({ requesterId }) => {
      const count = (counts.get(requesterId) ?? 0) + 1;
      counts.set(requesterId, count);
      return count <= DEMOTE_PER_REQUESTER;
    })
    .slice(0, DEMOTE_MAX)
    .reverse();
}

const MEMORY_MAX = 500;
const DEMOTE_DAYS = 30;
const DEMOTE_PER_REQUESTER = 50;
const DEMOTE_MAX = 500;
const PATH_MAX = 4096;
const QUERY_MAX = 500;
const QV_MAX_B64 = 2048;
const ID_RE = /^[\w-]+$/;

/**
 * The fields shared with a demotion are checked by `readDemotion`; if it refuses them, `common` is
 * undefined and the record is dropped.
 */
function readMemory(raw: Record<string, unknown>): MemoryRecord[] {
  const { size, mtimeMs, workspaceId, text, times, qv } = raw;
  const [common] = readDemotion(raw);
  if (!common || typeof size !== 'number' || typeof mtimeMs !== 'number') return [];
  if (!isId(workspaceId) || typeof text !== 'string') return [];
  const { path, root, requesterId, query, years, kinds, at } = common;
  // A bad count doesn't cost the record: 0, 2.5 or a missing one becomes 1, and 12000 becomes
  // 9999. A bad `qv` is left out in the same way.
  const isCount = Number.isInteger(times) && Number(times) > 0;
  return [
    {
      path,
      root,
      size,
      mtimeMs,
      requesterId,
      workspaceId,
      text: text.slice(0, TEAMMATE_LIMITS.sentTextMax),
      query,
      years,
      kinds,
      at,
      times: isCount ? Math.min(Number(times), 9999) : 1,
      ...(isTextOf(qv, QV_MAX_B64) && /^[A-Za-z0-9+/=]+$/.test(qv) ? { qv } : {}),
    },
  ];
}

/**
 * Paths, requester and time must be right or the entry is refused, while a query that is too long
 * is only cut. The time must parse, because `capDemotions` reckons age by it.
 */
function readDemotion({
  path,
  root,
  requesterId,
  query,
  years,
  kinds,
  at,
}: Record<string, unknown>): Demotion[] {
  if (!isTextOf(path, PATH_MAX) || !isTextOf(root, PATH_MAX) || !isId(requesterId)) return [];
  if (typeof query !== 'string' || !isTextOf(at, 40) || Number.isNaN(Date.parse(at))) return [];
  return [
    {
      path,
      root,
      requesterId,
      query: query.slice(0, QUERY_MAX),
      years: wholeNumbers(years),
      kinds: shortTexts(kinds, 20),
      at,
    },
  ];
}

/**
 * Letters, digits, `_` and `-` only, so an id holds no slash, dot or space.
 */
function isId(value: unknown): value is string {
  return isTextOf(value, 64) && ID_RE.test(value);
}
