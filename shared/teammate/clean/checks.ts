/*
 * Reduces the checks as received to known kinds with two readable periods each. Nothing usable
 * gives undefined, so that the caller can leave the field out.
 */
import { objectIn } from '../../values/given.ts';
import type { Period, PeriodCheck } from '../records/offers.ts';
import { wholeWithin } from './values.ts';

/** A newer computer may know others; they are left out. */
export const TEAMMATE_CHECK_KINDS = ['period'] as const;
const CHECKS_MAX = 4;

/** Where a file differs from what was asked for: one check of a kind. */
export function sanitizeChecks(raw: unknown): PeriodCheck[] | undefined {
  if (!Array.isArray(raw)) return undefined;
  const kept = new Map<string, PeriodCheck>();
  for (const entry of raw.slice(0, 8)) {
    const { k, asked, found } = objectIn(entry);
    const kind = TEAMMATE_CHECK_KINDS.find((known) => known === k);
    const [wanted, read] = [periodIn(asked), periodIn(found)];
    // The first usable check of a kind wins; a broken one before it doesn't take its place.
    if (kind && !kept.has(kind) && wanted && read) kept.set(kind, { k: kind, asked: wanted, found: read });
  }
  return kept.size ? [...kept.values()].slice(0, CHECKS_MAX) : undefined;
}

function periodIn(raw: unknown): Period | undefined {
  const { month, quarter, year } = objectIn(raw);
  const read = {
    month: wholeWithin(month, 1, 12),
    quarter: wholeWithin(quarter, 1, 4),
    year: wholeWithin(year, 1970, 2200),
  };
  // Parts fall out singly: month 13 with year 2024 leaves the year, while month 13 alone leaves no
  // period and so drops the check.
  const known = Object.entries(read).filter(([, value]) => value !== undefined);
  return known.length ? Object.fromEntries(known) : undefined;
}
