/*
 * Rebuilds the record of an earlier sending from an unknown value; without a valid id and a time
 * that can be parsed there is none.
 */
import { TEAMMATE_LIMITS } from '../../crypto/teammate-limits.ts';
import { objectIn } from '../../values/given.ts';
import { isId } from '../patterns.ts';
import type { SentBefore } from '../records/offers.ts';
import { cutText, shownText, wholeWithin } from './values.ts';

/**
 * A larger count is lowered and not refused: 12000 becomes 9999, while 0 or 2.5 becomes 1.
 */
const TIMES_MAX = 9999;

/** To whom the file has gone before. */
export function sanitizeSent(raw: unknown): SentBefore | undefined {
  const { to, same, text, at, times, changed, older } = objectIn(raw);
  const time = cutText(at, 40);
  if (!isId(to) || Number.isNaN(Date.parse(time))) return undefined;
  return {
    to,
    same: same === true,
    text: shownText(text, TEAMMATE_LIMITS.sentTextMax),
    at: time,
    times: Math.min(wholeWithin(times, 1, Number.MAX_SAFE_INTEGER) ?? 1, TIMES_MAX),
    ...(changed === true && { changed }),
    ...(older === true && { older }),
  };
}
