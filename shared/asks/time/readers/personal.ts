// Occasions whose day only the family knows: "mom's birthday", "đám cưới".

import type { TimeContext, TimeReading, WhenReading } from '../../records/time-reading.ts';
import { says, wordAt } from './placement.ts';
import { NOT_PERSONAL_AFTER, PERSONAL, PERSONAL_PHRASES } from './time-words.ts';

const OWNERS = new Set(['my', 'our', 'his', 'her', 'their', 'your']);

/** The occasions that stand outside the times of the ask, each with whose it is. */
export function personalOccasions(
  context: TimeContext,
  readings: readonly TimeReading[],
): Pick<WhenReading, 'personal' | 'personalSpans'> {
  const { t } = context;
  const personal: string[] = [];
  const personalSpans: [number, number][] = [];
  for (let at = 0; at < t.length; at++) {
    const len = occasionAt(context, at);
    // Spans are half-open, so a token at span[1] is free again. An occasion that starts inside a
    // time already read is left to that time.
    const isTaken = readings.some(({ span }) => at >= span[0] && at < span[1]);
    if (len === 0 || isTaken || NOT_PERSONAL_AFTER.has(wordAt(context, at + len) ?? '')) continue;
    personal.push(
      t
        .slice(at, at + len)
        .map(({ raw }) => raw)
        .join(' '),
    );
    // The owner widens the span but not the text: "mom's birthday" at the start gives "birthday"
    // with the span [0, 2].
    const owner = t[at - 1];
    const isOwned = owner !== undefined && (/['’]s$/i.test(owner.raw) || OWNERS.has(owner.f));
    personalSpans.push([isOwned ? at - 1 : at, at + len]);
    // The loop adds the last step itself, so no second occasion is looked for inside a phrase of
    // several tokens.
    at += len - 1;
  }
  return { personal, personalSpans };
}

/**
 * Counts the tokens of the occasion that begins here; 0 means none. The caller must keep `at`
 * inside the ask.
 */
function occasionAt(context: TimeContext, at: number): number {
  if (PERSONAL.has(wordAt(context, at)!)) return 1;
  for (const phrase of PERSONAL_PHRASES) {
    if (says(context, at, phrase)) return phrase.split(' ').length;
  }
  return 0;
}
