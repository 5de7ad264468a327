// The times of an ask that may be those of which documents speak. An invoice of March may have been saved in May.

import type { TimeReading } from '../records/time-reading.ts';
import { readWhen } from '../time/read-when.ts';
import { askTokens } from '../time/tokens.ts';
import { DAY } from '../time/windows.ts';
import { MAX_ASK, wordSet } from './ask-words.ts';
import { askDateSense } from './date-act.ts';
import { orderRead } from './order/read-order.ts';
import { framedHoliday, isRelativeDay, whenTokenIndexes } from './time-mentions.ts';

const PERIODS = wordSet('week relative recent quarter month season');
/**
 * In days. A year reading from 1 January to 1 July covers 181 days and is kept, while a full year
 * of 365 is not.
 */
const PART_OF_YEAR = 300;

/**
 * Negated tokens are removed before reading, so the spans of the result count in the shortened
 * list and not in the tokens of the ask. If reading throws, the result is empty.
 */
export function docWindows(typed: string, now: number, tzMin?: number): TimeReading[] {
  const ask = typed.slice(0, MAX_ASK);
  try {
    const { negated, drop } = orderRead(ask);
    const places = askTokens(ask).flatMap((token, at) =>
      negated[at] ? [] : [{ token, isOrder: drop[at] === 1 }],
    );
    const tokens = places.map(({ token }) => token);
    const { when } = readWhen(tokens, { now, soft: true, ...(tzMin !== undefined && { tzMin }) });
    const sense = askDateSense(tokens, when);
    // A date that belongs to an act on the file, signing included, goes out unfiltered.
    if (sense !== 'auto' && sense !== 'content') return when;
    return when.filter((reading) => {
      // "Most recent" and "la plus récente" are orders.
      const isOrder = tokens[reading.span[0] - 1]?.f === 'most' || places[reading.span[0]]?.isOrder;
      if (reading.kind === 'recent' && isOrder) return false;
      // This stands before the check for both ends, so a reading with months can pass without
      // them.
      if (reading.months) return reading.kind === 'month' || reading.bound === 'between';
      if (reading.from === undefined || reading.to === undefined) return false;
      const days = (reading.to - reading.from) / DAY;
      if (reading.bound || PERIODS.has(reading.kind)) return true;
      if (reading.kind === 'year') return days < PART_OF_YEAR;
      if (reading.kind === 'holiday') return framedHoliday(tokens, reading);
      // A day needs a narrow window and no anchor, and then either relative wording or a digit
      // among its tokens.
      if (reading.kind !== 'day' || days > 3 || reading.margin > 1 || reading.anchor) return false;
      return (
        isRelativeDay(tokens, reading) || whenTokenIndexes(reading).some((at) => /\d/.test(tokens[at]?.f ?? ''))
      );
    });
  } catch {
    return [];
  }
}
