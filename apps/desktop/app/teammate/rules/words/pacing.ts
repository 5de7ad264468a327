// Suggestions come one at a time: one in a day, and the rest together at most once a week.
import { deviceStorage } from '../../../core/host/device-storage.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { RULE_NUDGES_KEY } from '../../../core/session/kept-of-person.ts';
import type { RuleSuggestion } from '../client/types.ts';

/**
 * Decides which suggestions appear now and remembers what was shown. batchSuggestions picks a
 * single nudge, a digest and the applied ones from the stored times; markShown then turns what was
 * displayed into the prefs to keep, or null. readNudgePrefs brings them back from device storage,
 * checked field by field, for the next round. Without that record each call would count as the
 * first.
 */
export interface NudgePrefs {
  lastNudgeAt?: number;
  /** What was suggested alone that day. */
  nudgeId?: string;
  lastDigestAt?: number;
  digestIds?: string[];
}

export interface Paced {
  nudge: RuleSuggestion | null;
  digest: RuleSuggestion[];
  /** Rules that were tightened already, which is only told. */
  applied: RuleSuggestion[];
}

const DAY = 86_400_000;
const DIGEST_EVERY = 7 * DAY;
const DIGEST_MAX = 50;
/**
 * The position is the rank, and within one kind the older comes first. A kind missing here would
 * get -1 and sort ahead of all three.
 */
const PRIORITY = ['loosen', 'make-rule', 'tighten'];

const log = createLogger('ruleux');

export function batchSuggestions(
  suggestions: readonly RuleSuggestion[],
  { lastNudgeAt, nudgeId, lastDigestAt, digestIds = [], now }: NudgePrefs & { now: number },
): Paced {
  const sorted = suggestions
    .filter(({ kind }) => kind !== 'starter')
    .sort((a, b) => PRIORITY.indexOf(a.kind) - PRIORITY.indexOf(b.kind) || a.at - b.at);
  const applied = sorted.filter((one) => one.applied);
  const candidates = sorted.filter((one) => !one.applied);
  // A rolling 24 hours, not a calendar day: after a nudge at 15:00, 14:00 on the next day is still
  // the same day.
  const isNudged = lastNudgeAt !== undefined && now - lastNudgeAt < DAY;
  // Applied ones hold back a new nudge, but not one already shown within the day.
  const first = applied.length > 0 ? undefined : candidates[0];
  // If the day's nudge is no longer among the candidates, nothing replaces it until the day is
  // over.
  const nudge = (isNudged ? candidates.find(({ id }) => id === nudgeId) : first) ?? null;
  const others = candidates.filter((one) => one !== nudge);
  // Infinity makes the first digest due at once. After one, it is repeated for a day, empty on
  // days two to seven, and due again once 7 * DAY has passed.
  const sinceDigest = lastDigestAt === undefined ? Infinity : now - lastDigestAt;
  if (sinceDigest >= DIGEST_EVERY) return { nudge, digest: others, applied };
  // The rest of the day, it is the same one.
  const digest = sinceDigest < DAY ? others.filter(({ id }) => digestIds.includes(id)) : [];
  return { nudge, digest, applied };
}

/** What is to be kept now; null when nothing is new. */
export function markShown(
  prefs: NudgePrefs,
  {
    nudge,
    digest,
  }: { nudge: Pick<RuleSuggestion, 'id'> | null; digest: readonly Pick<RuleSuggestion, 'id'>[] },
  now: number,
): NudgePrefs | null {
  const isToday = (at: number | undefined): boolean => at !== undefined && now - at < DAY;
  // Showing the same nudge again must not renew its time, or each display would push the end of
  // its day further away.
  const isNewNudge = nudge !== null && !(nudge.id === prefs.nudgeId && isToday(prefs.lastNudgeAt));
  const isNewDigest = digest.length > 0 && !isToday(prefs.lastDigestAt);
  if (!isNewNudge && !isNewDigest) return null;
  return {
    ...prefs,
    ...(isNewNudge && { lastNudgeAt: now, nudgeId: nudge.id }),
    ...(isNewDigest && { lastDigestAt: now, digestIds: digest.map(({ id }) => id) }),
  };
}

let last: { stored: string; prefs: NudgePrefs } | undefined;

/** The same object as long as nothing else is kept. */
export function readNudgePrefs(): NudgePrefs {
  try {
    const stored = deviceStorage()?.getItem(RULE_NUDGES_KEY) ?? '{}';
    // Parsing makes new objects each time, so the last result is reused while the stored text is
    // equal.
    if (last?.stored !== stored) last = { stored, prefs: prefsIn(JSON.parse(stored)) };
    return last.prefs;
  } catch (error) {
    log.warn('[ruleux] nudge prefs unreadable', { name: Object(error).name });
    return {};
  }
}

function prefsIn(value: unknown): NudgePrefs {
  // Object() turns a stored null into an empty object, which can be destructured.
  const { lastNudgeAt, nudgeId, lastDigestAt, digestIds } = Object(value) as Record<keyof NudgePrefs, unknown>;
  const texts = (list: unknown[]): string[] => list.filter((id) => typeof id === 'string').slice(0, DIGEST_MAX);
  return {
    ...(isTime(lastNudgeAt) && { lastNudgeAt }),
    ...(typeof nudgeId === 'string' && { nudgeId }),
    ...(isTime(lastDigestAt) && { lastDigestAt }),
    ...(Array.isArray(digestIds) && { digestIds: texts(digestIds) }),
  };
}

function isTime(value: unknown): value is number {
  // Doesn't convert: the text "5" is refused, as are NaN and Infinity.
  return Number.isFinite(value);
}
