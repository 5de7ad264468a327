// The forms of what is counted: as it lies in the browser, and as the service is told of one day.

export const PHONE_USE_KEYS = [
  'searches',
  'found',
  'photoSearches',
  'photoFound',
  'widgetTaps',
  'drawerInserts',
  'drawerCards',
] as const;
export const BROWSER_USE_KEYS = ['searches', 'found'] as const;

/**
 * Taken from the phone's names, which include both of the browser's, so one type serves both
 * surfaces.
 */
export type UseKey = (typeof PHONE_USE_KEYS)[number];
export type DayCounts = Partial<Record<UseKey, number>>;

export interface Tally {
  v: 1;
  /** The person wants nothing to be counted. */
  off?: true;
  /** By the day, as in "2026-03-09". */
  days: Record<string, DayCounts>;
}

/**
 * The zero-padded form makes the order of strings the order of days, which `mergeUse` and
 * `reportDays` rely on.
 */
const DATE_RE = /^20\d\d-(?:0[1-9]|1[0-2])-(?:0[1-9]|[12]\d|3[01])$/;
const KEY_SET: ReadonlySet<string> = new Set(PHONE_USE_KEYS);
const COUNT_MAX = 10_000;

/** How far a device is set up, furthest last. */
export const BROWSER_SETUP_STEPS = ['signed-in', 'notify'] as const;
export const PHONE_SETUP_STEPS = [...BROWSER_SETUP_STEPS, 'photos'] as const;

export interface UseReport {
  deviceId: string;
  on: string;
  surface: string;
  os?: string;
  version?: string;
  setup: string;
  counts: DayCounts;
}

/**
 * Doesn't throw: text that is missing, broken or of another shape reads as an empty tally. Only a
 * literal true switches counting off.
 */
export function parseTally(text: string | null | undefined): Tally {
  const { off, days } = Object(parsed(text)) as { off?: unknown; days?: unknown };
  return {
    v: 1,
    ...(off === true && { off }),
    days: Object.fromEntries(
      Object.entries(Object(days) as object)
        .filter(([day, counts]) => DATE_RE.test(day) && typeof counts === 'object' && counts !== null)
        .map(([day, counts]) => [day, knownCounts(counts)]),
    ),
  };
}

/** The sums, of known names only. */
export function mergeCounts(before: DayCounts = {}, more: DayCounts): DayCounts {
  // Only `more` is filtered; `before` is taken as it is. The cap holds for the sum, so 9_999 and 5
  // give 10_000.
  const sums = Object.entries(knownCounts(more)).map(([name, count]) => [
    name,
    Math.min(COUNT_MAX, count + (before[name as UseKey] ?? 0)),
  ]);
  return { ...before, ...Object.fromEntries(sums) };
}

export function reportBody({
  surface,
  counts,
  deviceId,
  day,
  os,
  version,
  setup,
}: {
  surface: string;
  counts: DayCounts;
  deviceId: string;
  day: string;
  os?: string;
  version?: string;
  setup?: string;
}): UseReport {
  const isPhone = surface === 'phone';
  const names: readonly UseKey[] = isPhone ? PHONE_USE_KEYS : BROWSER_USE_KEYS;
  const steps: readonly string[] = isPhone ? PHONE_SETUP_STEPS : BROWSER_SETUP_STEPS;
  // Each name of the surface gets a number: a missing or NaN count becomes 0, a negative one 0,
  // and 7.9 becomes 7.
  const told = Object.fromEntries(
    names.map((name) => [name, Math.max(0, Math.min(COUNT_MAX, Math.floor(counts[name] ?? 0) || 0))]),
  ) as Record<UseKey, number>;
  told.found = Math.min(told.found, told.searches);
  // A browser's counts have no photo names, and `Math.min` of two undefined values would put NaN
  // into them.
  if (isPhone) told.photoFound = Math.min(told.photoFound, told.photoSearches);
  return {
    deviceId,
    on: day,
    surface,
    ...(isPhone && { os, version }),
    setup: setup !== undefined && steps.includes(setup) ? setup : steps.at(-1)!,
    counts: told,
  };
}

/**
 * Counts that aren't positive whole numbers are left out, not set to 0; large ones are cut to the
 * cap.
 */
function knownCounts(counts: object): Record<string, number> {
  return Object.fromEntries(
    Object.entries(counts)
      .filter(([name, count]) => KEY_SET.has(name) && Number.isInteger(count) && count > 0)
      .map(([name, count]) => [name, Math.min(count, COUNT_MAX)]),
  );
}

function parsed(text: string | null | undefined): unknown {
  try {
    // A missing text is parsed as null, so it takes the same way as a broken one.
    return JSON.parse(text ?? 'null');
  } catch {
    return null;
  }
}
