// The years between which a time lies: "from 2019 to 2021".

import { readWhen } from '../time/read-when.ts';
import { askTokens } from '../time/tokens.ts';
import { isYearWord, MAX_ASK } from './ask-words.ts';
import { whenTokenIndexes } from './time-mentions.ts';

/** The years that an ask names as bounds, in its order. */
export function boundYears(ask: string, now: number): number[] {
  const years: number[] = [];
  try {
    const tokens = askTokens(ask.slice(0, MAX_ASK));
    for (const reading of readWhen(tokens, { now }).when) {
      if (!reading.bound) continue;
      for (const at of whenTokenIndexes(reading)) {
        const word = tokens[at]?.f;
        if (isYearWord(word)) years.push(Number(word));
      }
    }
  } catch {
    // What was found by then counts.
  }
  return years;
}
