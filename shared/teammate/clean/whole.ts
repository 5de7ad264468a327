/*
 * Rebuilds a folder's summary from an unknown value. Count and size are required; other counts
 * fall back to 0 or are left out, and unfit names are skipped.
 */
import { objectIn } from '../../values/given.ts';
import type { WholeSummary } from '../records/offers.ts';
import { cutText, wholeWithin } from './values.ts';

const FILES_MAX = 10_000_000;

/** What a whole folder holds. */
export function sanitizeWhole(raw: unknown): WholeSummary | undefined {
  const { count, bytes, names, possible, held, byRule } = objectIn(raw);
  const files = wholeWithin(count, 1, FILES_MAX);
  const size = wholeWithin(bytes, 0, Number.MAX_SAFE_INTEGER);
  // Compared with undefined, since 0 bytes is a valid size. A count of 0 ends here, as its range
  // starts at 1.
  if (files === undefined || size === undefined) return undefined;
  const ruled = wholeWithin(byRule, 1, FILES_MAX);
  return {
    count: files,
    bytes: size,
    names: (Array.isArray(names) ? names : [])
      .filter((name) => typeof name === 'string' && name && !/[\u0000-\u001f\u007f]/.test(name))
      .slice(0, 3)
      .map((name) => cutText(name, 200)),
    possible: wholeWithin(possible, 0, FILES_MAX) ?? 0,
    held: wholeWithin(held, 0, FILES_MAX) ?? 0,
    ...(ruled && { byRule: ruled }),
  };
}
